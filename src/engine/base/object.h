#pragma once

namespace engine {

// The polymorphic base of everything that a container, a registry or a scene holds. Interfaces are plain abstract
// classes beside it, reached by a cross-cast: dynamic_cast<IThing*>(object).
class Object {
public:
    virtual ~Object() = default;
};

}  // namespace engine
