#include "debug/ad_debug_view.h"

#include "app/api/am.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "platform/services.h"

namespace Kestrova::Ads {

ENGINE_DESCRIBE(AdDebugRow) {
    FIELD(_text);
    FIELD(_state);
    FIELD(_background);
    FIELD(_button);
}
ENGINE_DESCRIBE(AdDebugView) {
    FIELD(_list);
    FIELD(_rowTemplate);
    FIELD(RevenueFormat);
}

std::vector<const AdLoader*> AdCompositionRoot::Loaders() const {
    std::vector<const AdLoader*> loaders;
    for (const AdUnitDefinition& unit : _units) {
        const auto loader = _loaders.find(unit.AdUnitId);
        if (loader != _loaders.end()) loaders.push_back(loader->second.get());
    }
    return loaders;
}

const AdInfo* AdCompositionRoot::ShownBy(const AdLoader& loader) const {
    return IsPresenting() && &_present->AdUnit() == &loader.AdUnit() ? &_present->Ad() : nullptr;
}

void AdDebugRow::created() {
    _button->onClick.subscribe(life(), [this] {
        if (_tap) _tap();
    });
}

void AdDebugRow::SetUp(const Content& content) {
    _text->setText(content.text);
    _state->setText(content.state);
    _state->setColor(content.stateColor);
    _background->setColor(content.background);
    _button->setInteractable(static_cast<bool>(content.tap));
    _tap = content.tap;
}

void AdDebugView::Initialize(AdCompositionRoot* compositionRoot) {
    if (!compositionRoot) throw engine::Error::argument("compositionRoot", "There is nothing to show.");
    _compositionRoot = compositionRoot;
}

void AdDebugView::enabled() {
    if (auto* root = _compositionRoot ? nullptr : Tillwick::AM::Find<AdCompositionRoot>()) Initialize(root);
    Refresh();
    // Ads come and go.
    repeatedCall(1, 1, [this] { Refresh(); });
}

std::vector<AdDebugRow::Content> AdDebugView::Rows() const {
    if (!_compositionRoot) return {};
    const engine::Color provider{0.2f, 0.7f, 0.8f, 0.7f}, name{0.2f, 0.5f, 0.8f, 0.5f};
    const engine::Color cyan{0, 1, 1, 1}, green{0, 1, 0, 1}, magenta{1, 0, 1, 1}, red{1, 0, 0, 1},
        yellow{1, 0.92156863f, 0.015686275f, 1};
    std::vector<AdDebugRow::Content> rows{
        {"Mediation " + platform::Services::current().ads->version(), "", provider, {}, {}}};
    std::string lastName;
    bool isOdd = true;
    const auto revenue = [&](const AdInfo& ad) { return engine::toText(ad.Revenue * 1000, RevenueFormat); };
    for (const AdLoader* loader : _compositionRoot->Loaders()) {
        const AdUnitDefinition& unit = loader->AdUnit();
        if (std::string unitName(unit.AdUnitName()); unitName != lastName) {
            lastName = unitName;
            rows.push_back({unitName, "", name, {}, [root = _compositionRoot, unitName] {
                                root->Present(unitName, "DebugConsole").forget();
                            }});
        }
        const AdInfo* shown = _compositionRoot->ShownBy(*loader);
        const AdInfo* ad = shown ? shown : loader->Peek();
        AdDebugRow::Content row;
        row.text = unit.SegmentName() +
                   (ad && !ad->AdSource.empty() ? " (" + ad->AdSource + ")" : std::string());
        const float grey = isOdd ? 0.5f : 0.2f;
        isOdd = !isOdd;
        row.background = {grey, grey, grey, 0.5f};
        if (ad) {
            row.state = revenue(*ad);
            row.stateColor = shown ? cyan : green;
        } else {
            row.state = engine::enumName(loader->State());
            row.stateColor = loader->State() == AdLoadStates::Loading ? magenta
                             : loader->State() == AdLoadStates::RetryLimitReached ||
                                       loader->State() == AdLoadStates::Stopped
                                 ? red
                                 : yellow;
        }
        rows.push_back(std::move(row));
    }
    if (auto* desktop = platform::DesktopAds::current()) {
        for (const char* behaviour : {"ready", "slow", "nothing", "fails", "closes_early"})
            rows.push_back({std::string("Ads from now on: ") + behaviour, "", name, {},
                            [desktop, behaviour] { desktop->setBehaviour(std::string_view(behaviour)); }});
    }
    return rows;
}

void AdDebugView::Refresh() {
    _rows = Rows();
    const auto fill = [this](int index, engine::Node& cell) {
        cell.get<AdDebugRow>()->SetUp(_rows[static_cast<std::size_t>(index)]);
    };
    if (_list->isGenerated() && _list->count() == std::ssize(_rows)) return _list->refresh();
    _list->generate(_rowTemplate.get(), static_cast<int>(_rows.size()), fill);
}

}  // namespace Kestrova::Ads
