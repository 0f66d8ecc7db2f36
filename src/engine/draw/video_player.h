#pragma once

#include <string>

#include "engine/base/event.h"
#include "engine/draw/texture.h"
#include "engine/scene/component.h"

namespace engine {

// Plays a film into a texture. No player of films is built in, so each attempt ends with an error in a later
// pass of the main queue; whoever shows films has a still picture for that.
class VideoPlayer final : public Component {
    ENGINE_TYPE(VideoPlayer, Component)

public:
    const std::string& address() const { return address_; }
    void setAddress(std::string address) { address_ = std::move(address); }
    Texture* target() const { return target_.get(); }
    void setTarget(AssetPtr<Texture> target) { target_ = std::move(target); }

    void play();
    bool isPlaying() const { return false; }

    Event<> ended;
    Event<const std::string&> failed;  // with the reason

private:
    std::string address_;
    AssetPtr<Texture> target_;
};

}  // namespace engine
