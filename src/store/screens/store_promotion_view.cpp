#include "store/screens/store_promotion_view.h"

#include <algorithm>

#include "app/api/am.h"
#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/ui/scroll_view.h"
#include "ui/api/localization.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(StorePromotionView) {
    FIELD(_pages);
    FIELD(_panels);
    FIELD(_dots);
    FIELD(_selected);
    FIELD(_unselected);
}

namespace {
// Who has turned the page himself wants to read it.
constexpr double AfterTouch = 3;
}  // namespace

void StorePromotionView::created() {
    _pages->onPageChanged.subscribe(life(), [this](int page) { ShowDots(page); });
    if (auto* scroll = _pages->node().get<engine::ScrollView>()) {
        scroll->onDragBegan.subscribe(life(), [this] { WaitFor(_delay * AfterTouch); });
        scroll->onDragEnded.subscribe(life(), [this] { WaitFor(_delay * AfterTouch); });
    }
}

bool StorePromotionView::Show(const BuyOffer& buy) {
    auto* feature = AM::Find<StorePromotionFeature>();
    std::vector<StorePromotionFeature::OfferOnSale> offers;
    if (feature) offers = feature->GetOffers(StorePromotionTrigger::Store);
    if (offers.empty() || !feature->CanShowCurrentCampaign(StorePromotionTrigger::Store)) {
        node().setActive(false);
        return false;
    }
    if (offers.size() > _panels.size()) {
        engine::logError("Promotions Count is more than 5, this is not accepted");
        offers.resize(_panels.size());
    }
    node().setActive(true);
    _count = static_cast<int>(offers.size());
    _delay = offers.front().Promotion->Delay();
    for (std::size_t i = 0; i < _panels.size(); ++i) {
        NewStoreBundleView& panel = *_panels[i];
        panel.node().setActive(i < offers.size());
        if (i >= offers.size()) continue;
        const SkuBundle bundle = offers[i].Bundle();
        panel.Setup(*offers[i].Option, &bundle);
        const StorePromotionOfferDto& offer = *offers[i].Offer;
        panel.SetBadgeText(offer.lt.empty() ? offer.rt : Localized(offer.lt, offer.rt));
        panel.SetBackground(offers[i].Background);
        panel.BuyAction = [buy, offer = offers[i], ordinal = static_cast<std::int32_t>(i) + 1] {
            buy(offer, ordinal);
        };
    }
    _direction = 1;
    _pages->initialize();
    ShowDots(0);
    WaitFor(_delay);
    return true;
}

void StorePromotionView::update() {
    if (_count < 2 || _delay <= 0 || engine::Session::current().clock().realtime() < _nextTurn) return;
    const int next = _pages->currentPage() + _direction;
    if (next < 0 || next >= _count) _direction = -_direction;
    _pages->goTo(_pages->currentPage() + _direction);
    WaitFor(_delay);
}

void StorePromotionView::WaitFor(double seconds) {
    _nextTurn = engine::Session::current().clock().realtime() + seconds;
}

void StorePromotionView::ShowDots(int page) {
    for (std::size_t i = 0; i < _dots.size(); ++i) {
        _dots[i]->node().setActive(_count > 1 && static_cast<int>(i) < _count);
        _dots[i]->setSprite(static_cast<int>(i) == page ? _selected : _unselected);
    }
}

}  // namespace Kestrova::Tillwick::Presentation
