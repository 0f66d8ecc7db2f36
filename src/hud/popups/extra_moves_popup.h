/*
 * Declares a popup that gets a list of words with its data and shows them in a single text field.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/draw/text.h"
#include "ui/api/popup.h"

namespace Crossloom {

struct ExtraMovesPopupInData {
    std::vector<std::string> Words;
};

// Words with their numbers, one on each line.
class ExtraMovesPopup final : public Marrowtap::GenericPopup<ExtraMovesPopupInData> {
    ENGINE_TYPE(ExtraMovesPopup, Marrowtap::APopup)

protected:
    void OnShowing(const ExtraMovesPopupInData* data, engine::Completion<> completionAware) override;

private:
    void LoadWords(const std::vector<std::string>& words);

    // LoadWords replaces the whole text, so nothing is added to an earlier list.
    engine::Ref<engine::Text> wordsText;
};

}  // namespace Crossloom
