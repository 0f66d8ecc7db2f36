#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/json.h"

namespace Marrowtap {

// The save file, with the copies that protect it:
//
//     save.json                what is read
//     save.previous            the one before
//     save.next                the next one, while it is written
//     save.tmp                 the next one, whole
//     save.json.unreadable     what nothing could be read from, for support; numbered from the second on
//
// At each moment one of them is whole, also when the program dies.
// Writes may come from any thread.
class SaveStore {
public:
    // Earlier versions kept the save in the legacy folder; it is read there when there is no other.
    SaveStore(std::string folder, std::string legacyFolder);

    const std::string& Path() const { return _path; }

    struct Loaded {
        std::optional<engine::Json> save;  // an object
        std::string error, warning;        // why there is none; what was odd
        bool exists = false;               // there was a file
    };
    // The newest save that can be read and has an object under one of the names. What can't is put aside.
    Loaded Load(const std::vector<std::string>& members);

    // Of two saves the one with the higher number stays, in whatever order they are written. An error leaves everything
    // as it was.
    void Write(std::int64_t number, std::string_view packed);
    // Keeps something that couldn't be read.
    void PutAside(std::string_view content);
    void CopyAside();
    // All of it, but what was put aside.
    void Remove();

    // The object in the text of a save of any age. An error when there is none.
    static engine::Json Parse(std::string_view text);

private:
    // Puts the new save in the place of the present one.
    void TakeOver();
    std::string AsidePath() const;
    void MoveAside(const std::string& path);

    std::string _folder, _path, _next, _temporary, _previous, _legacy;
    std::mutex _mutex;
    std::int64_t _lastNumber = 0;
};

}  // namespace Marrowtap
