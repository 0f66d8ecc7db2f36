// Packs the sections of the configuration into the archive that the game reads: pack_configuration <folder>
// <archive> <events> <prices>.
//
// Each section is a JSON file that is named after its tag. It is checked against the record that the game
// reads it into: what doesn't fit is listed with its file and field, and nothing is packed then. In "gc", the
// list of settings, `values` is written as an object of names and values.
//
// What recurs (platform/world/recurring.h) gets its dates when the game asks for them: sections that hold such events
// stand once more, as they are written, in the file of events, and ship without them.
//
// The stand-in for the platform's store takes its prices from those of the payment pages.

#include <cstdio>
#include <set>

#include "ads/api/ads.h"
#include "challenges/api/challenges.h"
#include "cloud/api/account.h"
#include "data/api/record_catalog.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/files/zip.h"
#include "features/api/product_records.h"
#include "gifts/api/gifts.h"
#include "platform/world/recurring.h"
#include "player/api/sku_catalog.h"
#include "promotions/api/promotions.h"
#include "puzzle/api/puzzle_records.h"
#include "rewards/api/reward_records.h"
#include "seasonal/api/seasonal.h"
#include "store/api/store.h"
#include "teams/api/teams.h"
#include "tournaments/api/tournaments.h"
#include "wordguess/api/wordguess.h"

namespace {

using engine::Json;

// From {"name": 5} to ["name", "5"], as the game reads it.
void flattenSettings(Json& section) {
    const Json settings = section["values"];
    if (!settings.isObject()) return;
    Json list = Json::array();
    for (const auto& [name, value] : settings.members()) {
        list.add(name);
        list.add(value.isText() ? value.text() : value.write());
    }
    section.set("values", std::move(list));
}

// Puts the words of a text file in the place of {"$words": <file below the content folder>}.
Json withWords(const Json& value, const std::string& content) {
    if (value.isArray()) {
        Json list = Json::array();
        for (const Json& element : value.elements()) list.add(withWords(element, content));
        return list;
    }
    if (!value.isObject()) return value;
    if (const std::string* file = value["$words"].textIf()) {
        const std::string text = engine::files::readAll(engine::files::join(content, *file));
        const std::int64_t from = value["$from"].integer(0), step = value["$step"].integer(1);
        Json words = Json::array();
        std::int64_t place = 0;
        for (const std::string_view line : engine::split(text, '\n')) {
            if (line.starts_with('#')) continue;
            for (const std::string_view word : engine::split(line, ' ')) {
                if (!word.empty() && place++ % step == from) words.add(std::string(word));
            }
        }
        return words;
    }
    Json object = Json::object();
    for (const auto& [name, member] : value.members()) object.append(name, withWords(member, content));
    return object;
}

// What sections sell for money: which members name a group of options on which payment page.
struct Seller {
    const char* section;
    std::int64_t page;
    const char* member;
};
constexpr Seller sellers[] = {
    {"po", 2, "ppo"},
    {"multiplePromotion", 5, "BundleId"},
    {"three_po", 6, "ppo"},
    {"storePromotion", 7, "ppoid"},
    {"piggy_bank", 12, "ppo"},
    {"store_po", 13, "ppo"},
    {"vip_benefits", 14, "po"},
    {"rolling_puzzle", 15, "ppo"},
    {"rolling_shop", 16, "ppo"},
};

// By product: {"price": "2.99", "days": 7}, the days for subscriptions.
Json pricesOf(const Json& payments) {
    constexpr std::int64_t daysOfPeriods[] = {7, 30, 365};
    Json prices = Json::object();
    const auto add = [&](const Json& option) {
        if (!option["up"].isNumber()) return;
        Json price = Json::object();
        price.set("price", option["up"].write());
        const auto period = static_cast<std::size_t>(option["bp"].integer(-1));
        if (period < std::size(daysOfPeriods)) price.set("days", daysOfPeriods[period]);
        prices.set(option["pandroid"].text(), std::move(price));
    };
    for (const Json& page : payments["pages"].elements()) {
        for (const char* options : {"ppo", "ppoo"}) {
            for (const Json& option : page[options].elements()) add(option);
        }
    }
    return prices;
}

std::set<std::int64_t> groupsOf(const Json& payments, std::int64_t page) {
    std::set<std::int64_t> groups;
    for (const Json& each : payments["pages"].elements()) {
        if (each["pt"].integer(-1) != page) continue;
        for (const Json& option : each["ppo"].elements()) groups.insert(option["gid"].integer(0));
    }
    return groups;
}

// The groups that a section names and its page doesn't have.
void findMissing(const Json& value, const char* member, const std::set<std::int64_t>& groups,
                 std::set<std::int64_t>& missing) {
    for (const Json& element : value.elements()) findMissing(element, member, groups, missing);
    for (const auto& [name, each] : value.members()) {
        findMissing(each, member, groups, missing);
        if (name != member) continue;
        const auto test = [&](const Json& group) {
            if (group.isNumber() && group.integer() != 0 && !groups.contains(group.integer()))
                missing.insert(group.integer());
        };
        test(each);
        for (const Json& group : each.elements()) test(group);
    }
}

// Goods that no such item stands for, by their numbers: the game would leave them out.
void findUnknownItems(const Json& value, std::set<std::int64_t>& unknown) {
    for (const Json& element : value.elements()) findUnknownItems(element, unknown);
    for (const auto& [name, each] : value.members()) {
        findUnknownItems(each, unknown);
        if (name != "skus") continue;
        const auto& goods = each.elements();  // item, amount, item, amount ...
        for (std::size_t i = 0; i < goods.size(); i += 2) {
            const auto item = static_cast<Kestrova::SkuId>(goods[i].integer(0));
            if (!Kestrova::SkuCatalog::TryGetItem(item)) unknown.insert(goods[i].integer(0));
        }
    }
}

int pack(const std::string& folder, const std::string& target, const std::string& eventsTarget,
         const std::string& pricesTarget) {
    Kestrova::Data::RecordCatalog catalog;
    Kestrova::Data::AddConfigurationRecords(catalog);
    Kestrova::Tillwick::AddFeatureRecords(catalog);
    Kestrova::Tillwick::AddPuzzleRecords(catalog);
    Kestrova::Tillwick::AddRewardRecords(catalog);
    Kestrova::Tillwick::AddChallengeRecords(catalog);
    Kestrova::Tillwick::AddAdsRecords(catalog);
    Kestrova::Tillwick::AddGiftRecords(catalog);
    Kestrova::Tillwick::AddPromotionRecords(catalog);
    Kestrova::Tillwick::AddSeasonalRecords(catalog);
    Kestrova::Tillwick::AddStoreRecords(catalog);
    Kestrova::Tillwick::AddWordGuessRecords(catalog);
    Kestrova::Tillwick::AddTeamsRecords(catalog);
    Kestrova::Tillwick::AddTournamentRecords(catalog);
    Kestrova::Tillwick::AddCloudRecords(catalog);

    engine::ZipWriter archive;
    Json events = Json::object();
    int problems = 0;
    const Json payments =
        Json::parseWithComments(engine::files::readAll(engine::files::join(folder, "pp.json")));
    for (const engine::files::Entry& file : engine::files::list(folder)) {
        const auto report = [&](const std::string& problem) {
            std::fprintf(stderr, "%s: %s\n", file.path.c_str(), problem.c_str());
            ++problems;
        };
        if (file.isFolder || !file.name.ends_with(".json")) {
            report("not a section: their names end with .json");
            continue;
        }
        const std::string tag = file.name.substr(0, file.name.size() - 5);
        try {
            Json section = Json::parseWithComments(engine::files::readAll(file.path));
            if (tag == "gc") flattenSettings(section);
            std::set<std::int64_t> unknownItems;
            findUnknownItems(section, unknownItems);
            for (const std::int64_t item : unknownItems) report("there is no item " + std::to_string(item));
            for (const Seller& seller : sellers) {
                if (tag != seller.section) continue;
                std::set<std::int64_t> missing;
                findMissing(section, seller.member, groupsOf(payments, seller.page), missing);
                for (const std::int64_t group : missing) {
                    report("payment page " + std::to_string(seller.page) + " has no group " +
                           std::to_string(group));
                }
            }
            if (platform::Recurring::isIn(section)) {
                section = withWords(section, engine::files::folderOf(folder));
                // The days of a long and a short month, so that the same content always gives the same answer.
                for (const auto day : {engine::DateTime(2027, 1, 31), engine::DateTime(2028, 2, 29)}) {
                    const std::string dated = platform::Recurring::dated(section, day).write();
                    for (const std::string& problem : catalog.Check(tag, dated)) report(problem);
                }
                events.set(file.name, section);
                section = platform::Recurring::without(section);
            }
            std::string text = section.write();
            for (const std::string& problem : catalog.Check(tag, text)) report(problem);
            archive.add(file.name, std::move(text));
        } catch (const engine::Error& error) {
            report(error.message());
        }
    }
    if (problems > 0) return 1;
    for (const auto& [path, text] :
         {std::pair(target, archive.pack()), std::pair(eventsTarget, events.write()),
          std::pair(pricesTarget, pricesOf(payments).write())}) {
        engine::files::makeFolder(engine::files::folderOf(path));
        engine::files::replace(path, text);
    }
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 5) {
        std::fprintf(stderr, "Usage: %s <folder of sections> <archive> <events> <prices>\n", arguments[0]);
        return 2;
    }
    try {
        return pack(arguments[1], arguments[2], arguments[3], arguments[4]);
    } catch (const engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.text().c_str());
        return 1;
    }
}
