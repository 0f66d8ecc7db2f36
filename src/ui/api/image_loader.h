#pragma once

#include <memory>
#include <optional>
#include <string>

#include "data/api/images.h"
#include "engine/draw/image.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick::Presentation {

// Shows the picture of an address in an image, and keeps it as long as it is shown. A new address takes the place of
// one that is still being loaded.
class ImageLoader : public engine::Component {
    ENGINE_TYPE(ImageLoader, engine::Component)

public:
    const std::string& ImageUrl() const { return _imageUrl; }
    engine::Image* Image() const { return _image.get(); }
    // The same address again loads only when forced.
    void SetImageUrl(std::string url, bool force = false);
    // Shows a picture that is at hand already.
    void SetSprite(engine::AssetPtr<engine::Sprite> sprite);
    void LoadSprite();

    // With the component as the sender. The second one isn't raised when a download failed: the picture stays as it
    // was, and the log tells why.
    engine::Event<ImageLoader&> ImageLoaded, ImageLoadFailed;

    // The name under which a remote picture is known: the file of its address.
    static std::string GetFileNameFromUrl(const std::string& url);

    void created() override;
    void started() override;
    void destroyed() override;

protected:
    virtual void OnImageLoaded(engine::Sprite& sprite) { ImageLoaded.raise(*this); }
    virtual void OnLoadStarted() {}
    virtual void OnLoadFailed() { ImageLoadFailed.raise(*this); }

private:
    static engine::Task<void> Load(engine::Ref<ImageLoader> self, Assets::IImageLoader& images,
                                   Assets::ImageId imageId, int timeout, engine::CancelToken token);
    void Accept(Assets::SpriteReferencePtr sprite);
    void Release();
    void ShowSpinner(bool on);

    engine::Ref<engine::Image> _image;  // unless set, the one of the node
    std::string _imageUrl;
    int _loadTimeout = 0;  // seconds; 0: none, below 0: only what the device has already
    bool _persist = true;
    engine::Ref<engine::Node> _spinner;

    std::optional<engine::CancelSource> _cts;
    int _loads = 0;  // tells the latest one
    bool _busy = false;
    Assets::SpriteReferencePtr _sprite;
    std::string _loadedUrl;
};

// Fits the rectangle of an image to its picture.
class ImageResizer {
public:
    // With the width, else with the height, where one above 0 is given; otherwise in the picture's own size.
    static void ImageAspectResize(engine::Image* image, std::optional<float> width,
                                  std::optional<float> height);
    static void AdjustAspectWidth(engine::Image* image);   // the height stays
    static void AdjustAspectHeight(engine::Image* image);  // the width stays
};

}  // namespace Kestrova::Tillwick::Presentation
