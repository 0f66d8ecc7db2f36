#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "data/api/images.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "puzzle/api/word_game.h"
#include "puzzle/features/level_entry_provider.h"

namespace Kestrova::Tillwick {

// Settings of levels for one segment of players.
struct WordGameDto {
    ENGINE_RECORD(WordGameDto)
    int id = 0, segment = 0;
    int msl = -1;       // unfinished levels are saved from this level on; 0 or less: never
    bool ce = false;    // levels pay coins
    int ei = 0;         // back to the farm after so many levels; 0: never
    bool nte = false;   // back to the farm when there is nothing left to do on it
    bool saem = false;  // save after every move
};

struct WordGameBackgroundDto {
    ENGINE_RECORD(WordGameBackgroundDto)
    int minl = 0, maxl = 0;
    std::string burl, tc;  // the picture's address, and the colour before it is there
};

// Letters that are shown from the start, of words that would be too hard otherwise.
struct WordGameWordRevealedLettersDto {
    ENGINE_RECORD(WordGameWordRevealedLettersDto)
    std::string w;
    std::optional<std::vector<int>> rls, ss;  // the first letter; every player
    int l = 0;                                // only in this level; 0: in all
};

struct BeetleBoosterDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(BeetleBoosterDto, Features::FeatureCampaignDto)
    int count = 0;
    SkuBundle r;
};

struct WordGameConfig : Data::StructuredData {
    ENGINE_RECORD_OF(WordGameConfig, Data::StructuredData)
    std::vector<WordGameDto> items;
    std::vector<WordGameBackgroundDto> b;
    std::vector<WordGameWordRevealedLettersDto> rls;
    std::vector<BeetleBoosterDto> bt;
};

struct WordGameFeatureLevelSave {
    ENGINE_RECORD(WordGameFeatureLevelSave)
    LevelType levelType = LevelType::Main;
    std::string state;
};

struct WordGameFeatureState {
    ENGINE_RECORD(WordGameFeatureState)
    int currentBackgroundItemId = 0;
    std::vector<WordGameFeatureLevelSave> levels;
};

class WordGameFeature final : public AbstractFeature<WordGameConfig, WordGameFeatureState>,
                              public IWordGameFeature {
public:
    WordGameFeature(FeatureContext& context, Assets::IImageLoader& imageLoader,
                    std::shared_ptr<LevelBank::ILevelBank> levelBank);

    int MinSaveLevel() const { return _currentSettings ? _currentSettings->msl : -1; }
    bool IsUsingSaves() const override;
    bool SaveAfterEveryMove() const override { return IsUsingSaves() && _currentSettings->saem; }
    bool LevelCoinsRewardEnabled() override;
    void ChooseLevelSettings() override;

    WordPuzzle::WordPuzzleGamePtr TryRestoreLevel(
        LevelType type, const WordPuzzle::IPluginSerializer& plugins,
        const std::function<bool(const WordPuzzle::WordPuzzleGameDto&)>& isWanted) override;
    void SaveState(LevelType type, const WordPuzzle::WordPuzzleGame& game,
                   const WordPuzzle::IPluginSerializer& plugins) override;
    void DeleteSave(LevelType type) override;
    bool HasSave(LevelType type) const override { return IsUsingSaves() && _saves.contains(type); }

    std::optional<std::vector<int>> GetRevealedLetters(const std::string& word,
                                                       int levelNumber) const override;

    // Whether it's time to go back to the farm.
    void EndLevel();
    bool TrySkipLevelCompletePopup();
    bool ShouldGoBackToLobbyWhenOutOfTasks() const;

    std::optional<BeetleCampaign> TryGetBeetleBoosterCampaign() const override;
    Tracking::FunnelPtr CreateLevelFunnel() override { return CreateFunnel({}, {}); }

    std::optional<WordGameBackground> TryGetCurrentBackground() const override;
    std::optional<WordGameBackground> PreviousBackground() const { return BackgroundOf(_previousBackground); }
    // The one that is on show now; none when there is none.
    void SetNewBackground(const std::optional<WordGameBackground>& background);

    LevelEntryProvider& Levels() { return _levelEntryProvider; }
    // Keeps the next level on the device, in the background.
    void UpdateLevels(engine::CancelToken token = {});
    bool IsLevelDownloading() const { return _levelBank->ChunksDownloadInProgress(); }

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const WordGameConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<WordGameFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<WordGameFeatureState> GetFeatureState() override;

private:
    struct BeetleBoosterCampaign final : Features::FeatureCampaign<> {
        BeetleBoosterCampaign(Features::IFeatureCampaignContext& feature, const BeetleBoosterDto& config)
            : FeatureCampaign(feature, config), Terms{config.count, config.r} {}
        const BeetleCampaign Terms;
    };

    // Backgrounds are numbered from 1.
    std::optional<WordGameBackground> BackgroundOf(int id) const;
    int CurrentBackgroundId() const;
    void PreloadBackground(int id);

    std::shared_ptr<Logging::ILogger> _backgroundLogger;
    Assets::IImageLoader& _imageLoader;
    std::shared_ptr<LevelBank::ILevelBank> _levelBank;
    LevelEntryProvider _levelEntryProvider;
    WordGameConfig _config;
    const WordGameDto* _currentSettings = nullptr;
    int _previousBackground = 0;
    int _levelCompletedImpressions = 0;
    std::vector<std::unique_ptr<BeetleBoosterCampaign>> _beetleBoosterCampaigns;
    std::map<LevelType, std::string> _saves;
    std::vector<engine::Subscription> _subscriptions;
};

}  // namespace Kestrova::Tillwick
