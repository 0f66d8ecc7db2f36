#pragma once

#include <string>
#include <vector>

#include "engine/base/event.h"
#include "engine/base/json.h"
#include "player/api/late_rewards.h"
#include "player/api/player2.h"

namespace Kestrova::Purchasing {
class PurchaseResult;
}

namespace Kestrova::Tillwick {

// What the player has bought, by the store's transactions. It stands in each save, so that it is his on every device,
// whichever progress goes on. So are the prizes that he gets while he is asked which one that is: he has won them before.
class BoughtGoods {
public:
    // Takes over what another save has left to this one.
    explicit BoughtGoods(Player2& player);

    void Note(const Purchasing::PurchaseResult& result);
    // Adds purchases that this save doesn't know, with what was bought.
    void Claim(const engine::Json& purchases);
    // He has just signed in, and is asked. What is paid late from now on is his own. The question stays open when the game
    // ends before he answers.
    void BeginQuestion(const std::string& userId);
    bool IsQuestionOpen(const std::string& userId) const;
    void EndQuestion();
    // Leaves this save's purchases, and such prizes, to another one, which takes them over when it is loaded.
    void CarryTo(engine::Json& player) const;
    // None when there were no purchases.
    static engine::Json In(const engine::Json& save);

private:
    void NotePrizes();

    Player2& _player;
    engine::Subscription _prizesChanged;
};

}  // namespace Kestrova::Tillwick
