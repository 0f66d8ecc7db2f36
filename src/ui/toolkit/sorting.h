#pragma once

#include <string>
#include <vector>

#include "engine/base/ref.h"
#include "engine/scene/component.h"
#include "engine/ui/canvas.h"

namespace Kestrova::Tillwick {

// A part of a screen that can be lifted above others for a while, such as the letter wheel above the shade behind a
// tutorial. It has a canvas of its own. A dynamic one tells the controller of itself, under its name.
class UISortingChangeble final : public engine::Component {
    ENGINE_TYPE(UISortingChangeble, engine::Component)

public:
    const std::string& DynamicObjectName() const { return dynamicObjectName; }
    // The canvas is there and on show.
    bool IsPossible() const { return Canvas() != nullptr; }
    void SetLayer(const std::string& sortingLayerName, int order);
    // Back to how it was when it was created.
    void Restore();

    void created() override;
    void enabled() override;
    void destroyed() override;

private:
    engine::Canvas* Canvas() const;

    std::string dynamicObjectName;
    bool isDynamic = false;
    bool customSortings = false;  // whether it keeps an order of its own after it was lifted
    std::string _oldLayer;
    int _oldOrder = 0;
    bool _hadOwnOrder = false;
    mutable engine::Ref<engine::Canvas> _canvas;
};

// Lifts parts of the scene by name, and puts them back. Several may have one name: all of them are meant.
class SortingController final : public engine::Component {
    ENGINE_TYPE(SortingController, engine::Component)

public:
    struct SortingObject {
        ENGINE_RECORD(SortingObject)
        std::string Name;
        engine::Ref<UISortingChangeble> target;
        bool isDynamic = false;
    };

    void SetLayer(const std::string& sortingLayerName, int order, const std::string& name);
    void Restore();
    void Restore(const std::string& name);
    void DynamicUIObjectAdded(UISortingChangeble& object);
    void RemoveDynamicUIObject(const UISortingChangeble& object);
    void ClearSortingObjectsList();

    void created() override;
    void disabled() override { ClearSortingObjectsList(); }

private:
    std::vector<SortingObject> SortingObjects;
};

// A prepared set of such moves.
class UISortingData final : public engine::Component {
    ENGINE_TYPE(UISortingData, engine::Component)

public:
    struct SortingConst {
        ENGINE_RECORD(SortingConst)
        std::string ObjectName, sortingLayerName;
        int layer = 0;

        void RestoreSelf() const;
    };

    const std::vector<SortingConst>& Sortings() const { return SortingConsts; }
    void SetSortings() const;
    void RestoreSortings() const;

private:
    std::vector<SortingConst> SortingConsts;
};

}  // namespace Kestrova::Tillwick
