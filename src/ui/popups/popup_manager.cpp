/*
 * Opens, closes and unloads the game's popups, whether they stand in the scene or are made from a
 * template on demand. A request goes from Show through Create, which first loads and instantiates
 * what isn't there yet, to ShowLoaded, which decides whether the popup may open now; if not,
 * Refuse answers the opener through his callbacks. Loading takes time, so each entry of popupInfos
 * also carries what is asked of it meanwhile. Open popups stand in activePopups, and OnPopupHiding
 * takes them out again. Init has to run before popups of the scene are shown.
 */
#include "ui/popups/popup_manager.h"

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/scene/scene_data.h"
#include "host/api/am.h"
#include "ui/api/audio.h"
#include "ui/api/popup_id.h"
#include "ui/popups/popup_messages.h"

namespace Marrowtap {

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::GameMode;
using Kestrova::Tillwick::IGameManager;
using Kestrova::Tillwick::IGameSession;

namespace {

constexpr int templateMissing = 11, containerMissing = 12;

std::string NameOf(PopupID id) {
    return engine::enumName(id);
}

// True when each bit of mode is also set in modes. With modes = 6, mode 2 gives 2 & ~6 = 0 and is
// within; mode 3 gives 1 and is not, since one of its bits is missing.
bool IsWithin(GameMode modes, GameMode mode) {
    return (static_cast<int>(mode) & ~static_cast<int>(modes)) == 0;
}
bool StaysLoaded(const PopupInfo& info, GameMode mode) {
    return IsWithin(info.preserveOn, mode);
}

void LogErrorEvent(int code, PopupID id) {
    if (auto* session = AM::Find<IGameSession>()) session->LogErrorEvent(code, NameOf(id));
}

// Large pictures take as long to read as the window that shows them takes to be put together: workers do it meanwhile.
void BeginReading(const engine::Node& branch) {
    constexpr int large = 1'000'000;
    const auto* image = branch.get<engine::Image>();
    const engine::Texture* texture = image && image->sprite() ? image->sprite()->texture() : nullptr;
    // 1000 x 1000 is exactly the limit and isn't prepared; 1024 x 1024 = 1,048,576 is.
    if (texture && texture->width() * texture->height() > large) texture->prepare(0);
    for (const engine::Node* child : branch.children()) {
        // An inactive child is passed over with everything below it, as it won't be seen when the
        // popup opens.
        if (child->isSelfActive()) BeginReading(*child);
    }
}

void StopLoadingCircle() {
    if (auto* manager = AM::Find<IGameManager>()) manager->StopLoadingCircle();
}

}  // namespace

ENGINE_DESCRIBE(PopupInfo) {
    FIELD(popupId);
    FIELD(preserveOn);
    FIELD(belongsTo);
    FIELD(sells);
    FIELD(isGuide);
    FIELD(popupRef);
    FIELD(popup);
}

ENGINE_DESCRIBE(PopupManager) {
    FIELD(popupInfos);
    FIELD(popupContainer);
    // Show itself takes a PopupID, so the operation of that name leads to ShowByName, which turns
    // text into an ID first.
    description.operation<Self, &Self::ShowByName>("Show");
    OPERATION(Close);
}

void PopupManager::Init() {
    // Runs once until Reinit clears the flag, so a second call can't empty activePopups while
    // popups are open.
    if (IsInited) return;
    activePopups.clear();
    for (const PopupInfo& info : popupInfos) {
        if (info.popup) info.popup->Initialize(info.popupId, this);
    }
    IsInited = true;
}

void PopupManager::Reinit() {
    IsInited = false;
    // Instances go first, which also clears their popup reference. The Init that follows then
    // greets just the popups that still exist, and starts with an empty activePopups.
    for (PopupInfo& info : popupInfos) {
        if (info.popInstance) Release(info);
    }
    Init();
}

// The first entry with the ID counts; a second one with the same ID would not be found. Callers
// change what they get, for example isCreating, hence the const_cast.
PopupInfo* PopupManager::Find(PopupID id) const {
    const auto found = std::ranges::find(popupInfos, id, &PopupInfo::popupId);
    return found == popupInfos.end() ? nullptr : const_cast<PopupInfo*>(&*found);
}

bool PopupManager::Show(PopupID id, std::any inData, PopupEventData eventData, PopupCallbacks callbacks) {
    // A load that somebody waits for can't take a second request. One that merely makes the popup
    // ready has an empty whenLoaded and can still be taken over by Create. On false no callback
    // runs, so the caller has to act on the result.
    if (const PopupInfo* awaited = Find(id); awaited && awaited->isCreating && *awaited->whenLoaded) {
        engine::logWarning("The popup with id is being loaded " + NameOf(id));
        return false;
    }
    if (id == PopupID::not_enough_coins) {
        Sound::Play(Sound::AudioIndex::negative_sound);
    }
    PopupInfo* info = Find(id);
    if (!info) {
        engine::logError("GetCreatePopupById : No such popup " + NameOf(id));
        return false;
    }
    // True means that the request was accepted, not that the popup is visible: ShowLoaded may
    // still refuse it. For a popup that is loaded already, ShowLoaded runs before Show returns.
    return Create(
        *info, [this, request = Request{id, std::move(inData), std::move(eventData), std::move(callbacks)}](
                   APopup* popup) { ShowLoaded(popup, request); });
}

void PopupManager::ShowByName(const std::string& id) {
    if (const auto known = engine::parseEnum<PopupID>(id)) Show(*known);
}

void PopupManager::LoadPopup(PopupID id, std::function<void(APopup*)> handler) {
    PopupInfo* info = Find(id);
    if (!info) engine::logError("GetCreatePopupById : No such popup " + NameOf(id));
    // Create gets a copy of the handler, so the original can still be called with null when
    // somebody else is waiting for this popup.
    if (!info || !Create(*info, handler)) handler(nullptr);
}

bool PopupManager::Create(PopupInfo& info, Loaded handler) {
    if (info.isCreating && (!handler || *info.whenLoaded)) return false;
    // A hide that was asked for before this request doesn't concern it. HidePopupByID leaves its
    // flag even when nothing is loading, and an old one would close the new popup at once.
    info.hideAfterLoad.reset();
    // The load is under way for nobody in particular. Its callback shares whenLoaded, so a handler
    // put there now is called when it ends.
    if (info.isCreating) {
        *info.whenLoaded = std::move(handler);
        return true;
    }
    // Nothing to load: the popup is there, or it has no template. In the latter case the handler
    // gets null.
    if (info.popup || !info.popupRef.isKeyValid()) {
        if (handler) handler(info.popup.get());
        return true;
    }
    engine::logInfo("Initializing : " + NameOf(info.popupId));
    info.isCreating = true;
    info.whenLoaded = std::make_shared<Loaded>(std::move(handler));
    const engine::AssetHandle<engine::Node> handle = info.popupRef.load<engine::Node>();
    // The entry is looked up by ID again when the load ends, as the manager may be gone by then.
    // The callback owns a share of whenLoaded, so that whoever waits gets his null even so.
    handle.whenDone([self = engine::Ref(this), id = info.popupId, handle, waiting = info.whenLoaded] {
        const Loaded handler = std::exchange(*waiting, nullptr);
        if (!self) {
            if (handler) handler(nullptr);
            return;
        }
        PopupInfo& loaded = *self->Find(id);
        APopup* popup = nullptr;
        engine::guarded("Popup " + NameOf(id), [&] { popup = self->Instantiate(loaded, handle); });
        // A later request may try again.
        if (!popup) self->Release(loaded);
        // Must come before the handler. If the handler asked for this popup again while the flag
        // was set, Create would put the new request into whenLoaded, which has already been
        // emptied and isn't looked at again.
        loaded.isCreating = false;
        StopLoadingCircle();
        if (handler) handler(popup);
    });
    return true;
}

// Makes the popup from its loaded template, or returns null. It may fail after popInstance has
// been set; the callback in Create then releases the entry, which destroys the half-made instance.
APopup* PopupManager::Instantiate(PopupInfo& info, engine::AssetHandle<engine::Node> handle) {
    const std::string name = NameOf(info.popupId);
    if (!handle.result()) {
        engine::logError("Addressable popup <color=yellow><b>" + name + "</b></color> not found.    " +
                         (handle.error() ? handle.error()->text() : ""));
        LogErrorEvent(templateMissing, info.popupId);
        return nullptr;
    }
    if (!popupContainer) {
        engine::logWarning("Addressable popup <color=yellow><b>" + name +
                           "</b></color> parent is destroyed or null.");
        LogErrorEvent(containerMissing, info.popupId);
        return nullptr;
    }
    BeginReading(*handle.result());
    info.popInstance = &engine::instantiate(*handle.result(), popupContainer.get());
    info.popup = info.popInstance->get<APopup>();
    // The popup needn't sit on the root of its template: a PopupHolder there can name it instead.
    if (const auto* holder = info.popInstance->get<Crossloom::PopupHolder>(); holder && !info.popup) {
        info.popup = holder->Popup();
    }
    if (!info.popup) {
        engine::logError("POPUPLOAD FAILED - component Popup not found : " + name);
        return nullptr;
    }
    info.popup->Initialize(info.popupId, this);
    return info.popup.get();
}

void PopupManager::ShowLoaded(APopup* popup, Request request) {
    StopLoadingCircle();
    const std::string name = NameOf(request.id);
    if (!popup) {
        engine::logError("[PopupController] Popup with id " + name + " does not exist");
        return Refuse(nullptr, request);
    }
    // Somebody asked to hide the popup while it was loading. It doesn't open at all, but the
    // opener's callbacks get the flag of that hide, as if it had been open and closed.
    if (const auto hidden = std::exchange(Find(request.id)->hideAfterLoad, std::nullopt)) {
        Refuse(popup, request, *hidden);
        return Release(request.id);
    }
    // The player has gone on meanwhile.
    const auto* manager = AM::Find<IGameManager>();
    if (manager && !IsWithin(Find(request.id)->belongsTo, manager->CurrentGameMode()))
        return Refuse(popup, request);
    // The connection may have been lost since the request. CanOpenStore tells the player so with a
    // message, which is a different popup and doesn't come back to this check.
    if (request.id == PopupID::store && !CanOpenStore(*this)) return Refuse(popup, request);

    // A popup for which ShowsOnce is false may open again over itself, and then has two entries in
    // activePopups.
    const bool isOpen = popup->ShowsOnce() && std::ranges::find(activePopups, popup) != activePopups.end();
    if (isOpen || popup->IsInProcessOfHiding()) {
        engine::logWarning((popup->IsInProcessOfHiding()
                                ? "Trying to show popup more than once HIDING IS ON: "
                                : "Trying to show popup more than once : ") +
                           name);
        return Refuse(popup, request);
    }
    // Entered before Show, so that whatever Show sets off already finds it on top; it is taken out
    // again if Show fails. A guide isn't entered, so it neither answers the back key nor raises
    // PopUpClosed.
    if (!Find(request.id)->isGuide) activePopups.push_back(popup);
    if (const PopupInfo* info = Find(request.id); info->popInstance) info->popInstance->setAsLastSibling();
    const PopupCallbacks callbacks = request.callbacks;
    // What opens without a name isn't worth a report.
    const auto event = request.eventData.Name.empty() ? std::nullopt : std::optional(request.eventData);
    if (!popup->Show(request.inData, callbacks, event)) {
        std::erase(activePopups, popup);
        Refuse(popup, request);
        return Release(request.id);
    }
    PopUpShowEvent.raise(request.id);
}

void PopupManager::Refuse(APopup* popup, const Request& request, bool cancelled) {
    const PopupCallbacks& callbacks = request.callbacks;
    if (callbacks.Closed) callbacks.Closed(cancelled, {});
    if (callbacks.CloseCompleted) callbacks.CloseCompleted(popup, cancelled, request.inData, {});
    callbacks.Completion();
}

void PopupManager::OnPopupHiding(APopup& popup) {
    engine::logInfo("[POPUP] " + NameOf(popup.ID()) + " closed.");
    // One that was shown again while it was open stands there twice, and leaves as one.
    if (std::erase(activePopups, &popup) == 0) return;
    // The closing popup has left the list by now, so ActivePopup is the one beneath it. Listeners
    // of PopUpClosed see the list without it, too.
    if (APopup* next = ActivePopup(); next && popup.LiesOverOthers()) next->ComeToTop();
    PopUpClosed.raise(popup.ID());
}

void PopupManager::Release(PopupID id) {
    PopupInfo* info = Find(id);
    if (!info) return engine::logError("Release : No such popup " + NameOf(id));
    const auto* manager = AM::Find<IGameManager>();
    // Stays in memory for the next time. PrepareForGameMode releases it once a mode comes in which
    // it needn't be kept.
    if (manager && StaysLoaded(*info, manager->CurrentGameMode())) return;
    if (info->popInstance) Release(*info);
}

// Gives back instance and template, so that the next Create loads anew. Popups without a template
// belong to the scene and are left as they are.
void PopupManager::Release(PopupInfo& info) {
    if (!info.popupRef.isKeyValid()) return;
    info.popup = nullptr;
    if (info.popInstance) info.popInstance->destroy();
    info.popupRef.release();
}

void PopupManager::PrepareForGameMode(GameMode mode) {
    // Hiding comes first, as the loop below releases just those instances that are inactive. One
    // that is still active is left alone.
    HideThose([mode](const PopupInfo& info) { return !IsWithin(info.belongsTo, mode); });
    for (PopupInfo& info : popupInfos) {
        if (!info.popupRef.isKeyValid()) continue;
        const bool stays = StaysLoaded(info, mode);
        if (info.popInstance) {
            if (!stays && !info.popInstance->isActive()) Release(info);
        } else if (stays) {
            // Made ready without a handler, so the first Show needn't wait. If it is being loaded
            // already, Create returns false and nothing changes.
            Create(info, nullptr);
        }
    }
}

void PopupManager::HidePopupByID(PopupID id, bool cancelled) {
    PopupInfo* info = Find(id);
    if (!info) return engine::logWarning("HidePopupByID : No such popup " + NameOf(id));
    if (info->popup) {
        info->popup->Hide(cancelled);
    } else {
        // Kept for ShowLoaded in case the popup is being loaded. If it isn't, the next request
        // clears the flag in Create.
        info->hideAfterLoad = cancelled;
    }
}

bool PopupManager::CloseActivePopup() {
    APopup* top = ActivePopup();
    if (top && top->ClosesWithBackKey()) top->OnHideButton();
    // True even if the popup on top ignores the back key, so the caller can tell that the key was
    // meant for a popup.
    return top != nullptr;
}

void PopupManager::HideThose(const Test& test) {
    // Goes through a copy, because hiding a popup can lead to OnPopupHiding, which erases from
    // activePopups.
    const auto open = activePopups;
    for (const auto& popup : open) {
        if (popup && test(*Find(popup->ID()))) popup->Hide(false);
    }
}

void PopupManager::ForceCloseAllPopups() {
    HideThose([](const PopupInfo&) { return true; });
    // What is still listed after its Hide is dropped as well. If it reports to OnPopupHiding
    // later, it isn't found, and PopUpClosed isn't raised for it.
    activePopups.clear();
}

void PopupManager::CloseWhatSells() {
    HideThose([](const PopupInfo& info) { return info.sells; });
}

APopup* PopupManager::ActivePopup() const {
    return activePopups.empty() ? nullptr : activePopups.back().get();
}

bool PopupManager::HasActivePopup(PopupID id) const {
    return std::ranges::any_of(activePopups, [id](const auto& popup) { return popup && popup->ID() == id; });
}

// Null both for an unknown ID and for a popup that isn't loaded. It starts no load, and a popup it
// returns needn't be open.
APopup* PopupManager::GetPopupByIdIfLoaded(PopupID id) const {
    const PopupInfo* info = Find(id);
    return info ? info->popup.get() : nullptr;
}

}  // namespace Marrowtap
