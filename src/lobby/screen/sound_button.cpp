/*
 * A click flips the sound through the audio controller and reports the change. The picture is
 * chosen from the controller's state, which is asked for anew each time instead of being kept
 * here.
 */
#include "lobby/screen/sound_button.h"

#include "core/api/analytics_event.h"
#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "ui/api/audio.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(SoundButtonBehaviour) {
    FIELD(_button);
    FIELD(_image);
    FIELD(_onSprite);
    FIELD(_offSprite);
}

void SoundButtonBehaviour::created() {
    _button->onClick.subscribe(life(), [this] { ToggleSound(); });
}

void SoundButtonBehaviour::SetSoundImage() {
    const auto* audio = AM::Find<Sound::IAudioController>();
    // Without a controller the picture for sound that is on is shown.
    _image->setSprite(!audio || audio->IsSoundEnabled() ? _onSprite : _offSprite);
}

void SoundButtonBehaviour::ToggleSound() {
    auto* audio = AM::Find<Sound::IAudioController>();
    if (!audio) return;
    audio->IsSoundEnabled() ? audio->DisableSound() : audio->EnableSound();
    // The state is asked for again after the switch, so that the event carries the new one.
    if (auto* analytics = AM::Find<Analytics::IAnalyticsProvider>())
        GetEventBuilder(analytics, "sound_on").AddParameter("on", audio->IsSoundEnabled()).Send();
    SetSoundImage();
}

}  // namespace Kestrova::Tillwick
