/*
 * Runs the player's profile: it loads and writes the save, keeps names clean and records progress
 * through levels and farms. The state is split between _player2, with the level, group and session
 * times, and _info, with farms and win streaks; WritePlayerRecord puts both into one record.
 * Initialize has to run first, since it fills both from the save or with defaults and then seeds
 * the variables that other methods read. Changes of level, user name or farm go out through
 * Messenger, while tutorials and farms are also logged through _world.
 */
#include "player/api/player.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "host/api/messages.h"
#include "player/api/player_messages.h"
#include "player/api/player_world.h"
#include "player/save/player_record.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using Messaging::Messenger;

bool Has(const std::vector<std::string>& names, std::string_view name) {
    return std::ranges::find(names, name) != names.end();
}

// Marks that turn the text around them, or hide.
bool IsInvisible(char32_t character) {
    return (character >= 0x202A && character <= 0x202E) || (character >= 0x2066 && character <= 0x2069) ||
           character == 0x200B || character == 0xFEFF;
}

}  // namespace

Player::Player(Player2& player2, Marrowtap::SaveManager& saveManager, IPlayerWorld& world)
    : _player2(player2), _saveManager(saveManager), _world(world) {}

const std::string& Player::SaveId() const {
    static const std::string id = "player";
    return id;
}

void Player::Save(engine::JsonWriter& record) {
    WritePlayerRecord(record, _player2, _info);
}

// Reinit comes through here as well, so the steps must bear a second run: AddVariableIfNotExist
// leaves present values alone, and LoadSave replaces _info whether or not there is a save.
void Player::Initialize() {
    _saveManager.Register(*this);
    if (LoadSave()) {
        // Fills the variable in for saves that lack it. Integer division turns level 57 into "5".
        AddVariableIfNotExist("blevel", std::to_string(_player2.Level() / 10));
    } else {
        _firstRun = true;
        // "lindver" starts at the number that CheckAndSetResetLevelIndexForVersion compares with,
        // so a new profile does not report a reset.
        for (const auto& [name, value] :
             std::initializer_list<std::pair<const char*, const char*>>{{"name", DefaultName},
                                                                        {"farm", DefaultFarmName},
                                                                        {"mall", DefaultMallName},
                                                                        {"level", "0"},
                                                                        {"blevel", "0"},
                                                                        {"did_buy", "n"},
                                                                        {"lindver", "5"}}) {
            AddVariableIfNotExist(name, value);
        }
    }
    RememberLogin();
    AddVariableIfNotExist("tasks", "0");
    for (const auto& [name, value] : std::initializer_list<std::pair<const char*, const char*>>{
             {"name", DefaultName}, {"farm", DefaultFarmName}, {"mall", DefaultMallName}}) {
        // Sends the stored names through SetName again, so one that was saved uncleaned gets
        // cleaned. A name with nothing left after that gives way to the default.
        if (!SetName(name, GetVar(name))) SetVarSafe(name, value);
    }
    ConvertRetiredItems();
}

void Player::Reinit() {
    _player2.Reset();
    Initialize();
}

bool Player::LoadSave() {
    const engine::Json& save = _saveManager.LoadSave(SaveId());
    if (save.isNull()) {
        // Clears what an earlier run has left, as Reinit may arrive with a used _info.
        _info = PlayerInfo();
        _player2.Initialize(nullptr);
        return false;
    }
    PlayerRecord record = ReadPlayerRecord(save, _world);
    // Damage does not stop the load: whatever ReadPlayerRecord could read is still used below.
    if (record.isDamaged) _saveManager.KeepDamagedSave();
    // The time comes from the save manager, not from the record, and must be in place before
    // _player2 takes the record over.
    record.player.ts = _saveManager.LastSaveTs();
    _info = std::move(record.info);
    _player2.Initialize(&record.player);
    _firstRun = false;
    return true;
}

// Two variables hold the last two starts; each start takes the place of the older one.
void Player::RememberLogin() {
    const std::int64_t first = Vars().GetLong("login1"), second = Vars().GetLong("login2");
    // Zero stands for no start yet. With 100 and 0 the new start goes to "login2", with 100 and
    // 200 to "login1", and with 300 and 200 to "login2".
    Vars().SetLong(first == 0 || (first < second && second > 0) ? "login1" : "login2",
                   engine::utcNow().ticks());
}

// At each start: gift links and earlier versions may still hand them out.
void Player::ConvertRetiredItems() {
    PlayerInventory& inventory = UserInventory();
    const SkuTransactionContext context{"AM", "AM"};
    // Two BombV and three BombH become a single Add of five Bomb. Each old stock is reset once it
    // is counted, so the next start does not convert it again.
    const auto convert = [&](std::initializer_list<SkuId> retired, SkuId successor) {
        SkuBundle sum;
        for (const SkuId sku : retired) {
            const std::int64_t amount = inventory[sku];
            if (amount == 0) continue;
            inventory.Reset(sku, context);
            sum.Add(successor, amount);
        }
        if (!sum.IsEmpty()) inventory.Add(sum, context);
    };
    convert({SkuId::BombV, SkuId::BombH}, SkuId::Bomb);
    convert({SkuId::Hose}, SkuId::InGamePecker);
}

void Player::AddVariableIfNotExist(std::string_view name, std::string_view value) {
    if (!HasVar(name)) SetVarSafe(name, value);
}

void Player::Mark(std::string_view variable, bool on) {
    SetVarSafe(variable, on ? std::optional<std::string_view>("y") : std::nullopt);
}

// Gives true once for each raise of current, because the new number is stored before returning.
// The caller has to do its reset then, as the next call gives false.
bool Player::CheckAndSetResetLevelIndexForVersion() {
    constexpr int current = 5;
    if (Vars().GetInt("lindver") >= current) return false;
    Vars().SetInt("lindver", current);
    return true;
}

// Control characters count as spaces, and runs of spaces shrink to one: a tab, "Ann", two spaces,
// "Lee" and a space become "Ann Lee". On false the variable keeps its old value.
bool Player::SetName(std::string_view variable, std::string_view name) {
    std::u32string cleaned;
    for (const char32_t character : engine::toCharacters(name)) {
        // The limit counts characters and not UTF-8 bytes, so a cut never splits one.
        if (cleaned.size() == LongestName) break;
        const bool isSpace = engine::isWhiteSpace(character) || engine::isControl(character);
        if (isSpace && (cleaned.empty() || cleaned.back() == U' ')) continue;
        if (!IsInvisible(character)) cleaned += isSpace ? U' ' : character;
    }
    if (!cleaned.empty() && cleaned.back() == U' ') cleaned.pop_back();
    if (cleaned.empty()) return false;
    SetVarSafe(variable, engine::toUtf8(cleaned));
    return true;
}

void Player::SetUserName(std::string_view name) {
    if (SetName("name", name)) Messenger::Send(UsernameChangedMessage(UserName()));
}

void Player::SetLastLevelWon(int level) {
    const int before = _player2.Level();
    _player2.SetLevel(level);
    // Read back instead of using the argument, so the messages carry what _player2 really holds.
    const int now = _player2.Level();
    if (now != before) Messenger::Send(PlayerLevelChangedMessage(now, before));
    // Going from 10 to 11 sends both messages; a jump from 10 to 15 sends only the change.
    if (now == before + 1) Messenger::Send(PlayerLevelUpMessage(now));
}

bool Player::SetDiffGroup(std::string_view group) {
    const std::string upper = engine::toUpperInvariant(group);
    if (upper != "A" && upper != "B" && upper != "C") return false;
    _player2.SetDiffGroup(upper);
    _saveManager.SaveLocal();
    _saveManager.ResetTicks();
    return true;
}

void Player::SetLevelsPassedInARow(int count) {
    // Must come before the overwrite below: a streak of 7 followed by a 0 leaves 7 here.
    if (count == 0) _info.lastLevelsPassedInARow = _info.levelsPassedInARow;
    _info.levelsPassedInARow = count;
}

int Player::DaysFromLastPurchase() const {
    const DateTime last = _player2.LastPurchaseTime();
    // DateTime::min() stands for no purchase. It gives 0, just as a purchase made today does, so
    // this number cannot tell the two apart.
    return last == DateTime::min() ? 0 : (engine::utcNow() - last).days();
}

double Player::DaysSinceLastLogin() const {
    const DateTime last = _player2.LastSessionStartTime();
    return last == DateTime::min() ? 0 : (engine::utcNow() - last).totalDays();
}

void Player::AddLives(int amount) {
    if (ILivesRefill* lives = _world.Lives()) return lives->refillXLives(amount);
    engine::logError("AddLives cannot work at this moment - GameManager does not exist");
}

void Player::AddUnlimitedLives(std::int64_t minutes) {
    if (ILivesRefill* lives = _world.Lives()) return lives->SetUnlimitedLivesForUser(minutes, true);
    engine::logError("AddUnlimitedLives cannot work at this moment - GameManager does not exist");
}

void Player::SetTutorialWatched(std::string_view name, bool didRun) {
    // Keeps the event to the first time. With didRun false the tutorial is marked without an
    // event.
    if (DidUserWatchTutorial(name)) return;
    SetUserWatchedTutorial(name);
    if (didRun) _world.LogEvent("tutorial_ended", "script_name", std::string(name));
}

void Player::AddKnownCharacter(std::string_view name) {
    std::string plain(name);
    std::erase(plain, '@');
    _player2.KnownCharacters().Add(plain);
}

void Player::AddUsedSeasonalQuest(std::int32_t id) {
    if (std::ranges::find(_info.usedSeasonalQuests, id) == _info.usedSeasonalQuests.end()) {
        _info.usedSeasonalQuests.push_back(id);
    }
}

void Player::SetCurrentFarm(std::string farm) {
    // Copied before the move below takes the text away. A seasonal farm becomes the current one
    // but leaves farmToSave on the last farm that was not seasonal.
    if (!_world.IsSeasonalFarm(farm)) _info.farmToSave = farm;
    _info.currentFarm = std::move(farm);
}

bool Player::DidFarmMarkedCompleted(std::string_view farm) const {
    return Has(_info.farms, farm);
}

void Player::SetFarmCompleted(const std::string& farm) {
    if (!DidFarmMarkedCompleted(farm)) _info.farms.push_back(farm);
    SetChanged();
    // In a season room only the event is logged; VistasFarmCompletedMessage is kept for other
    // farms.
    if (const auto room = _world.VisitedSeasonRoom()) {
        _world.LogEvent("farm_completed", "seasonal_name", room);
    } else {
        Messenger::Send(VistasFarmCompletedMessage(farm));
        _world.LogEvent("farm_completed", "farm_name", farm);
    }
}

bool Player::IsSeasonRoomCompleted() const {
    const auto room = _world.ActiveSeasonRoom();
    return room && DidFarmMarkedCompleted(*room);
}

void Player::MarkFarmVisited(const std::string& farm) {
    if (!Has(_info.visitedFarms, farm)) _info.visitedFarms.push_back(farm);
}

void Player::SetLastFarmVisitDate(const std::string& farm) {
    _info.lastFarmVisitDates[farm] = engine::utcNow();
}

}  // namespace Kestrova::Tillwick
