#pragma once

#include <string>

#include "engine/base/event.h"
#include "engine/base/object.h"
#include "engine/tween/tween.h"
#include "hud/api/level_screen.h"
#include "player/api/player_inventory.h"
#include "player/api/player_world.h"

namespace Assets::Hearthold::Scripts {

// The player's lives: a few slots that fill up again with time, and stretches of time without a limit. Playing a level
// costs none, so the player never sees the end of them; what he buys or wins is counted all the same.
class LivesManagerLogic final : public engine::Object,
                                public Kestrova::Tillwick::Presentation::ILivesManagerLogic,
                                public Kestrova::Tillwick::ILivesRefill {
public:
    explicit LivesManagerLogic(Kestrova::PlayerInventory& inventory);
    ~LivesManagerLogic() override;

    engine::Event<> CurrentLivesChanged;

    void Init();
    bool canPlay() const override { return !_fakeZeroLives; }
    // For trying out what happens without lives.
    void SetFakeZeroLives(bool on) { _fakeZeroLives = on; }
    void looseOneLife() override {}
    bool CanAddLives() const override { return false; }
    bool IsUnlimitedLives() const override { return !_fakeZeroLives; }
    std::string GetCurrentLivesMsg() const { return "∞"; }
    std::string GetTimeLeftMsg() const;

    int CurrentLives() const override { return _currentLives; }
    int getMaxNumberOfLives() const { return basicLifeSlots + _extraLives; }
    bool IsFull() const { return _currentLives == getMaxNumberOfLives(); }
    // One more, or with `add` 0 or less one fewer.
    void refillOneLife(int add, bool resetTimer) override;
    void refillXLives(int count) override;
    void refillAllLives();
    // Adds to what is left of an earlier time.
    void SetUnlimitedLivesForUser(std::int64_t minutes, bool autoRefill) override;
    bool canGetExtraLifeSlot() const { return _extraLives < maxExtraLifeSlots; }
    void getExtraLifeSlot();
    double getRefillSecondsLeft() const;
    double getFullRefillSecondsLeft();

    static constexpr int basicLifeSlots = 3, maxExtraLifeSlots = 2, refillLifeSeconds = 1800;

private:
    static double Now();  // seconds since 1970
    void SetCurrentLives(int lives);
    void StartTimer(double seconds);
    void CheckRegenerationTime();
    void CheckUnlimitedTime();
    double UnlimitedSecondsLeft() const;
    void OnItemChanged(const Kestrova::SkuItemChangedEventArgs& change);

    int _currentLives = 0, _extraLives = 0;
    bool _fakeZeroLives = false;
    // In seconds since 1970; 0 while nothing runs.
    double _regenerationTimestamp = 0, _unlimitedTimestamp = 0;
    engine::Tween _regenerationCheck, _unlimitedCheck;
    engine::Subscription _itemChanged;
};

}  // namespace Assets::Hearthold::Scripts
