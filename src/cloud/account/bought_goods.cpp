/*
 * Keeps a ledger of store purchases as JSON in the player's features, keyed by transaction, and
 * moves it from one save to another. Note adds an entry after a purchase, and CarryTo writes the
 * ledger into another save under a second key. The constructor, run on that save, hands it to
 * Claim and clears the key. A second stored state, the open question, separates late prizes that
 * came after the sign-in from those that were waiting before it, so that only the newer ones are
 * carried along.
 */
#include "cloud/account/bought_goods.h"

#include <algorithm>
#include <optional>

#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "host/api/messages.h"
#include "player/api/packing.h"
#include "player/api/player_inventory.h"
#include "player/api/player_messages.h"

namespace Kestrova::Tillwick {

using engine::Json;

namespace {
// What was bought; and what another save has left to this one.
constexpr const char *BoughtKey = "BoughtGoods", *CarriedKey = "CarriedPurchases",
                     *PrizesKey = "CarriedPrizes", *QuestionKey = "FarmQuestion";

// In the save as long as the player is asked.
struct FarmQuestion {
    ENGINE_RECORD(FarmQuestion)
    std::string user;                 // who has signed in
    std::vector<std::string> before;  // the keys of those that he was still to be told of
    std::vector<LateReward> since;
};
ENGINE_DESCRIBE(FarmQuestion) {
    FIELD(user);
    FIELD(before);
    FIELD(since);
}

// The stored state alone tells whether a question is open, so callers test the optional and not
// its fields.
std::optional<FarmQuestion> QuestionIn(Player2& player) {
    const auto state = player.Features().TryGetValue(QuestionKey);
    if (!state) return std::nullopt;
    FarmQuestion question;
    engine::guarded(QuestionKey, [&] { engine::overlayJson(question, *state); });
    return question;
}

// Appends a feature straight to the JSON of a save that isn't loaded. `raw` holds the exact text
// and is what In prefers: in the `s` form a genuine apostrophe, as in "it's", would come back as a
// quotation mark and break the JSON.
void Carry(Json& player, const char* key, const std::string& state) {
    Json carried = Json::object();
    carried.set("f", key);
    carried.set("raw", state);
    // Old readers know states with "'" for each quotation mark.
    carried.set("s", engine::replaceAll(state, "\"", "'"));
    player.member("features").add(std::move(carried));
}
}  // namespace

BoughtGoods::BoughtGoods(Player2& player) : _player(player) {
    if (const auto carried = _player.Features().TryGetValue(CarriedKey)) {
        Claim(Json::tryParse(*carried).value_or(Json()));
        // Cleared once the purchases are claimed, so that the next load finds nothing left to take
        // over.
        _player.Features().SetValue(CarriedKey, std::nullopt);
    }
    if (const auto carried = _player.Features().TryGetValue(PrizesKey)) {
        std::vector<LateReward> prizes;
        engine::guarded(PrizesKey, [&] { engine::overlayJson(prizes, *carried); });
        // Prizes have no transaction to be recognised by. Clearing the key below is what keeps
        // them from being paid again at the next load.
        for (const LateReward& prize : prizes) PayLate(_player, prize, {"CarriedPrize", "cloud"});
        _player.Features().SetValue(PrizesKey, std::nullopt);
    }
    _prizesChanged = Messaging::Messenger::Default().Register<UntoldRewardsChangedMessage>(
        [this](const UntoldRewardsChangedMessage&) { NotePrizes(); });
}

void BoughtGoods::BeginQuestion(const std::string& userId) {
    auto question = QuestionIn(_player);
    // A question that is already open keeps both its lists and only gets the user, so a repeated
    // sign-in doesn't lose the prizes noted since. A new one takes down the keys of all prizes
    // untold at this moment.
    if (!question) {
        question.emplace();
        for (const LateReward& prize : UntoldRewards(_player)) question->before.push_back(prize.k);
    }
    question->user = userId;
    _player.Features().SetState(QuestionKey, engine::toJson(*question));
}

bool BoughtGoods::IsQuestionOpen(const std::string& userId) const {
    const auto question = QuestionIn(_player);
    return question && question->user == userId;
}

void BoughtGoods::EndQuestion() {
    _player.Features().SetValue(QuestionKey, std::nullopt);
}

// He may be told of them before he answers.
void BoughtGoods::NotePrizes() {
    auto question = QuestionIn(_player);
    if (!question) return;
    for (const LateReward& prize : UntoldRewards(_player)) {
        // With `before` = {a} and a and b untold, a is skipped and b goes to `since`. When b is
        // reported again, its older record is replaced and not doubled.
        if (std::ranges::find(question->before, prize.k) != question->before.end()) continue;
        std::erase_if(question->since, [&](const LateReward& known) { return known.k == prize.k; });
        question->since.push_back(prize);
    }
    _player.Features().SetState(QuestionKey, engine::toJson(*question));
}

Json BoughtGoods::In(const Json& save) {
    for (const Json& feature : save["player"]["features"].elements()) {
        if (feature["f"].text() != BoughtKey) continue;
        const std::string text =
            feature.has("raw") ? feature["raw"].text() : engine::replaceAll(feature["s"].text(), "'", "\"");
        // Text that doesn't parse counts as no purchases.
        return Json::tryParse(text).value_or(Json());
    }
    return {};
}

void BoughtGoods::CarryTo(Json& player) const {
    if (const auto bought = _player.Features().TryGetValue(BoughtKey)) Carry(player, CarriedKey, *bought);
    const auto question = QuestionIn(_player);
    // Only prizes noted since the question began go along; without an open question there are none
    // to carry.
    if (question && !question->since.empty()) Carry(player, PrizesKey, engine::toJson(question->since));
}

void BoughtGoods::Note(const Purchasing::PurchaseResult& result) {
    // The transaction is the key of the ledger, so a result without one can't be entered.
    if (result.TransactionId().empty()) return;
    Json bought = Json::tryParse(_player.Features().GetString(BoughtKey)).value_or(Json::object());
    Json entry = Json::object();
    // Price and page stand only in the player's payments. When none matches the transaction, the
    // entry goes without them.
    for (const PlayerPayment& payment : _player.Payments()) {
        if (payment.TransactionId != result.TransactionId()) continue;
        entry.set("usd", payment.PriceUsd.text());
        entry.set("page", payment.PaymentPageId);
    }
    entry.set("product", result.ProductId());
    entry.set("ts", engine::utcNow().ticks());
    Json goods = Json::array();
    // The reward is flattened to plain integers, which Claim turns back into a bundle.
    for (const std::int64_t value : ToDto(result.Reward())) goods.add(value);
    entry.set("skus", std::move(goods));
    bought.set(result.TransactionId(), std::move(entry));
    _player.Features().SetState(BoughtKey, bought.write());
}

void BoughtGoods::Claim(const Json& purchases) {
    Json bought = Json::tryParse(_player.Features().GetString(BoughtKey)).value_or(Json::object());
    for (const auto& [transaction, entry] : purchases.members()) {
        // Known means in the ledger or among the payments; either is enough to skip it. With A
        // known here and A and B coming in, only B is paid, so the same ledger can be claimed any
        // number of times.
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
        // Entered here as well, so that it goes on to the next save that this one is left for.
        bought.set(transaction, entry);
    }
    // A player without purchases gets no ledger at all.
    if (bought.size() > 0) _player.Features().SetState(BoughtKey, bought.write());
}

}  // namespace Kestrova::Tillwick
