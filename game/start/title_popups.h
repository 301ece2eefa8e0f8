// What the title says when the way into the world is closed, or others stand before the player.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/account/server_info.h"
#include "lib/net/request.h"
#include "lib/ui/mui_item.h"

struct QueuePopup : MUIItem {
  Ref<M::Text> tf_count;
  float refreshTime = 5;  // seconds
  void SetData(int index);
  void OnClickExit();
  void OnBack() override {}  // the line is left by its button only
  void Created() override, Activated() override, Deactivated() override;
  FIELDS(QueuePopup, MUIItem, tf_count, refreshTime)
  METHODS(QueuePopup, OnClickExit)

 private:
  Task<> Ask(Cancel);
  void OnPosition(JSONResponse&);
  int _index = 0;
  Ptr<JSOCRequest> position;
  Cancel asking;
};

struct BanPopup : MUIItem {
  Ref<M::Text> tf_description;
  void SetData(const std::string& type, int64_t end);
  void OnClickDiscord();
  FIELDS(BanPopup, MUIItem, tf_description)
  METHODS(BanPopup, OnClickDiscord)
};

struct MaintainingPopup : MUIItem {
  Ref<M::Text> tf_description, tf_mail;
  void SetData(const ServerInfoData&);
  void OnClickMail(), OnClickNotice(), OnClickDiscord();
  FIELDS(MaintainingPopup, MUIItem, tf_description, tf_mail)
  METHODS(MaintainingPopup, OnClickMail, OnClickNotice, OnClickDiscord)
};
