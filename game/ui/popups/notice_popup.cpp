/*
 * Lists the notices found among the translated texts and shows the chosen one. SetData tries each
 * index below count, makes a cell for every text that exists and opens the first. A tapped cell
 * comes back through its callback to OnClickCell, which looks the notice up again by the cell's
 * index.
 */
#include "game/ui/popups/notice_popup.h"

#include "engine/app/app.h"
#include "engine/ui/draw.h"
#include "game/data/config_manager.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/core/util/transform.h"
#include "lib/ui/buttons.h"

std::optional<Notice> Notice::Find(int index) {
  const auto text = MLocaleManager::GetOrNull(NoticePopup::NOTICE + std::to_string(index));
  if (!text || text->empty()) return {};
  const size_t sign = text->find('@');
  if (sign == text->npos) return Notice{{}, *text};
  // "snow@Hello@x" gives snow and Hello: sign is 4, the next one stands at 10, and 10 - 4 - 1
  // makes 5 letters. Without a second sign the length becomes huge, and substr stops at the end of
  // the text.
  return Notice{text->substr(0, sign), text->substr(sign + 1, text->find('@', sign + 1) - sign - 1)};
}

void NoticeCell::SetData(int noticeIndex, OnClickEvent onClick) {
  NoticeIndex = noticeIndex, clicked = onClick;
  if (auto notice = Notice::Find(noticeIndex)) tf_title->text = notice->title;
}
void NoticeCell::SetSelect(bool isSelect) { bt_cell->SetSelect(isSelect); }
void NoticeCell::OnClick() { clicked(this); }

void NoticePopup::SetData() {
  List<int> known;
  for (int i = 0; i < count; ++i)
    if (Notice::Find(i)) known.push_back(i);
  cells.Fill(listContainer, known,
             [this](NoticeCell& cell, int index) { cell.SetData(index, {this, &NoticePopup::OnClickCell}); });
  if (!cells.All().empty()) OnClickCell(cells.All().front());
  tf_version->text = ApplicationManager::ResourcesMProperty().GetString("applicationMode").value_or("") + " " +
                     ApplicationManager::Version() + " (" + ApplicationManager::BuildTime() + ")";
}

void NoticePopup::OnClickCell(Lease<NoticeCell> cell) {
  cells.Choose(cell);
  const Notice notice = Notice::Find(cell->NoticeIndex).value_or(Notice());
  tf_title->text = notice.title;
  tf_desciption->text = MLocaleManager::Get(NOTICE_DESCRIPTION + std::to_string(cell->NoticeIndex));
  // Cleared in any case, so that a notice without a background does not keep the previous one.
  MUtilTransform::RecycleAllChildTransform(BGContainer);
  if (!notice.background.empty()) MObjectPool::Spawn("Notice/" + notice.background, BGContainer);
}

void NoticePopup::OnClickDiscord() { Device::OpenUrl(ConfigManager::STRING_DIC.At("DISCORD")); }
