#include "lib/presentation/classes.h"

#include "lib/presentation/animation_base.h"
#include "lib/presentation/auto_recycle_particle.h"
#include "lib/presentation/game_camera_moving.h"
#include "lib/presentation/lifetime.h"
#include "lib/presentation/material_property_tweener.h"
#include "lib/presentation/motion_gauge.h"

namespace M {

void RegisterPresentation() {
  Register<GameCameraMoving, ExplorationCamera, EditorCamera>();
  Register<AnimationControllerBase, AutoRecycleParticle, MaterialPropertyTweener, MDestroyer, AudioActivator,
           MotionGauge>();
}

}
