#pragma once

#include <string>
#include <vector>

namespace Kestrova::Vistas {

// The last decisions of the farm about its tasks, as short codes, for whoever has to find out why one didn't open. It begins
// anew whenever the farm goes on.
class TasksEventsHelper {
public:
    static void AddData(const std::string& text);
    static void Clear();
    static std::string Text();

private:
    static constexpr std::size_t chunkSize = 99;

    static TasksEventsHelper& Current();

    std::string _text;
    std::vector<std::string> _chunks;  // full ones
};

}  // namespace Kestrova::Vistas
