/*
 * Chooses a splash picture during one run of the app and shows it at the start of a later one. The
 * feature's FetchAsync picks a campaign, starts loading its picture ahead of time and hands the
 * address with its period to the settings, which write them to a file. On the loading screen the
 * view asks the same settings for an address and looks for the picture in the cache. If either is
 * missing, the default splash stays.
 */
#include "rewards/splash/dynamic_splash_screen.h"

#include <algorithm>

#include "data/api/cached_images.h"
#include "data/api/url_resolver.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "host/api/am.h"

namespace Kestrova::DynamicSplashScreen {

namespace files = engine::files;
using engine::DateTime;
using engine::Error;
using Tillwick::DynamicSplashScreenCampaignDto;

ENGINE_DESCRIBE(DynamicSplashScreenSettings::ImageDto) {
    FIELD(iurl);
    FIELD(tsb);
    FIELD(tse);
}
ENGINE_DESCRIBE(DynamicSplashScreenSettings::SettingsDto) {
    FIELD(igs);
}
ENGINE_DESCRIBE(DynamicSplashScreenState) {}

std::string DynamicSplashScreenSettings::File() {
    return files::join(files::join(engine::Paths::current().cache, "FileSettings"),
                       "DynamicSplashScreenSettings");
}

std::optional<std::string> DynamicSplashScreenSettings::TryGetImage() {
    // The file is looked for once per object: the flag is set before reading, so a missing or
    // broken file isn't tried again. SetCurrentImage and Reset set the flag too, so that an older
    // file can't replace what they have put in memory.
    if (!std::exchange(_isRead, true) && files::exists(File())) {
        try {
            _settings = engine::fromJson<SettingsDto>(files::readAll(File()));
        } catch (...) {
            engine::logError("Failed to read DynamicSplashScreenSettings: " + Error::current().message());
        }
    }
    if (!_settings || _settings->igs.empty()) return std::nullopt;
    const ImageDto& image = _settings->igs.front();
    const std::int64_t now = engine::utcNow().toUnixSeconds();
    // Both ends count as inside. With tsb 100 and tse 200 the picture holds at 100 and at 200, but
    // not at 201. A tse of 0 leaves the end open, and a tsb of 0 needs no case of its own, since
    // the present is later anyway.
    const bool isNow = image.tsb <= now && (image.tse == 0 || now <= image.tse);
    return isNow && !image.iurl.empty() ? std::optional(image.iurl) : std::nullopt;
}

void DynamicSplashScreenSettings::SetCurrentImage(const std::string& imageUrl, DateTime begin, DateTime end) {
    if (imageUrl.empty()) throw Error::argument("imageUrl");
    // The two extreme dates stand for an open end and are stored as 0, which is how TryGetImage
    // reads them.
    const auto seconds = [](DateTime time) {
        return time == DateTime::min() || time == DateTime::max() ? 0 : time.toUnixSeconds();
    };
    ImageDto image;
    image.iurl = imageUrl;
    image.tsb = seconds(begin);
    image.tse = seconds(end);
    // emplace() drops the former settings first, so the list holds exactly one picture, the one
    // that TryGetImage takes from the front.
    _settings.emplace().igs.push_back(std::move(image));
    _isRead = true;
    files::makeFolder(files::folderOf(File()));
    files::replace(File(), engine::toJson(*_settings));
}

// Forgets the choice both in memory and on disk; with the file left in place, the next start would
// show the old picture again.
void DynamicSplashScreenSettings::Reset() {
    _settings.reset();
    _isRead = true;
    if (files::exists(File())) files::remove(File());
}

engine::Task<void> DynamicSplashScreenFeature::InitializeAsync(
    std::shared_ptr<const Tillwick::DynamicSplashScreenConfig> config, engine::CancelToken) {
    _config = std::move(config);
    return engine::doneTask();
}

engine::Task<void> DynamicSplashScreenFeature::FetchAsync(std::optional<DynamicSplashScreenState>,
                                                          engine::CancelToken) {
    // Also one that hasn't begun may be next.
    const std::int64_t now = engine::utcNow().toUnixSeconds();
    const auto segments = SegmentQueryable().Query();
    const DynamicSplashScreenCampaignDto* next = nullptr;
    for (const DynamicSplashScreenCampaignDto& campaign : _config->c) {
        if (campaign.iurl.empty()) {
            Logging::Warning(Logger(), "There is no picture in campaign " + campaign.n);
            continue;
        }
        // An et of 0 means that the campaign has no end.
        const bool isOver = campaign.et > 0 && campaign.et <= now;
        if (isOver || !segments->Contains(campaign.s, campaign.sg)) continue;
        // The earliest beginning wins, and on a tie the campaign listed first. At time 160, one
        // that ran from 100 to 150 is over, so one from 200 to 300 is chosen already; TryGetImage
        // holds it back until 200.
        if (!next || campaign.st < next->st) next = &campaign;
    }
    if (!next) {
        // Without this, the picture of a campaign that has been withdrawn or no longer fits the
        // player would stay in the file.
        _settings.Reset();
        Logging::Info(Logger(), "Splash screen reset.");
        return engine::doneTask();
    }
    const std::string url = ContentUrlResolver().Resolve(next->iurl);
    // The same resolved address goes to the loader and into the settings, because the view later
    // looks in the cache by the address it reads there.
    Assets::StartImagePrewarming(_imageLoader, {"splash_screen_" + next->n, url},
                                 Context().LoggerFactory.CreateLogger(Tag()),
                                 Actions::AsyncActionPriority::BackgroundLf);
    _settings.SetCurrentImage(url, next->st > 0 ? DateTime::fromUnixSeconds(next->st) : DateTime::min(),
                              next->et > 0 ? DateTime::fromUnixSeconds(next->et) : DateTime::max());
    Logging::Info(Logger(), "Splash screen set to campaign " + next->n);
    return engine::doneTask();
}

ENGINE_DESCRIBE(DynamicSplashScreenView) {
    FIELD(_defaultSplashContainer);
    FIELD(_customSplashScreen);
}

void DynamicSplashScreenView::created() {
    Tillwick::AM::Register<DynamicSplashScreenView>(*this);
    // The custom picture stays hidden until Show has a sprite for it.
    _customSplashScreen->node().setActive(false);
}

void DynamicSplashScreenView::Initialize(DynamicSplashScreenSettings& settings,
                                         Assets::IImageLoader& images) {
    const auto url = settings.TryGetImage();
    if (url) Show(this, images, *url).forget();
}

// Runs on after Initialize has returned, so it takes the address by value and the view as a Ref
// that can be tested later. The image loader is a plain reference and must outlive the wait.
engine::Task<void> DynamicSplashScreenView::Show(engine::Ref<DynamicSplashScreenView> self,
                                                 Assets::IImageLoader& images, std::string url) {
    const auto picture =
        co_await Assets::TryGetFromCache(images, {"dynamic_splash_screen", url}, self->life().token());
    // The view may have gone during the wait, so self is tested before its members are touched.
    // Without a cached picture the default splash simply remains.
    if (!self || !picture) co_return;
    // Kept in a member, since the local reference ends with this coroutine while the sprite is
    // still on screen.
    self->_spriteReference = picture;
    self->_customSplashScreen->setSprite(engine::AssetPtr<engine::Sprite>(picture->Sprite()));
    self->_customSplashScreen->node().setActive(true);
    self->_defaultSplashContainer->setActive(false);
}

}  // namespace Kestrova::DynamicSplashScreen
