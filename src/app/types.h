#pragma once

namespace engine {
class TypeRegistry;
}

// All components that scene data may name.
void registerGameTypes(engine::TypeRegistry& types);
