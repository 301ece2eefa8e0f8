#include "lib/presentation/classes.h"

#include "lib/presentation/game_camera_moving.h"

namespace M {

void RegisterPresentation() { Register<GameCameraMoving, ExplorationCamera, EditorCamera>(); }

}
