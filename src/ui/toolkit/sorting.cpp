/*
 * Moves canvases to other sorting layers by name and puts them back. UISortingData holds a list of
 * moves and passes them to the scene's SortingController, which finds the matching
 * UISortingChangeble objects, and these change their canvases. Each object saves its canvas's
 * sorting when it is created, and Restore relies on that. Dynamic objects enter the controller's
 * list when they are enabled and leave it when they are destroyed; without a controller in the
 * scene, the moves do nothing.
 */
#include "ui/toolkit/sorting.h"

#include <functional>

#include "engine/base/guid.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(UISortingChangeble) {
    FIELD(dynamicObjectName);
    FIELD(isDynamic);
    FIELD(customSortings);
}

void UISortingChangeble::created() {
    const engine::Canvas* canvas = Canvas();
    if (!canvas) return;
    _oldLayer = canvas->sortingLayer();
    _oldOrder = canvas->sortingOrder();
    _hadOwnOrder = canvas->overridesSorting();
}

void UISortingChangeble::enabled() {
    if (!isDynamic) return;
    // The name has to be there before the controller copies it into its entry. A random one keeps
    // calls by name from reaching other objects.
    if (dynamicObjectName.empty()) dynamicObjectName = engine::Guid::random().text();
    if (auto* controller = AM::Scene<SortingController>()) controller->DynamicUIObjectAdded(*this);
}

void UISortingChangeble::destroyed() {
    auto* controller = isDynamic ? AM::Scene<SortingController>() : nullptr;
    if (controller) controller->RemoveDynamicUIObject(*this);
}

engine::Canvas* UISortingChangeble::Canvas() const {
    // Looked up only while the node is active, then kept. A search that found nothing is repeated
    // on the next call.
    if (!_canvas && !hasEnded() && node().isActive()) _canvas = node().get<engine::Canvas>();
    return _canvas.get();
}

void UISortingChangeble::SetLayer(const std::string& sortingLayerName, int order) {
    engine::Canvas* canvas = Canvas();
    if (!canvas) return;
    canvas->setOverridesSorting(true);
    canvas->setSortingLayer(sortingLayerName);
    canvas->setSortingOrder(order);
}

// Goes back to the saved state, not to the one before the last move: a canvas with its own order
// 3, lifted to 50 and then to 80, returns to 3.
void UISortingChangeble::Restore() {
    if (_hadOwnOrder) {
        SetLayer(_oldLayer, _oldOrder);
    } else if (engine::Canvas* canvas = Canvas()) {
        // The layer and order aren't reset here, so with customSortings the canvas keeps those it
        // was last given.
        canvas->setOverridesSorting(customSortings);
    }
}

ENGINE_DESCRIBE(SortingController::SortingObject) {
    FIELD(Name);
    FIELD(target);
    FIELD(isDynamic);
}
ENGINE_DESCRIBE(SortingController) {
    FIELD(SortingObjects);
}

void SortingController::created() {
    AM::Register<SortingController>(*this);
}

void SortingController::SetLayer(const std::string& sortingLayerName, int order, const std::string& name) {
    for (const SortingObject& object : SortingObjects) {
        if (object.Name == name && object.target) object.target->SetLayer(sortingLayerName, order);
    }
}

void SortingController::Restore() {
    for (const SortingObject& object : SortingObjects) {
        if (object.target) object.target->Restore();
    }
}

void SortingController::Restore(const std::string& name) {
    for (const SortingObject& object : SortingObjects) {
        if (object.Name == name && object.target) object.target->Restore();
    }
}

void SortingController::DynamicUIObjectAdded(UISortingChangeble& object) {
    // Objects of a pool come again and again.
    for (const SortingObject& entry : SortingObjects) {
        // Compares the object and not the name, since different objects may share a name.
        if (entry.target.get() == &object) return;
    }
    SortingObject entry;
    entry.Name = object.DynamicObjectName();
    entry.target = &object;
    entry.isDynamic = true;
    SortingObjects.push_back(std::move(entry));
}

void SortingController::RemoveDynamicUIObject(const UISortingChangeble& object) {
    std::erase_if(SortingObjects,
                  [&](const SortingObject& entry) { return entry.Name == object.DynamicObjectName(); });
}

void SortingController::ClearSortingObjectsList() {
    // Entries set up in the scene stay. A dynamic object that outlives this is listed again when
    // it is next enabled.
    std::erase_if(SortingObjects, [](const SortingObject& entry) { return entry.isDynamic; });
}

ENGINE_DESCRIBE(UISortingData::SortingConst) {
    FIELD(ObjectName);
    FIELD(sortingLayerName);
    FIELD(layer);
}
ENGINE_DESCRIBE(UISortingData) {
    FIELD(SortingConsts);
}

void UISortingData::SetSortings() const {
    auto* controller = AM::Scene<SortingController>();
    if (!controller) return;
    // The moves run in the list's order, so of two for one name the later one wins. A name that
    // the controller doesn't know changes nothing.
    for (const SortingConst& entry : SortingConsts) {
        controller->SetLayer(entry.sortingLayerName, entry.layer, entry.ObjectName);
    }
}

void UISortingData::RestoreSortings() const {
    for (const SortingConst& entry : SortingConsts) entry.RestoreSelf();
}

void UISortingData::SortingConst::RestoreSelf() const {
    if (auto* controller = AM::Scene<SortingController>()) controller->Restore(ObjectName);
}

}  // namespace Kestrova::Tillwick
