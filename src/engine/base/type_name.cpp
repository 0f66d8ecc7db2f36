/*
 * Turns the compiler's mangled type names into dotted ones by demangling them and copying only
 * what lies outside template arguments and unnamed namespaces.
 */
#include "engine/base/type_name.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>
#include <string_view>

namespace engine {

std::string fullTypeName(std::type_index type) {
    int status = 0;
    // The demangled text comes from malloc, hence std::free. `whole` points into it, so the owner
    // must live until the loop is done. If demangling fails, the raw name is used.
    const std::unique_ptr<char, void (*)(void*)> text(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    const std::string_view whole = status == 0 && text ? text.get() : type.name();

    constexpr std::string_view unnamed = "(anonymous namespace)::";
    std::string name;
    int depth = 0;
    // "a::Box<b::C>::D" becomes "a.Box.D": depth counts the open angle brackets, and nothing
    // inside them is copied.
    for (std::size_t i = 0; i < whole.size(); ++i) {
        if (depth == 0 && whole.substr(i, unnamed.size()) == unnamed) {
            // One less than the length, because the loop adds the last step.
            i += unnamed.size() - 1;
        } else if (whole[i] == '<') {
            ++depth;
        } else if (whole[i] == '>') {
            --depth;
        } else if (depth == 0 && whole.substr(i, 2) == "::") {
            name += '.';
            ++i;
        } else if (depth == 0) {
            name += whole[i];
        }
    }
    return name;
}

std::string simpleTypeName(std::type_index type) {
    const std::string name = fullTypeName(type);
    return name.substr(name.rfind('.') + 1);
}

}  // namespace engine
