#pragma once

#include <functional>
#include <string>

#include "analytics/api/analytics_info.h"
#include "engine/base/object.h"
#include "engine/base/ref.h"
#include "features/api/app_info.h"
#include "features/api/game_manager.h"

namespace Kestrova {

namespace App {
class EngineApplicationRoot;
}

// This run of the game, as addresses, events and decisions know it. Answers at any time: what isn't there yet reads as
// empty.
class GameSession final : public engine::Object,
                          public Tillwick::IAppInfo,
                          public Tillwick::IAnalyticsInfo,
                          public Tillwick::IGameSession {
public:
    explicit GameSession(App::EngineApplicationRoot& root);

    // The length of the session before this one, in seconds.
    int LastSessionTime() const { return _lastSessionTime; }
    // Counts this one, for the next start. Each frame.
    void Update();

    std::string LoadingFunnelId() const override { return _loadingFunnelId; }
    std::string GameFunnelId() const override { return _gameFunnelId; }
    std::string GameModeId() const override;
    std::string SessionId() const override;
    std::string PlatformName() const override;
    std::string Idfa() const override;
    int VersionCode() const override;
    bool IsInitialized() const override;
    bool IsRelease() const override;
    bool IsDegradedMode() const override;
    bool IsFirstRun() const override;
    bool IsInLevel() const override;
    std::string UserName() const override;
    std::string VersionTag() const override;
    std::string PlatformTag() const override;

    std::string CurrentFarm() const override;
    std::string CurrentTaskCategory() const override;
    std::string LastTask() const override;
    bool IsPass() const override;
    bool StorySkip() const override;
    int Lives() const override;
    bool SoundEnabled() const override;
    bool MusicEnabled() const override;

    const std::string& GameFunnelID() const override { return _gameFunnelId; }
    void SetGameFunnelID(std::string id) override { _gameFunnelId = std::move(id); }
    bool ExternalGameFunnelID() const override { return _isExternalFunnel; }
    void SetExternalGameFunnelID(bool isExternal) override { _isExternalFunnel = isExternal; }
    void SetWordGameWord(std::string word) override;
    const std::string& WordGameWord() const { return _word; }
    void LogErrorEvent(int code, const std::string& message) override;
    bool IsDegraded() const override { return IsDegradedMode(); }

    // Another word that a reminder may name; empty for none.
    engine::Event<const std::string&> WordGameWordChanged;

private:
    engine::Ref<App::EngineApplicationRoot> _root;  // may go before it
    std::string _loadingFunnelId, _gameFunnelId, _word;
    bool _isExternalFunnel = false;
    int _lastSessionTime = 0;
    float _sinceLastNote = 0;
};

// Whether a device is too weak for everything that the game can show. Sizes that aren't known, 0, don't count.
bool IsWeakDevice(int memoryMb, int graphicsMemoryMb);

}  // namespace Kestrova
