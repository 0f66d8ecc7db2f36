#pragma once

#include <optional>
#include <string>

// Where a story is that is told only once. It lies in the save: whoever closes the game in the middle hears the rest another
// time.

namespace Novel::NLang {

// So many commands of the story lie behind the player.
void SetBookmark(const std::string& story, int commands);
std::optional<int> BookmarkIn(const std::string& story);
// Empty when there is no bookmark.
std::string BookmarkedStory();
void RemoveBookmark();

}  // namespace Novel::NLang
