#pragma once

#include <string>
#include <vector>

#include "engine/base/task.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "player/api/skus.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {

// How much the player has of an item, with buttons for more and less.
class SkuStat : public engine::Component {
    ENGINE_TYPE(SkuStat, engine::Component)

public:
    SkuId Sku() const { return _sku; }
    void AddSku();
    void ReduceSku();
    // Whole seconds as the game writes times.
    static std::string SecondsToTimeFormatter(int seconds);
    void enabled() override;
    void update() override;

protected:
    virtual std::string Readout() const;

private:
    SkuId _sku = SkuId::None;
    engine::Ref<engine::TextGraphic> _skuAmount;
    engine::Ref<engine::Button> _addButton, _reduceButton;
    int _cheatCangeAmount = 1;
};

class LivesSkuStat final : public SkuStat {
    ENGINE_TYPE(LivesSkuStat, SkuStat)

protected:
    std::string Readout() const override;
};

// One more of what the running seasonal quest asks for.
class AddItemCheat final : public engine::Component {
    ENGINE_TYPE(AddItemCheat, engine::Component)

public:
    void Cheat();
    void started() override;

private:
    engine::Ref<engine::Button> button;
};

// Goes on with the save of one of the guests that testers keep on a server.
class SavesLoaderDebug final : public engine::Component {
    ENGINE_TYPE(SavesLoaderDebug, engine::Component)

public:
    void LoadRandomGuestUser();
    void enabled() override;

private:
    static engine::Task<void> GetGuestUsers(engine::Ref<SavesLoaderDebug> self);
    static void LoadRandomUser(const std::vector<std::string>& users);

    engine::Ref<engine::Button> _guestLoaderButton;
    std::vector<std::string> _guestUsers;
};

class RestartAppCheat final : public engine::Component {
    ENGINE_TYPE(RestartAppCheat, engine::Component)

public:
    void RestartApp();
    void started() override;

private:
    engine::Ref<engine::Button> button;
};

// Puts all live features to sleep until the next start.
class DisableAllFeaturesDebugHelper final : public engine::Component {
    ENGINE_TYPE(DisableAllFeaturesDebugHelper, engine::Component)

public:
    static void DisableAllFeatures();
    void created() override;

private:
    engine::Ref<engine::Button> _button;
};

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
