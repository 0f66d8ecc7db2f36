/*
 * Declares the popup in which the player puts a team icon together from two strips, one of logos
 * and one of colours. Both strips are the same record: it is given a count, a function that finds
 * the sprite for a number and a callback for clicks, so it knows nothing of what it shows. The
 * popup's view joins the two with a preview and buttons, and reports the outcome through an event.
 */
#pragma once

#include <optional>
#include <vector>

#include "engine/scene/rect_transform.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"
#include "teams/api/team_icon_view.h"
#include "teams/api/team_screens.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// One logo or colour to choose.
class TeamsIconItemView final : public engine::Component {
    ENGINE_TYPE(TeamsIconItemView, engine::Component)

public:
    // Carries a number, so one handler can serve a whole strip.
    engine::Event<int> Click;

    int Index() const { return _index; }
    void SetData(int index, TeamIconsScriptableObject::SpritePtr sprite, bool isSelected);
    void SetSelected(bool isSelected);
    void created() override;

private:
    engine::Ref<engine::Node> _selectedFrame;
    engine::Ref<engine::Image> _icon;
    engine::Ref<engine::Button> _button;
    int _index = 0;
};

// A strip of them, of which one is chosen.
struct TeamsIconStrip {
    ENGINE_RECORD(TeamsIconStrip)

    void Fill(int count, const std::function<TeamIconsScriptableObject::SpritePtr(int)>& spriteOf,
              std::function<void(int)> clicked);
    // A number that isn't there chooses none.
    void Select(int index);
    // Slides the chosen one into the middle.
    void ScrollToSelected();
    int Selected() const { return _selected; }

    engine::Ref<TeamsIconItemView> _prefab;
    engine::Ref<engine::ScrollView> _scrollRect;
    engine::Ref<engine::GridGroup> _gridLayout;  // on the content

private:
    std::vector<engine::Ref<TeamsIconItemView>> _views;
    // Starts at -1 because 0 already stands for the first item.
    int _selected = -1;
};

class TeamsChooseIconPopupView final : public engine::Component {
    ENGINE_TYPE(TeamsChooseIconPopupView, engine::Component)

public:
    // The value is optional, so a listener has to be ready for an empty one.
    engine::Event<std::optional<Teams::TeamIcon>> IconSelected;

    void SetData(const Teams::TeamIcon& icon, bool scrollToSelectedItem);
    // The colour number travels as text inside a TeamIcon, hence "0" beside a plain 0 for the
    // logo.
    void ResetSelectedIcon() { SetData({0, "0"}, true); }
    void created() override;

private:
    void ChooseRandom();
    void OnItemClick();

    engine::Ref<TeamIconsScriptableObject> _icons;
    TeamsIconStrip _logos, _colors;
    engine::Ref<engine::Button> _randomButton, _confirmButton;
    engine::Ref<TeamIconView> _previewIcon;
};

// Gives back the icon that the player has confirmed.
class TeamsChooseIconPopup final
    : public Marrowtap::GenericPopup<TeamsChooseIconPopupData, TeamsChooseIconPopupData> {
    ENGINE_TYPE(TeamsChooseIconPopup, Marrowtap::APopup)

protected:
    void OnShowing(const TeamsChooseIconPopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<TeamsChooseIconPopupView> _popupView;
};

}  // namespace Kestrova::Tillwick::Presentation
