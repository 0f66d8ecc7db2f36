#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/geometry.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

// A farm of its own that the player can restore for some weeks, as the configuration has it.
class SeasonalRoom {
public:
    virtual ~SeasonalRoom() = default;
    // It has begun, and this version of the game knows it. That stays so after its end.
    virtual bool IsAvailable() const = 0;
    // It runs now, and is for this player.
    virtual bool IsActive() const = 0;

    int Id = 0;
    std::string FarmId;
    engine::DateTime StartTime, EndTime;
    SkuBundle Reward, PostReward;  // for restoring all of it: in time, and later
    // Addresses of pictures.
    std::string SmallIconUrl, SmallIconCompleteUrl, LargeIconUrl;
    std::string VistasTaskButtonIconUrl, VistasTaskButtonBackgroundUrl;
    bool ShowOptionalSeasonalPopup = false;  // the farm's task button offers the room once
    int InfoInappId = 0;                     // of the message that explains it
    int ExclusiveCollectionId = 0;           // whose items it is open for; 0 for none
    engine::Color GlowColor{1, 1, 1, 1};
};

// The farm's task button asks where to go on: in the room that runs, or with this.
struct SeasonalOptionsScreenPopupInData {
    std::function<void()> FarmOptionSelected;
};

class ISeasonalRoomsFeature {
public:
    virtual ~ISeasonalRoomsFeature() = default;
    virtual bool IsInitializedAndEnabled() const = 0;
    // It stays this one when it ends, until another one begins: ask whether it is active.
    virtual const SeasonalRoom* ActiveSeasonalRoom() const = 0;
    // One for each farm that has been open, in the order of the configuration.
    virtual std::vector<const SeasonalRoom*> SeasonalRooms() const = 0;
    // None for an unknown or empty id.
    virtual const SeasonalRoom* GetSeasonalRoomItemByFarmId(std::string_view farmId) const = 0;
    // The map shows rooms to this player.
    virtual bool SeasonalTabEnabled() const = 0;
    // So many levels must be won before rooms are shown.
    virtual int MinLevel() const = 0;
};

}  // namespace Kestrova::Tillwick
