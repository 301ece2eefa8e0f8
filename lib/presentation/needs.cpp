/*
 * Holds the hooks through which the game is asked. They start as null or empty at compile time, so
 * no later initialiser can wipe out what the game has put in.
 */
#include "lib/presentation/needs.h"

namespace M {

constinit CameraGesture (*PresentationNeeds::cameraGesture)() = nullptr;
constinit bool (*PresentationNeeds::isBaseMode)() = nullptr;
constinit Event<> PresentationNeeds::onScreenMode;
constinit Event<> PresentationNeeds::onPlaceOut;
constinit PanRect (*PresentationNeeds::cameraBounds)() = nullptr;
constinit void (*PresentationNeeds::showValue)(int value, Vec3 place) = nullptr;
constinit Ref<ICharacterActor> (*PresentationNeeds::character)(const std::string& id) = nullptr;

}
