#pragma once

namespace engine {
class TypeRegistry;
}

// All of the game's components that scene data may name, beside the engine's own.
void registerGameTypes(engine::TypeRegistry& types);
