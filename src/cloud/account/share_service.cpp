/*
 * Shares a text by copying it to the clipboard and telling the player so in a popup. Both ways of
 * sharing run through ShareAsync, which puts the player's id into the text, joins it to the
 * subject and copies the result before it returns a finished task. The same text goes to the
 * answering of invitations, whose end nobody waits for.
 */
#include "cloud/account/account_services.h"

#include "cloud/api/account.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "platform/services.h"
#include "platform/support_requests.h"
#include "platform/world/friends.h"
#include "player/api/player.h"
#include "ui/api/localization.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {
namespace {

using engine::CancelToken;
using engine::Task;

class ShareService final : public engine::Object, public IShareApi {
public:
    ShareService(Player2& player, const IConfiguration& configuration)
        : _player(player), _configuration(configuration) {}
    Task<void> ShareEmailAsync(std::string, std::string subject, std::string text,
                               CancelToken token) override {
        // The address is dropped, and the empty picture leaves the notice without its part about a
        // file.
        return ShareAsync(std::move(subject), std::move(text), {}, std::move(token));
    }
    // A desktop has no window for that: the text can be pasted anywhere.
    Task<void> ShareAsync(std::string subject, std::string text, std::string picture,
                          CancelToken token) override {
        if (token.isCancelled()) return Task<void>::fromCancelled(token);
        text = engine::replaceAll(std::move(text), "{uid}", _player.UserId());
        // The line break only stands between two parts: "Hi" and "Join me" become two lines, while
        // "Hi" alone stays as it is.
        if (!subject.empty() && !text.empty()) subject += "\n";
        platform::Services::current().desktop->setClipboard(subject + text);
        // Gets the text with the id already filled in, but without the subject. A missing setting
        // goes along as an empty string.
        platform::answerInvitation(text, GetFirebaseGiftsDatabaseUrl(_configuration).value_or("")).forget();
        // Without a popup manager the text is copied all the same, only no notice appears.
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
            std::string notice = Localized("share.copied.text",
                                           "The text is copied. Paste it into a message to your friends.");
            if (!picture.empty()) {
                notice +=
                    "\n" + engine::formatShown(Localized("share.copied.picture", "The picture is here:\n{0}"),
                                               {platform::shownPath(picture)});
            }
            popups->ShowMessagePopup(Localized("share.copied.title", "Copied!"), notice);
        }
        return engine::doneTask();
    }

private:
    Player2& _player;
    const IConfiguration& _configuration;
};

}  // namespace

void AddShareService(IServiceCollection& services) {
    services.AddSingleton<IShareApi>([](IServiceProvider& provider) {
        return std::make_unique<ShareService>(provider.Get<Player2>(), provider.Get<IConfiguration>());
    });
}

}  // namespace Kestrova::Tillwick
