#pragma once

#include "engine/base/task.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

// An account goes in two steps: the player asks for it, and during the next week each start asks whether he means it. Then
// nothing is left of him, neither elsewhere nor on this device, and the game begins anew. After that week he has to ask anew.
namespace AccountDeletionUtils {

engine::Task<void> DeleteUserAccount();
bool IsRequested();
engine::Task<void> ConfirmDeletionRequest(bool confirmed);
// The deletion is under way.
void TellOfRequest();
// Asks the second question.
void RegisterPlacements(PlacementCollection& placements);

}  // namespace AccountDeletionUtils

struct AccountDeletionConfirmationPopupInData {
    bool DeletionWasRequested = true;
};

namespace Presentation {

// Asks either question.
class AccountDeletionConfirmationPopup final
    : public Marrowtap::GenericPopup<AccountDeletionConfirmationPopupInData> {
    ENGINE_TYPE(AccountDeletionConfirmationPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const AccountDeletionConfirmationPopupInData* data,
                   engine::Completion<> completionAware) override;

private:
    void Answer(bool confirmed);

    engine::Ref<engine::Text> _header, _text, _cancelButtonText;
    engine::Ref<engine::Button> _confirmButton, _cancelButton;
    bool _deletionWasRequested = true;
};

}  // namespace Presentation
}  // namespace Kestrova::Tillwick
