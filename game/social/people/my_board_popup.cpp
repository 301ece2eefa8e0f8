/*
 * Shows one player's board with its greeting, points and posts, and lets the owner edit the
 * greeting while guests write or give presents. SetData resets the popup for an owner, then Bind
 * attaches listeners to three database paths. New posts come in through OnPost, while LoadPost
 * fetches older ones by a separate query that ends at oldestKey. The greeting is written straight
 * to the database, but posts and presents go through SocialControl. OnRecycle closes the listeners
 * and gives back the character data that SetData registered.
 */
#include "game/social/people/my_board_popup.h"

#include "engine/cloud/tree.h"
#include "game/data/config/general.h"
#include "game/data/names.h"
#include "game/data/records/place_data.h"
#include "game/items/info/item_select_popup.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/social/people/social_control.h"
#include "game/ui/popups/info_popups.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/player_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"

const List<std::string> MyBoardPopup::GIFT_TAG{"GIFT"};

namespace {

// One limit for both the owner's greeting and a guest's words.
int MostLetters() { return ConfigManager::Number("GUILD_NOTI_MAX", 100); }

template <class T> void End(Ptr<DBStruct<T>>& place) {
  // The member is emptied before Dispose runs, so code reached from there finds null, and a second
  // End does nothing.
  if (auto ended = std::exchange(place, nullptr)) ended->Dispose();
}

}

// ---------------------------------------------------------------- one post

void MyBoardItemUI::SetData(const Ptr<PostData>& post) {
  _postData = post;
  // The keys are the names of the kinds: a post of kind W lights the entry "W" and turns the
  // others off.
  for (auto& [kind, background] : BGDic) background->SetActive(kind == NameOf(post->k));
  if (post->k == PostData::N) {
    tf_level->text = "Lv.??";
    tf_name->text = MLocaleManager::Get(post->s);
  } else {
    // A reused row would otherwise show the previous guest until the reply comes.
    tf_level->text = tf_name->text = "";
    const Lease<MyBoardItemUI> use(this);
    UserControl::GetUserInfoData(post->s, [use, post](UserInfoData& guest) {
      // The row may be gone or hold another post by now; the lease tells the first, the comparison
      // the second.
      if (!use || use->_postData != post) return;
      use->tf_level->text = "Lv." + NumberText(guest.level);
      use->tf_name->text = guest.name;
    });
  }
  tf_msg->text = Words();
  tf_time->text = MUtilTime::ToElapseTime(post->t);
}
std::string MyBoardItemUI::Words() const {
  switch (_postData->k) {
    case PostData::N:
      // With "OPEN" in m, the text looked up is "NOTICE_OPEN".
      return MLocaleManager::Get(NOTICE + _postData->m);
    case PostData::W:
      return MLocaleManager::Get("POST_WATERING");
    case PostData::P:
      return Format(MLocaleManager::Get("POST_PRESENT"), MLocaleManager::Get(_postData->m));
    default:
      return MUtilString::OneLine(_postData->m);
  }
}
void MyBoardItemUI::OnClickMessage() {
  // A notice keeps a text key in s, not a user ID, so there is no player to show.
  if (_postData->k != PostData::N) ShowPlayer(_postData->s);
}
void MyBoardItemUI::OnRecycle() {
  MUIItem::OnRecycle();
  // Makes a late reply in SetData fail its comparison with the post.
  _postData = nullptr;
}

// ---------------------------------------------------------------- the board

Lease<MUIItem> MyBoardPopup::Open(SpotObject& spot, const std::string&) {
  auto board = MUIManager::AddAbsoluteUI<MyBoardPopup>();
  if (board) board->SetData(spot.data->ext.As<std::string>());
  return board;
}

void MyBoardPopup::Created() {
  MUIItem::Created();
  // Added here and not in SetData, which would add them again for each board shown.
  if_message->onSubmit.Add({this, &MyBoardPopup::SaveMessage});
  if_message->onChange.Add({this, &MyBoardPopup::ShowWhetherSaved});
}

void MyBoardPopup::SetData(const std::string& userID) {
  _userID = userID;
  _lastLoadedPostKey.clear();
  oldestKey.clear();
  _isLastPost = false;
  boardType = userID == UserControl::userID() ? MY : OTHER;
  const bool isMine = boardType == MY;
  messageEditGO->SetActive(isMine);
  presentGO->SetActive(!isMine);
  postGO->SetActive(!isMine);
  if_message->object->Get<Rect>()->hits = isMine;  // others only read it
  if_message->holder->text = MLocaleManager::Get(isMine ? "BOARD_GREETING" : "BOARD_NO_GREETING");
  // Paired with ReleaseCharacterData in OnRecycle, which needs the same ID.
  modelViewerUI->SetData(PlayerControl::RegistPlayerData(userID, DataControl::RTDB)->MinoData);
  const Lease<MyBoardPopup> use(this);
  tf_title->text.clear();
  UserControl::GetUserInfoData(userID, [use, userID](UserInfoData& owner) {
    if (use && use->_userID == userID) use->tf_title->text = owner.name;
  });
  // Emptied together with the field below: as both are equal, OnMessage takes the field for
  // untouched and fills in the stored greeting.
  greeting.clear();
  tf_point->text = "0";
  if_message->Set("");
  if_guest->Set("");
  MUtilTransform::RecycleAllChildTransform(postContainer);
  emptyGO->SetActive(false);
  // Comes last, so that whatever the listeners bring lands on a board already cleared.
  Bind();
}

void MyBoardPopup::Bind() {
  _DBSPoint = Make<DBStruct<int>>(_userID + "/point", FirebaseControl::run);
  _DBSPoint->AddValueChangeListener({this, &MyBoardPopup::OnPoint});
  _DBSMsg = Make<DBStruct<std::string>>(_userID + "/msg", FirebaseControl::run);
  _DBSMsg->AddValueChangeListener({this, &MyBoardPopup::OnMessage});
  _DBSPost = Make<DBStruct<PostData>>(_userID + "/board", FirebaseControl::run);
  _DBSPost->SetOrderByKey()->SetLimitToLast(loadNum);
  _DBSPost->AddChildAddListener({this, &MyBoardPopup::OnPost});
  // An empty board gives the child listener nothing to report, so a snapshot is asked for to learn
  // that there are no posts.
  _DBSPost->GetChildrenSnapshotAsync({Lease<MyBoardPopup>(this), &MyBoardPopup::ShowWhetherEmpty});
}
void MyBoardPopup::OnRecycle() {
  MUIItem::OnRecycle();
  End(_DBSPoint);
  End(_DBSMsg);
  End(_DBSPost);
  End(older);
  // An empty ID means nothing is registered. The exchange clears it, so the data is released once
  // for each SetData.
  if (!_userID.empty()) PlayerControl::ReleaseCharacterData(std::exchange(_userID, {}));
}

void MyBoardPopup::OnPoint(const std::string&, const int& point) { tf_point->text = NumberText(point); }
void MyBoardPopup::OnMessage(const std::string&, const std::string& stored) {
  // Text the owner is still typing is kept. With "Hi" stored and "Hi there" in the field, an
  // incoming "Hello" changes greeting alone, and the button goes on offering to save.
  const bool isUntouched = if_message->Get() == greeting;
  greeting = MUtilString::OneLine(stored);
  if (isUntouched) if_message->Set(greeting);
  ShowWhetherSaved(if_message->Get());
}
void MyBoardPopup::ShowWhetherSaved(const std::string& written) {
  tf_edit->text = MLocaleManager::Get(written == greeting ? "BOARD_EDIT" : "BOARD_SAVE");
}

// ---------------------------------------------------------------- its posts, the newest on top

Lease<MyBoardItemUI> MyBoardPopup::Add(const Ptr<PostData>& post) {
  auto item = MUIManager::Spawn<MyBoardItemUI>(postContainer);
  if (item) item->SetData(post);
  emptyGO->SetActive(false);
  return item;
}
void MyBoardPopup::ShowWhetherEmpty(const List<Snapshot>& posts) {  // one may have come meanwhile
  emptyGO->SetActive(posts.empty() && oldestKey.empty());
}
void MyBoardPopup::OnPost(const std::string& key, const Ptr<PostData>& post) {
  // Keys up to the last one shown are skipped, so no post appears twice: after "9", both "8" and
  // "9" are known and "10" is new.
  const bool isKnown = !_lastLoadedPostKey.empty() && !KeyOrder()(_lastLoadedPostKey, key);  // "10" is behind "9"
  if (!post || isKnown) return;
  Arrange({Add(post)}, Cancel());
  _lastLoadedPostKey = key;
  // Posts arrive in ascending key order, so the first to come is the oldest shown, and later ones
  // leave this alone.
  if (oldestKey.empty()) oldestKey = key;
}

void MyBoardPopup::LoadPost() {
  // Nothing to fetch: the start was reached, a query is under way, or no post is shown to count
  // back from. The loader still has to be told, or it would go on waiting.
  if (_isLastPost || older || oldestKey.empty()) return loader->LoadComplete();
  older = Make<DBStruct<PostData>>(_userID + "/board", FirebaseControl::run);
  const Lease<MyBoardPopup> use(this);
  // The end is inclusive, so with loadNum at 10 it asks for 11: ten older posts and the one
  // already on the board.
  older->SetOrderByKey()->SetEndAt(oldestKey)->SetLimitToLast(loadNum + 1);  // with the oldest shown
  older->GetChildrenSnapshotAsync({use, &MyBoardPopup::OnOlder}, [use](auto&) {
    if (use) {
      // Without this, older would stay set and LoadPost would turn away each later call.
      End(use->older);
      use->loader->LoadComplete();
    }
  });
}
void MyBoardPopup::OnOlder(const List<Snapshot>& posts) {
  // Copied, because oldestKey moves on within the loop while the comparison needs the former
  // value.
  const std::string shown = oldestKey;
  // Snapshots run from old to new, so they are walked backwards to continue downwards from the
  // oldest shown. Three of them are visited as 2, 1, 0, and the test before the decrement stops it
  // at zero.
  for (size_t i = posts.size(); i-- > 0;) {
    if (posts[i].key == shown) continue;
    Quietly("MyBoardPopup", [&] {
      auto post = Make<PostData>();
      FromText(*post, posts[i].json);
      Add(post);
    });
    // Set outside Quietly, so paging moves past this post whatever became of it in there.
    oldestKey = posts[i].key;
  }
  // With loadNum at 10, eleven posts mean there may be more, while ten or fewer mean the start of
  // the board was reached.
  _isLastPost = static_cast<int>(posts.size()) <= loadNum;
  End(older);
  loader->LoadComplete();
}

// ---------------------------------------------------------------- its buttons

void MyBoardPopup::OnClickEditMessage() {
  const std::string written = if_message->Get();
  // One button with two uses: unchanged text gets the cursor, changed text is saved.
  if (written == greeting)
    if_message->Focus();
  else
    SaveMessage(written);
}
void MyBoardPopup::SaveMessage(const std::string& typed) {
  // Submitting the field leads here as well as the button, so the owner is checked here.
  if (boardType != MY || !_DBSMsg) return;
  if (BanControl::IsBanWord(typed)) return Toast("CAN_NOT_USE_BAN_WORD");
  // Set before the write, so when the listener reports the new value, OnMessage finds field and
  // greeting equal.
  greeting = MUtilString::ParseToName(typed, MostLetters());
  if_message->Set(greeting);
  ShowWhetherSaved(greeting);
  _DBSMsg->SetData(greeting);
  Toast("BOARD_MESSAGE_SAVED");
}

void MyBoardPopup::OnClickPost() {
  const std::string typed = if_guest->Get();
  if (boardType == MY) return;
  if (Trim(typed).empty()) return Toast("ENTER_THE_TEXT");
  if (BanControl::IsBanWord(typed)) return Toast("CAN_NOT_USE_BAN_WORD");
  SocialControl::Post(_userID, MUtilString::ParseToName(typed, MostLetters()),
                      [use = Lease<MyBoardPopup>(this), typed](JSONResponse&) {
                        // Post calls this on success alone, so a failed post keeps its text; so
                        // does a field the guest has changed meanwhile.
                        if (use && use->if_guest->Get() == typed) use->if_guest->Set("");
                      });
}
void MyBoardPopup::OnClickPresent() {
  const auto picker = MUIManager::ShowPopup<ItemSelectPopupUI>();
  if (!picker) return;
  picker->SetData(ITEM_SELECT_TYPE::GIFT, GIFT_TAG,
                  [owner = _userID](const Ptr<InvenItemData>& item) { SocialControl::Present(owner, item->key); });
}
void MyBoardPopup::OnClickClose() { SubSceneControl::Back(); }
