#include "cloud/account/save_choice.h"

#include <limits>

#include "analytics/api/analytics.h"
#include "cloud/api/account.h"
#include "core/api/messenger.h"
#include "data/api/configuration.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene.h"
#include "features/api/analytics_extensions.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "platform/launch_link.h"
#include "platform/services.h"
#include "player/api/packing.h"
#include "player/api/player_inventory.h"
#include "ui/api/localization.h"
#include "ui/api/message_popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick {
namespace {

using engine::Json;

// What was bought, by the store's transaction; and what another save has left to this one.
constexpr const char *BoughtKey = "BoughtGoods", *CarriedKey = "CarriedPurchases";

Json SaveIn(const DatabaseUserDataDto& record) {
    return Json::parse(AppTools::UnzipSmartStr(record.data).value_or(""));
}

Json BoughtIn(const Json& save) {
    for (const Json& feature : save["player"]["features"].elements()) {
        if (feature["f"].text() != BoughtKey) continue;
        // Old readers know states with "'" for each quotation mark.
        const std::string text =
            feature.has("raw") ? feature["raw"].text() : engine::replaceAll(feature["s"].text(), "'", "\"");
        return Json::tryParse(text).value_or(Json());
    }
    return {};
}

}  // namespace

void RestartGame(std::function<void()> between) {
    engine::postToMain([between = std::move(between)] {
        // An answer that is still on its way would find nobody any more.
        engine::Session::current().abandonOperations();
        engine::Scene& scene = engine::Scene::current();
        for (auto roots = scene.roots(); !roots.empty(); roots = scene.roots()) roots.back()->destroy();
        if (between) engine::guarded("Between two games", between);
        engine::Session::current().get<platform::NextSession>().isWanted = true;
        engine::MainLoop::current().quit();
    });
}

SaveChoice::SaveChoice(IServiceProvider& services)
    : _services(services),
      _player(services.Get<Player2>()),
      _saves(services.Get<Marrowtap::SaveManager>()),
      _signIn(services.Get<ISignInApi>()),
      _cloud(services.Get<IUserDataAccess>()) {
    _subscriptions.push_back(_signIn.SignInCompleted.subscribe(
        [this](const SignInCompletedEventArgs& result) { OnSignInCompleted(result); }));
    _subscriptions.push_back(
        services.Get<Messaging::IMessenger>().Register<Purchasing::PurchaseCompletedMessage>(
            [this](const Purchasing::PurchaseCompletedMessage& message) { NotePurchase(message.Result()); }));
    if (const auto carried = _player.Features().TryGetValue(CarriedKey)) {
        Claim(Json::tryParse(*carried).value_or(Json()));
        _player.Features().SetValue(CarriedKey, std::nullopt);
    }
    _saves.SetCloud(this);
}

bool SaveChoice::IsSignedIn() const {
    return !_isHeld && _signIn.IsSignedIn();
}

engine::Task<void> SaveChoice::PushUserDataAsync(DatabaseUserDataDto record) {
    return _isHeld ? engine::doneTask() : _cloud.PushUserDataAsync(std::move(record), {});
}

void SaveChoice::OnSignInCompleted(const SignInCompletedEventArgs& result) {
    if (!result.IsSignedIn()) {
        const bool hasReason = result.Error && !result.Error->message().empty();
        LogErrorEvent(_services.Find<Analytics::IAnalyticsProvider>(), 8,
                      hasReason ? result.Error->message() : result.SignInProvider());
        return;
    }
    auto& placements = _services.Get<PlacementCollection>();
    placements.Cancel<MergeAccountsAction>();
    _isHeld = false;
    if (!result.UserData) {
        RewardFirstLogin(result);
        if (!result.IsAutoSignIn) PushNow();
        return;
    }
    const DatabaseUserDataDto& record = *result.UserData;
    const int ownVersion = platform::Services::current().device.versionCode / 100;
    if (record.vf > ownVersion) return KeepNewerRecord();
    const Player2::CloudProgress progress{record.ts, record.level};
    const PlayerCompareResult decision = _player.Compare(&progress, result.SignInMode, result.IsAutoSignIn);
    const auto numbers = [](auto own, auto cloud) {
        return std::to_string(own) + "<-" + std::to_string(cloud);
    };
    engine::logInfo("[App] Firebase data compare result is " + std::string(engine::enumName(decision)) +
                    ": ts=" + numbers(_saves.LastSaveTs().ticks(), record.ts) +
                    ", level=" + numbers(_player.Level(), record.level) +
                    ", v=" + numbers(ownVersion, record.vf) + " (" + result.SignInProvider() + ")");
    platform::ICloud& crashes = *platform::Services::current().cloud;
    crashes.setCrashKey("cc", _player.Country());
    crashes.setCrashKey("lc", _player.Language());
    if (decision == PlayerCompareResult::UseRemoteData) {
        _isHeld = true;
        GoOnWithCloud(record);
    } else if (decision == PlayerCompareResult::NeedUserDecision) {
        _isHeld = true;
        placements.Invoke(std::make_shared<MergeAccountsAction>(
                              [this, record](bool cloud) { Choose(record, cloud); }, record.level),
                          std::numeric_limits<int>::max());
    } else {
        ClaimFrom(record).forget();
    }
}

// This game can't read all of it, and would take away what it doesn't know.
void SaveChoice::KeepNewerRecord() {
    engine::logWarning("[App] Remote save was made with more recent app version. Firebase sync is disabled.");
    _isHeld = true;
    _saves.SetCanPushToFirebase(false);
    MessagePopupInData message;
    message.HeaderText = Localized("update_game.title", "Update Now!");
    message.MessageText =
        Localized("update_game.text", "Update the game to enjoy an improved game experience!");
    message.ButtonText = Localized("popup.ok", "Ok");
    _services.Get<PlacementCollection>().Invoke(std::make_shared<Marrowtap::PopupAction>(
        Marrowtap::PopupID::message, std::move(message), nullptr, nullptr));
}

void SaveChoice::RewardFirstLogin(const SignInCompletedEventArgs& result) {
    const int coins = UiLoginCommon::RewardForFirstLogin();
    if (coins == 0 || result.IsAutoSignIn || result.SignInMode != PlayerSignInMode::Google) return;
    _player.Inventory().Add(SkuItem{SkuId::Coins, coins}, {"GoogleLogin", "google_login_button"});
    engine::Preferences::current().setInt("RewardedLogin", 1);
}

void SaveChoice::Choose(const DatabaseUserDataDto& record, bool cloud) {
    if (!cloud) return GoOnWithDevice(record).forget();
    if (GoOnWithCloud(record)) return;
    // Neither is lost: the device's goes on, and the cloud's stays as it is.
    if (auto* popups = _services.Find<Marrowtap::IPopupManager>()) popups->ShowSomethingWendWrondPopup();
}

bool SaveChoice::GoOnWithCloud(const DatabaseUserDataDto& record) {
    std::string packed;
    try {
        Json save = SaveIn(record);
        if (!save["player"].isObject())
            throw engine::Error(engine::ErrorKind::InvalidData, "There is no player.");
        const auto bought = _player.Features().TryGetValue(BoughtKey);
        Json& player = save.member("player");
        player.set("user_id", _signIn.UserId());
        player.set("loggedInWithGoogle", _signIn.IsGoogleUser());
        if (bought) {
            Json carried = Json::object();
            carried.set("f", CarriedKey);
            carried.set("raw", *bought);
            carried.set("s", engine::replaceAll(*bought, "\"", "'"));
            player.member("features").add(std::move(carried));
        }
        packed = AppTools::ZipToStr(save.write());
    } catch (...) {
        engine::logException(engine::Error::current(), "[App] The cloud's progress can't be read");
        return false;
    }
    // Twice, so that the copy of the save before this one isn't what the player has left behind.
    if (!_saves.SaveDataBlob(packed) || !_saves.SaveDataBlob(packed)) return false;
    engine::Preferences::current().remove("backup_save");
    RestartGame();
    return true;
}

engine::Task<void> SaveChoice::GoOnWithDevice(DatabaseUserDataDto record) {
    co_await ClaimFrom(std::move(record));
    if (!AM::Services()) co_return;  // the game has ended meanwhile
    _isHeld = false;
    PushNow();
}

engine::Task<void> SaveChoice::ClaimFrom(DatabaseUserDataDto record) {
    try {
        const Json bought =
            co_await engine::runOnPool([record = std::move(record)] { return BoughtIn(SaveIn(record)); });
        if (AM::Services()) Claim(bought);
    } catch (...) {
        engine::logException(engine::Error::current(), "[App] Purchases of the other progress");
    }
}

void SaveChoice::PushNow() {
    if (!_saves.SaveNow()) return;
    DatabaseUserDataDto own;
    const platform::DeviceFacts& device = platform::Services::current().device;
    own.v = device.version;
    own.vf = device.versionCode / 100;
    own.data = _saves.GetSaveData();
    own.ts = _saves.LastSaveTs().ticks();
    own.level = _player.Level();
    own.avatar = _player.AvatarIndex();
    own.original_uid = _player.OriginalUserId();
    own.is_user_migrated = _player.MigratedToShardDatabase();
    _cloud.PushUserDataAsync(std::move(own), {}).forget();
}

void SaveChoice::NotePurchase(const Purchasing::PurchaseResult& result) {
    if (result.TransactionId().empty()) return;
    Json bought = Json::tryParse(_player.Features().GetString(BoughtKey)).value_or(Json::object());
    Json entry = Json::object();
    for (const PlayerPayment& payment : _player.Payments()) {
        if (payment.TransactionId != result.TransactionId()) continue;
        entry.set("usd", payment.PriceUsd.text());
        entry.set("page", payment.PaymentPageId);
    }
    entry.set("product", result.ProductId());
    entry.set("ts", engine::utcNow().ticks());
    Json goods = Json::array();
    for (const std::int64_t value : ToDto(result.Reward())) goods.add(value);
    entry.set("skus", std::move(goods));
    bought.set(result.TransactionId(), std::move(entry));
    _player.Features().SetState(BoughtKey, bought.write());
}

void SaveChoice::Claim(const Json& purchases) {
    Json bought = Json::tryParse(_player.Features().GetString(BoughtKey)).value_or(Json::object());
    for (const auto& [transaction, entry] : purchases.members()) {
        if (bought.has(transaction) || _player.Payments().Contains(transaction)) continue;
        PlayerPayment payment;
        payment.TransactionId = transaction;
        payment.ProductId = entry["product"].text();
        payment.Timestamp = engine::DateTime(entry["ts"].integer());
        payment.PriceUsd = engine::Decimal::parse(entry["usd"].text()).value_or(0);
        payment.PaymentPageId = static_cast<std::int32_t>(entry["page"].integer());
        _player.Payments().Add(std::move(payment));
        std::vector<std::int64_t> skus;
        for (const Json& value : entry["skus"].elements()) skus.push_back(value.integer());
        _player.Inventory().Add(ToBundle(skus), {"CarriedPurchase", "cloud"});
        bought.set(transaction, entry);
    }
    if (bought.size() > 0) _player.Features().SetState(BoughtKey, bought.write());
}

ENGINE_DESCRIBE(MergeAccountsPopup) {
    FIELD(_confirmButton);
    FIELD(_farmCloudToggle);
    FIELD(_farmDeviceToggle);
    FIELD(_cloudTitleText);
    FIELD(cloudLevelText);
    FIELD(deviceLevelText);
    FIELD(_warning);
}

void MergeAccountsPopup::created() {
    APopup::created();
    _confirmButton->onClick.subscribe(life(), [this] { Confirm(); });
    for (engine::Toggle* toggle : {_farmCloudToggle.get(), _farmDeviceToggle.get()})
        toggle->onChanged.subscribe(life(), [this](bool) { Refresh(); });
}

void MergeAccountsPopup::OnShowing(const MergeAccountsInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const auto* signIn = AM::Find<ISignInApi>();
    _cloudTitleText->setText(signIn && signIn->IsAppleUser() ? "Apple ID"
                                                             : Localized("merge_accounts.saved", "Saved"));
    const auto level = [](int number) {
        return engine::formatShown(Localized("merge_accounts.level", "Level {0}"), {number});
    };
    cloudLevelText->setText(level(data ? data->CloudLevel : 1));
    deviceLevelText->setText(level(std::max(AM::Get<Player2>().Level(), 1)));
    _farmCloudToggle->setInteractable(true);
    _farmDeviceToggle->setInteractable(true);
    Refresh();
}

void MergeAccountsPopup::Refresh() {
    const bool cloud = _farmCloudToggle->isOn(), device = _farmDeviceToggle->isOn();
    _confirmButton->setInteractable(cloud || device);
    _warning->setText(
        cloud    ? Localized("merge_accounts.lose_device", "The farm on this device will be gone for good.")
        : device ? Localized("merge_accounts.lose_saved", "The saved farm will be gone for good.")
                 : "");
}

void MergeAccountsPopup::Confirm() {
    const bool cloud = _farmCloudToggle->isOn();
    if (!Data() || (!cloud && !_farmDeviceToggle->isOn())) return;
    _confirmButton->setInteractable(false);
    const auto action = Data()->Action;
    GetEventBuilder(AM::Find<Analytics::IAnalyticsProvider>(), "user_conflict")
        .AddParameter("level", deviceLevelText->text())
        .AddParameter("choice", std::string(cloud ? "cloud" : "device"))
        .Send();
    Hide(false);
    action(cloud);
}

}  // namespace Kestrova::Tillwick
