#include "data/api/record_catalog.h"

#include "data/config/game_client_configuration.h"
#include "engine/base/json.h"
#include "engine/base/record.h"

namespace Kestrova::Data {
namespace {

class Problems final : public engine::ReadContext {
public:
    void misfit(const std::string& place, const std::string& problem) override {
        Found.push_back(place + ": " + problem);
    }
    void unknownMember(const std::string& place) override { Found.push_back(place + ": no such field"); }
    std::vector<std::string> Found;
};

}  // namespace

void RecordCatalog::Add(std::string tag, Entry entry) {
    if (!_types.emplace(tag, std::move(entry)).second) {
        throw engine::Error(engine::ErrorKind::DuplicateKey, "Two records have the same tag.", tag);
    }
}

std::vector<std::string> RecordCatalog::Check(const std::string& tag, std::string_view json) const {
    const auto found = _types.find(tag);
    if (found == _types.end()) return {"no record is read from a section of this name"};
    Problems problems;
    try {
        const auto& [type, faults] = found->second;
        const std::shared_ptr<void> record = type.Make();
        engine::overlayJson(record.get(), *type.Kind, engine::Json::parse(json), &problems);
        if (problems.Found.empty()) problems.Found = faults(record.get());
    } catch (const engine::Error& error) {
        problems.Found.push_back(error.message());
    }
    return problems.Found;
}

void AddConfigurationRecords(RecordCatalog& catalog) {
    catalog.Add<GameClientConfig>();
}

}  // namespace Kestrova::Data
