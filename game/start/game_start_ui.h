// The title: signs the player in, shows the server, and leads into the world.
#pragma once
#include "game/game.h"
#include "game/start/server_list.h"
#include "lib/account/auth_control.h"
#include "lib/ui/mui_item.h"

struct AccountPopup;

struct GameStartUI : MUIItem, LoadColors {
  Ref<Object> initGO, logInGO, recommandGO;  // not signed in yet; ready to start; a server for this region
  Ref<M::Text> tf_server;
  Ref<Image> stateIcon;

  void SetData();
  void OnClickLogIn(), OnClickAccount(), OnClickServer(), OnClickStart();
  void Deactivated() override, Dispose() override;
  FIELDS(GameStartUI, MUIItem, LoadColors, initGO, logInGO, recommandGO, tf_server, stateIcon)
  METHODS(GameStartUI, OnClickLogIn, OnClickAccount, OnClickServer, OnClickStart)

 private:
  Task<> Prepare(Cancel), ServerInfoRefresh(Cancel), LookForServer(Cancel), ServerConnectInternalAsync(Cancel),
      Connect(), StartInternal(Cancel);
  void SetServer(), OnServerInfo(ServerInfoData&, const Events&), OnConditions(bool accepted);
  void OnAuthState(const AuthControl::STATE&), CloseAccountPopup();

  Cancel use;  // ends what was begun in this use of the screen: it is pooled
  bool isProcessing = false, isStartAwaited = false;
  Lease<AccountPopup> accountPopup;
  Ptr<ServerInfoData> serverInfoData;
  Ptr<DBStruct<ServerInfoData>> place;
};
