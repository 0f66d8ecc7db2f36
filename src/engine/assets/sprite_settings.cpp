/*
 * Finds a picture's border, pivot and scale in the sprites.json of its folder. The file of a
 * folder is looked for once and then kept as parsed, even when there is none, so a later change on
 * disk goes unseen.
 */
#include "engine/assets/sprite_settings.h"

#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/base/session.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"

namespace engine {

SpriteSettings& SpriteSettings::current() {
    return Session::current().get<SpriteSettings>();
}

Sprite::Shape SpriteSettings::of(const std::string& key) {
    const std::string folder = files::folderOf(key);
    const auto [place, isNew] = folders_.try_emplace(folder);
    if (isNew) {
        const auto path = Paths::current().findShipped(files::join(folder, "sprites.json"));
        if (path) guarded(*path, [&] { place->second = Json::parseWithComments(files::readAll(*path)); });
    }
    // A picture's own entry replaces "*" as a whole, nothing is merged: with a border of 8 under
    // "*" and only a pivot under "coin", "coin" doesn't get the 8.
    const Json& own = place->second[files::nameOf(key)];
    const Json& settings = own.isNull() ? place->second["*"] : own;
    Sprite::Shape shape;
    if (const Json* border = settings.find("border")) {
        const auto side = [&](int i) {
            return static_cast<float>(border->isArray() ? (*border)[i].number() : border->number());
        };
        shape.border = {side(0), side(1), side(2), side(3)};
    }
    if (settings.has("pivot")) shape.pivot = fromJson<Vec2>(settings["pivot"]);
    shape.pixelsPerUnit = static_cast<float>(settings["pixelsPerUnit"].number(100));
    return shape;
}

}  // namespace engine
