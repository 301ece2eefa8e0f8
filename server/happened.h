// Something happened in a player's life that quests and missions may count.
#pragma once
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/condition_asset.h"
#include "server/changes.h"

namespace server {

class Sheets;
struct World;

using Facts = M::Dict<std::string, std::string>;  // by what a condition's `key` names: "KEY", "MAP", "REGION"
bool AreMet(const M::List<ConditionAssetData>&, const Facts&);  // every MUST, and one of the ANY

// The word is that of the rows' `mission`.
void Happened(World&, Changes&, std::string_view word, const Facts&, int count);

M::List<std::string> FoesAskedFor(const World&, const Player&);  // by quests that are open
// How many more of it an open main quest would count; 0: none asks for it.
int StillCounted(const World&, const Player&, std::string_view word, const Facts&);

void Attend(World&, Changes&);  // today, if they haven't yet
void AttendAtMidnight(World&);  // each that comes: whoever plays on

MissionValueData MissionOf(const World&, const Player&, const MissionAssetData&);  // its record: anew in each period
void SetMission(Changes&, const std::string& key, const MissionValueData&);
void CountMission(World&, Changes&, const std::string& key, int by);  // one that no word counts: "SIDE", "D_E_RUIN"

M::Ptr<QuestData> QuestOf(const QuestAssetData&);  // as it begins

// Untold: who is looking on must be told. False: the story has no step after this.
void OpenStep(const Sheets&, Player&, int step);
bool OpenStepAfter(const Sheets&, Player&, int step);
bool OpenNextStep(const Sheets&, Player&);     // once all main quests of the step are paid
void CountWhatIsDone(const Sheets&, Player&);  // before its chapter asked for it

}
