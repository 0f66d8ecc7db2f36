/*
 * Runs the form for a team's icon, name, description, required level and join type. The level and
 * the join type live in small views of their own, which hold the value and its text together; the
 * form passes its setters down to its children and keeps no copies. Data() collects the current
 * state from them when it is called, so an edit counts once the child view has taken it.
 */
#include "teams/tabs/edit_team_view.h"

#include <algorithm>

#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "teams/teams_texts.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TeamsJoinTypeView) {
    FIELD(_prevButton);
    FIELD(_nextButton);
    FIELD(_joinTypeText);
}
ENGINE_DESCRIBE(TeamsRequiredLevelView) {
    FIELD(_valueInput);
    FIELD(_prevButton);
    FIELD(_nextButton);
}
ENGINE_DESCRIBE(TeamsEditTeamView) {
    FIELD(_iconView);
    FIELD(_iconEditButton);
    FIELD(_nameInput);
    FIELD(_descriptionInput);
    FIELD(_requiredLevelView);
    FIELD(_joinTypeView);
}

void TeamsJoinTypeView::created() {
    for (const auto& button : {_prevButton, _nextButton}) {
        // There are just two join types, so stepping back and stepping forward both flip the flag.
        if (button) button->onClick.subscribe(life(), [this] { SetJoinType(!_isPrivate); });
    }
    SetJoinType(_isPrivate);
}

void TeamsJoinTypeView::SetJoinType(bool isPrivate) {
    _isPrivate = isPrivate;
    SetLocalizedText(_joinTypeText.get(), TeamsTexts::JoinType(isPrivate));
}

void TeamsRequiredLevelView::created() {
    const auto now = [] { return engine::Session::current().clock().time(); };
    _valueInput->setFilter([](const std::string&, int, char32_t typed) {
        return typed >= U'0' && typed <= U'9' ? typed : char32_t{0};
    });
    _valueInput->onEndEdit.subscribe(life(), [this, now](const std::string& text) {
        _lastEditEnd = now();
        // Text that can't be parsed, such as an empty field, counts as level 0.
        SetValue(engine::parseInt64(text).value_or(0));
    });
    _prevButton->onClick.subscribe(life(), [this] { SetValue(std::int64_t{_value} - Step); });
    // The tap that ends the typing isn't a step.
    _nextButton->onClick.subscribe(life(), [this, now] {
        // Typing 120 and tapping next first ends the edit, which gives 150; without the 0.3 second
        // wait the same tap would go on to 200. A negative _lastEditEnd means that nothing has
        // been typed yet.
        if (_lastEditEnd < 0 || now() - _lastEditEnd > 0.3) SetValue(std::int64_t{_value} + Step);
    });
    SetValue(_value);
}

void TeamsRequiredLevelView::SetValue(std::int64_t value) {
    value = std::clamp<std::int64_t>(value, 0, Maximum);
    // Rounds up to a multiple of Step: 101 gives 150 / 50 * 50 = 150, and 100 stays 100. Maximum
    // is itself a multiple, so rounding can't pass it, but the sum before the division can exceed
    // an int, hence the 64 bits.
    _value = static_cast<int>((value + Step - 1) / Step * Step);
    _valueInput->setSilently(std::to_string(_value));
    _prevButton->setInteractable(_value > 0);
    _nextButton->setInteractable(_value < Maximum);
}

void TeamsEditTeamView::created() {
    _iconEditButton->onClick.subscribe(life(), [this] { EditIconClick.raise(); });
}

void TeamsEditTeamView::SetRandomIcon() {
    _iconView->SetRandomIcon();
}
void TeamsEditTeamView::SetIcon(const std::optional<Teams::TeamIcon>& icon) {
    icon ? _iconView->SetIcon(*icon) : _iconView->ResetIcon();
}
void TeamsEditTeamView::SetName(const std::string& name) {
    _nameInput->setText(name);
}
void TeamsEditTeamView::SetDescription(const std::string& description) {
    _descriptionInput->setText(description);
}
void TeamsEditTeamView::SetRequiredLevel(int level) {
    _requiredLevelView->SetValue(level);
}
void TeamsEditTeamView::SetJoinType(bool isPrivate) {
    _joinTypeView->SetJoinType(isPrivate);
}
void TeamsEditTeamView::FocusTeamName() {
    _nameInput->focus();
}

TeamsNewTeamData TeamsEditTeamView::Data() const {
    // An icon must be set before the data is asked for; the other fields may be empty or at their
    // defaults.
    if (!_iconView->Icon()) throw engine::Error::invalidOperation("The team has no icon.");
    return {*_iconView->Icon(), _nameInput->text(), _descriptionInput->text(), _requiredLevelView->Value(),
            _joinTypeView->IsPrivate()};
}

}  // namespace Kestrova::Tillwick::Presentation
