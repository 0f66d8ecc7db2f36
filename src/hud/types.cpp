/*
 * Fills a type registry with the components, views and popups of the HUD, from the boosters in a
 * level to the dialogs before and after it. It is one flat list: each line hands over a type as a
 * template argument, and no line uses the result of another. The types come from several
 * namespaces, and so the headers above have to cover them all.
 */
#include "hud/types.h"

#include "engine/base/type_info.h"
#include "hud/api/level_view.h"
#include "hud/boosters/ant_behaviour.h"
#include "hud/boosters/beetle_view.h"
#include "hud/boosters/booster_tutorial.h"
#include "hud/boosters/booster_views.h"
#include "hud/boosters/boosters_tooltip_popup.h"
#include "hud/boosters/creature_hints.h"
#include "hud/boosters/hint_controller.h"
#include "hud/boosters/magic_wand_hint.h"
#include "hud/boosters/pre_game_holder.h"
#include "hud/boosters/reveal_hints.h"
#include "hud/boosters/ui_hint_kinds.h"
#include "hud/boosters/ui_hint_layout.h"
#include "hud/dropdown/feature_dropdown.h"
#include "hud/level/excellent_word_view.h"
#include "hud/level/language_button.h"
#include "hud/level/leaving_popups.h"
#include "hud/level/level_completed.h"
#include "hud/level/level_screen.h"
#include "hud/level/level_transition.h"
#include "hud/level/moves.h"
#include "hud/level/out_of_moves.h"
#include "hud/level/spotlight.h"
#include "hud/lives/out_of_lives_popup.h"
#include "hud/popups/buy_boosters_popup.h"
#include "hud/popups/extra_moves_popup.h"
#include "hud/popups/word_definition.h"
#include "hud/pregame/start_level_popups.h"

namespace Kestrova::Tillwick {

// A new HUD type needs its header above and a line here; nothing in this function finds types by
// itself.
void registerHudTypes(engine::TypeRegistry& types) {
    types.add<LevelView>();
    types.add<HammerHint>();
    types.add<BombHint>();
    types.add<FireworksHint>();
    // The pre-game forms of the fireworks and the magic wand are types of their own, so the lines
    // of the plain forms don't cover them.
    types.add<PreGameFireworksHint>();
    types.add<MagicWandHint>();
    types.add<PreGameMagicWandHint>();
    types.add<AntHint>();
    types.add<WoodpeckerHint>();
    types.add<BeetleHint>();
    types.add<Crossloom::HintController>();
    types.add<Crossloom::ExtraWords>();
    types.add<Crossloom::Boosters_Tooltip_Popup>();
    // Names are looked up from Kestrova::Tillwick outwards, so TillwickShared here is the
    // namespace beside Tillwick, inside Kestrova.
    types.add<TillwickShared::UI::UIHint>();
    types.add<TillwickShared::UI::UIFireworksHint>();
    types.add<TillwickShared::UI::UIMagicWandHint>();
    types.add<TillwickShared::UI::UIPeckerHint>();
    types.add<TillwickShared::UI::UIHintLayout>();
    types.add<AntBehaviourComponent>();
    types.add<PreGameBoostersDataHolderComponent>();
    types.add<BoostersTutorialController>();
    types.add<Presentation::BoostersTutorialView>();
    types.add<Presentation::BeetleFlyItem>();
    types.add<Presentation::InGameBoosterBeeFlyView>();

    types.add<Presentation::WordGameCoinsCounter>();
    types.add<Presentation::UIGameplayHUD>();
    types.add<Presentation::WordGameFeatureElement>();
    types.add<Presentation::WordGameFeatureElementView>();
    types.add<Presentation::WordGameFeatureDropdownView>();
    types.add<Presentation::ExcellentWordView>();
    types.add<Presentation::ChangeLanguageButtonView>();
    types.add<Presentation::ChangeLanguageButtonController>();
    types.add<WordHintAnimation>();
    types.add<BoosterItemTimer>();
    types.add<PreGameBoosterBlockerImage>();
    types.add<UIBadgeBoosterItemGridView>();
    types.add<UIBadgeBoosterItemView>();
    types.add<HintButton>();
    types.add<Presentation::PreGameHintsTooltipView>();
    // Both name Marrowtap::APopup as their base in ENGINE_TYPE, although they reach it through
    // GenericPopup. Neither of those two is added here. PreGameBoosterController, which these
    // popups depend on, isn't in the list either: they get it through AM::Find.
    types.add<Presentation::StartLevelPopup>();
    types.add<Presentation::StartLevelPreGameBoostersPopup>();
    types.add<Presentation::MovesButtonUI>();
    types.add<Presentation::Spotlight>();
    types.add<Presentation::LevelCompletedPopup>();
    types.add<Presentation::LevelTransitionPopup>();
    types.add<Presentation::LevelCompletedBottomPanel>();
    types.add<Presentation::HorizontalSwipeDetector>();
    types.add<Presentation::WordDefinitionPopup>();
    types.add<Presentation::WordDefinitionButtonController>();
    types.add<TillwickShared::UI::BuyBoostersByCoinsPopup>();
    types.add<Crossloom::MovesController>();
    types.add<Crossloom::OutOfMovesPopup>();
    types.add<Crossloom::LevelFailedPopup>();
    types.add<Crossloom::OutOfLivesPopup>();
    types.add<Crossloom::QuitGamePopup>();
    types.add<Crossloom::ExtraMovesPopup>();
    types.add<Crossloom::UIController>();
}

}  // namespace Kestrova::Tillwick
