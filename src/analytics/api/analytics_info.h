#pragma once

#include <string>

namespace Kestrova::Tillwick {

// What the running game tells analytics of itself. Texts are empty when there is nothing to tell.
class IAnalyticsInfo {
public:
    virtual ~IAnalyticsInfo() = default;
    virtual bool MusicEnabled() const = 0;
    virtual bool SoundEnabled() const = 0;
    virtual std::string CurrentFarm() const = 0;
    virtual std::string CurrentTaskCategory() const = 0;
    virtual std::string LastTask() const = 0;
    virtual bool IsPass() const = 0;
    virtual bool StorySkip() const = 0;
    virtual int Lives() const = 0;
};

}  // namespace Kestrova::Tillwick
