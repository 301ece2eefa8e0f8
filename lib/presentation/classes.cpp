/*
 * Makes the component types of the included headers known to Register through a single function,
 * one call for each group of related classes.
 */
#include "lib/presentation/classes.h"

#include "lib/core/object_pool.h"
#include "lib/presentation/animation_base.h"
#include "lib/presentation/auto_recycle_particle.h"
#include "lib/presentation/camera/game_camera_moving.h"
#include "lib/presentation/camera/touch_camera.h"
#include "lib/presentation/lifetime.h"
#include "lib/presentation/material_property_tweener.h"
#include "lib/presentation/motion_gauge.h"
#include "lib/presentation/scenery/shape_area.h"
#include "lib/presentation/scenery/vertex_light_control.h"
#include "lib/presentation/scenery/vertex_manager.h"

namespace M {

// A new component needs its header included above and its name in one of these lists. The groups
// are for reading only, as RegisterPresentation runs all the calls one after another.
void RegisterPresentation() {
  Register<GameCameraMoving, ExplorationCamera, EditorCamera>();
  Register<AnimationControllerBase, AutoRecycleParticle, MaterialPropertyTweener, MDestroyer, AudioActivator,
           MotionGauge, MObjectPoolWarmup>();
  Register<MMoveController, MMoveControllerReceiver, MDemoCamera, MCameraMover>();
  Register<ColliderViewer, MeshViewer, MScrollingTexture, SkyColor, LightBlinker, VertexExplosion, VertexMass,
           VertexPointLight, VertexPointLightBlinker>();
}

}
