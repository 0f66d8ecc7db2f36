/*
 * Lets the player put together a team icon from a logo and a colour, each picked in a strip of its
 * own, or take a random one, and hands the result back as the popup closes. SetData keeps preview
 * and strips in step; a tap, a random pick and an icon given on opening all go through it.
 */
#include "teams/info/choose_icon_popup.h"

#include <algorithm>
#include <utility>

#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TeamsIconItemView) {
    FIELD(_selectedFrame);
    FIELD(_icon);
    FIELD(_button);
}
ENGINE_DESCRIBE(TeamsIconStrip) {
    FIELD(_prefab);
    FIELD(_scrollRect);
    FIELD(_gridLayout);
}
ENGINE_DESCRIBE(TeamsChooseIconPopupView) {
    FIELD(_icons);
    FIELD(_logos);
    FIELD(_colors);
    FIELD(_randomButton);
    FIELD(_confirmButton);
    FIELD(_previewIcon);
}
ENGINE_DESCRIBE(TeamsChooseIconPopup) {
    FIELD(_popupView);
}

void TeamsIconItemView::created() {
    _button->onClick.subscribe(life(), [this] { Click.raise(_index); });
}

void TeamsIconItemView::SetData(int index, TeamIconsScriptableObject::SpritePtr sprite, bool isSelected) {
    _index = index;
    _icon->setSprite(std::move(sprite));
    SetSelected(isSelected);
}

void TeamsIconItemView::SetSelected(bool isSelected) {
    _selectedFrame->setActive(isSelected);
}

// Meant to be called once for a strip: views are appended, and Select relies on a view's place in
// _views being the index it reports.
void TeamsIconStrip::Fill(int count, const std::function<TeamIconsScriptableObject::SpritePtr(int)>& spriteOf,
                          std::function<void(int)> clicked) {
    if (!_prefab || !_gridLayout) return;
    for (int i = 0; i < count; ++i) {
        TeamsIconItemView& view = engine::instantiate(*_prefab, &_gridLayout->node());
        view.SetData(i, spriteOf(i), false);
        view.Click.subscribe(view.life(), clicked);
        _views.emplace_back(&view);
    }
}

void TeamsIconStrip::Select(int index) {
    const auto mark = [this](int item, bool on) {
        if (item >= 0 && item < static_cast<int>(_views.size()) && _views[static_cast<std::size_t>(item)])
            _views[static_cast<std::size_t>(item)]->SetSelected(on);
    };
    // The old mark goes before the new one is set, so choosing the same item again leaves it
    // marked. An index outside the strip is kept but marks nothing.
    mark(std::exchange(_selected, index), false);
    mark(index, true);
}

void TeamsIconStrip::ScrollToSelected() {
    if (!_scrollRect || !_gridLayout || _selected < 0) return;
    // The widths read below must already take in the items just added.
    engine::layout::updateAll();
    const float step = _gridLayout->cellSize().x + _gridLayout->spacing().x;
    const float width = _scrollRect->viewport().width();
    const float contentWidth = _scrollRect->content()->width();
    // Puts the chosen cell in the middle: with a width of 500, a step of 100 and content of 1000,
    // item 4 gives 200 - 400 = -200. Item 0 would give 200 and is held at 0; item 9 would give
    // -700 and is held at -500.
    const float wanted = (width - step) / 2 - step * static_cast<float>(_selected);
    _scrollRect->stop();
    // Without a gap at either end.
    _scrollRect->setContentOffset(
        {std::clamp(wanted, std::min(0.0f, width - contentWidth), 0.0f), _scrollRect->contentOffset().y});
}

void TeamsChooseIconPopupView::created() {
    _randomButton->onClick.subscribe(life(), [this] { ChooseRandom(); });
    _confirmButton->onClick.subscribe(life(), [this] { IconSelected.raise(_previewIcon->Icon()); });
    _logos.Fill(
        _icons->LogoCount(), [this](int i) { return _icons->GetLogo(i); },
        [this](int index) {
            // Must come before OnItemClick, which reads the choice back from both strips.
            _logos.Select(index);
            OnItemClick();
        });
    _colors.Fill(
        _icons->ColorsCount(), [this](int i) { return _icons->GetColorSprite(i); },
        [this](int index) {
            _colors.Select(index);
            OnItemClick();
        });
    // Comes after both Fill calls, as only existing views can be marked. It gives both strips a
    // choice, so the first tap on one finds a value in the other.
    SetData({0, "0"}, false);
}

void TeamsChooseIconPopupView::SetData(const Teams::TeamIcon& icon, bool scrollToSelectedItem) {
    _previewIcon->SetIcon(icon);
    _logos.Select(icon.IconId);
    _colors.Select(TeamIconView::ColorOf(icon.BackgroundColor));
    if (!scrollToSelectedItem) return;
    _logos.ScrollToSelected();
    _colors.ScrollToSelected();
}

// The colour goes into the icon as its index in text form, which SetData turns back through
// ColorOf.
void TeamsChooseIconPopupView::OnItemClick() {
    SetData({_logos.Selected(), std::to_string(_colors.Selected())}, false);
}

void TeamsChooseIconPopupView::ChooseRandom() {
    _previewIcon->SetRandomIcon();
    // The preview picks the icon, and the strips follow and scroll to it. If it has none, they
    // stay as they are.
    if (const std::optional<Teams::TeamIcon> icon = _previewIcon->Icon()) SetData(*icon, true);
}

void TeamsChooseIconPopup::OnShowing(const TeamsChooseIconPopupData* data,
                                     engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (data && data->Icon) {
        _popupView->SetData(*data->Icon, true);
    } else {
        _popupView->ResetSelectedIcon();
    }
    // Bound to this showing, so that opening the popup again doesn't leave two handlers closing
    // it.
    _popupView->IconSelected.subscribe(whileShowing(), [this](const std::optional<Teams::TeamIcon>& icon) {
        Hide(false, TeamsChooseIconPopupData{icon});
    });
}

}  // namespace Kestrova::Tillwick::Presentation
