#pragma once

#include <memory>
#include <vector>

#include "features/api/product_feature.h"
#include "seasonal/api/seasonal_rooms.h"

namespace Kestrova::Tillwick {

struct SeasonalRoomCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(SeasonalRoomCampaignDto, Features::FeatureCampaignDto)
    std::string f;                        // the farm
    std::string imgs, imgc, imgb, imgbg;  // pictures: small, small for a completed room, large, background
    std::string stbii, stbib;             // the task button's picture and background
    bool isop = false;                    // the task button offers the room
    std::string c;                        // the colour in which it glows on the map
    SkuBundle r, rp;                      // the reward, and what it is after the end
    std::int32_t ipi = 0;                 // the message that explains it
    std::int32_t vmin = 0;                // the first version of the game that has it
    std::int32_t ecid = 0;                // the collection of exclusive items that it belongs to
};
struct SeasonalRoomConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(SeasonalRoomConfig, Features::FeatureConfig)
    std::vector<SeasonalRoomCampaignDto> c;
    std::vector<std::int32_t> newMapSegments;  // who sees rooms on the map
    std::int32_t minLevel = 0;
};

// Knows which seasonal rooms there are, and which one runs. A farm that opens every month has a room for each time, of
// which the latest that has begun counts.
class SeasonalRoomsFeature final : public AbstractFeature<SeasonalRoomConfig, NoRecord>,
                                   public ISeasonalRoomsFeature {
public:
    explicit SeasonalRoomsFeature(FeatureContext& context);

    bool IsInitializedAndEnabled() const override { return AbstractFeature::IsInitializedAndEnabled(); }
    const SeasonalRoom* ActiveSeasonalRoom() const override { return _active; }
    std::vector<const SeasonalRoom*> SeasonalRooms() const override;
    const SeasonalRoom* GetSeasonalRoomItemByFarmId(std::string_view farmId) const override;
    bool SeasonalTabEnabled() const override;
    int MinLevel() const override { return _minLevel; }

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const SeasonalRoomConfig> config,
                                       engine::CancelToken token) override;
    void OnChanged() override;
    void OnUpdate() override;

private:
    // Whether it is another one now.
    bool SelectActiveSeasonalRoom();

    std::vector<std::unique_ptr<SeasonalRoom>> _rooms;
    const SeasonalRoom* _active = nullptr;
    std::vector<std::int32_t> _newMapSegments;
    int _minLevel = 0;
};

}  // namespace Kestrova::Tillwick
