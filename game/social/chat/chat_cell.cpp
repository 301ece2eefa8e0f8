/*
 * Fills one line of the chat list with its menu, and one row of the list of blocked users. A
 * spoken line is built only when both the speaker's name and rank have arrived; other lines are
 * built at once. Build writes the text, then lets the line's payload replace or add to it, and
 * SayOf rewrites it again when a third person's name comes in. Cells are reused, so an answer is
 * checked against what the cell shows by then.
 */
#include "game/social/chat/chat_cell.h"

#include "game/battle/combat/battle_control.h"
#include "game/data/config/colors.h"
#include "game/data/sheets/place_type.h"
#include "game/display/main_menu_control.h"
#include "game/social/chat/chat_control.h"
#include "game/social/chat/setting_control.h"
#include "game/social/rank/rank_control.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/ui/widgets/scrolling.h"

namespace {

// Types whose lines have a player behind them: only for these are name and rank fetched, and only
// these open the menu.
constexpr int spoken = ChannelData::PRIVATE | ChannelData::GUILD | ChannelData::REGION | ChannelData::SERVER;

std::string Localized(const std::string& key) { return Text::Plain(MLocaleManager::GetOrNull(key).value_or(key)); }

}

// ---------------------------------------------------------------- a line

Color ChatCell::ColorOf(int type) {
  return ColorNamed("CHAT_" + std::string(NameOf(static_cast<ChannelData::TYPE>(type))), Color::Named("cream"));
}

void ChatCell::SetData(const Ptr<ChatData>& line) {
  _chatData = line;
  _rank.clear();
  _name.clear();
  tf_message->text.clear();
  if (tf_rank) tf_rank->text.clear();
  if (menuGO) menuGO->SetActive(false);
  if (pvpGO) pvpGO->SetActive(false);
  // Without a speaker there is nothing to wait for: the line is built with an empty name and shows
  // its message alone.
  if (!(line->type & spoken) || line->id.empty()) return Build();
  const Lease<ChatCell> use(this);
  // The two answers come in either order, and by then the cell may be gone or hold another line.
  // Without this test one speaker's name could stand before another's words.
  const auto isLate = [use, line] { return !use || use->_chatData != line; };
  UserControl::GetUserInfoData(line->id, [use, isLate](UserInfoData& speaker) {
    if (isLate()) return;
    use->_name = speaker.name;
    if (!use->_rank.empty()) use->Build();
  });
  RTDBRankControl::GetUserRank(line->id, [use, isLate](const RTDBRankData& places) {
    if (isLate()) return;
    // An empty _rank means "not answered yet". A player without a place therefore gets "-", or the
    // line would wait for its rank for good.
    use->_rank = places.p > 0 ? NumberText(places.p) : "-";
    if (!use->_name.empty()) use->Build();
  });
}

bool ChatCell::TellsAgain(const List<Lease<ChatCell>>& cells, const Ptr<ChatData>& line) {
  // Compares the objects, not their contents: it matches when the same ChatData comes round again.
  // SetData then starts afresh and asks for name and rank once more.
  const auto told = std::ranges::find_if(cells, [&](auto& cell) { return cell && cell->_chatData == line; });
  if (told == cells.end()) return false;
  (*told)->SetData(line);
  return true;
}

std::string ChatCell::Payload(const char* key) const {
  const auto* value = _chatData->data.Find(key);
  // An object or array counts as absent, so the callers deal with flat text alone.
  return value && !value->is_structured() ? PlainText(*value) : "";
}

void ChatCell::Say(const std::string& richText) { tf_message->text = richText; }

void ChatCell::Build() {
  tf_message->color = ColorOf(_chatData->type);
  if (tf_rank) {
    tf_rank->text = _rank;
    tf_rank->object->Parent()->SetActive(true);
  }
  const std::string words = Text::Plain(_chatData->msg), name = Text::Plain(_name);
  Say(_name.empty() ? words : Format(MLocaleManager::Get("CHAT_FORMAT"), _rank, name, words));
  const std::string kind = Payload(ChatControl::DATA_TYPE), thing = Payload(KEY);
  if (kind == "PVP_W" || kind == "PVP_L") {
    const std::string record = Format(MLocaleManager::Get(RECORD + kind), name, Text::Plain(Payload("T")));
    if (pvpGO) {
      pvpGO->SetActive(true);
      tf_pvp->text = record;
    }
    // Without a box for the record, the record takes the place of the message; with one, both can
    // show.
    if (!pvpGO) Say(record);
    if (pvpGO && _chatData->msg.empty()) tf_rank->object->Parent()->SetActive(false);  // the record says all
  }
  // The kinds below speak of a thing named under KEY; without it the text built so far stays.
  if (thing.empty()) return;
  // Until the answer that SayOf waits for is here, the text built above remains on show.
  if (kind == "REINFORCE") SayOf(Payload("S"), "CHAT_REINFORCE");
  if (kind == "ITEM") SayOf(Payload("S"), "CHAT_ITEM");
  if (kind == "AVATAR") SayOf(Payload("S"), "CHAT_AVATAR");
  if (kind != "MY_ITEM") return;
  tf_message->color = Color::Named("#9F9F9F");  // softer than what somebody says
  Say(Format(MLocaleManager::Get("CHAT_MY_ITEM"), Localized(thing), Payload("COUNT")));
}

// What befell somebody else: their name arrives later.
void ChatCell::SayOf(const std::string& user, const std::string& textKey) {
  const Lease<ChatCell> use(this);
  UserControl::GetUserInfoData(user, [use, line = _chatData, textKey](UserInfoData& who) {
    if (!use || use->_chatData != line) return;
    use->Say(
        Format(MLocaleManager::Get(textKey), Text::Plain(who.name), Localized(use->Payload(KEY)), use->Payload("LV")));
  });
}

void ChatCell::OnRecycle() {
  MUIItem::OnRecycle();
  // With no line held, answers still on their way no longer match and are dropped.
  _chatData = nullptr;
}

// ---------------------------------------------------------------- its menu

void ChatCell::OnClick() {
  const bool isSomebodyElse =
      _chatData && (_chatData->type & spoken) && !_chatData->id.empty() && _chatData->id != UserControl::userID();
  if (!menuGO || !isSomebodyElse) return;
  const auto list = object->Above<Scroll>();
  // Read before the menu is switched, since that can change the height of the content. A list that
  // stood at its end is left alone; otherwise the cell is scrolled into view.
  const bool staysAtEnd = list && list->Share().y < 0.001f;
  menuGO->SetActive(!menuGO->Active());
  if (!staysAtEnd) ShowWhole(*object->Get<Rect>());
}
void ChatCell::OnClickPVP() {
  MainMenuControl::HideChatScene();
  // Set before the move, so that the target is known by the time the place opens.
  BattleControl::PVPTargetID = _chatData->id;
  PlaceControl::Move(PLACE_TYPE::PVP, _chatData->id, 0, true);
}
void ChatCell::OnClickBan() { SettingControl::AddBan(_chatData->id); }
void ChatCell::OnClickWatch() { SettingControl::AddWatch(_chatData->id); }

// ---------------------------------------------------------------- the blocked

void ChatBanCell::SetData(const std::string& userID) {
  _userID = userID;
  tf_name->text.clear();
  const Lease<ChatBanCell> use(this);
  UserControl::GetUserInfoData(userID, [use, userID](UserInfoData& blocked) {
    if (use && use->_userID == userID) use->tf_name->text = blocked.name;
  });
}
void ChatBanCell::OnClickRemove() { SettingControl::RemoveBan(_userID); }
