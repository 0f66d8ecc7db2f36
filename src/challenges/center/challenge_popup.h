#pragma once

#include <vector>

#include "challenges/center/challenge_views.h"
#include "engine/ui/scroll_view.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

struct ChallengeMainPopupInData : PopupData {
    bool IsTutorial = false;
    int ChallengeIndex = 0;  // that the tutorial points at
};

// The list of challenges. A tap takes a reward that waits, or leads to where the challenge can be met.
class ChallengeMainPopup final : public Marrowtap::GenericPopup<ChallengeMainPopupInData> {
    ENGINE_TYPE(ChallengeMainPopup, Marrowtap::APopup)

protected:
    void OnShowing(const ChallengeMainPopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    void Build();
    void Listen();
    void AddRow(ChallengeCenterChallenge& challenge);
    engine::Node& Add(const engine::Ref<engine::Node>& nodeTemplate);
    void Click(ChallengeItemView& row);
    void Skip(ChallengeItemView& row);
    static engine::Task<void> SkipAfterVideo(engine::Ref<ChallengeMainPopup> self,
                                             ChallengeCenterChallenge& challenge);
    // The next challenge comes in its place, or the row leaves.
    void Replace(ChallengeItemView& row);
    void Remove(ChallengeItemView& row);
    void ShowAdditionalReward();
    void CollectAdditionalReward();
    void PointAt(int challengeIndex);

    engine::Ref<engine::Node> _rows, _rowTemplate, _generalTitle, _allDone;
    engine::Ref<engine::ScrollView> _scroll;
    engine::Ref<engine::Text> _dayTimer;
    engine::Ref<engine::Node> _additional, _additionalGift;
    engine::Ref<ChallengeProgressView> _additionalProgress;
    engine::Ref<GenericPrizeTooltip> _prizeTooltip;

    ChallengeCenterCampaign* _campaign = nullptr;
    std::vector<engine::Ref<ChallengeItemView>> _items;
    std::vector<engine::Ref<engine::Node>> _others;  // titles between the rows
    std::vector<engine::Subscription> _messages;     // of what happens while the list is open
    bool _isNewDay = false, _isTeaching = false;
};

}  // namespace Kestrova::Tillwick::Presentation
