// The board on an island: its owner, a greeting, and what guests have left.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/presentation/model_viewer_ui.h"
#include "lib/account/db_struct.h"
#include "lib/ui/widgets/scrolling.h"

struct InvenItemData;
class SpotObject;

struct PostData : Counted {                  // what a guest has left on a board
  std::string s;                             // who; of a notice the key of a text
  enum PostKind : int { N, G, W, P } k = N;  // a notice, words, watering, a present
  int64_t t = 0;
  int p = 0;
  std::string m;  // of a notice the end of its key; a guest's words; which present
  NAMES(PostKind, N, G, W, P)
  FIELDS(PostData, s, k, t, p, m)
};

class MyBoardItemUI : public MUIItem {  // one post
 public:
  static constexpr const char* NOTICE = "NOTICE_";
  Dict<std::string, Ref<Object>> BGDic;  // by kind
  Ref<Text> tf_level, tf_name, tf_msg, tf_time;
  void SetData(const Ptr<PostData>&), OnClickMessage();
  void OnRecycle() override;
  FIELDS(MyBoardItemUI, MUIItem, BGDic, tf_level, tf_name, tf_msg, tf_time)
  METHODS(MyBoardItemUI, OnClickMessage)

 private:
  std::string Words() const;
  Ptr<PostData> _postData;
};

class MyBoardPopup : public MUIItem {
 public:
  enum BOARD_TYPE : int { MY, OTHER } boardType = MY;
  static const List<std::string> GIFT_TAG;
  Ref<Text> tf_title, tf_point, tf_edit;
  Ref<TextField> if_message, if_guest;  // the greeting; what I leave
  Ref<Object> messageEditGO, presentGO, postGO, postContainer, emptyGO;
  Ref<ModelViewerUI> modelViewerUI;
  Ref<MScrollDataLoader> loader;
  int loadNum = 10;

  static Lease<MUIItem> Open(SpotObject&, const std::string& eventKey);
  void SetData(const std::string& userID);
  void OnClickEditMessage(), OnClickPost(), OnClickPresent(), OnClickClose(), LoadPost();
  void Created() override, OnRecycle() override;
  FIELDS(MyBoardPopup, MUIItem, tf_title, tf_point, tf_edit, if_message, if_guest, messageEditGO, presentGO, postGO,
         postContainer, emptyGO, modelViewerUI, loader, loadNum)
  METHODS(MyBoardPopup, OnClickEditMessage, OnClickPost, OnClickPresent, OnClickClose, LoadPost)

 private:
  void Bind(), SaveMessage(const std::string&), ShowWhetherSaved(const std::string&);
  void OnPoint(const std::string&, const int&), OnMessage(const std::string&, const std::string&);
  void OnPost(const std::string& key, const Ptr<PostData>&), OnOlder(const List<Snapshot>&);
  void ShowWhetherEmpty(const List<Snapshot>&);
  Lease<MyBoardItemUI> Add(const Ptr<PostData>&);
  std::string _userID, greeting;  // as it is stored
  Ptr<DBStruct<int>> _DBSPoint;
  Ptr<DBStruct<std::string>> _DBSMsg;
  Ptr<DBStruct<PostData>> _DBSPost, older;
  std::string _lastLoadedPostKey, oldestKey;  // the newest shown, and the other end
  bool _isLastPost = false;
};
