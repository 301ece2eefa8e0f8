#include "game/character/classes.h"

#include "game/character/actors/bodies.h"
#include "game/character/actors/character_ui.h"
#include "game/character/actors/mino.h"
#include "game/character/actors/overlays.h"
#include "game/character/records.h"
#include "game/ui/hud/joystick_ui.h"

void RegisterCharacters() {
  Register<Character, Mino, MinoPresentation, MinoBody, Custom, PetBody>();
  Register<CharacterUI, MinoUI, CharacterSignboard, CastGauge, HPGauge, JoystickUI>();
  RegisterCharacterRecords();
}
