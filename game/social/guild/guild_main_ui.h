// My guild at home: who we are, what the notice says, what each level gives, whom we fight.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/game.h"
#include "lib/core/refreshable_data.h"
#include "lib/ui/mui_item.h"

namespace M {
class JSONResponse;
}
struct CharacterUI;
struct GuildData;

class GuildMainUI : public MUIItem {
 public:
  enum class SUB_TAB { ENEMY, ALLIENCE, BUFF, STORY_BUFF };
  Ref<Text> tf_name, tf_level, tf_exp, tf_message, tf_master, tf_rank, tf_member, tf_power, tf_auto, tf_notice;
  Ref<Object> flagContainer, rightContainer, emptyGO, searchGO;
  Ref<Image> expGauge, reelectionBG;
  Color enableBGColor, disableBGColor;  // whether the master may be voted out
  Ref<TextField> if_guild;
  Dict<SUB_TAB, Ref<Object>> tabMarks;
  List<Ref<CharacterUI>> figures;  // in front of the hall
  void SetData(), Refresh(), OnClickTab(const std::string& subTab);
  void OnClickFlag(), OnClickAuto(), OnClickMessage(), OnClickNotice();
  void OnClickDonate(), OnClickWheel(), OnClickReelection(), OnClickSearch();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  void RefreshLocale() override { Refresh(); }
  NAMES(SUB_TAB, ENEMY, ALLIENCE, BUFF, STORY_BUFF)
  FIELDS(GuildMainUI, MUIItem, tf_name, tf_level, tf_exp, tf_message, tf_master, tf_rank, tf_member, tf_power, tf_auto,
         tf_notice, flagContainer, rightContainer, emptyGO, searchGO, expGauge, reelectionBG, enableBGColor,
         disableBGColor, if_guild, tabMarks, figures)
  METHODS(GuildMainUI, OnClickTab, OnClickFlag, OnClickAuto, OnClickMessage, OnClickNotice, OnClickDonate, OnClickWheel,
          OnClickReelection, OnClickSearch)

 private:
  void ShowFigures(), ShowFigure(size_t place), ShowMaster(), FillList(), Changed(JSONResponse&);
  SUB_TAB _subTab = SUB_TAB::BUFF;
  bool _isReelection = false;
  List<std::string> _inFront;  // members, in the order of the figures
};

class GuildBuffCell : public MUIItem {  // what one more level, or one more step of the guild's story, gives
 public:
  Ref<Group> cg;
  Ref<Text> tf_level, tf_buff;
  Ref<Object> doneGO;
  void SetData(GuildMainUI::SUB_TAB type, int level);
  FIELDS(GuildBuffCell, MUIItem, cg, tf_level, tf_buff, doneGO)
};

class GuildListSlotCell : public MUIItem {  // a guild that mine has marked
 public:
  Ref<Object> guildContainer;
  Ref<Text> tf_name, tf_level, tf_master;
  void SetData(const std::string& guildKey), OnClickRemove();
  FIELDS(GuildListSlotCell, MUIItem, guildContainer, tf_name, tf_level, tf_master)
  METHODS(GuildListSlotCell, OnClickRemove)

 private:
  void ShowGuild(const Ptr<GuildData>&);
  std::string _guildKey;
};

class GuildDonationPopup : public MUIItem {
 public:
  Ref<Text> tf_title, tf_D1Point, tf_D1Coin, tf_D1Cost, tf_D2Point, tf_D2Coin, tf_D2Cost, tf_D3Point, tf_D3Coin,
      tf_D3Cost;
  Ref<Image> icon_D1, icon_D2, icon_D3;  // of what each costs
  void SetData(), OnClickDonate(const std::string& donateKey);
  FIELDS(GuildDonationPopup, MUIItem, tf_title, tf_D1Point, tf_D1Coin, tf_D1Cost, tf_D2Point, tf_D2Coin, tf_D2Cost,
         tf_D3Point, tf_D3Coin, tf_D3Cost, icon_D1, icon_D2, icon_D3)
  METHODS(GuildDonationPopup, OnClickDonate)

 private:
  void ShowTitle();
};
