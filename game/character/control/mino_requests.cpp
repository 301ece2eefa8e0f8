// What my character asks of the server.
#include "engine/sound/sound.h"
#include "game/battle/skills/skill_control.h"
#include "game/character/control/mino_control.h"
#include "game/data/config/hero.h"
#include "game/data/records/mino_data.h"
#include "game/items/inventory/preset_control.h"
#include "game/ui/notices/log_message_ui.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/net/request.h"

namespace {

// Handed to Send where no caller cares about the answer, so a refusal by the server goes unnoticed
// here as well.
void Ignore(JSONResponse&) {}

// Turns a callback without arguments into a reply handler. The closure keeps its own copy of
// `then`, as the answer can come after the caller has returned; an unsuccessful answer ends here
// without a word.
MinoControl::Reply OnSuccess(Callback<> then) {
  return [then](JSONResponse& answer) {
    if (answer.IsSuccess()) then();
  };
}

}

void MinoControl::SetNick(const std::string& nick) { Ask("Mino.SetNick", nick)->Send(&Ignore); }
void MinoControl::LearnSkill(const std::string& category, const std::string& skillName, int level,
                             const List<int>& userIndex, Reply completeHandler) {
  // The handler gets the raw answer, failures included, so it has to ask IsSuccess itself.
  Ask("Mino.LearnSkill", category, skillName, level, userIndex)->Send(completeHandler);
}
void MinoControl::AccelSkill(const std::string& skillName, const std::string& costType, int value,
                             Callback<> completeHandler) {
  // Captured by value, since the parameters may be gone when the answer arrives. On failure
  // neither the message nor completeHandler follows.
  Ask("Mino.AccelSkill", skillName, costType, value)->Send(OnSuccess([=] {
    LogMessageUI::Show(Format(MLocaleManager::Get("ACCEL_COMPLETE"), value));
    completeHandler();
  }));
}
void MinoControl::ActiveSkill(const std::string& skillName) { Ask("Mino.ActiveSkill", skillName)->Send(&Ignore); }
void MinoControl::SetCustomData(const Dict<std::string, int>& customDataDic) {
  Ask("Mino.SetCustomData", customDataDic)->Send(&Ignore);
}
void MinoControl::SetTarget(const std::string& targetId, Reply callback) {
  // The tapped goal is dropped at once, not with the answer: while it is set, FollowServer ignores
  // paths of my character that end elsewhere.
  goal = {};
  Ask("Mino.SetTarget", targetId)->SetShowLoadingUI(false)->Send(callback);
}
void MinoControl::Revival(bool isDirect, Reply callback) { Ask("Mino.Revival", isDirect)->Send(callback); }
// Tells the server alone. The local `auto_` flag isn't touched, so EndAuto clears it before it
// calls this.
void MinoControl::SetAuto(bool isAuto, float range, Reply callback) {
  Ask("Mino.Auto", isAuto, range)->SetRequestType(BridgeEventType::DIRECT)->Send(callback);
}
void MinoControl::SetCA(bool CA, Reply callback) {
  Ask("Mino.CA", CA)->SetRequestType(BridgeEventType::DIRECT)->Send(callback);
}
void MinoControl::StatUp(const std::string& stat, int count, Reply callback) {
  Ask("Mino.StatUp", stat, count)->Send(callback);
}
void MinoControl::StatReset(Reply callback) { Ask("Mino.StatReset")->Send(callback); }
void MinoControl::EffectUp(const std::string& effectKey, Reply callback) {
  Ask("Mino.EffectUp", effectKey)->Send(callback);
}

void MinoControl::RegistSkill(const std::string& skill) {
  // With no slot free the name comes back empty: the player is told, and no request goes out.
  const std::string slot = PresetControl::GetEmptySkillSlot();
  if (slot.empty()) return LogMessageUI::Show(MLocaleManager::Get("SKILL_SLOT_FULL"));
  RegistSkill(skill, slot);
}
void MinoControl::RegistSkill(const std::string& skill, const std::string& slot) {
  // The preset is the one my data holds at the moment of the call. Sound and reset wait for
  // success, so a refused skill keeps its active time.
  Ask("Mino.RegistSkill", skill, MyMinoData()->preset->si, slot)->Send(OnSuccess([skill] {
    Sound::Play("UI_EQUIP");
    SkillControl::ResetActiveTime(skill);
  }));
}
void MinoControl::UnregistSkill(const std::string& slot) {
  Ask("Mino.UnregistSkill", MyMinoData()->preset->si, slot)->Send(OnSuccess([] { Sound::Play("UI_EQUIP"); }));
}
void MinoControl::ActiveCore(const std::string& key, int costType, Reply callback) {
  Ask("Mino.ActiveCore", key, costType)->Send(callback);
}
void MinoControl::GetKill(Reply callback) { Ask("Mino.GetKill")->Send(callback); }
void MinoControl::DeadRestore(const std::string& type, const std::string& key, Reply callback) {
  Ask("Mino.Restore", type, key)->Send(callback);
}
void MinoControl::MoveNext(Vec3 target, Reply callback) {
  // The height isn't sent: (3, 1.5, 7) goes out as [3, 7].
  Ask("Mino.MN", List<float>{target.x, target.z})->SetShowLoadingUI(false)->Send(callback);
}
