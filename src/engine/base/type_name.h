#pragma once

#include <string>
#include <typeindex>
#include <typeinfo>

namespace engine {

// The names of C++ types as logs and look-ups show them, for the many classes that have no table of type
// facts. Template arguments and unnamed namespaces are left out.
std::string fullTypeName(std::type_index type);    // "Kestrova.States.StateFactory"
std::string simpleTypeName(std::type_index type);  // "StateFactory"

template <class T>
std::string fullTypeName() {
    return fullTypeName(typeid(T));
}
template <class T>
std::string simpleTypeName() {
    return simpleTypeName(typeid(T));
}
// Of a polymorphic object: the name of its own class, not of the base it is seen through.
template <class T>
std::string classNameOf(const T& object) {
    return simpleTypeName(typeid(object));
}

}  // namespace engine
