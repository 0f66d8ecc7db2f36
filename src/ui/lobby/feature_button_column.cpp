/*
 * Arranges the lobby's feature buttons in a column and finds their nodes by tag. Each button has a
 * slot with its target place and scale; events only mark the column dirty, and the next update()
 * arranges it once. Opening and folding arrange at once. Arrange works out where each button
 * belongs, and Put brings it there, with a movement or without.
 */
#include "ui/lobby/feature_button_column.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "host/api/event.h"
#include "ui/api/lobby_icons.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(UIFeatureIconData) {
    FIELD(featureTag);
    FIELD(sceneNode);
}
ENGINE_DESCRIBE(LobbyIconsContainer) {
    FIELD(_featureIcons);
}

namespace {
struct CurrentIcons {
    engine::Ref<LobbyIconsContainer> container;
};
engine::Ref<LobbyIconsContainer>& Current() {
    return engine::Session::current().get<CurrentIcons>().container;
}
}  // namespace

void LobbyIconsContainer::created() {
    // The container created last becomes the one that lookups use.
    Current() = this;
    for (auto* view : node().getAllInChildren<Presentation::FeatureButtonView>(true)) {
        _featureIcons.push_back({view->node().name(), &view->node()});
    }
}

// Searches the session's container. Entries already listed come before those that created() adds,
// so they win when a tag occurs twice.
engine::Node* LobbyIconsContainer::TryGetIconSceneNode(std::string_view featureTag) {
    const auto& container = Current();
    if (!container) return nullptr;
    const auto icon = std::ranges::find(container->_featureIcons, featureTag, &UIFeatureIconData::featureTag);
    return icon == container->_featureIcons.end() ? nullptr : icon->sceneNode.get();
}

namespace Presentation {

ENGINE_DESCRIBE(FeatureButtonPlace) {}
ENGINE_DESCRIBE(FeatureButtonColumn) {
    FIELD(_buttons);
    FIELD(_more);
    FIELD(_moreBadge);
    FIELD(_sheet);
    FIELD(_shade);
    FIELD(_places);
    FIELD(_step);
    FIELD(_unfoldsToLeft);
    OPERATION(Unfold);
    OPERATION(Fold);
}

void FeatureButtonColumn::CollectButtons() {
    _isDirty = true;
    std::vector<Slot> known = std::exchange(_slots, {});
    for (auto* view : _buttons->getAllInChildren<FeatureButtonView>(true)) {
        // A known view keeps its slot, with place, scale and running movement, and isn't
        // subscribed a second time. Slots of views no longer found are dropped.
        const auto slot = std::ranges::find_if(known, [&](const Slot& each) { return each.view == view; });
        if (slot != known.end()) {
            _slots.push_back(std::move(*slot));
            continue;
        }
        _slots.push_back({view});
        view->LookChanged.subscribe(life(), [this] { _isDirty = true; });
        view->Pressed().subscribe(life(), [this] {
            if (_isOpen) Fold();
        });
    }
}

void FeatureButtonColumn::enabled() {
    // Starts the half second in which Put places buttons without movement.
    _enabledAt = engine::Session::current().clock().time();
}

void FeatureButtonColumn::disabled() {
    // Nobody comes back to what he had unfolded before.
    _isOpen = _isGlimpse = false;
    _isDirty = true;
}

void FeatureButtonColumn::update() {
    if (_isDirty) Arrange();
}

void FeatureButtonColumn::Unfold() {
    // The event belongs to the player's tap alone; code that calls Open sends none.
    Event("drop_down_button_clicked").Send();
    Open();
}

void FeatureButtonColumn::SetOpen(bool isOpen) {
    // Only one lies open, as each takes the next touch anywhere else.
    if (isOpen && node().parent()) {
        for (auto* column : node().parent()->getAllInChildren<FeatureButtonColumn>()) {
            // Fold comes back here with isOpen false and skips this loop, so columns don't keep
            // folding each other.
            if (column != this && column->_isOpen) column->Fold();
        }
    }
    _isOpen = isOpen;
    _isGlimpse = false;
    Arrange();
}

void FeatureButtonColumn::Glimpse(float seconds) {
    if (_isOpen) return;
    _isOpen = _isGlimpse = true;
    Arrange();
    // A SetOpen in the meantime clears _isGlimpse, so a column the player has opened himself isn't
    // folded by this call.
    delayedCall(seconds, [this] {
        if (_isGlimpse) Fold();
    });
}

void FeatureButtonColumn::Arrange() {
    _isDirty = false;
    const auto isShown = [](const Slot& slot) {
        return slot.view && slot.view->Enabled() && slot.view->node().isActive();
    };
    const auto shown = static_cast<int>(std::ranges::count_if(_slots, isShown));
    const bool isTooMany = shown > _places;
    if (!isTooMany) _isOpen = false;
    // With six buttons and four places, three stay in the column, the fourth place goes to the
    // button that unfolds, and three are folded.
    const int inColumn = isTooMany ? _places - 1 : _places;
    const engine::Vec2 last{0, -_step * static_cast<float>(_places - 1)};
    const float aside = _unfoldsToLeft ? -_step : _step;
    constexpr float nameHeight = 56;       // two lines
    const float row = _step + nameHeight;  // of those that are folded out

    int next = 0;
    bool isAskedFor = false;
    for (Slot& slot : _slots) {
        if (!isShown(slot)) {
            // Lets Put take the button for a newcomer when it is shown again at another place.
            slot.scale = 0;
            continue;
        }
        // Negative for buttons that stay in the column, otherwise the index among the folded ones.
        // next is already one further, hence next - 1 below.
        const int folded = next++ - inColumn;
        slot.view->SetNameActive(folded >= 0 && _isOpen);
        if (folded < 0) {
            Put(slot, {0, -_step * static_cast<float>(next - 1)}, 1);
        } else if (!_isOpen) {
            Put(slot, last, 0);
            // A badge on a folded button can't be seen, so the unfolding button shows one for it.
            isAskedFor |= slot.view->HasBadge();
        } else {
            // Filled downwards, then outwards: with four places, folded index 5 stands in the
            // second column beside, second row.
            Put(slot,
                {aside * static_cast<float>(1 + folded / _places),
                 -row * static_cast<float>(folded % _places)},
                1);
        }
    }

    UISafeTool::SetSceneNodeActive(_more, isTooMany);
    _more->rectangle()->setAnchoredPosition(last);
    UISafeTool::SetSceneNodeActive(_moreBadge, isAskedFor);
    // A glimpse goes without the shade, which would take the player's touches.
    UISafeTool::SetSceneNodeActive(_shade, _isOpen && !_isGlimpse);
    UISafeTool::SetSceneNodeActive(_sheet, _isOpen);
    if (!_isOpen) return;
    const int folded = shown - inColumn;
    // Rounded up: five folded buttons with four places need (5 + 3) / 4 = 2 columns, and four
    // rows.
    const engine::Vec2 cells{static_cast<float>((folded + _places - 1) / _places),
                             static_cast<float>(std::min(folded, _places))};
    _sheet->rectangle()->setSizeDelta(engine::Vec2{cells.x * _step, cells.y * row} + engine::Vec2{20, 36});
    // The middle of the unfolded cells: two columns stand at 1 and 2 steps aside, so x is 1.5
    // steps.
    _sheet->rectangle()->setAnchoredPosition(
        {aside * (cells.x + 1) / 2, -row * (cells.y - 1) / 2 - nameHeight / 2});
}

void FeatureButtonColumn::Put(Slot& slot, engine::Vec2 place, float scale) {
    constexpr float seconds = 0.25f;
    // What is loaded with the screen stands there from the first moment on.
    const bool isAtOnce = engine::Session::current().clock().time() < _enabledAt + 0.5;
    // With the same target a running movement goes on instead of starting over.
    if (slot.place == place && slot.scale == scale && !isAtOnce) return;
    auto& node = slot.view->node();
    // Such a button grows at its new place rather than flying there. In an open column it does fly
    // out, from the place where it was folded.
    const bool hasJustCome = slot.scale == 0 && slot.place != place && !_isOpen;
    slot.place = place;
    slot.scale = scale;
    // The old movement must end first, or both would move the same node.
    slot.move.kill();
    if (isAtOnce || hasJustCome) node.rectangle()->setAnchoredPosition(place);
    if (isAtOnce) return node.setLocalScale({scale, scale, 1});
    if (hasJustCome) node.setLocalScale({0, 0, 1});
    slot.move = engine::glide::sequence();
    slot.move.append(engine::glide::moveAnchored(*node.rectangle(), place, seconds));
    slot.move.join(engine::glide::scale(node, {scale, scale, 1}, seconds)
                       .ease(scale > 0 ? engine::Ease::OutBack : engine::Ease::InQuad));
}

// Runs when the place is switched on or off or its children change, so a button loaded later gets
// a slot.
void FeatureButtonPlace::TellColumn() {
    if (auto* column = node().getInParents<FeatureButtonColumn>()) column->CollectButtons();
}

}  // namespace Presentation
}  // namespace Kestrova::Tillwick
