/*
 * Fills the popups that tell the player something: texts, a picture, a list of option values, or
 * the sources of an item. Most texts come in as keys and are translated here. Popups and their
 * cells can be filled more than once, so what an earlier filling left behind is replaced or
 * cleared.
 */
#include "game/ui/popups/info_popups.h"

#include "engine/app/resources.h"
#include "engine/picture/draw.h"
#include "engine/ui/draw.h"
#include "game/data/config/colors.h"
#include "game/items/info/item_info_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/cells.h"

void ShowPlayer(const std::string& userID) { OpenByName("CharacterPopupUI.Create(" + userID + ")"); }

void DesPopup::InitData(const std::string& description, const std::string& okLabel, Callback<> ok) {
  okCallback = ok;
  if (tf_description) tf_description->text = description;
  if (tf_ok) tf_ok->text = okLabel;
}
void DesPopup::OnOK() { AnswerAndClose(std::exchange(okCallback, {})); }

void InfoPopupUI::InitData(Callback<> then, const std::string& title, const std::string& description,
                           const std::string& okLabel) {
  MAlert::InitData(then, {}, MLocaleManager::Get(description), okLabel);
  // The title is not shown as text: the base gets an empty one, and this one names the picture.
  // Without such a picture its object is switched off. The path is kept for the unloading in
  // OnRecycle.
  pictured = "Image/Info/" + title;
  image->picture = Resources::Load<Picture>(pictured);
  imageGO->SetActive(bool(image->picture));
  image->NativeSize();
}
void InfoPopupUI::OnRecycle() {
  MAlert::OnRecycle();
  // The image lets go of the picture before its resource is unloaded.
  image->picture = {};
  if (!pictured.empty()) Resources::Unload(std::exchange(pictured, {}));
}

void SimpleAlert::SetData(const std::string& titleKey, const std::string& descriptionKey, Callback<> closeCallback) {
  tf_title->text = MLocaleManager::Get(titleKey);
  tf_description->text = MLocaleManager::Get(descriptionKey);
  if (closeCallback) OnRemoveEvent.Add(closeCallback);
}

void OptionInfoItem::SetData(const std::string& option, float value) {
  tf_option->text = MLocaleManager::Get(option);
  tf_value->text = NumberText(value, "0.##") + "%";
  // Remembered at the first filling only. Read later, it would be the tint of the option shown
  // before.
  if (!usual) usual = image->color;
  image->color = ColorNamed(option, *usual);
}
void OptionInfoPopup::SetData(const Dict<std::string, float>& shown) {
  data = shown;
  FillList<OptionInfoItem>(contents, data);
}

void WherePopup::SetData(const ItemAssetData& item) {
  MUtilTransform::RecycleAllChildTransform(itemContainer);
  ItemInfoControl::SetInfoContents(item, itemContainer, ItemInfoControl::SOURCE);
}
