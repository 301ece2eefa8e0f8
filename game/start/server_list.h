// The servers by region: how full each is, and where the player has a character.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/account/server_info.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/buttons.h"

// The colours sit in a struct of their own, so whatever derives from it carries them as fields and
// can call Of directly. Of is const and takes both thresholds from its caller: no limit is stored
// here.
struct LoadColors {
  Color gray, green, yellow, red;  // closed; much room, little room, none
  Color Of(const ServerInfoData&, int players, float busyFrom, float fullFrom) const;  // shares of its room
  FIELDS(LoadColors, gray, green, yellow, red)
};

// A cell is its own LoadColors, which FIELDS names as a second base beside MUIItem.
struct ServerInfoCell : MUIItem, LoadColors {
  static constexpr const char* SERVER = "SERVER_";
  Ref<MButton> button;
  Ref<Image> stateIcon;
  Ref<M::Text> tf_serverName, tf_characterName;
  Ref<Object> recommandGO, characterGO;

  void SetData(const std::string& serverID, Ptr<ServerInfoData>);
  void SetSelect(bool isSelect) { button->SetSelect(isSelect); }
  void OnClickCell();
  // It makes no difference which data or event calls: the cell draws itself anew as a whole.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(ServerInfoCell, MUIItem, LoadColors, button, stateIcon, tf_serverName, tf_characterName, recommandGO,
         characterGO)
  METHODS(ServerInfoCell, OnClickCell)

 private:
  // Both take the Ptr by value, so the data lives on while the routine is suspended, even if the
  // cell is given another server meanwhile.
  Task<> Count(Ptr<ServerInfoData>), FindCharacter(Ptr<ServerInfoData>);
  void Refresh();
  std::string _serverID;
  Ptr<ServerInfoData> _serverInfoData;
  // Reads 0 until something sets it.
  int _ccu = 0;
};

struct ServerInfoPopup : MUIItem {
  static constexpr float highest = 800;  // the list; then it scrolls
  Ref<Scroll> list;
  Ref<Object> asiaContainer, europeContainer, americaContainer;
  void SetData(), Dispose() override;
  FIELDS(ServerInfoPopup, MUIItem, list, asiaContainer, europeContainer, americaContainer)

 private:
  void OnServers(ServerInfoSetData&, const Events&), Clear();
  // The result refers to a Ref and is no copy, so it must not outlive the popup.
  const Ref<Object>& ColumnOf(std::string_view serverID) const;
  Ptr<ServerInfoSetData> serverInfoSetData;
  Ptr<DBStruct<ServerInfoSetData>> dBStruct;
  // By string key, so a key has at most one cell; the leases are held here for as long as their
  // entries stand.
  Dict<std::string, Lease<ServerInfoCell>> _cellDic;
};
