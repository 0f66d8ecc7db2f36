#pragma once

#include <string>

#include "effects/base_effect.h"

namespace engine {
class MeshRenderer;
class OssaRenderer;
class Renderer;
class SpriteRenderer;
}  // namespace engine

namespace Kestrova::Tillwick {

// Draws a sprite or a figure in front of other things or behind them, for good.
class SetOrderEffect : public BaseEffect {
    ENGINE_TYPE(SetOrderEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    engine::SpriteRenderer* SpriteRenderer() const { return _spriteRenderer.get(); }
    engine::OssaRenderer* OssaRenderer() const { return _ossaRenderer.get(); }
    void SetOssaRenderer(engine::OssaRenderer* figure) { _ossaRenderer = figure; }
    int OrderIndex() const { return _orderIndex; }
    void SetOrderIndex(int order) { _orderIndex = order; }

protected:
    virtual void Apply();
    // The first that is set; none without any.
    virtual engine::Renderer* Target() const;

    int _orderIndex = 0;
    engine::Tween _tweenDelay;

private:
    engine::Ref<engine::SpriteRenderer> _spriteRenderer;
    engine::Ref<engine::OssaRenderer> _ossaRenderer;
};

// The same for some seconds. Without any, nothing is to be seen of it.
class SetOrderEffectAndTurn : public SetOrderEffect {
    ENGINE_TYPE(SetOrderEffectAndTurn, SetOrderEffect)

protected:
    void Apply() override;
    engine::Renderer* Target() const override;
    virtual void Change(engine::Renderer& renderer);
    virtual void Restore(engine::Renderer& renderer);

private:
    engine::Ref<engine::MeshRenderer> _meshRenderer;
    float delayBeforeTurnBack = 0;
    int _startOrder = 0;
};

// Puts it into another layer as well.
class SetLayerEffectAndTurn final : public SetOrderEffectAndTurn {
    ENGINE_TYPE(SetLayerEffectAndTurn, SetOrderEffectAndTurn)

public:
    const std::string& CurrentLayer() const { return _sortingLayerName; }
    void SetCurrentLayer(std::string layer) { _sortingLayerName = std::move(layer); }

protected:
    void Change(engine::Renderer& renderer) override;
    void Restore(engine::Renderer& renderer) override;

private:
    std::string _sortingLayerName, _startSortingLayerName;
};

}  // namespace Kestrova::Tillwick
