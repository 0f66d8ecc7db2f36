/*
 * Shows testers the state of each ad unit and lets them present ads or switch kinds of ads off.
 * Refresh asks Rows for the whole list anew, Rows builds it from the composition root's States,
 * and each cell takes its content through SetUp. Taps act on the composition root, its switches or
 * the preferences and don't redraw anything themselves, so their effect on the list appears with
 * the next Refresh.
 */
#include "debug/ad_debug_view.h"

#include "ads/policy/ad_network.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "host/api/am.h"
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

namespace {

// Keeps one kind of ads away as long as the testers want that, and counts what was shown.
class TestersSwitch final : public AdUnitSwitch {
public:
    bool IsOn = true;
    int Shown = 0;

    // The reason is written only on refusal; otherwise the caller's text stays untouched.
    bool CanPresent(const std::string&, const AdInfo&, std::string& reason) const override {
        if (!IsOn) reason = "Testers have switched it off";
        return IsOn;
    }
    void UpdateState(const std::string&, const AdInfo&) override { ++Shown; }
};

}  // namespace

// Gives one state for each unit, in the order of `_units`. A unit with a view is read from the
// view alone, and its load state keeps the default; one with neither view nor loader keeps all
// defaults. The pointers are borrowed from the units, views, loaders and presents, so use the
// result at once.
std::vector<AdCompositionRoot::UnitState> AdCompositionRoot::States() const {
    std::vector<UnitState> states;
    for (const AdUnitDefinition& unit : _units) {
        UnitState state{&unit};
        std::shared_ptr<AdPresentResult> present;
        if (const auto view = _views.find(unit.AdUnitId); view != _views.end()) {
            state.Ad = view->second->Ad();
            present = view->second->Present();
        } else if (const auto loader = _loaders.find(unit.AdUnitId); loader != _loaders.end()) {
            state.Ad = loader->second->Peek();
            state.LoadState = loader->second->State();
            if (const auto shown = _presents.find(unit.AdUnitId); shown != _presents.end())
                present = shown->second;
        }
        state.IsShown = present && !present->IsCompleted();
        // While an ad is on the screen, it replaces the one from the view or loader, so that the
        // row describes what is seen.
        if (state.IsShown) state.Ad = &present->Ad();
        states.push_back(state);
    }
    return states;
}

// Subscribed once for the row's life. The handler looks up `_tap` when the tap comes, so SetUp can
// give the row another action without subscribing again.
void AdDebugRow::created() {
    _button->onClick.subscribe(life(), [this] {
        if (_tap) _tap();
    });
}

// A row is filled again and again with different content, so every part must be set each time,
// even to empty. Without an action the button is disabled.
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
    // When no root is found, one given earlier through Initialize stays; without any, Rows gives
    // an empty list.
    if (auto* root = Tillwick::AM::Find<AdCompositionRoot>()) Initialize(root);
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
    std::vector<const AdUnitType*> kinds;
    bool isOdd = true;
    for (const AdCompositionRoot::UnitState& unit : _compositionRoot->States()) {
        // A heading starts wherever the type differs from the one before, so units of a kind must
        // stand together: A, A, B gives two headings, but A, B, A gives three, and two switch rows
        // for A.
        if (kinds.empty() || kinds.back() != unit.Unit->Type) {
            kinds.push_back(unit.Unit->Type);
            // The action keeps the root and the type but not `unit`, which is gone once the loop
            // ends.
            rows.push_back({std::string(unit.Unit->AdUnitName()),
                            "",
                            name,
                            {},
                            [root = _compositionRoot, type = unit.Unit->Type] {
                                root->Present(type->Id, "DebugConsole").forget();
                            }});
        }
        AdDebugRow::Content row;
        row.text = unit.Unit->SegmentName() +
                   (unit.Ad && !unit.Ad->AdSource.empty() ? " (" + unit.Ad->AdSource + ")" : std::string());
        const float grey = isOdd ? 0.5f : 0.2f;
        isOdd = !isOdd;
        row.background = {grey, grey, grey, 0.5f};
        if (unit.Ad) {
            // Revenue is shown per thousand: 0.0025 becomes 2.5 before formatting.
            row.state = engine::toText(unit.Ad->Revenue * 1000, RevenueFormat);
            row.stateColor = unit.IsShown ? cyan : green;
        } else {
            row.state = engine::enumName(unit.LoadState);
            row.stateColor =
                unit.LoadState == AdLoadStates::Loading ? magenta
                : unit.LoadState == AdLoadStates::RetryLimitReached || unit.LoadState == AdLoadStates::Stopped
                    ? red
                    : yellow;
        }
        rows.push_back(std::move(row));
    }
    for (const AdUnitType* kind : kinds) rows.push_back(SwitchOf(*kind));
    if (auto* desktop = platform::DesktopAds::current()) {
        // Captured by value, so a tap stores the opposite of what the row showed when it was
        // built.
        const bool isNetwork = Tillwick::HasAdNetwork();
        rows.push_back(
            {std::string("Ads that nobody asked for: ") + (isNetwork ? "yes" : "no"), "", name, {}, [=] {
                 engine::Preferences::current().setInt("house_ads_as_network", isNetwork ? 0 : 1);
             }});
        // These are string literals, so the pointer that the action keeps stays valid after the
        // loop.
        for (const char* behaviour : {"ready", "slow", "nothing", "fails", "closes_early"})
            rows.push_back({std::string("Ads from now on: ") + behaviour, "", name, {}, [desktop, behaviour] {
                                desktop->setBehaviour(std::string_view(behaviour));
                            }});
    }
    return rows;
}

// Building the row also installs the switch: a kind that has none, or one of another class, gets a
// TestersSwitch that starts on and at zero. Later calls find it again, which keeps its setting and
// count across refreshes.
AdDebugRow::Content AdDebugView::SwitchOf(const AdUnitType& kind) const {
    AdUnitSwitches& switches = _compositionRoot->Switches();
    auto* own = dynamic_cast<TestersSwitch*>(switches.Find(kind.Id));
    if (!own) {
        const auto made = std::make_shared<TestersSwitch>();
        switches.Set(kind.Id, made);
        own = made.get();
    }
    // Runs long after this method has returned, so the switch and the kind must outlive the row.
    // `own` is a bare pointer that relies on the switches keeping the object.
    const auto turn = [root = _compositionRoot, own, &kind] {
        own->IsOn = !own->IsOn;
        // What stands on the screen goes, and comes back only when it may.
        if (BannerController* place = own->IsOn ? nullptr : root->FindController(kind))
            place->SetEnabled(false);
    };
    return {std::string(kind.Id) + " may be shown",
            (own->IsOn ? "yes, " : "no, ") + std::to_string(own->Shown) + " so far",
            {0.35f, 0.25f, 0.6f, 0.5f},
            own->IsOn ? engine::Color{0, 1, 0, 1} : engine::Color{1, 0, 0, 1},
            turn};
}

void AdDebugView::Refresh() {
    // Must come before the list is touched, since `fill` reads `_rows` by index.
    _rows = Rows();
    const auto fill = [this](int index, engine::Node& cell) {
        cell.get<AdDebugRow>()->SetUp(_rows[static_cast<std::size_t>(index)]);
    };
    // With the same number of rows the cells are kept and only filled again; any other number
    // needs a new list. `fill` captures just `this`, so the one given earlier finds the new rows
    // too.
    if (_list->isGenerated() && _list->count() == std::ssize(_rows)) return _list->refresh();
    _list->generate(_rowTemplate.get(), static_cast<int>(_rows.size()), fill);
}

}  // namespace Kestrova::Ads
