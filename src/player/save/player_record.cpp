/*
 * Writes the player's save as one flat JSON object and reads it back into a PlayerDto and a
 * PlayerInfo. Most members are written through RecordWriter, while tasks, vistas and payments go
 * through WrittenLists, which the session holds and which gets a print of each element from the
 * PrintOf functions. Reading passes one RecordReader through ReadPlayer, ReadInfo, ReadFarms and
 * ReadTasks, so what they find damaged ends up in one flag. ReadFarms must run before ReadTasks,
 * which looks up the current farm. Payments and feature states have small text formats of their
 * own, each with a pair of functions to write and read it.
 */
#include "player/save/player_record.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <set>
#include <span>

#include "engine/base/json.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "player/api/player_world.h"
#include "player/save/written_list.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using engine::Json;
using engine::JsonWriter;

// Feature states are written in a form that old readers know: with "'" for every double quote. It can't hold every
// text, so a state that it would change stands beside it as it is.
std::string EncodeState(std::string_view state) {
    std::string encoded;
    for (const char c : state) {
        // {"a":"it's"} becomes {'a':'it\'s'}, which DecodeState can turn back. A state that
        // already holds \" gets \' instead, and that is decoded as a bare ', so such a state needs
        // the raw member.
        if (c == '\'') encoded += '\\';
        encoded += c == '"' ? '\'' : c;
    }
    return encoded;
}

// Undoes EncodeState: \' gives ' and a bare ' gives a double quote. A backslash before anything
// else, or at the very end, stays as it is.
std::string DecodeState(std::string_view encoded) {
    std::string state;
    for (std::size_t i = 0; i < encoded.size(); ++i) {
        if (encoded[i] == '\\' && i + 1 < encoded.size() && encoded[i + 1] == '\'') {
            state += '\'';
            ++i;
        } else {
            state += encoded[i] == '\'' ? '"' : encoded[i];
        }
    }
    return state;
}

// Of the names that begin with the prefix, the one with the highest number behind it; empty when there is none.
std::string HighestOf(const PlayerTutorials& tutorials, std::string_view prefix) {
    std::string highest;
    // Numbers are compared, not texts, so PostLevel12 beats PostLevel9. A name whose rest doesn't
    // parse counts as 0 and, like one numbered 0, isn't chosen. Of equal numbers the first stays.
    int number = 0;
    for (const std::string& name : tutorials) {
        if (!name.starts_with(prefix)) continue;
        const int own = engine::parseInt(std::string_view(name).substr(prefix.size())).value_or(0);
        if (own > number) number = own, highest = name;
    }
    return highest;
}

const std::string UnknownCountry = "XX";

constexpr std::string_view PostLevel = "PostLevel", Batch = "Batch_";

// Keeps the other names in their order and appends the highest name of each prefix: PostLevel1,
// Intro, PostLevel2 and Batch_4 give Intro, PostLevel2 and Batch_4. A prefix that no name has
// still adds an empty text, so the last two places always belong to these two.
std::vector<std::string> CleanTutorials(const PlayerTutorials& tutorials) {
    std::vector<std::string> names;
    std::ranges::copy_if(tutorials, std::back_inserter(names), [](const std::string& name) {
        return !name.starts_with(PostLevel) && !name.starts_with(Batch);
    });
    names.push_back(HighestOf(tutorials, PostLevel));
    names.push_back(HighestOf(tutorials, Batch));
    return names;
}

// Commas part the fields of a payment and bars part the payments, so inside a field both become
// underscores. This can't be undone: a,b is saved as a_b and read as a_b.
std::string FieldOf(std::string text) {
    std::ranges::replace_if(
        text, [](char c) { return c == ',' || c == '|'; }, '_');
    return text;
}

// What a save of many years consists of, as it was written last.
struct WrittenLists {
    WrittenList tasks, things, payments;
    std::string paymentsText;
    // Length of the player record written last, from which the next one reserves its room.
    std::size_t size = 0;
};

// std::hash promises equal results only within one run of the program, so a print may stay in the
// session but must not go into a save.
std::uint64_t PrintOf(std::string_view text) {
    return std::hash<std::string_view>()(text);
}

// Takes in the seven values that TaskStatus::Write puts out. One that is added there has to be
// added here too, or the print stays the same when it changes. The flags fill the three bits below
// the batch: batch 3, available and completed but not collected, gives 24 + 4 + 2 = 30.
std::uint64_t PrintOf(const TaskStatus& status) {
    const std::int64_t progress =
        std::int64_t{status.batch} * 8 + status.isAvailable * 4 + status.isCompleted * 2 + status.isCollected;
    return WrittenList::Mixed(WrittenList::Mixed(PrintOf(status.task), PrintOf(status.group)),
                              PrintOf(status.farm) + static_cast<std::uint64_t>(progress));
}

// The sum is unsigned, so a negative stateId wraps round instead of overflowing.
std::uint64_t PrintOf(const StateData& state) {
    return PrintOf(state.objId) + static_cast<std::uint64_t>(state.stateId);
}

// Takes in the five values that PaymentsText writes. The price goes in as the bits of its double,
// so that 0.99 and 0.49 differ although the print is a whole number.
std::uint64_t PrintOf(const PlayerPayment& payment) {
    const std::uint64_t what = WrittenList::Mixed(PrintOf(payment.TransactionId), PrintOf(payment.ProductId)),
                        when = static_cast<std::uint64_t>(payment.Timestamp.ticks() + payment.PaymentPageId);
    return WrittenList::Mixed(WrittenList::Mixed(what, when),
                              std::bit_cast<std::uint64_t>(payment.PriceUsd.toDouble()));
}

// The elements of a JSON list, without its brackets.
template <class Items, class Write>
std::string ElementsText(const Items& items, Write write) {
    // A whole array is written so that the writer sets the commas, and then its first and last
    // character are cut off: [1,2] leaves 1,2 and [] leaves nothing. The caller opens and closes
    // the one array around all stretches.
    JsonWriter writer;
    writer.beginArray();
    for (const auto& item : items) write(item, writer);
    writer.endArray();
    const std::string text = writer.take();
    return text.substr(1, text.size() - 2);
}

// As it stands between the quotation marks of a JSON text.
std::string PaymentsText(std::span<const PlayerPayment> payments) {
    std::string text;
    for (const PlayerPayment& payment : payments) {
        // Product, transaction, price, ticks and page id stand in the order in which ReadPayments
        // takes them. Two payments look like p1,t1,0.99,500,2|p2,t2,1.99,600,0.
        if (!text.empty()) text += '|';
        text += FieldOf(payment.ProductId) + "," + FieldOf(payment.TransactionId) + "," +
                payment.PriceUsd.text() + "," + std::to_string(payment.Timestamp.ticks()) + "," +
                std::to_string(payment.PaymentPageId);
    }
    JsonWriter writer;
    // The writer escapes the text for JSON. Its quotation marks are cut off so that
    // WritePlayerRecord can join several stretches within one pair.
    writer.text(text);
    text = writer.take();
    return text.substr(1, text.size() - 2);
}

// A part with fewer than four fields is skipped. The page id may be missing, and PaymentPageId
// then keeps its initial value. An unreadable price becomes -1 and an unreadable time 0, so that
// the payment itself isn't lost.
std::vector<PlayerPayment> ReadPayments(const std::string& text) {
    std::vector<PlayerPayment> payments;
    if (text.empty()) return payments;
    for (const std::string_view part : engine::split(text, '|')) {
        const std::vector<std::string_view> fields = engine::split(part, ',');
        if (fields.size() < 4) continue;
        PlayerPayment payment;
        payment.ProductId = fields[0];
        payment.TransactionId = fields[1];
        payment.PriceUsd = engine::Decimal::parse(fields[2]).value_or(-1);
        payment.Timestamp = DateTime(engine::parseInt64(fields[3]).value_or(0));
        if (fields.size() > 4) payment.PaymentPageId = engine::parseInt(fields[4]).value_or(0);
        payments.push_back(std::move(payment));
    }
    return payments;
}

// Writes members, whatever their type.
class RecordWriter {
public:
    // The object is open for as long as the RecordWriter lives. Others may use the same JsonWriter
    // meanwhile, but a nested RecordWriter has to be gone before the outer object goes on.
    explicit RecordWriter(JsonWriter& writer) : _writer(writer) { _writer.beginObject(); }
    ~RecordWriter() { _writer.endObject(); }

    void Add(std::string_view key, const std::string& value) { _writer.name(key), _writer.text(value); }
    // Without this overload a string literal would go to the one for bool, because a pointer
    // becomes a bool by a standard conversion but a std::string only by a user-defined one.
    void Add(std::string_view key, const char* value) { _writer.name(key), _writer.text(value); }
    void Add(std::string_view key, bool value) { _writer.name(key), _writer.flag(value); }
    void Add(std::string_view key, std::int64_t value) { _writer.name(key), _writer.integer(value); }
    // A plain int would suit the overloads for bool and std::int64_t equally well, and the call
    // would be ambiguous.
    void Add(std::string_view key, int value) { Add(key, std::int64_t{value}); }
    // Times stand in the save as ticks, which RecordReader::Time reads back.
    void Add(std::string_view key, DateTime value) { Add(key, value.ticks()); }
    void Add(std::string_view key, const Json& value) { _writer.name(key), value.write(_writer); }
    template <class Range, class Write>
    void AddList(std::string_view key, const Range& range, Write write) {
        _writer.name(key);
        _writer.beginArray();
        // The callback puts the element out itself. It may also write nothing, which leaves the
        // element out of the list.
        for (const auto& item : range) write(item);
        _writer.endArray();
    }
    void Add(std::string_view key, const std::vector<std::string>& values) {
        AddList(key, values, [this](const std::string& value) { _writer.text(value); });
    }
    void Add(std::string_view key, const std::vector<std::int32_t>& values) {
        AddList(key, values, [this](std::int32_t value) { _writer.integer(value); });
    }

private:
    JsonWriter& _writer;
};

// Reads members tolerantly: what is missing keeps the fallback, and so does what is of another kind, which is noted.
class RecordReader {
public:
    explicit RecordReader(const Json& record) : _record(record) {
        if (!record.isObject()) Note("the record");
    }

    bool Has(std::string_view key) const { return _record.has(key); }
    // Goes past the checks and notes nothing, so it suits members that are taken over as they are,
    // such as currentSeasonalQuest.
    const Json& operator[](std::string_view key) const { return _record[key]; }

    std::string Text(std::string_view key, std::string fallback = {}) {
        const Json& value = _record[key];
        if (value.isText()) return value.text();
        if (!value.isNull()) Note(key);
        return fallback;
    }
    std::int64_t Long(std::string_view key, std::int64_t fallback = 0) {
        return Number(_record[key], key, fallback);
    }
    std::int64_t Number(const Json& value, std::string_view key, std::int64_t fallback = 0) {
        if (value.isNull()) return fallback;
        // Asked twice with different fallbacks: a value that can be read as a number gives the
        // same answer both times, while one that can't gives 0 and then 1.
        if (value.integer(0) != value.integer(1)) return Note(key), fallback;
        return value.integer();
    }
    std::int32_t Int(std::string_view key, std::int32_t fallback = 0) {
        const std::int64_t value = Long(key, fallback);
        // Limited rather than cut down to 32 bits: 3000000000 becomes 2147483647 and not a
        // negative number.
        return static_cast<std::int32_t>(
            std::clamp<std::int64_t>(value, std::numeric_limits<std::int32_t>::min(), INT32_MAX));
    }
    bool Flag(std::string_view key) {
        const Json& value = _record[key];
        // The same test with two fallbacks as in Number.
        if (!value.isNull() && value.flag(false) != value.flag(true)) Note(key);
        return value.flag();
    }
    DateTime Time(std::string_view key) { return DateTime(Long(key)); }
    const Json::Array& List(std::string_view key) {
        const Json& value = _record[key];
        if (!value.isNull() && !value.isArray()) Note(key);
        return value.elements();
    }
    const Json::Members& Map(std::string_view key) {
        const Json& value = _record[key];
        if (!value.isNull() && !value.isObject()) Note(key);
        return value.members();
    }
    std::vector<std::string> Texts(std::string_view key) {
        std::vector<std::string> texts;
        for (const Json& value : List(key)) {
            // An element that isn't a text is dropped, so the later ones move up. Null goes
            // without a note.
            if (value.isText()) {
                texts.push_back(value.text());
            } else if (!value.isNull()) {
                Note(key);
            }
        }
        return texts;
    }
    std::vector<std::int32_t> Numbers(std::string_view key) {
        std::vector<std::int32_t> numbers;
        // Unlike in Texts, an element that is null or no number stays in the list as 0, so the
        // others keep their positions.
        for (const Json& value : List(key)) numbers.push_back(static_cast<std::int32_t>(Number(value, key)));
        return numbers;
    }
    // An element of a list that should be an object.
    bool IsObject(const Json& value, std::string_view key) {
        // Null elements are skipped by the callers too, but don't count as damage.
        if (!value.isObject() && !value.isNull()) Note(key);
        return value.isObject();
    }
    bool IsDamaged() const { return _isDamaged; }

private:
    void Note(std::string_view key) {
        // Isn't reset, so one wrong member marks the whole record, while reading goes on.
        _isDamaged = true;
        engine::logWarning("[Player] The save's member \"" + std::string(key) + "\" is of the wrong kind.");
    }

    // Only referred to, so the source must outlive the reader and the references that operator[],
    // List and Map give out.
    const Json& _record;
    bool _isDamaged = false;
};

// Keeps the names in the order in which they first came, which a std::set would not.
void AddOnce(std::vector<std::string>& names, std::string name) {
    if (std::ranges::find(names, name) == names.end()) names.push_back(std::move(name));
}

void ReadTasks(RecordReader& record, const IPlayerWorld& world, PlayerInfo& info) {
    // Farm and task together identify a status. Of two with the same pair the first in the save
    // stays.
    std::set<std::pair<std::string, std::string>> known;
    for (const Json& element : record.List("taskStatuses")) {
        if (!record.IsObject(element, "taskStatuses")) continue;
        auto status = std::make_shared<TaskStatus>(element);
        // What is left out here is also missing from the next save, as WritePlayerRecord goes by
        // taskStatusesByFarm.
        if (status->farm.empty() || status->group == "Decorations") continue;
        // Earlier versions let the player pay on his farm for what is to be done in a seasonal room.
        if (world.IsElsewhere(status->group, status->farm)) continue;
        if (known.emplace(status->farm, status->task).second)
            info.taskStatusesByFarm[status->farm].push_back(std::move(status));
    }
    // Relies on currentFarm from ReadFarms. The last completed status in the order of the list
    // decides, not the highest batch: completed batches 4, 6 and 5 give 5. Without a completed one
    // lastCompletedBatchIndex keeps its initial value.
    if (const TaskStatusList* tasks = info.taskStatusesByFarm.find(info.currentFarm)) {
        for (const TaskStatusPtr& status : *tasks) {
            if (status->isCompleted) info.lastCompletedBatchIndex = status->batch;
        }
    }
}

void ReadFarms(RecordReader& record, const IPlayerWorld& world, PlayerInfo& info) {
    // One member fills both, and WritePlayerRecord writes farmToSave under this name. A change of
    // currentFarm alone therefore doesn't reach the save.
    info.currentFarm = info.farmToSave = record.Text("currentFarm");
    for (std::string& farm : record.Texts("farms")) AddOnce(info.farms, std::move(farm));
    info.visitedFarms = record.Texts("visited_farms");
    const std::vector<std::string> ordinary = world.Farms();
    // A farm that the player has and that world.Farms() lists counts as visited, even when
    // visited_farms doesn't name it. Other farms need to be named there.
    for (const std::string& farm : info.farms) {
        if (std::ranges::find(ordinary, farm) != ordinary.end()) AddOnce(info.visitedFarms, farm);
    }
    for (const Json& visit : record.List("lastFarmVisitDates")) {
        if (record.IsObject(visit, "lastFarmVisitDates")) {
            // Of two entries for the same farm the later one counts.
            info.lastFarmVisitDates[visit["fid"].text()] = DateTime(visit["t"].integer());
        }
    }
    for (const Json& state : record.List("vistas")) {
        if (record.IsObject(state, "vistas")) info.vistas[state["objId"].text()] = StateData(state);
    }
}

void ReadInfo(RecordReader& record, PlayerInfo& info) {
    info.lastTask = record.Text("lastTask");
    info.currentTaskGroup = record.Text("currentTaskGroup");
    // ReadPlayer reads the same member into the PlayerDto. Saving takes the names from the
    // Player2, not from this copy.
    info.tutorials = record.Texts("tutorials");
    info.seenCharacters = record.Int("seenCharacters");
    info.levelsPassedInARow = record.Int("levelsPassedInARow");
    info.lastLevelsPassedInARow = record.Int("lastLevelsPassedInARow");
    info.currentSeasonalQuest = record["currentSeasonalQuest"];
    info.multiPromotionSaveData = record["multiPromotionSaveData"];
    info.usedSeasonalQuests = record.Numbers("usedSeasonalQuests");
    std::ranges::copy(record.Numbers("availableTiles"), std::back_inserter(info.availableTiles));
    info.currentTileID = record.Int("currentTileID");
    info.lastSeenTilesCount = record.Int("lastSeenTilesCount", 1);
    info.piggyBanksBought = record.Int("piggyBanksBought");
    info.wordsInPiggyBankList = record.Texts("words_piggy_bank_list");
    info.subscribedToMailing = record.Flag("subscribedToMailing");
    info.showedSubscribeToMailingPopup = record.Flag("showedSubscribeToMailingPopup");
    info.hasNextLevelButton = record.Flag("hasNextLevelButton");
    info.lastWhatsAppShare = record.Time("lastWhatsAppShare");
    info.lastFacebookMessengerShare = record.Time("lastFacebookMessengerShare");
    info.lastSMSShare = record.Time("lastSMSShare");
    info.lastEmailShare = record.Time("lastEmailShare");
    info.firstDayLaunch = record.Time("firstDayLaunch");
    info.isPendingRemoveAccount = record.Flag("isPendingRemoveAccount");
    info.isRemoveAccountConfirmed = record.Flag("isRemoveAccountConfirmed");
    info.removeAccountRequestTime = record.Time("removeAccountRequestTime");
    info.openedConsole = record.Int("co") != 0;
    info.fbToken = record.Text("fbToken");
}

// The value of a variable of any save.
std::string TextOf(const Json& value) {
    // The number 7 becomes the text 7, and a list or an object becomes its JSON.
    return value.isText() ? value.text() : value.isNull() ? "" : value.write();
}

// The vars list is flat: a level of 12 adds the two entries level and 12, so a name stands at
// every even index. Three variables also feed fields of their own: level gives l, and the later of
// login1 and login2 gives tsr, so 500 and 800 give 800 ticks. A text that doesn't parse counts as
// 0.
void ReadVariables(RecordReader& record, PlayerDto& player) {
    std::int64_t lastLogin = 0;
    for (const auto& [name, value] : record.Map("vars")) {
        const std::string text = TextOf(value);
        player.vars.push_back(name);
        player.vars.push_back(text);
        if (name == "level") player.l = engine::parseInt(text).value_or(0);
        if (name == "login1" || name == "login2") {
            lastLogin = std::max(lastLogin, engine::parseInt64(text).value_or(0));
        }
    }
    player.tsr = DateTime(lastLogin);
}

void ReadInventory(RecordReader& record, PlayerDto& player) {
    SkuBundle items;
    for (const auto& [name, amount] : record.Map("inventory")) {
        const engine::EnumInfo::Member* sku = enumInfo(SkuId()).find(name);
        // A name that SkuId doesn't have, or one with a value from Max on, is passed over without
        // marking the save as damaged.
        if (!sku || static_cast<SkuId>(sku->value) >= SkuId::Max) continue;
        items.SetSkuAmount(static_cast<SkuId>(sku->value), record.Number(amount, "inventory"));
    }
    // Early saves kept these two for themselves.
    engine::guarded("[Player] Early balances", [&] {
        // WritePlayerRecord doesn't write these two members, so they are added once and belong to
        // the inventory from the next save on. They come after the loop because that sets amounts,
        // while this adds to them. If the first Add throws, the second isn't reached.
        items.Add(SkuId::Coins, record.Long("coins"));
        items.Add(SkuId::Shovel, record.Long("shovels"));
    });
    player.inventory = ToDto(items);
}

void ReadPlayer(RecordReader& record, PlayerDto& player) {
    player.uid = record.Text("user_id");
    player.ouid = record.Text("original_user_id");
    player.secret = record.Text("secret");
    player.dgroup = record.Text("dif_group", "A");
    player.cc = record.Text("country_code");
    // WritePlayerRecord puts the same code in place of an empty one, so both directions agree on
    // an unknown country.
    if (player.cc.empty()) player.cc = UnknownCountry;
    player.lc = record.Text("lc");
    player.vapp = record.Text("last_app_version");
    player.vtos = record.Int("accepted_tos_ver");
    player.runs = record.Int("runs");
    player.runsInARow = record.Int("runsInARow");
    player.da = record.Int("da");
    player.lpt = record.Int("lpt");
    player.tsi = record.Time("install_ts");
    player.avatar = record.Int("avatarIndex", -1);
    player.notifications = record.Flag("notifications");
    player.ads = record.Flag("ads");
    // The first flag that is set wins, in the order Apple, Google, Amazon. Those after it aren't
    // read, so damage in them isn't noted.
    player.sm = record.Flag("loggedInWithApple")    ? PlayerSignInMode::AppleId
                : record.Flag("loggedInWithGoogle") ? PlayerSignInMode::Google
                : record.Flag("loggedInWithAmazon") ? PlayerSignInMode::Amazon
                                                    : PlayerSignInMode::Anonimous;
    player.tutorials = record.Texts("tutorials");
    player.characters = record.Texts("known_characters");
    player.payments = ReadPayments(record.Text("payments"));
    for (const Json& feature : record.List("features")) {
        if (!record.IsObject(feature, "features")) continue;
        // The raw member is written when the quoted form couldn't hold the state, so it goes
        // before s.
        const std::string state =
            feature.has("raw") ? feature["raw"].text() : DecodeState(feature["s"].text());
        if (state.empty()) continue;
        // Name and state follow each other in one flat list, so both have to be added or neither.
        player.features.push_back(feature["f"].text());
        player.features.push_back(state);
    }
    ReadVariables(record, player);
    ReadInventory(record, player);
}

}  // namespace

// The members go into the object that record opens below and closes when the function returns.
// Some parts use the bare writer in between, so record has to live until the last of them is
// written.
void WritePlayerRecord(JsonWriter& writer, Player2& player, const PlayerInfo& info) {
    WrittenLists& written = engine::Session::current().get<WrittenLists>();
    const std::size_t start = writer.result().size();
    // Asks for the last size and an eighth more, to leave room for growth: 800000 characters ask
    // for 900000. The size is 0 until a record has been written.
    writer.reserve(written.size + written.size / 8);
    RecordWriter record(writer);
    record.Add("user_id", player.UserId());
    record.Add("original_user_id", player.OriginalUserId());
    record.Add("secret", player.Secret());
    record.Add("dif_group", player.DiffGroup());
    record.Add("install_ts", player.InstallTime());
    record.Add("lastPurchase_ts", player.LastPurchaseTime());
    record.Add("lc", player.Language());
    record.Add("last_app_version", player.AppVersion());
    record.Add("country_code", player.Country().empty() ? UnknownCountry : player.Country());
    record.Add("ads", player.AdsEnabled());
    record.Add("runs", player.SessionCount());
    record.Add("accepted_tos_ver", player.TosVersion());
    record.Add("lastTask", info.lastTask);
    record.Add("currentTaskGroup", info.currentTaskGroup);
    record.Add("vformat", 0);
    record.Add("co", info.openedConsole ? 1 : 0);
    record.Add("lpt", player.LevelsPassedToday());
    // Reading gives an empty text for the missing member, so nothing is lost.
    if (!info.fbToken.empty()) record.Add("fbToken", info.fbToken);
    if (!info.currentSeasonalQuest.isNull()) record.Add("currentSeasonalQuest", info.currentSeasonalQuest);
    record.Add("currentFarm", info.farmToSave);
    record.Add("lastEmailShare", info.lastEmailShare);
    record.Add("lastRun", player.ThisRunTs());
    record.Add("lastWhatsAppShare", info.lastWhatsAppShare);
    record.Add("firstDayLaunch", info.firstDayLaunch);
    record.Add("lastFacebookMessengerShare", info.lastFacebookMessengerShare);
    record.Add("lastSMSShare", info.lastSMSShare);
    record.Add("subscribedToMailing", info.subscribedToMailing);
    record.Add("loggedInWithApple", player.IsConnectedWithAppleId());
    record.Add("loggedInWithAmazon", player.IsConnectedWithAmazon());
    record.Add("loggedInWithGoogle", player.IsConnectedWithGoogle());
    record.Add("showedSubscribeToMailingPopup", info.showedSubscribeToMailingPopup);
    record.Add("seenCharacters", info.seenCharacters);
    record.Add("runsInARow", player.RunsInARow());
    record.Add("da", std::to_string(player.DaysActive()));
    record.Add("levelsPassedInARow", info.levelsPassedInARow);
    record.Add("lastLevelsPassedInARow", info.lastLevelsPassedInARow);
    record.Add("avatarIndex", player.AvatarIndex());
    record.Add("hasNextLevelButton", info.hasNextLevelButton);
    record.Add("usedSeasonalQuests", info.usedSeasonalQuests);
    record.Add("isPendingRemoveAccount", info.isPendingRemoveAccount);
    record.Add("isRemoveAccountConfirmed", info.isRemoveAccountConfirmed);
    record.Add("removeAccountRequestTime", info.removeAccountRequestTime);
    record.Add("farms", info.farms);
    record.Add("visited_farms", info.visitedFarms);
    record.Add("tutorials", CleanTutorials(player.Tutorials()));
    record.AddList("known_characters", player.KnownCharacters(),
                   [&](const std::string& name) { writer.text(name); });
    // Plain pointers are enough, as info keeps the statuses alive during the call. The farms are
    // joined into one list, and ReadTasks parts them again by the farm that each status carries.
    std::vector<const TaskStatus*> tasks;
    for (const auto& [farm, statuses] : info.taskStatusesByFarm) {
        for (const TaskStatusPtr& status : statuses) tasks.push_back(status.get());
    }
    writer.name("taskStatuses");
    writer.beginArray();
    // The functions give the print of one element, the text of a stretch of elements, and the way
    // out for a finished text. The text must not depend on anything that the print leaves out.
    written.tasks.ForEachText(
        tasks, [](const TaskStatus* status) { return PrintOf(*status); },
        [](auto stretch) {
            return ElementsText(stretch,
                                [](const TaskStatus* status, JsonWriter& part) { status->Write(part); });
        },
        [&](const std::string& text) { writer.raw(text); });
    writer.endArray();
    record.AddList("lastFarmVisitDates", info.lastFarmVisitDates, [&](const auto& visit) {
        // Has to come before member is created, whose constructor already begins an object.
        if (visit.first.empty()) return;
        RecordWriter member(writer);
        member.Add("fid", visit.first);
        member.Add("t", visit.second);
    });
    record.AddList("features", player.Features(), [&](const auto& feature) {
        // ReadPlayer passes over empty states too.
        if (feature.second.empty()) return;
        const std::string encoded = EncodeState(feature.second);
        RecordWriter member(writer);
        member.Add("f", feature.first);
        member.Add("s", encoded);
        // Found out by decoding rather than by a rule about characters, so the test still holds
        // when the two functions change.
        if (DecodeState(encoded) != feature.second) member.Add("raw", feature.second);
    });
    writer.name("vars");
    writer.beginObject();
    for (const auto& [name, value] : player.Vars()) writer.name(name), writer.text(value);
    writer.endObject();
    writer.name("vistas");
    writer.beginArray();
    // Works as for the tasks, but on the values of a map. The key isn't written, since ReadFarms
    // takes it from the objId of the state.
    written.things.ForEachText(
        info.vistas, [](const auto& thing) { return PrintOf(thing.second); },
        [](auto stretch) {
            return ElementsText(stretch,
                                [](const auto& thing, JsonWriter& part) { thing.second.Write(part); });
        },
        [&](const std::string& text) { writer.raw(text); });
    writer.endArray();
    // For ReadPayments a missing member is the same as an empty text.
    if (player.Payments().Count() > 0) {
        std::string& payments = written.paymentsText;
        // The opening quotation mark is there from the start, so a size above 1 means that a
        // stretch has been added and a bar must part it from the next.
        payments = '"';
        written.payments.ForEachText(
            player.Payments(), [](const PlayerPayment& payment) { return PrintOf(payment); }, PaymentsText,
            [&](const std::string& text) {
                if (payments.size() > 1) payments += '|';
                payments += text;
            });
        payments += '"';
        writer.name("payments");
        // Already escaped and in quotation marks, so writing it as a text would escape it twice.
        writer.raw(payments);
    }
    writer.name("inventory");
    writer.beginObject();
    for (const SkuItem item : player.Inventory().SkuItems()) {
        // ReadInventory finds the sku by this name again, so renaming a member of SkuId loses its
        // amount from existing saves.
        writer.name(engine::enumName(item.Sku));
        writer.integer(item.Amount);
    }
    writer.endObject();
    // The closing brace isn't counted, as record is still open. That doesn't matter for a number
    // that only serves to reserve room.
    written.size = writer.result().size() - start;
}

PlayerRecord ReadPlayerRecord(const Json& source, const IPlayerWorld& world) {
    PlayerRecord result;
    RecordReader record(source);
    ReadPlayer(record, result.player);
    ReadInfo(record, result.info);
    ReadFarms(record, world, result.info);
    ReadTasks(record, world, result.info);
    // Read after the four steps, since a note in the last of them counts as well.
    result.isDamaged = record.IsDamaged();
    return result;
}

}  // namespace Kestrova::Tillwick
