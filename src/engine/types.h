#pragma once

namespace engine {

class TypeRegistry;

// The engine's components and data assets, so that scene data can name them.
void registerEngineTypes(TypeRegistry& types);

}  // namespace engine
