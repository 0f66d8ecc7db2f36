/*
 * Shows a numbered list of words in a popup, built into one text when the popup opens.
 */
#include "hud/popups/extra_moves_popup.h"

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"

namespace Crossloom {

ENGINE_DESCRIBE(ExtraMovesPopup) {
    FIELD(wordsText);
}

void ExtraMovesPopup::OnShowing(const ExtraMovesPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Without data the text keeps what it had.
    if (data) LoadWords(data->Words);
}

void ExtraMovesPopup::LoadWords(const std::vector<std::string>& words) {
    std::string lines;
    // The words "barn" and "hen" give "1. barn" and "2. hen"; an empty list clears the text.
    for (std::size_t i = 0; i < words.size(); ++i) lines += std::to_string(i + 1) + ". " + words[i] + "\n";
    wordsText->setText(lines);
}

}  // namespace Crossloom
