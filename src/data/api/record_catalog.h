#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "data/api/data_provider.h"

namespace Kestrova::Data {

// All types of records that the configuration is read into, by the tags of their sections: what the packer of
// the archive checks the sections against. Each subsystem adds its own in one function, a line for each.
class RecordCatalog {
public:
    // `faults` names what is wrong with the values of a record whose fields all fit.
    template <class T>
    void Add(std::vector<std::string> (*faults)(const T&) = nullptr) {
        Add(GetTag<T>(), {DataType::Of<T>(), [faults](const void* record) {
                              return faults ? faults(*static_cast<const T*>(record))
                                            : std::vector<std::string>();
                          }});
    }
    bool Contains(const std::string& tag) const { return _types.contains(tag); }
    // What is wrong with a section, each with its place, such as "campaigns[2].id: expected a whole number,
    // found "x"".
    std::vector<std::string> Check(const std::string& tag, std::string_view json) const;

private:
    struct Entry {
        DataType Type;
        std::function<std::vector<std::string>(const void*)> Faults;
    };
    // An error when the tag is taken.
    void Add(std::string tag, Entry entry);

    std::map<std::string, Entry> _types;
};

// Those of this subsystem.
void AddConfigurationRecords(RecordCatalog& catalog);

}  // namespace Kestrova::Data
