#pragma once
#include "game/character/actors/character.h"
#include "lib/net/records/record_player.h"

void RegisterCharacterRecords();  // what the server says about who stands, walks, acts, dies and rises

// A blow or a death that the server told before it said how much health there is, or before I came here.
bool IsPast(const CommandRecordPlayer&, const Character& struck);

// Carried out only when the sender is in the place: Register("STOP", Of<…>).
template <void (*apply)(Character&, const RecordItemData&)>
void Of(CommandRecordPlayer& player, const RecordItemData& item) {
  if (auto sender = player.Sender<Character>(); sender && sender->characterData) apply(*sender, item);
}
