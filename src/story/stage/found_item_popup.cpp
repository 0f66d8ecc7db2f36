/*
 * Looks up a found item by its id, fills the popup with its texts, picture and reward, and books
 * the reward as soon as the popup is shown. The tap on the button only plays the counters and the
 * flying coins, then closes the popup. Without a matching item it hides itself at once and gives
 * nothing.
 */
#include "story/stage/found_item_popup.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "story/lang/gifts.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Novel {

using Tillwick::Presentation::AchivementPopupReward_SO;

ENGINE_DESCRIBE(StoryItemFoundPopup) {
    FIELD(_claimButton);
    FIELD(_iconImage);
    FIELD(_rewardImage);
    FIELD(_headerFront);
    FIELD(_descriptionText);
    FIELD(_coinPanel);
    FIELD(_coinCounterFakeText);
    FIELD(_rewardAmountText);
    FIELD(_coinEffect);
    FIELD(_assets);
}

const AchivementPopupReward_SO* StoryItemFoundPopup::Find(const std::string& id) {
    const auto* found =
        id.empty() ? nullptr : engine::findDataAsset<AchivementPopupReward_SO>("story/found/" + id);
    // The asset has to bear the id it was asked for; otherwise it counts as not found.
    return found && found->ID() == id ? found : nullptr;
}

void StoryItemFoundPopup::OnShowing(const StoryItemFoundPopupInData* data, engine::Completion<> completion) {
    GenericPopup::OnShowing(data, std::move(completion));
    const std::string id = data ? data->SettingId : "";
    const auto* found = Find(id);
    if (!found) {
        if (!id.empty()) engine::logWarning("There is nothing to find at story/found/" + id);
        return Hide(false), void();
    }
    // Filled before the reward is added, because Fill() reads the player's coins and the counter
    // has to start from what he had before.
    Fill(*found);
    const SkuItem reward(found->RewardType(), found->RewardAmount());
    Tillwick::AM::Get<Tillwick::Player>().UserInventory().Add(reward, {"Storyline", "AchivementPopup"});
    ::Novel::NLang::NoteGiftGiven(reward);
    // Claim() hides the button, so a further showing has to bring it back.
    _claimButton->node().setActive(true);
    _claimButton->onClick.subscribe(whileShowing(), [this] { Claim(); });
}

void StoryItemFoundPopup::Fill(const AchivementPopupReward_SO& found) {
    const std::string texts = "story.found." + found.ID(), title = texts + ".title", words = texts + ".text";
    SetLocalizedTextId(_headerFront.get(), title, found.HeaderText());
    SetLocalizedTextId(_descriptionText.get(), words, found.ContentText());
    _iconImage->setSprite(found.ContentSprite());
    if (engine::Sprite* sprite = _assets->GetSprite(found.RewardType())) _rewardImage->setSprite(sprite);
    const int amount = found.RewardAmount();
    // For a reward of 20 coins and a balance of 100, this counter gets 20 and -20, the one for
    // coins 100 and 20.
    _rewardAmountText->SetValues(amount, -amount);
    const bool isCoins = found.RewardType() == SkuId::Coins;
    _coinPanel->setActive(isCoins);
    if (isCoins) _coinCounterFakeText->SetValues(Tillwick::AM::Get<Tillwick::Player>().Coins(), amount);
}

// The button goes first, so that a second tap can't start all this again.
void StoryItemFoundPopup::Claim() {
    _claimButton->node().setActive(false);
    _rewardAmountText->Play();
    // Fill() shows the panel for coins only, so its state tells here what kind of reward it is.
    if (_coinPanel->isSelfActive()) {
        _coinCounterFakeText->Play();
        constexpr int icons = 6;
        _coinEffect->Setup(icons);
        _coinEffect->Play();
    }
    constexpr float untilSeen = 0.3f;
    engine::glide::call(*this, _rewardAmountText->Duration() + untilSeen, [this] { Hide(false); });
}

}  // namespace Kestrova::Novel
