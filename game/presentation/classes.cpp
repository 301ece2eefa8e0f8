/*
 * Registers the playable assets and the components of the model viewer, in two calls.
 */
#include "game/presentation/classes.h"

#include "game/presentation/model_viewer_ui.h"
#include "game/presentation/timeline_clips.h"

void RegisterGamePresentation() {
  Register<CameraPlayableAsset, InvokePlayableAsset, InteractionPlayableAsset>();
  Register<ModelViewerUI, EmotionContainer, MotionButtonItemUI>();
}
