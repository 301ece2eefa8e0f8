// How likely each result of a kind of draw is, in per cent.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"
#include "lib/assets/sheet.h"

struct OddsAssetData;

struct OddsControl {
  using Rates = Dict<std::string, int>;
  static Dict<std::string, float> GetPercent(const std::string& oddsType, const Rates& bonusRate = {});  // by result
  static Dict<int, float> GetPercentWithCountKey(const std::string& oddsType);
  static List<Ptr<OddsAssetData>> GetOddsAssetList(const std::string& oddsType);  // in the order of the sheet
  static List<std::string> GetOddsResultList(const std::string& oddsType), GetOddsKeyList(const std::string& oddsType);
};
