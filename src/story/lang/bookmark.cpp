/*
 * Keeps a single bookmark for all stories, as a small JSON record among the player's feature
 * states, so setting one for another story replaces the last. The player is looked up on each
 * call; without one, a write is dropped and a read gives an empty record.
 */
#include "story/lang/bookmark.h"

#include "engine/base/async.h"
#include "engine/base/record.h"
#include "engine/base/type_builder.h"
#include "player/api/player.h"
#include "story/lang/environment.h"

namespace Novel::NLang {

namespace {

constexpr const char* bookmarkTag = "StoryBookmark";

struct Bookmark {
    ENGINE_RECORD(Bookmark)
    std::string n;  // of the story
    int c = 0;      // commands behind the player
};

ENGINE_DESCRIBE(Bookmark) {
    FIELD(n);
    FIELD(c);
}

Bookmark Saved() {
    Bookmark saved;
    engine::guarded("The story's bookmark", [&] {
        auto* player = FindPlayer();
        const auto state = player ? player->Core().Features().TryGetValue(bookmarkTag) : std::nullopt;
        if (state) engine::overlayJson(saved, *state);
    });
    return saved;
}

void Save(const std::string& state) {
    if (auto* player = FindPlayer()) player->Core().Features().SetState(bookmarkTag, state);
}

}  // namespace

void SetBookmark(const std::string& story, int commands) {
    Save(engine::toJson(Bookmark{story, commands}));
}

// A bookmark of another story counts as none: with 12 commands saved for "intro", asking for
// "finale" gives nullopt and asking for "intro" gives 12.
std::optional<int> BookmarkIn(const std::string& story) {
    const Bookmark saved = Saved();
    return !saved.n.empty() && saved.n == story ? std::optional(saved.c) : std::nullopt;
}

std::string BookmarkedStory() {
    return Saved().n;
}

void RemoveBookmark() {
    Save("");
}

}  // namespace Novel::NLang
