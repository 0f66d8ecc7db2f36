/*
 * Adds the story's components and data types to the engine's registry, one call for each: the
 * novel's characters and dialogs, its popups, and the tutorials with their views. The headers are
 * included because each type is named as a template argument.
 */
#include "story/types.h"

#include "engine/base/type_info.h"
#include "story/stage/found_item_popup.h"
#include "story/stage/locations.h"
#include "story/stage/novel_controller.h"
#include "story/stage/story_popups.h"
#include "story/tutorials/farm_tutorials.h"
#include "story/tutorials/in_game_characters.h"
#include "story/tutorials/in_vistas_hint.h"
#include "story/tutorials/level_tutorials.h"
#include "story/tutorials/tutorial_controller.h"
#include "story/tutorials/word_tutorials.h"

namespace Kestrova::Tillwick {

// Nothing here is gathered automatically, so a new type needs its own line. Of the word tutorials
// the ones that implement NextStep are added, but not their common base AWordTutorialStrategy.
void registerStoryTypes(engine::TypeRegistry& types) {
    types.add<Novel::Character>();
    types.add<Novel::DialogController>();
    types.add<Novel::DialogManager>();
    types.add<Novel::LocationCollection>();
    types.add<Novel::NLCharacterController>();
    types.add<Novel::NovelController>();
    types.add<Novel::StoryItemFoundPopup>();
    types.add<Novel::TextPrinter>();
    types.add<Novel::UserInputPopup>();
    types.add<Vistas::TutorialController>();
    types.add<CountyFairToVillaTransitionTutorialStrategy>();
    types.add<DictionaryTutorialStrategy>();
    types.add<InGameCharacterData_SO>();
    types.add<InGameCharacterSelectorComponent>();
    types.add<InGameCharactersVisualWrapperComponent>();
    types.add<InGameTutorialController>();
    types.add<IslandWordTutorialStrategy>();
    types.add<ButtonTutorialStrategy>();
    types.add<BoosterTutorialStrategy>();
    types.add<HighlightableTutorialObject>();
    // Stands before WordGameIntroTutorialStrategy, from which it derives: the list doesn't follow
    // inheritance.
    types.add<SagaWordTutorialStrategy>();
    types.add<RechoiceTutorialStrategy>();
    types.add<TasksTutorialStrategy>();
    types.add<TutorialPopup>();
    types.add<TillwickShared::UI::Vistas::InVistasHint>();
    types.add<WordGameIntroTutorialStrategy>();
    types.add<Presentation::WordGameLockalTutorialView>();
}

}  // namespace Kestrova::Tillwick
