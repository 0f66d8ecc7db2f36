#pragma once

#include <string>
#include <vector>

#include "challenges/collections/collections_plugin.h"
#include "engine/draw/text.h"
#include "features/api/feature_controller.h"
#include "host/api/messages.h"
#include "hud/api/feature_element.h"
#include "ui/api/image_loader.h"

namespace Kestrova::Tillwick::Presentation {

// How many items of the collection event the player has found in a level, and how many there are.
class CollectionsDropdownIconController final
    : public FeatureController<Collectables::TlqCollectionEventsFeature, WordGameFeatureElement> {
    ENGINE_TYPE(CollectionsDropdownIconController, engine::Component)

public:
    void created() override;
    void Receive(const LevelStartedMessage&);
    void Receive(const CollectionItemFoundMessage&);

protected:
    void UpdateState() override;

private:
    // "1/2"; empty in a level without items.
    static std::string Counter();
    void Open();

    std::vector<engine::Ref<ImageLoader>> _icons;
};

// Tells whoever is about to leave a level how many items of the event he would lose.
class CollectionEventItemsLossController final : public engine::Component {
    ENGINE_TYPE(CollectionEventItemsLossController, engine::Component)

public:
    void enabled() override;

private:
    engine::Ref<engine::Node> _view;
    engine::Ref<engine::Text> _lostCountText;
    engine::Ref<ImageLoader> _collectableImage;
};

}  // namespace Kestrova::Tillwick::Presentation
