/*
 * Fills a type registry with one add call for each type, grouped as placement, drawing, sound,
 * user interface, input and animation. The includes are there because each type is named as a
 * template argument.
 */
#include "engine/types.h"

#include "engine/anim/animator.h"
#include "engine/anim/ossa_view.h"
#include "engine/anim/timeline_player.h"
#include "engine/audio/audio.h"
#include "engine/base/type_info.h"
#include "engine/draw/camera.h"
#include "engine/draw/image.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "engine/draw/text.h"
#include "engine/draw/video_player.h"
#include "engine/draw/world_text.h"
#include "engine/input/collider.h"
#include "engine/input/input_module.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/drop_down.h"
#include "engine/ui/layout.h"
#include "engine/ui/paged_view.h"
#include "engine/ui/recycling_list.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_input.h"
#include "engine/ui/toggle.h"

namespace engine {

// Works on the registry it is given and keeps nothing itself. A new component or data asset that
// scene data should name needs a line here as well as its own description.
void registerEngineTypes(TypeRegistry& types) {
    types.add<RectTransform>();

    types.add<Camera>();
    types.add<SpriteRenderer>();
    types.add<MeshFilter>();
    types.add<MeshRenderer>();
    types.add<LineRenderer>();
    types.add<WorldText>();
    types.add<Image>();
    types.add<RawImage>();
    types.add<Text>();
    types.add<PlainText>();
    types.add<ParticleSystem>();
    types.add<VideoPlayer>();

    types.add<AudioSource>();

    types.add<Canvas>();
    types.add<CanvasGroup>();
    // Declared beside CanvasGroup in canvas_group.h, so it has no include of its own.
    types.add<RectMask>();
    types.add<LayoutElement>();
    types.add<HorizontalGroup>();
    types.add<VerticalGroup>();
    types.add<GridGroup>();
    types.add<SizeFitter>();
    // Control, the base class of Button, has no line in this list; only the concrete controls are
    // added.
    types.add<Button>();
    types.add<Toggle>();
    types.add<ToggleGroup>();
    types.add<Slider>();
    types.add<TextInput>();
    types.add<ScrollView>();
    types.add<RecyclingList>();
    types.add<PagedView>();
    types.add<DropDown>();

    types.add<InputModule>();
    types.add<BoxCollider>();

    types.add<Animator>();
    types.add<AnimatorData>();
    types.add<OssaData>();
    types.add<OssaGraphic>();
    types.add<OssaRenderer>();
    types.add<TimelinePlayer>();
}

}  // namespace engine
