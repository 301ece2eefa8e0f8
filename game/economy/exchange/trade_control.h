// What I sell to other players, what others ask, and the requests between us. The server changes it all; here it is
// read from the database.
#pragma once
#include "game/data/records/trade_data.h"
#include "lib/account/db_struct.h"

class ExchangeBuyCell;
class ExchangeBuyUI;
namespace M {
class JSONResponse;
struct Text;
}
struct InvenItemData;

struct TradeView {  // a trade in words
  Ptr<InvenItemData> item;
  std::string name, ability, enchant;
  static TradeView Of(const TradeData&), Of(const Ptr<InvenItemData>&);
  static void Write(const Ref<Text>& line, const std::string& words);  // without words the line leaves its room
  static void WritePrices(const TradeInfoData&, const Ref<Text>& least, const Ref<Text>& most, const Ref<Text>& last);
};

class TradeControl {
 public:
  using Reply = Callback<JSONResponse&>;
  using Trade = Ptr<TradeData>;
  static constexpr const char *TRADE_INFO_PATH = "tradeInfo/", *TRADE_PATH = "trade/", *TRADING_PATH = "trading/",
                              *ALARM_PATH = "MENU/TRADE/SELL";
  static bool SORT_ASSENDING;  // the cheapest listings; otherwise the dearest
  static Dict<std::string, Ptr<DBStruct<TradeInfoData>>> tradeInfoMap;
  static List<Lease<ExchangeBuyCell>> ExchangeBuyCellList;
  static Dict<std::string, Trade> TradingDataMap;  // my own
  static Event<> OnTradeDataChange;                // one of them has come or gone

  static void Init(), Dispose();
  static std::string GetTradeKey(const InvenItemData&);
  static Ptr<TradeInfoData> GetTradeInfoData(const InvenItemData&);
  static int GetTradeLimit();  // how many I may have at once

  // The catalogue of the browser: each thing that may be traded; each level of one.
  static void SetAllTradeInfo(ExchangeBuyUI&), SetTradeInfoWithLevel(const std::string& itemKey, ExchangeBuyUI&);
  static void SortExchangeBuyCellList(bool byLevel);

  static void Sell(const std::string& itemKey, const std::string& itemID, int count, int cost, Reply);
  static void Buy(const std::string& tradeID, Reply), Cancel(const std::string& tradeID, Reply),
      Return(const std::string& tradeID, Reply), Calculate(const std::string& tradeID, Reply = {});

 private:
  static Ptr<TradeInfoData> InfoAt(const std::string& tradeKey);
  static void OnAdded(const std::string& id, const Trade&), OnRemoved(const std::string& id, const Trade&),
      OnChanged(const std::string& id, const Trade&);
  static Dict<std::string, Ptr<TradeInfoData>> infos;  // by key, each bound to its place
  static Ptr<DBStruct<TradeData>> _myTradingDBS;
};
