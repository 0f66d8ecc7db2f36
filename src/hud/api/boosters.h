#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/base/event.h"
#include "engine/base/session.h"
#include "engine/draw/sprite.h"
#include "player/api/sku_costs.h"
#include "player/api/skus.h"

// What others know of the boosters of a level.

namespace engine {
class Node;
}
namespace Crossloom {
class WordBoardCell;
}

namespace Kestrova::Tillwick {

struct HintOptions {
    bool IsFree = false;  // may be used without owning one
};

// The cells of a word that beetles uncover, in the word's order: on the first one the beetle lands.
struct BeetleTargetWordData {
    std::vector<Crossloom::WordBoardCell*> Cells;
};

// The beetles, which the puzzle's own plug-in sends out.
class IBeetleHint {
public:
    virtual ~IBeetleHint() = default;
    // `previousSkuAmount` is what the player had before he was charged. `finished` isn't called when there is no place
    // for beetles to fly.
    virtual void PlayBeetleAnimation(std::vector<BeetleTargetWordData> targets, int previousSkuAmount,
                                     std::function<void()> finished) = 0;
};

// A reward that lies on a cell of the board.
class ICellRewardItem {
public:
    virtual ~ICellRewardItem() = default;
    // None while nothing lies there.
    virtual engine::Node* ShownItem() const = 0;
};

// A letter that shows up on a cell of the board for a moment, and then goes.
class IWordHintAnimation {
public:
    virtual ~IWordHintAnimation() = default;
    // `index` is its place in the word: one letter follows the other.
    virtual void SetupValuesAndPlay(const std::string& letter, int index) = 0;
};

}  // namespace Kestrova::Tillwick

namespace Kestrova::TillwickShared::UI {

// How a booster is presented.
struct HintData {
    ENGINE_RECORD(HintData)
    SkuId hintType = SkuId::None;
    engine::AssetPtr<engine::Sprite> hintIcon;
    std::string hintName, hintNameKey, hintDescription, hintDescriptionKey;

    // In the player's language, where there is a key.
    std::string Name() const;
    std::string Description() const;
};

// What the popup `booster_buy` offers.
struct BuyBoostersByCoinsPopupInData {
    engine::AssetPtr<engine::Sprite> Sprite;
    std::optional<Tillwick::SkuCost> SkuCost;
    UI::HintData HintData;
    std::string Funnel;            // a new one when empty
    std::function<void()> Action;  // when it has closed
};

// Raised whenever a popup has given the player a booster.
struct BoosterEvents {
    engine::Event<> BoosterBought;
    static BoosterEvents& Current() { return engine::Session::current().get<BoosterEvents>(); }
};

}  // namespace Kestrova::TillwickShared::UI
