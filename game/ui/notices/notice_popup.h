// Up to ten notices that come with the texts.
#pragma once
#include "game/game.h"
#include "lib/ui/widgets/cells.h"

namespace M {
struct MButton;
struct Text;
}

struct Notice {  // "NOTICE_3": its background and title, parted by @
  std::string background, title;
  static std::optional<Notice> Find(const std::string& key);  // none: there is no such notice
};

// Knows only its number and title; what a click does is up to whoever filled it.
class NoticeCell : public MUIItem {
 public:
  using OnClickEvent = Callback<Lease<NoticeCell>>;
  Ref<Text> tf_title;
  Ref<MButton> bt_cell;
  // The number in the notice's key, not the place in the list: the two differ once a number is
  // left out.
  int NoticeIndex = 0;
  void SetData(int noticeIndex, const std::string& title, OnClickEvent), SetSelect(bool), OnClick();
  FIELDS(NoticeCell, MUIItem, tf_title, bt_cell)
  METHODS(NoticeCell, OnClick)

 private:
  // Set by SetData, which must therefore come before the first click.
  OnClickEvent clicked;
};

class NoticePopup : public MUIItem {
 public:
  // Numbers 0 to 9 are tried, so "NOTICE_10" would never be found.
  static constexpr int count = 10;
  static constexpr const char *NOTICE = "NOTICE_", *NOTICE_DESCRIPTION = "NOTICE_D_";
  Ref<Object> listContainer, BGContainer;
  Ref<Text> tf_title, tf_desciption, tf_version;
  // Other beginnings turn the same window into a list of other texts. Both are copied, so the
  // arguments need not last.
  explicit NoticePopup(const char* notices = NOTICE, const char* descriptions = NOTICE_DESCRIPTION)
      : notices(notices), descriptions(descriptions) {}
  void SetData(), OnClickCell(Lease<NoticeCell>), OnClickDiscord();
  FIELDS(NoticePopup, MUIItem, listContainer, BGContainer, tf_title, tf_desciption, tf_version)
  METHODS(NoticePopup, OnClickDiscord)

 private:
  const std::string notices, descriptions;  // beginnings of their keys
  // Also marks the chosen cell.
  Cells<NoticeCell> cells;
};
