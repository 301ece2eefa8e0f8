#include "game/progress/reward/reward_item_ui.h"

void RewardItemUI::SetData(const KeyValueData&, bool) {}
void RewardItemUI::SetData(const List<KeyValueData>&, bool) {}
void RewardItemUI::SetData(const std::string&, int) {}
void RewardItemUI::SetResult(int) {}
void RewardItemUI::SetSelect(bool) {}
void RewardItemUI::OnClickItem() {}
