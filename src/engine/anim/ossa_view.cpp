/*
 * Drives a skeleton by the frame clock and draws it as textured quads. `initialize` makes the
 * skeleton and its state from the data, `step` moves them on, and `buildPieces` turns the
 * skeleton's pieces into a mesh. The graphic and the renderer share all this, and differ in when
 * they build and in the size of a pixel.
 */
#include "engine/anim/ossa_view.h"

#include "engine/assets/assets.h"
#include "engine/base/json.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"

namespace engine {

ENGINE_DESCRIBE(OssaGraphic) {
    FIELD_AS(data_, "data");
    FIELD_AS(startingAnimation_, "startingAnimation");
    FIELD_AS(startingSkin_, "startingSkin");
    FIELD(loop);
    FIELD(timeScale);
}

ENGINE_DESCRIBE(OssaRenderer) {
    FIELD_AS(data_, "data");
    FIELD_AS(startingAnimation_, "startingAnimation");
    FIELD_AS(startingSkin_, "startingSkin");
    FIELD(loop);
    FIELD(timeScale);
}

void OssaView::initialize(bool overwrite) {
    if (skeleton_ && !overwrite) return;
    skeleton_ = data_ ? std::make_unique<OssaSkeleton>(*data_) : nullptr;
    if (!skeleton_) return;
    if (!state_) state_ = std::make_unique<OssaState>();
    state_->reset(data_.get());
    if (!startingSkin_.empty()) skeleton_->setSkin(startingSkin_);
    if (!startingAnimation_.empty()) state_->setAnimation(0, startingAnimation_, loop);
    // Moving on by 0 raises no ends, but puts the start of the animation into the pose before the
    // mesh is built.
    advance(0);
    rebuildMesh();
}

void OssaView::advance(float seconds) {
    if (!skeleton_) return;
    state_->advance(seconds);
    // A listener may have taken the data away.
    if (skeleton_) state_->apply(*skeleton_);
}

void OssaView::step() {
    const Clock& clock = Session::current().clock();
    advance(clock.deltaTime() * timeScale);
    // With an interval of 3 the mesh is built in frames 0, 3 and 6, while the pose moves on in
    // those between as well.
    if (meshInterval <= 0 || clock.frame() % meshInterval == 0) rebuildMesh();
}

void OssaView::buildPieces(Mesh& mesh, float unit) {
    if (!skeleton_) return;
    for (const OssaSkeleton::Piece& piece : skeleton_->pieces()) {
        // The map keeps one sprite for each key, so a key is read once and a missing picture isn't
        // logged again in every build.
        const auto [entry, isNew] = pictures_.try_emplace(piece.picture);
        const AssetPtr<Sprite>& sprite = entry->second;
        if (isNew) {
            // As a field would: what is missing is logged and becomes an obvious placeholder.
            ReadContext context;
            kindOf<AssetPtr<Sprite>>().read(&entry->second, Json(piece.picture), context);
        }
        if (!sprite) continue;
        // A size of 100 by 50 with the pivot (0.5, 0) gives low (-50, 0) and high (50, 50): the
        // pivot lies on the origin of the slot.
        const Vec2 size = sprite->part().size(), low = -size * sprite->pivot(), high = low + size;
        const Vec2 corners[] = {low, {low.x, high.y}, high, {high.x, low.y}};
        Vec2 placed[4];
        for (int i = 0; i < 4; ++i) placed[i] = piece.place.apply(corners[i]).xy() * unit;
        mesh.use(sprite->texture());
        mesh.addQuad(placed, sprite->uv(), piece.color);
    }
}

void OssaRenderer::rebuildMesh() {
    mesh_.clear();
    // 100 pixels make one unit of the world.
    buildPieces(mesh_, 0.01f);
}

}  // namespace engine
