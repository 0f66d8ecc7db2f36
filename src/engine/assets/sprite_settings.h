#pragma once

#include <map>
#include <string>

#include "engine/base/json.h"
#include "engine/draw/sprite.h"

namespace engine {

// What the files sprites.json tell of the pictures beside them.
class SpriteSettings {
public:
    static SpriteSettings& current();
    Sprite::Shape of(const std::string& key);

private:
    std::map<std::string, Json> folders_;
};

}  // namespace engine
