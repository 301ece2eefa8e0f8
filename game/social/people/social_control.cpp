/*
 * Sends posts and presents for other players' boards to the server, and loads older records about
 * the player into RecordChannelData. That channel may be null, in which case nothing is loaded.
 */
#include "game/social/people/social_control.h"

#include "game/data/records/chat_data.h"
#include "lib/account/db_struct.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/net/answer.h"
#include "lib/net/records/record_player.h"
#include "lib/ui/popups.h"

constinit Ptr<ChannelData> SocialControl::RecordChannelData;
std::string SocialControl::CurrentMessageType = "NOTICE";

void SocialControl::Post(const std::string& userId, const std::string& msg, Reply done) {
  Ask("Social.PostToBoard", userId, msg)->Send([done](JSONResponse& answer) {
    if (answer.IsSuccess()) done(answer);
  });
}
// Unlike Post, it hands on failed replies too.
void SocialControl::Present(const std::string& userId, const std::string& item, Reply reply) {
  Ask("Social.Present", userId, item)->Send(std::move(reply));
}

void SocialControl::RegisterRecords() {
  CommandRecordPlayer::Register("BOARD_NEWS", [](CommandRecordPlayer&, const RecordItemData&) { Toast("BOARD_NEWS"); });
}
void SocialControl::Dispose() {
  // The member is emptied first, so a second Dispose does nothing.
  if (auto channel = std::exchange(RecordChannelData, nullptr)) channel->Dispose();
}
void SocialControl::LoadRecordBefore(int64_t time, int count) {
  if (!RecordChannelData) return;
  // Asks for the last count records up to and including time. The callback holds its own pointer
  // to the channel, which therefore outlives a Dispose in between.
  Make<DBStruct<ChatData>>(UserControl::userID() + RECORD_PATH, FirebaseControl::run)
      ->SetOrderByChild("t")
      ->SetEndAt(static_cast<double>(time))
      ->SetLimitToLast(count)
      ->GetValueAsyncAsChildren(
          [channel = RecordChannelData](const List<Ptr<ChatData>>& records) { channel->LoadedChatData(records); });
}
