#pragma once

#include <concepts>
#include <memory>
#include <string>

#include "engine/scene/node.h"

// Screens, templates and settings are JSON files below content/, written by hand; docs/scene-data.md tells
// how. A name is a file's path there without ".json", such as "ui/coin_button".

namespace engine {

// The template of a file: a root that stands outside of the scene, read once a session. None when it can't
// be read, which is logged. Fields and links stand; no hook has run. Keep it with a Ref: templates that
// nobody refers to go, with their pictures, when `releaseUnusedTemplates` is called.
Node* findTemplate(const std::string& name);
void releaseUnusedTemplates();

// Copies a template, or a live node with its present fields. Links inside the copy point to the copy. Hooks
// run inside the call, unless the original is switched off: then the caller fills the copy first and
// activates it.
Node& instantiate(const Node& original, Node* parent = nullptr, bool keepWorldPlace = false);
Node& instantiate(const Node& original, Vec3 position, Quaternion rotation, Node* parent = nullptr);
// The copy of a component, on the copy of its node.
Component& instantiateComponent(const Component& original, Node* parent);
template <std::derived_from<Component> T>
T& instantiate(const T& original, Node* parent = nullptr) {
    return dynamic_cast<T&>(instantiateComponent(original, parent));
}

// Settings that several users share: one object for each file, {"type": "CameraSettings", ...fields}. What
// is changed at run time stays changed until the session's end.
class DataAsset : public Referable {
    ENGINE_TYPE_ROOT(DataAsset)

public:
    const std::string& name() const { return name_; }
    // All fields are read.
    virtual void loaded() {}

private:
    friend class SceneFiles;
    std::string name_;
};

// None when the file can't be read, which is logged, or holds another type.
DataAsset* findDataAsset(const std::string& name);
template <std::derived_from<DataAsset> T>
T* findDataAsset(const std::string& name) {
    return dynamic_cast<T*>(findDataAsset(name));
}

}  // namespace engine
