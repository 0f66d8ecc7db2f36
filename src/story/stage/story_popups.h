#pragma once

#include <string>

#include "engine/draw/text.h"
#include "engine/ui/text_input.h"
#include "ui/api/popup.h"

namespace Kestrova::Novel {

// What a story asks: for a name, for one of two answers, or for a nod.
struct UserInputPopupPopupInData {
    std::string Header;
    std::string ButtonText = "button 1", ButtonText2 = "button 2";
    std::string ButtonParam, ButtonParam2;  // what each button stands for
    std::string ParamName, ParamValue;      // the value that he types, as it is now
    std::string PlaceHolder;                // empty keeps the popup's own
};

struct UserInputPopupPopupOutData {
    std::string ParamName, ParamValue;
    std::string UserSelectedParamValue;  // of the button that he took
    int ButtonClicked = 0;               // 1 or 2
};

class UserInputPopup final
    : public Marrowtap::GenericPopup<UserInputPopupPopupInData, UserInputPopupPopupOutData> {
    ENGINE_TYPE(UserInputPopup, Marrowtap::APopup)

public:
    void Button1Clicked() { Choose(1); }
    void Button2Clicked() { Choose(2); }

protected:
    void OnShowing(const UserInputPopupPopupInData* data, engine::Completion<> completion) override;

private:
    void Choose(int button);

    engine::Ref<engine::TextInput> input;
    engine::Ref<engine::Text> header, submitButtonText, submitButtonText2;
};

}  // namespace Kestrova::Novel
