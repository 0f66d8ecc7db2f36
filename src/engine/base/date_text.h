#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/culture.h"
#include "engine/base/datetime.h"

namespace engine {

// How spans and moments are written; the forms are those of format.h. None when there is no such form.
std::optional<std::string> spanText(TimeSpan span, std::string_view form);
std::optional<std::string> momentText(DateTime moment, std::string_view form, const Culture& culture);

}  // namespace engine
