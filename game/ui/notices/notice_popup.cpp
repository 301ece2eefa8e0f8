/*
 * Lists the notices found among the localised texts and shows the chosen one with its description
 * and background. SetData looks up the numbered keys, makes a cell for each notice found and opens
 * the first. A click comes back through the cell's callback to OnClickCell, which reads the texts
 * again by the cell's number.
 */
#include "game/ui/notices/notice_popup.h"

#include "engine/app/app.h"
#include "engine/ui/draw.h"
#include "game/data/config/general.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/core/util/transform.h"
#include "lib/ui/widgets/buttons.h"

std::optional<Notice> Notice::Find(const std::string& key) {
  const auto text = MLocaleManager::GetOrNull(key);
  if (!text || text->empty()) return {};
  const size_t sign = text->find('@');
  if (sign == text->npos) return Notice{{}, *text};
  // "Snow@Winter@x" has its signs at 4 and 11, so the title starts at 5 and is 11 - 4 - 1 = 6
  // long: "Winter". Without a second sign the length becomes huge, and substr stops at the end of
  // the text.
  return Notice{text->substr(0, sign), text->substr(sign + 1, text->find('@', sign + 1) - sign - 1)};
}

void NoticeCell::SetData(int noticeIndex, const std::string& title, OnClickEvent onClick) {
  NoticeIndex = noticeIndex;
  clicked = std::move(onClick);
  tf_title->text = title;
}
void NoticeCell::SetSelect(bool isSelect) { bt_cell->SetSelect(isSelect); }
void NoticeCell::OnClick() { clicked(this); }

void NoticePopup::SetData() {
  List<std::pair<int, std::string>> titles;
  // Numbers may have gaps, so the number is kept with the title: the second cell may well be
  // notice 3.
  for (int i = 0; i < count; ++i)
    if (auto notice = Notice::Find(notices + std::to_string(i))) titles.emplace_back(i, notice->title);
  cells.Fill(listContainer, titles, [this](NoticeCell& cell, auto& notice) {
    cell.SetData(notice.first, notice.second, {this, &NoticePopup::OnClickCell});
  });
  if (!cells.All().empty()) OnClickCell(cells.All().front());
  // The version line is optional; a template without it ends here.
  if (!tf_version) return;
  tf_version->text = ApplicationManager::ResourcesMProperty().GetString("applicationMode").value_or("") + " " +
                     ApplicationManager::Version() + " (" + ApplicationManager::BuildTime() + ")";
}

void NoticePopup::OnClickCell(Lease<NoticeCell> cell) {
  cells.Choose(cell);
  const std::string number = std::to_string(cell->NoticeIndex);
  // A notice that is no longer found gives an empty title and no background.
  const Notice notice = Notice::Find(notices + number).value_or(Notice());
  tf_title->text = notice.title;
  tf_desciption->text = MLocaleManager::Get(descriptions + number);
  // The last notice's background goes first, also when the new one has none.
  MUtilTransform::RecycleAllChildTransform(BGContainer);
  if (!notice.background.empty()) MObjectPool::Spawn("Notice/" + notice.background, BGContainer);
}

void NoticePopup::OnClickDiscord() { Device::OpenUrl(ConfigManager::STRING_DIC.At("DISCORD")); }
