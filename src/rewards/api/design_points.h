#pragma once

#include <string>

#include "core/api/funnel.h"
#include "engine/base/task.h"
#include "player/api/sku_bundle.h"

namespace engine {
class Node;
}

namespace Kestrova::Tillwick::Presentation {

// The bar of design points in the window where looks are chosen. It is there while points can be earned.
class IDesignPointsPanel {
public:
    virtual ~IDesignPointsPanel() = default;
    // Shows where the player stands, and gives what he has earned elsewhere.
    virtual void Open(const Tracking::FunnelPtr& funnel) = 0;
    // What the look at this place of the row pays when it costs coins; 0 for none.
    virtual int PointsOf(int place, int cost) const = 0;
    // What comes with these points.
    virtual SkuBundle ExtraOf(int place, int cost) const = 0;
    struct PreviewedLook {
        std::string Name;
        int Points = 0;
        SkuBundle Extra;
        const engine::Node& Card;
    };
    // Says what a look is called, and shows what it would bring. False when no points can be earned.
    virtual bool Preview(const PreviewedLook& look) = 0;
    // Pays the points of a look that was chosen, and ends when all that they bring has been seen.
    struct ChosenLook {
        int Place = 0, Id = 0, Cost = 0;
        bool IsRechoice = false;
    };
    virtual engine::Task<void> AwardAsync(ChosenLook look) = 0;
};

// How far the player has come with design points, beside tasks whose looks bring some.
class IDesignPointsTaskView {
public:
    virtual ~IDesignPointsTaskView() = default;
    // Stays hidden while no points can be earned.
    virtual void SetViewActive(bool isActive) = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
