// What is left on others' boards, and which page of the messages opens.
#pragma once
#include "engine/base/call.h"
#include "game/game.h"
#include "lib/net/request.h"

struct ChannelData;

ENUM(MESSAGE_TYPE, NOTICE, ASSET_MAIL, MAIL, SHOP, HISTORY)

class SocialControl {
 public:
  using Reply = Callback<JSONResponse&>;
  static std::string CurrentMessageType;  // of MESSAGE_TYPE, for the message screen

  static constexpr const char* RECORD_PATH = "/record";
  static Ptr<ChannelData> RecordChannelData;  // hears what was recorded about me; none: nobody wants to know

  static void Init() {}
  static void Dispose(), RegisterRecords();
  static void LoadRecordBefore(int64_t time, int count);
  static void Post(const std::string& userId, const std::string& msg, Reply done = {});  // only when it was done
  static void Present(const std::string& userId, const std::string& item, Reply = {});
};
