/*
 * Looks texts up by key in a sheet with one column per language, and falls back to a table shipped
 * with the program. Init binds the sheet and settles the language, which is remembered on the
 * device; until then lookups give nothing. A change of language stores the new code and then
 * raises the refresh events, through which each MLocaleConnect fetches its text or image again.
 */
#include "lib/app/locale_manager.h"

#include "engine/app/app.h"
#include "engine/app/resources.h"
#include "engine/base/text.h"
#include "engine/ui/draw.h"
#include "lib/app/game_control.h"
#include "lib/app/property.h"
#include "lib/assets/sheet.h"
#include "lib/assets/sprite_control.h"
#include "lib/core/util/text.h"

namespace M {

constinit Event<> MLocaleManager::OnRefreshText, MLocaleManager::OnRefreshScreen;
constinit const Sheet* MLocaleManager::sheet = nullptr;
std::string MLocaleManager::isoCode;

namespace {

// What our own screens say comes with the program: it is there before any text could be fetched, on whichever server.
std::optional<std::string> Shipped(const std::string& id, const std::string& isoCode) {
  using Texts = Dict<std::string, Dict<std::string, std::string>>;
  // Read once, at the first lookup, and never freed, so it stays usable while the process shuts
  // down. Without the file the table is empty.
  static const Texts& texts = *[] {
    auto* read = new Texts;
    Quietly("MLocaleManager", [&] { FromText(*read, Resources::Text("Setting/Texts.json").value_or("{}")); });
    return read;
  }();
  const auto* text = texts.Find(id);
  if (!text) return {};
  const std::string code = Lower(isoCode);
  return text->At(text->Has(code) ? code : "en");
}

}

// Dereferences sheet, so callers check it first. "key" is excluded because that column is no
// language.
bool MLocaleManager::HasColumn(std::string_view code) { return code != "key" && sheet->type->FindField(code); }

void MLocaleManager::Init() {
  MUtilTime::Localize = &MLocaleManager::Get;
  // Later calls keep the sheet and language. After a failure below, sheet is still null and the
  // next Init tries again.
  if (sheet) return;
  auto name = MProperty::Get("ApplicationManager", MProperty::RESOURCES).GetString("localizationSheetName");
  if (!name || name->empty()) return Log(Level::Warning, "localizationSheetName is null");
  sheet = Sheets::Named(*name);
  if (!sheet) return Log(Level::Warning, "[MLocaleManager] not found Type : " + *name);
  // On the first run the device's language is stored as the default. If it is "fr" and the sheet
  // has no such column, the next line replaces it with "en", in memory and in the store.
  isoCode = Remembered().GetString("locale", Lower(ISOCodeFromSystemLanguage()));
  if (!HasColumn(isoCode)) Remembered().SetProperty("locale", isoCode = "en");
}

// The sheet wins over the shipped text. The cast requires language columns to hold std::string.
std::optional<std::string> MLocaleManager::GetOrNull(const std::string& id) {
  if (!sheet || id.empty()) return {};
  auto* text = static_cast<const std::string*>(sheet->FieldOf(id, isoCode, false));
  return text ? *text : Shipped(id, isoCode);
}

// An unknown id comes back as itself, but without a sheet the result is an empty string.
std::string MLocaleManager::Get(const std::string& id) {
  if (!sheet || id.empty()) return {};
  if (auto text = GetOrNull(id)) return *text;
  sheet->FieldOf(id, isoCode, true);  // says in the log that it's missing
  return id;
}

std::string MLocaleManager::ISOCode() { return isoCode; }

void MLocaleManager::SetISOCode(const std::string& code) {
  if (code == isoCode || !sheet) return;
  if (!HasColumn(code)) return Log(Level::Warning, "[MLocaleManager] no texts in " + code);
  // Set before Refresh, because the handlers read their texts in the current language.
  isoCode = code;
  Remembered().SetProperty("locale", code);
  Refresh();
}

std::string MLocaleManager::ISOCodeFromSystemLanguage() { return Upper(Device::Language()); }
std::string MLocaleManager::ISOCodeFromRegion() { return Device::Region(); }

void MLocaleManager::SetData(std::string_view jsonData) {
  if (sheet) sheet->SetDataFromText(jsonData, 0);
}

void MLocaleManager::Refresh() {
  OnRefreshText();
  OnRefreshScreen();
}

void MLocaleConnect::Created() {
  text = object->Get<Text>();
  image = object->Get<Image>();
  MLocaleManager::OnRefreshText.Add({this, &MLocaleConnect::SetData});
  // Fills in the text now, since the event only tells of later changes.
  SetData();
}
// Has to name the same object and method as the Add in Created; a handler left behind would be
// called on a destroyed component.
void MLocaleConnect::Destroyed() { MLocaleManager::OnRefreshText.Remove({this, &MLocaleConnect::SetData}); }

void MLocaleConnect::SetData() {
  if (key.empty()) return;
  if (type == TEXT && text) text->text = MLocaleManager::Get(key);
  if (type != IMAGE || !image) return;
  image->sprite = SpriteControl::GetSpriteFromResourceWithLocale(key);
}

}
