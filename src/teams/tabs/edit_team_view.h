#pragma once

#include <string>

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/text_input.h"
#include "teams/api/team_icon_view.h"

namespace Kestrova::Tillwick::Presentation {

// What a player says about his team.
struct TeamsNewTeamData {
    Teams::TeamIcon Icon;
    std::string Name, Description;
    int MinimumLevel = 0;
    bool IsPrivate = false;
};

// Whether everybody may join, or only whom an admin lets in.
class TeamsJoinTypeView final : public engine::Component {
    ENGINE_TYPE(TeamsJoinTypeView, engine::Component)

public:
    bool IsPrivate() const { return _isPrivate; }
    void SetJoinType(bool isPrivate);
    void created() override;

private:
    engine::Ref<engine::Button> _prevButton, _nextButton;
    engine::Ref<engine::Text> _joinTypeText;
    bool _isPrivate = false;
};

// The level that it takes to join, in steps of 50.
class TeamsRequiredLevelView final : public engine::Component {
    ENGINE_TYPE(TeamsRequiredLevelView, engine::Component)

public:
    static constexpr int Step = 50, Maximum = 2147483600;

    int Value() const { return _value; }
    // Up to the next step.
    void SetValue(std::int64_t value);
    void created() override;

private:
    engine::Ref<engine::TextInput> _valueInput;
    engine::Ref<engine::Button> _prevButton, _nextButton;
    int _value = 0;
    double _lastEditEnd = -1;
};

// The form in which a team is founded or changed.
class TeamsEditTeamView final : public engine::Component {
    ENGINE_TYPE(TeamsEditTeamView, engine::Component)

public:
    engine::Event<> EditIconClick;

    void SetRandomIcon();
    void SetIcon(const std::optional<Teams::TeamIcon>& icon);
    void SetName(const std::string& name);
    void SetDescription(const std::string& description);
    void SetRequiredLevel(int level);
    void SetJoinType(bool isPrivate);
    void FocusTeamName();
    TeamsNewTeamData Data() const;
    void created() override;

private:
    engine::Ref<TeamIconView> _iconView;
    engine::Ref<engine::Button> _iconEditButton;
    engine::Ref<engine::TextInput> _nameInput, _descriptionInput;
    engine::Ref<TeamsRequiredLevelView> _requiredLevelView;
    engine::Ref<TeamsJoinTypeView> _joinTypeView;
};

}  // namespace Kestrova::Tillwick::Presentation
