#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/anim/ossa_state.h"
#include "engine/draw/graphic.h"
#include "engine/draw/renderer.h"

namespace engine {

// What both forms of a skeletal animation have: `OssaGraphic` on a canvas, `OssaRenderer` in the world. It makes its skeleton
// when its node is first active, and begins with the starting animation and skin.
class OssaView {
public:
    virtual ~OssaView() = default;

    OssaData* data() const { return data_.get(); }
    // Takes effect at the next `initialize`.
    void setData(OssaData* data) { data_ = data; }
    // Makes the skeleton anew from the data, or only when there is none. Listeners of the state stay.
    void initialize(bool overwrite);
    // Both are none without data.
    OssaSkeleton* skeleton() const { return skeleton_.get(); }
    OssaState* state() const { return skeleton_ ? state_.get() : nullptr; }

    // Moves on by that many seconds, also 0, and takes the pose.
    void advance(float seconds);
    // Builds the drawn mesh from the present pose.
    virtual void rebuildMesh() = 0;

    bool loop = true;  // of the starting animation
    float timeScale = 1;
    // 0: the mesh follows the pose each frame; otherwise only in frames whose number is a multiple. A large one freezes it.
    int meshInterval = 0;

protected:
    void step();
    // `unit` is the size of a pixel.
    void buildPieces(Mesh& mesh, float unit);

    Ref<OssaData> data_;
    std::string startingAnimation_, startingSkin_;

private:
    std::unique_ptr<OssaSkeleton> skeleton_;
    std::unique_ptr<OssaState> state_;
    std::map<std::string, AssetPtr<Sprite>> pictures_;
};

class OssaGraphic final : public Graphic, public OssaView {
    ENGINE_TYPE(OssaGraphic, Graphic)

public:
    void rebuildMesh() override { markChanged(); }
    void created() override { initialize(false); }
    void lateUpdate() override { step(); }

protected:
    void build(Mesh& mesh) override { buildPieces(mesh, 1); }
};

class OssaRenderer final : public Renderer, public OssaView {
    ENGINE_TYPE(OssaRenderer, Renderer)

public:
    void rebuildMesh() override;
    void created() override { initialize(false); }
    void lateUpdate() override { step(); }

protected:
    const Mesh& mesh() const override { return mesh_; }

private:
    Mesh mesh_;
};

}  // namespace engine
