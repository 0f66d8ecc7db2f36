/*
 * Turns the configured seasonal campaigns into rooms and keeps track of the one that runs.
 * Initialization skips unusable or doubled records, stores the rest and makes a first choice,
 * which later changes and updates repeat. The rooms judge for themselves whether they run, by the
 * clock, the game's version and the player's segments. Callers get plain pointers to rooms that
 * the feature owns.
 */
#include "seasonal/rooms/seasonal_rooms_feature.h"

#include <algorithm>

#include "engine/base/color_text.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/app_info.h"
#include "features/api/feature_collection.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(SeasonalRoomCampaignDto) {
    FIELD(f);
    FIELD(imgs);
    FIELD(imgc);
    FIELD(imgb);
    FIELD(imgbg);
    FIELD(stbii);
    FIELD(stbib);
    FIELD(isop);
    FIELD(c);
    FIELD(r);
    FIELD(rp);
    FIELD(ipi);
    FIELD(vmin);
    FIELD(ecid);
}
ENGINE_DESCRIBE(SeasonalRoomConfig) {
    FIELD(c);
    FIELD(newMapSegments);
    FIELD(minLevel);
    MARK("tag", "seasonal_rooms");
}

namespace {

class ConfiguredRoom final : public SeasonalRoom {
public:
    // Keeps a reference to the context, which must outlive the room, and copies what it needs from
    // the record, which needn't.
    ConfiguredRoom(const SeasonalRoomCampaignDto& record, const FeatureContext& context)
        : _context(context), _segments(record.s), _minVersion(record.vmin) {
        Id = record.id;
        FarmId = record.f;
        StartTime = engine::DateTime::fromUnixSeconds(record.st);
        EndTime = engine::DateTime::fromUnixSeconds(record.et);
        Reward = record.r;
        PostReward = record.rp;
        SmallIconUrl = record.imgs;
        SmallIconCompleteUrl = record.imgc;
        LargeIconUrl = record.imgb;
        VistasTaskButtonIconUrl = record.stbii;
        VistasTaskButtonBackgroundUrl = record.stbib;
        ShowOptionalSeasonalPopup = record.isop;
        InfoInappId = record.ipi;
        ExclusiveCollectionId = record.ecid;
        // A colour that can't be parsed leaves the room's default in place.
        GlowColor = engine::parseColor(record.c).value_or(GlowColor);
    }

    // Says nothing about the end: a room that is over is still available, but not active.
    bool IsAvailable() const override {
        return engine::utcNow() >= StartTime && _context.AppInfo.VersionCode() >= _minVersion;
    }
    bool IsActive() const override {
        // The start counts and the end doesn't: a room from 100 to 200 runs at 100 and no longer
        // at 200. A record without segments is active for nobody, and otherwise one matching
        // segment is enough.
        return IsAvailable() && engine::utcNow() < EndTime && !_segments.empty() &&
               _context.SegmentQueryable.Query()->ContainsAny(_segments);
    }

private:
    const FeatureContext& _context;
    const std::vector<std::int32_t> _segments;
    const int _minVersion;
};

}  // namespace

SeasonalRoomsFeature::SeasonalRoomsFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("SeasonalRoomsFeature"), 1) {}

engine::Task<void> SeasonalRoomsFeature::InitializeAsync(std::shared_ptr<const SeasonalRoomConfig> config,
                                                         engine::CancelToken) {
    using Logging::LogLevel;
    // Without a configuration there are no rooms, and the minimum level stays 0.
    if (!config) return engine::doneTask();
    _minLevel = config->minLevel;
    _newMapSegments = config->newMapSegments;
    for (const SeasonalRoomCampaignDto& record : config->c) {
        if (record.f.empty()) {
            Logging::Log(Logger(), LogLevel::Warning, {}, "Invalid seasonal farm identifier (config id {0})",
                         record.id);
            continue;
        }
        auto room = std::make_unique<ConfiguredRoom>(record, Context());
        // The same farm may come back, but not at overlapping times, and the record that comes
        // first wins. After a room from 100 to 200, one from 150 to 250 is dropped, while one from
        // 200 to 300 is kept, because the comparisons are strict.
        const bool isDouble = std::ranges::any_of(_rooms, [&](const auto& other) {
            return other->FarmId == room->FarmId && other->StartTime < room->EndTime &&
                   room->StartTime < other->EndTime;
        });
        if (isDouble) {
            Logging::Log(Logger(), LogLevel::Warning, {},
                         "Duplicate seasonal room {0}({1}) entry, it will be ignored", room->FarmId,
                         room->Id);
        } else {
            // Rooms that are over or yet to come are stored too; whether they run is asked later.
            _rooms.push_back(std::move(room));
        }
    }
    SelectActiveSeasonalRoom();
    return engine::doneTask();
}

void SeasonalRoomsFeature::OnChanged() {
    AbstractFeature::OnChanged();
    SelectActiveSeasonalRoom();
}

void SeasonalRoomsFeature::OnUpdate() {
    AbstractFeature::OnUpdate();
    // Listeners are told just when another room was chosen, not on each update.
    if (SelectActiveSeasonalRoom()) SetChanged();
}

bool SeasonalRoomsFeature::SelectActiveSeasonalRoom() {
    // The current room stays chosen while it runs, even if one earlier in the list starts
    // meanwhile, so the choice doesn't jump about.
    if (_active && _active->IsActive()) return false;
    const auto found = std::ranges::find_if(_rooms, [](const auto& room) { return room->IsActive(); });
    // If nothing runs, _active keeps the room that ended, or null if there was none. A pointer
    // that isn't null is therefore no proof that the room runs, and callers must ask IsActive.
    if (found == _rooms.end()) return false;
    _active = found->get();
    Logging::Log(Logger(), Logging::LogLevel::Information, {},
                 "Active seasonal room is set to SeasonalRoom({0})", _active->FarmId);
    return true;
}

std::vector<const SeasonalRoom*> SeasonalRoomsFeature::SeasonalRooms() const {
    std::vector<const SeasonalRoom*> rooms;
    for (const auto& room : _rooms) {
        // Leaves one room for each farm, the latest that has begun. If a farm has rooms starting
        // at 100, 200 and 300 and it is now 250, just the one from 200 is listed. A farm whose
        // rooms all lie ahead is left out.
        if (GetSeasonalRoomItemByFarmId(room->FarmId) == room.get()) rooms.push_back(room.get());
    }
    return rooms;
}

// Looks at the start alone, so the result may have ended or be closed to this player. Null if no
// room of the farm has begun.
const SeasonalRoom* SeasonalRoomsFeature::GetSeasonalRoomItemByFarmId(std::string_view farmId) const {
    const SeasonalRoom* latest = nullptr;
    for (const auto& room : _rooms) {
        const bool isLater = !latest || room->StartTime > latest->StartTime;
        if (room->FarmId == farmId && room->StartTime <= engine::utcNow() && isLater) latest = room.get();
    }
    return latest;
}

bool SeasonalRoomsFeature::SeasonalTabEnabled() const {
    return Context().SegmentQueryable.Query()->ContainsAny(_newMapSegments);
}

}  // namespace Kestrova::Tillwick
