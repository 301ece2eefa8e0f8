// One line of the chat: who says it, and what. A touch opens what can be done about the speaker.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct ChatData;

class ChatCell : public MUIItem {
 public:
  static constexpr const char *KEY = "KEY", *RECORD = "RECORD_";
  Ref<Text> tf_message, tf_rank, tf_pvp;  // the short lines above the menu have the message alone
  Ref<Object> menuGO, pvpGO;
  static Color ColorOf(int channelType);
  void SetData(const Ptr<ChatData>&);
  // True: one of them tells of it already, and now tells more.
  static bool TellsAgain(const List<Lease<ChatCell>>&, const Ptr<ChatData>&);
  void OnClick(), OnClickPVP(), OnClickBan(), OnClickWatch();
  void OnRecycle() override;
  FIELDS(ChatCell, MUIItem, tf_message, tf_rank, tf_pvp, menuGO, pvpGO)
  METHODS(ChatCell, OnClick, OnClickPVP, OnClickBan, OnClickWatch)

 private:
  void Build(), Say(const std::string& richText), SayOf(const std::string& user, const std::string& textKey);
  std::string Payload(const char* key) const;  // empty: there is none
  Ptr<ChatData> _chatData;                     // a late answer counts only for the line that asked
  std::string _rank, _name;
};

class ChatBanCell : public MUIItem {  // somebody whose lines I don't want to read
 public:
  Ref<Text> tf_name;
  void SetData(const std::string& userID), OnClickRemove();
  FIELDS(ChatBanCell, MUIItem, tf_name)
  METHODS(ChatBanCell, OnClickRemove)

 private:
  std::string _userID;
};
