/*
 * Gives testers buttons that change what the player owns and how the app runs: item amounts, quest
 * progress, a guest's save, a restart and a pause of the features. Services are mostly looked up
 * in AM at the moment of use, so the components can exist before the player or the lives manager
 * does. SkuStat reads its amount again in every update, which is why its buttons needn't refresh
 * the text. SavesLoaderDebug keeps the downloaded list, stores one entry as the save and then
 * restarts the game.
 */
#include "debug/inventory_tools.h"

#include <algorithm>
#include <climits>

#include "cloud/account/restart_game.h"
#include "data/api/configuration.h"
#include "data/api/http_client.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"
#include "features/api/feature.h"
#include "host/api/am.h"
#include "hud/lives/lives_manager_logic.h"
#include "player/api/player.h"
#include "seasonal/quest/seasonal_quest_feature.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {

using ::Assets::Hearthold::Scripts::LivesManagerLogic;

ENGINE_DESCRIBE(SkuStat) {
    FIELD(_sku);
    FIELD(_skuAmount);
    FIELD(_addButton);
    FIELD(_reduceButton);
    FIELD(_cheatCangeAmount);
}
ENGINE_DESCRIBE(LivesSkuStat) {}
ENGINE_DESCRIBE(AddItemCheat) {
    FIELD(button);
}
ENGINE_DESCRIBE(SavesLoaderDebug) {
    FIELD(_guestLoaderButton);
}
ENGINE_DESCRIBE(RestartAppCheat) {
    FIELD(button);
}
ENGINE_DESCRIBE(DisableAllFeaturesDebugHelper) {
    FIELD(_button);
}

namespace {

// One context, built on the first call and shared by the inventory changes here, marks them as
// cheats.
const SkuTransactionContext& AsCheat() {
    static const SkuTransactionContext context{"", "", nullptr, SkuTransactionFlags::Cheat};
    return context;
}

}  // namespace

void SkuStat::enabled() {
    _addButton->onClick.subscribe(whileEnabled(), [this] { AddSku(); });
    _reduceButton->onClick.subscribe(whileEnabled(), [this] { ReduceSku(); });
}

void SkuStat::update() {
    // Readout takes the player with Get and without a check, so it must not run before there is
    // one.
    if (AM::Find<Player>()) _skuAmount->setText(Readout());
}

std::string SkuStat::SecondsToTimeFormatter(int seconds) {
    return AppTools::GetTimerString(engine::TimeSpan::fromSeconds(seconds));
}

// Both kinds of lives come from the lives manager and are handled before the general timer and
// amount cases; without a manager the text is empty.
std::string SkuStat::Readout() const {
    const auto* lives = AM::Find<LivesManagerLogic>();
    const PlayerInventory& inventory = AM::Get<Player>().UserInventory();
    if (_sku == SkuId::LivesUnlimited) return lives ? lives->GetTimeLeftMsg() : "";
    if (_sku == SkuId::Lives) return lives ? std::to_string(lives->CurrentLives()) : "";
    // The clamp comes before the cast because a double outside the range of int can't be converted
    // validly. A timer at -3 seconds reads as 0, and 90.7 seconds as 90.
    if (IsTimer(_sku))
        return SecondsToTimeFormatter(
            static_cast<int>(std::clamp<double>(inventory.GetSkuTimer(_sku).totalSeconds(), 0, INT_MAX)));
    return std::to_string(inventory.GetSkuAmount(_sku));
}

void SkuStat::AddSku() {
    auto* player = AM::Find<Player>();
    if (!player) return;
    if (_sku == SkuId::Lives) return player->AddLives(_cheatCangeAmount);
    player->UserInventory().Add(SkuItem(_sku, _cheatCangeAmount), AsCheat());
}

// Both kinds of lives are lowered by adding a negative amount to the player. For other items, a
// Consume that returns false leads to a Reset, and an item the inventory doesn't contain is left
// alone.
void SkuStat::ReduceSku() {
    auto* player = AM::Find<Player>();
    if (!player) return;
    if (_sku == SkuId::LivesUnlimited) return player->AddUnlimitedLives(-_cheatCangeAmount);
    if (_sku == SkuId::Lives) return player->AddLives(-_cheatCangeAmount);
    PlayerInventory& inventory = player->UserInventory();
    if (inventory.Contains(_sku) && !inventory.Consume(SkuItem(_sku, _cheatCangeAmount), AsCheat()))
        inventory.Reset(_sku, AsCheat());
}

std::string LivesSkuStat::Readout() const {
    const auto* lives = AM::Find<LivesManagerLogic>();
    if (!lives) return "";
    return lives->IsUnlimitedLives() ? "∞" : std::to_string(lives->CurrentLives());
}

void AddItemCheat::started() {
    button->setInteractable(true);
    button->onClick.subscribe(life(), [this] { Cheat(); });
}

void AddItemCheat::Cheat() {
    auto* quests = AM::Find<SeasonalQuestFeature>();
    const auto* item = quests ? quests->TryGetRequiredItem() : nullptr;
    // As if it had lain on the board: it counts when the level is won.
    if (item) quests->AddProgress(item->id, 1);
}

void SavesLoaderDebug::enabled() {
    _guestLoaderButton->onClick.subscribe(whileEnabled(), [this] { LoadRandomGuestUser(); });
}

void SavesLoaderDebug::LoadRandomGuestUser() {
    // The first click downloads the list and then loads a guest; later clicks pick from the list
    // in memory.
    _guestUsers.empty() ? GetGuestUsers(engine::Ref(this)).forget() : LoadRandomUser(_guestUsers);
}

// Static, with the component passed as a Ref, so that after the wait it can tell whether the
// component still exists before touching its list.
engine::Task<void> SavesLoaderDebug::GetGuestUsers(engine::Ref<SavesLoaderDebug> self) {
    const std::string address = AM::Get<IConfiguration>().GetString(
        "guest_users_url", "https://assets.tillwick.invalid/testers/uguests.txt");
    std::string list;
    try {
        const auto client = AM::Get<Http::IHttpClientFactory>().CreateClient("GuestUsers");
        // A failed download is only logged and leaves the list as it was, so if it is still empty
        // the next click tries again.
        list = co_await Http::GetStringAsync(*client, engine::Uri::parse(address), self->lifeToken());
    } catch (...) {
        engine::logInfo(engine::Error::current().message());
        co_return;
    }
    if (!self) co_return;
    for (const std::string_view user : engine::split(list, '\n')) self->_guestUsers.emplace_back(user);
    LoadRandomUser(self->_guestUsers);
}

void SavesLoaderDebug::LoadRandomUser(const std::vector<std::string>& users) {
    if (users.empty()) return engine::logError("LoadRandomUser : The data array is empty");
    // The file ends with a line feed, so the last one is empty.
    const int count = std::max(1, static_cast<int>(users.size()) - 1);
    const auto& user = users[static_cast<std::size_t>(engine::Random::common().range(0, count))];
    // Trimming takes off a carriage return that a Windows line end leaves behind. The game
    // restarts only if the save was stored.
    if (AM::Get<Marrowtap::SaveManager>().SaveDataBlob(engine::trim(user))) RestartGame();
}

void RestartAppCheat::started() {
    button->setInteractable(true);
    button->onClick.subscribe(life(), [this] { RestartApp(); });
}

void RestartAppCheat::RestartApp() {
    // The button stays off during the five seconds, so further clicks can't queue more restarts.
    button->setInteractable(false);
    constexpr double untilRestart = 5;
    delayedCall(untilRestart, [] { RestartGame(); });
}

void DisableAllFeaturesDebugHelper::created() {
    _button->onClick.subscribe(life(), [] { DisableAllFeatures(); });
}

void DisableAllFeaturesDebugHelper::DisableAllFeatures() {
    if (!AM::Services()) return;
    // This reaches the features registered at the time of the click; one added later isn't paused.
    for (const auto& feature : AM::Services()->GetAll<Features::IFeature>()) feature->SetPaused(true);
}

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
