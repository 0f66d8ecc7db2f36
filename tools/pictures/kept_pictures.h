#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

// Whoever opens the file sees the old or the new content, never a part.
void replaceFile(const std::filesystem::path& path, std::string_view content);
std::optional<std::string> readFile(const std::filesystem::path& path);

// Pictures that some build of this user has drawn before, in his cache folder, so that a further clone draws nothing.
// Several builds may use it at once. Where it can't be used, each picture is drawn.
class KeptPictures {
public:
    KeptPictures();
    std::optional<std::string> find(const std::string& key) const;
    void keep(const std::string& key, const std::string& picture) const;
    // Deletes those that were unused for longest, until there is room again.
    void makeRoom() const;

private:
    std::filesystem::path folder_;  // empty where there is none
};
