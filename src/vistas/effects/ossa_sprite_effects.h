#pragma once

#include <optional>
#include <string>
#include <vector>

#include "effects/base_effect.h"
#include "engine/base/event.h"

namespace engine {
class OssaRenderer;
}

namespace Kestrova::Vistas {

class DefaultTaskContainer;

// Takes a figure to the last pose of its animation, and freezes it there.
void SkipToEnd(engine::OssaRenderer& figure);
// Freezes a figure; on small devices, which draw less often, some seconds later.
void FreezeLater(engine::OssaRenderer& figure, float secondsOnSmallDevices);

// Base of the effects that start an animation of a figure of the farm, with a skin. Once any thing of the
// farm has settled, a figure whose animation has an end stands still, and costs nothing from then on.
class OssaSpriteEffect : public Tillwick::BaseEffect {
    ENGINE_TYPE(OssaSpriteEffect, Tillwick::BaseEffect)

public:
    void created() override;
    void destroyed() override;
    using BaseEffect::Play;
    void Play() override;
    engine::OssaRenderer* Renderer() const { return Effect.get(); }
    void ResetIntervalCallForLateUpdate() const;
    std::vector<std::string> GetAnimationNames() const;
    std::vector<std::string> GetSkinNames() const;

protected:
    bool IsReady() const;
    // What is played now.
    virtual std::string AnimationToPlay() = 0;
    // None: the figure keeps its own.
    virtual std::optional<std::string> SkinToWear() = 0;
    // The figure is about to begin an animation.
    virtual void Begun(const std::string& animation) = 0;
    virtual float FreezeDelay() const { return 3; }
    void Completed();

    engine::Ref<engine::OssaRenderer> Effect;
    float _delayDissable = 1;  // from the animation's end until the figure is hidden; 0: it stays
    engine::Ref<BaseEffect> onComplete;

private:
    void Start();
    void Hide() const;

    bool _dissableonawake = true;  // whether the figure is shown at the start
    bool _playIfOnlyActiveInHierarchy = false;
    engine::Tween _completionTween;
    engine::Subscription _onSetState, _onTaskCompleted;
};

class OssaSpritePlayEffect final : public OssaSpriteEffect {
    ENGINE_TYPE(OssaSpritePlayEffect, OssaSpriteEffect)

public:
    void created() override;
    bool IsValid(const std::string& sender) override;
    const std::string& CurAnim() const { return animation_name; }
    void SetAnimName(std::string anim) { animation_name = std::move(anim); }
    const std::string& CurSkin() const { return _skin; }
    void SetSkinName(std::string skin) { _skin = std::move(skin); }

protected:
    std::string AnimationToPlay() override { return animation_name; }
    std::optional<std::string> SkinToWear() override;
    void Begun(const std::string& animation) override;
    float FreezeDelay() const override { return 0.5f; }

private:
    std::string animation_name = "null", _skin = "default";
    bool _useCurrentSkin = false;
    bool _isInitialised = false;  // hears of the animations' ends
};

// Those on things of locations: they time the animation's end by themselves, and only for an effect that
// follows.
class OssaSpriteLocationEffect : public OssaSpriteEffect {
    ENGINE_TYPE(OssaSpriteLocationEffect, OssaSpriteEffect)

public:
    using OssaSpriteEffect::Play;
    void Play() override;
    bool IsValid(const std::string& sender) override;

protected:
    void Begun(const std::string& animation) override;
    // Logs all that is wrong beside the figure and its skin.
    virtual bool HasValidAnimation(const std::string& sender) = 0;
    virtual std::string SkinToCheck() const = 0;
    // Logs a fault. False.
    bool Fail(const std::string& sender, const std::string& problem) const;

private:
    engine::Tween _onCompleteTween;
};

class OssaSpritePlayEffectLocation : public OssaSpriteLocationEffect {
    ENGINE_TYPE(OssaSpritePlayEffectLocation, OssaSpriteLocationEffect)

public:
    virtual std::string CurAnim() { return animation_name; }
    void SetAnimName(std::string anim) { animation_name = std::move(anim); }
    const std::string& CurSkin() const { return _skin; }
    void SetSkinName(std::string skin) { _skin = std::move(skin); }

protected:
    std::string AnimationToPlay() override { return CurAnim(); }
    std::optional<std::string> SkinToWear() override;
    bool HasValidAnimation(const std::string& sender) override;
    std::string SkinToCheck() const override { return _skin; }

    std::string animation_name = "null";

private:
    std::string _skin = "default";
    bool _useCurrentSkin = false;
};

// The skin shows the saved state of a thing: "_2" for its second look.
class OssaSpritePlayEffectFromExistentTaskLocation final : public OssaSpriteLocationEffect {
    ENGINE_TYPE(OssaSpritePlayEffectFromExistentTaskLocation, OssaSpriteLocationEffect)

public:
    const std::string& CurAnim() const { return animation_name; }
    void SetAnimName(std::string anim) { animation_name = std::move(anim); }
    const std::string& CurSkin() const { return _defaultSkin; }
    void SetDefaultSkinName(std::string skin) { _defaultSkin = std::move(skin); }

protected:
    std::string AnimationToPlay() override { return animation_name; }
    std::optional<std::string> SkinToWear() override;
    bool HasValidAnimation(const std::string& sender) override;
    std::string SkinToCheck() const override { return _defaultSkin; }

private:
    std::string animation_name = "null";
    std::string _taskID, _defaultSkin;
};

// One of the player's variables names the animation.
class OssaSpritePlayEffectFromGlobalDataLocation final : public OssaSpriteLocationEffect {
    ENGINE_TYPE(OssaSpritePlayEffectFromGlobalDataLocation, OssaSpriteLocationEffect)

public:
    const std::string& CurAnim() const { return _animationKey; }
    const std::string& CurSkin() const { return _skin; }
    void SetSkinName(std::string skin) { _skin = std::move(skin); }

protected:
    std::string AnimationToPlay() override;
    std::optional<std::string> SkinToWear() override;
    bool HasValidAnimation(const std::string& sender) override;
    std::string SkinToCheck() const override { return _skin; }

private:
    std::string _animationKey, _defaultAnimationValue, _skin = "default";
    bool _useCurrentSkin = false;
};

// The present state of a thing chooses the animation.
class OssaTestRunDependenceEffect final : public OssaSpritePlayEffectLocation {
    ENGINE_TYPE(OssaTestRunDependenceEffect, OssaSpritePlayEffectLocation)

public:
    std::string CurAnim() override;

protected:
    bool HasValidAnimation(const std::string& sender) override;

private:
    std::vector<int> _stateChoises;  // for each state, which of the names
    engine::Ref<DefaultTaskContainer> _taskContainer;
    std::vector<std::string> _animNames;  // empty: all that the figure has
};

}  // namespace Kestrova::Vistas
