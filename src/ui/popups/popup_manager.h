#pragma once

#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/assets/assets.h"
#include "engine/scene/node.h"
#include "ui/api/popup.h"

namespace Marrowtap {

// One popup that the game knows: it stands in the scene from the start, or is made from a template when it is needed.
struct PopupInfo {
    ENGINE_RECORD(PopupInfo)
    PopupID popupId{};
    // The modes in which it stays loaded after it has closed.
    Kestrova::Tillwick::GameMode preserveOn = Kestrova::Tillwick::GameMode::None;
    // Where it may stand: it opens nowhere else, and leaves with the player.
    Kestrova::Tillwick::GameMode belongsTo = Kestrova::Tillwick::GameMode::All;
    bool sells = false;    // for real money: closes when an earlier order has been paid for
    bool isGuide = false;  // lies over the game without counting as open
    engine::AssetReference popupRef;
    engine::Ref<APopup> popup;

    engine::Ref<engine::Node> popInstance;
    bool isCreating = false;
    // Who waits for it while it is being made. Empty as long as it is only made ready.
    std::shared_ptr<std::function<void(APopup*)>> whenLoaded;
    std::optional<bool> hideAfterLoad;  // with the flag of the hide that was asked for meanwhile
};

class PopupManager final : public engine::Component, public IPopupManager {
    ENGINE_TYPE(PopupManager, engine::Component)

public:
    void Init();
    // After the game's objects were made anew.
    void Reinit();

    bool Show(PopupID id, std::any inData = {}, PopupEventData eventData = {},
              PopupCallbacks callbacks = {}) override;
    void LoadPopup(PopupID id, std::function<void(APopup*)> handler) override;
    void HidePopupByID(PopupID id, bool cancelled) override;
    bool CloseActivePopup() override;
    void ForceCloseAllPopups() override;
    void CloseWhatSells() override;

    APopup* ActivePopup() const override;
    int ActivePopupsCount() const override { return static_cast<int>(activePopups.size()); }
    bool HasActivePopup(PopupID id) const override;
    bool IsExists(PopupID id) const override { return Find(id) != nullptr; }
    APopup* GetPopupByIdIfLoaded(PopupID id) const override;

    void PrepareForGameMode(Kestrova::Tillwick::GameMode mode) override;
    void OnPopupHiding(APopup& popup) override;
    void Release(PopupID id) override;

    // For buttons: by its name; a name that no popup has does nothing.
    void ShowByName(const std::string& id);
    void Close() { CloseActivePopup(); }

    void created() override { Init(); }

private:
    struct Request {
        PopupID id;
        std::any inData;
        PopupEventData eventData;
        PopupCallbacks callbacks;
    };
    using Loaded = std::function<void(APopup*)>;
    using Test = std::function<bool(const PopupInfo&)>;

    PopupInfo* Find(PopupID id) const;
    // False when it is being made for somebody else already. Without a handler it is made ready for later.
    bool Create(PopupInfo& info, Loaded handler);
    APopup* Instantiate(PopupInfo& info, engine::AssetHandle<engine::Node> handle);
    void ShowLoaded(APopup* popup, Request request);
    void Release(PopupInfo& info);
    // Those that are open, without an answer of the player.
    void HideThose(const Test& test);
    // The opener hears that nothing came of it.
    static void Refuse(APopup* popup, const Request& request, bool cancelled = true);

    std::vector<PopupInfo> popupInfos;
    engine::Ref<engine::Node> popupContainer;
    std::vector<engine::Ref<APopup>> activePopups;  // the last one is on top
    bool IsInited = false;
};

}  // namespace Marrowtap
