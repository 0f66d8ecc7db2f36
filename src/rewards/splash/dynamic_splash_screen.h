#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "data/api/images.h"
#include "engine/draw/image.h"
#include "engine/scene/node.h"
#include "features/api/abstract_feature.h"
#include "features/api/product_records.h"

// The picture behind the loading screen may change with the time of the year. Since nothing is known yet when it is shown,
// each start chooses the picture for the next one.

namespace Kestrova::DynamicSplashScreen {

// What the last start has chosen, in a small file of its own.
class DynamicSplashScreenSettings final : public engine::Object {
public:
    // The picture that holds now.
    std::optional<std::string> TryGetImage();
    void SetCurrentImage(const std::string& imageUrl, engine::DateTime begin, engine::DateTime end);
    void Reset();

private:
    struct ImageDto {
        ENGINE_RECORD(ImageDto)
        std::string iurl;
        std::int64_t tsb = 0, tse = 0;  // from and until, in Unix seconds; 0 for open
    };
    struct SettingsDto {
        ENGINE_RECORD(SettingsDto)
        std::vector<ImageDto> igs;
    };
    static std::string File();

    std::optional<SettingsDto> _settings;
    bool _isRead = false;
};

struct DynamicSplashScreenState {
    ENGINE_RECORD(DynamicSplashScreenState)
};

class DynamicSplashScreenFeature final
    : public Features::AbstractFeature<Tillwick::DynamicSplashScreenConfig, DynamicSplashScreenState> {
public:
    DynamicSplashScreenFeature(Features::FeatureContext& context, Assets::IImageLoader& images,
                               DynamicSplashScreenSettings& settings)
        : AbstractFeature(context, {.Tag = "DynamicSplashScreen"}, -1),
          _imageLoader(images),
          _settings(settings) {}

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const Tillwick::DynamicSplashScreenConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<DynamicSplashScreenState> state,
                                  engine::CancelToken token) override;

private:
    Assets::IImageLoader& _imageLoader;
    DynamicSplashScreenSettings& _settings;
    std::shared_ptr<const Tillwick::DynamicSplashScreenConfig> _config;
};

// On the loading screen.
class DynamicSplashScreenView final : public engine::Component {
    ENGINE_TYPE(DynamicSplashScreenView, engine::Component)

public:
    void created() override;
    // Shows the chosen picture, if the device has it.
    void Initialize(DynamicSplashScreenSettings& settings, Assets::IImageLoader& images);

private:
    static engine::Task<void> Show(engine::Ref<DynamicSplashScreenView> self, Assets::IImageLoader& images,
                                   std::string url);

    engine::Ref<engine::Node> _defaultSplashContainer;
    engine::Ref<engine::Image> _customSplashScreen;
    Assets::SpriteReferencePtr _spriteReference;
};

}  // namespace Kestrova::DynamicSplashScreen
