/*
 * Turns the records of challenges into challenges that can run. The constructor fills a table from
 * id to maker, and CreateChallenge looks a record up there, builds the challenge and may fit its
 * goal to the player's habits. Many kinds just count one type of message with a small function;
 * the classes at the top are for kinds that need more than that. Rules say when a kind is valid,
 * may start or can be met, and they look at the services when they are asked. Makers and rules
 * refer back to the factory and its services, so these have to outlive the challenges.
 */
#include "challenges/center/challenge_factory.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "challenges/bonus_words/bonus_words_feature.h"
#include "challenges/collections/collection_events_feature.h"
#include "contact/api/notifications.h"
#include "core/api/application_messages.h"
#include "core/api/logging.h"
#include "core/api/update.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/tween/glide.h"
#include "features/api/feature.h"
#include "gifts/api/waiting_gifts.h"
#include "host/api/messages.h"
#include "host/api/player_deeds.h"
#include "platform/services.h"
#include "player/api/player.h"
#include "player/api/player2.h"
#include "player/api/player_messages.h"
#include "puzzle/api/level_messages.h"
#include "rewards/chase/daily_chase_feature.h"
#include "rewards/points/design_points_feature.h"
#include "rewards/timed/daily_bonus_feature.h"
#include "rewards/timed/hourly_bonus_feature.h"
#include "seasonal/api/seasonal_rooms.h"
#include "teams/api/teams_feature.h"
#include "tournaments/solo/tournaments_feature.h"
#include "vistas/api/content_availability.h"
#include "wordguess/api/wordguess.h"

namespace Kestrova::Tillwick {

using ChallengeCenter::ChallengeCenterChallenge;
using ChallengeCenter::ChallengeCenterProgressChangedMessage;
using ChallengeCenter::MessageChallenge;
using engine::DateTime;
using Purchasing::PurchaseCompletedMessage;
using Tracking::FunnelPtr;

namespace {

// InstagramFollowChallenge both writes and reads this key. With another spelling, marks that were
// stored before would no longer be found.
constexpr const char* FollowerVariable = "InstargamFollower";

bool IsMet(const ChallengeCenterProgressChangedMessage& message) {
    return message.Challenge.Progress() >= message.Challenge.MaxProgress();
}

// Once the player has signed in, there is nothing left to do for him.
class SignInChallenge final : public MessageChallenge<SignInCompletedMessage> {
public:
    SignInChallenge(const ChallengeCenterFactory::Dto& config, const Player2& player,
                    std::vector<PlayerSignInMode> modes)
        : MessageChallenge(config, 1), _player(player), _modes(std::move(modes)) {}

protected:
    // Signing in ends the anonymous state that this check asks for. Without the flag, the
    // challenge would become invalid in the middle of its own completion.
    bool CheckValid() const override {
        if (_isSigningIn || IsCompleted()) return true;
        // This platform has no Apple.
        const bool isPossible = std::ranges::find(_modes, PlayerSignInMode::Google) != _modes.end();
        // Needs a context and a player who is still anonymous, so whoever is already signed in
        // doesn't get this challenge.
        return isPossible && Context() && _player.SignInMode() == PlayerSignInMode::Anonimous;
    }
    bool CanSetProgress(DateTime) const override { return IsActive(); }
    bool CanSetCompleted(DateTime) const override { return IsActive(); }
    // Completes the challenge directly and returns 0, so that the base class has nothing left to
    // add. A sign-in by a mode that isn't in the list is ignored.
    std::int32_t OnUpdate(const SignInCompletedMessage& message) override {
        if (std::ranges::find(_modes, message.SignInMode) == _modes.end()) return 0;
        _isSigningIn = true;
        TrySetCompleted(true, message.Funnel());
        _isSigningIn = false;
        return 0;
    }

private:
    // Read afresh at each check, so a sign-in elsewhere in the game is noticed.
    const Player2& _player;
    const std::vector<PlayerSignInMode> _modes;
    bool _isSigningIn = false;
};

// Counts the items that the player is given.
class AccumulateSkuChallenge final : public ChallengeCenterChallenge {
public:
    // Listens to the inventory and not to a message, so it doesn't matter where an item came from.
    // The handler uses this object, and the subscription is a member so that it ends together with
    // the challenge.
    AccumulateSkuChallenge(const ChallengeCenterFactory::Dto& config, PlayerInventory& inventory, SkuId sku)
        : ChallengeCenterChallenge(config, config.x),
          _awarded(inventory.ItemAwarded.subscribe([this, sku](const SkuItemAwardedEventArgs& item) {
              if (item.Sku != sku || !IsEnabled() || !IsActive()) return;
              // Brings the amount into range before it is narrowed to 32 bits: a negative one
              // becomes 0, and one above 2147483647 becomes that number instead of wrapping round.
              const auto amount =
                  std::clamp<std::int64_t>(item.SkuAmount, 0, std::numeric_limits<std::int32_t>::max());
              Advance(static_cast<std::int32_t>(amount), item.Funnel);
          })) {}

private:
    engine::Subscription _awarded;
};

// Completes with the level, even if that took longer than the rules allow.
class ReachLevelChallenge final : public MessageChallenge<PlayerLevelUpMessage> {
public:
    ReachLevelChallenge(const ChallengeCenterFactory::Dto& config, const Player2& player)
        : MessageChallenge(config, config.x), _player(player) {}

protected:
    // The goal is a level and not a number of steps. With a goal of 20, level 20 must still be
    // valid, because the player already has it when the message arrives; at 21 the chance is gone.
    bool CheckValid() const override {
        return MessageChallenge::CheckValid() && _player.Level() <= MaxProgress();
    }
    bool CanSetProgress(DateTime) const override { return IsActive(); }
    // Goes from nothing to everything: with a goal of 20, reaching 19 adds 0 and reaching 20 adds
    // 20. There is no progress in between.
    std::int32_t OnUpdate(const PlayerLevelUpMessage&) override {
        return _player.Level() >= MaxProgress() ? MaxProgress() : 0;
    }

private:
    const Player2& _player;
};

// Counts the tap on its link as the deed. The mark in the player's variables keeps it from
// starting again in a later campaign.
class InstagramFollowChallenge final : public ChallengeCenterChallenge {
public:
    InstagramFollowChallenge(const ChallengeCenterFactory::Dto& config, Player2& player)
        : ChallengeCenterChallenge(
              config, 1,
              {.MayStart = [&player](const auto&) { return !player.Vars().GetBool(FollowerVariable); }}),
          _player(player) {}
    void OnCtaDeeplink() override {
        // Set before the progress, so that whoever asks whether this kind may start, while the
        // completion is being told, already gets a no.
        _player.Vars().SetBool(FollowerVariable, true);
        TrySetProgress(MaxProgress());
    }

private:
    Player2& _player;
};

// Is met when the player comes back to the game with another one installed.
class InstallLinkChallenge final : public MessageChallenge<Messaging::OnApplicationFocusMessage> {
public:
    explicit InstallLinkChallenge(const ChallengeCenterFactory::Dto& config) : MessageChallenge(config, 1) {
        // Expects a package and a scheme, parted by a comma. Empty parts are dropped, so "a,,b"
        // works like "a,b". With one part or three, both names stay empty and CheckValid turns the
        // challenge down.
        std::vector<std::string_view> parts = engine::split(config.y, ',');
        std::erase(parts, std::string_view());
        if (parts.size() != 2) return;
        _package = parts[0];
        _scheme = parts[1];
    }
    // The delayed look uses this object, so it must not fire after the challenge is gone.
    ~InstallLinkChallenge() override { _look.kill(); }

protected:
    bool CheckValid() const override { return MessageChallenge::CheckValid() && !_package.empty(); }
    // If the other game is already there, coming back with it would prove nothing, so the
    // challenge doesn't start.
    bool CanStart(DateTime now) const override { return !IsInstalled() && MessageChallenge::CanStart(now); }
    std::int32_t OnUpdate(const Messaging::OnApplicationFocusMessage& message) override {
        // Only gaining the focus counts, not losing it.
        if (!message.Focus || !IsActive()) return 0;
        // A look that is still waiting gives way to the new one, so switching back and forth
        // quickly leads to a single look.
        _look.kill();
        _look = engine::glide::call(1, [this] {
            if (!IsInstalled()) return;
            if (Context())
                Logging::Debug(Context()->Logger(),
                               "Package " + _package + " (" + _scheme + ") is installed");
            // Asked once more, because the challenge may have ended during the delay.
            if (IsActive()) Advance(1, nullptr);
        });
        return 0;
    }

private:
    // Without the desktop service nothing counts as installed.
    bool IsInstalled() const {
        const auto& desktop = platform::Services::current().desktop;
        return desktop && desktop->isAppInstalled(_package);
    }

    std::string _package, _scheme;
    engine::Tween _look;
};

// All of one day: a new day begins at the beginning.
class CompleteAllDailyChallengesChallenge final
    : public MessageChallenge<ChallengeCenterProgressChangedMessage> {
public:
    // The 100 only holds until OnInitialize puts the campaign's own number in its place. The
    // function adds one for a daily challenge whose progress has reached its goal, and nothing for
    // general ones.
    explicit CompleteAllDailyChallengesChallenge(const ChallengeCenterFactory::Dto& config)
        : MessageChallenge(config, 100, [](const auto& message, const auto&) {
              return message.Challenge.IsDaily() && IsMet(message) ? 1 : 0;
          }) {}

protected:
    void OnInitialize() override {
        // With at most 6 daily challenges in a day the goal becomes 6. It is set before the base
        // class initialises, so that the goal is right from then on.
        if (Campaign()) SetMaxProgress(Campaign()->MaxAvailableDailyChallengesPerDay());
        _newDay =
            Context()->Messenger().Register<ChallengeCenter::ChallengeCenterDailyChallengesResetMessage>(
                [this](const auto&) {
                    // Takes the progress back to zero but keeps the start and end, so a new day
                    // doesn't give the challenge more time. One that isn't active is left as it
                    // is.
                    if (IsActive()) SetState(0, StartTime(), EndTime());
                });
        MessageChallenge::OnInitialize();
    }
    // Lets go of the listener first, so that a new day can't reach a challenge that is being
    // reset.
    void OnReset() override {
        _newDay.reset();
        MessageChallenge::OnReset();
    }

private:
    engine::Subscription _newDay;
};

}  // namespace

// Counts from its start in this run of the game.
ReachSessionTimeChallenge::ReachSessionTimeChallenge(
    const ChallengeCenter::ChallengeCenterChallengeDto& config, PlayerLoop::IUpdateProvider& updates)
    : ChallengeCenterChallenge(config, config.x), _updates(updates) {}

// Notes the time and looks once a second. The beginning isn't saved, so a restart of the game
// begins the count anew.
void ReachSessionTimeChallenge::OnInitialize() {
    _beginning = engine::Session::current().clock().unscaledTime();
    _update = _updates.Subscribe(
        [this] {
            // The goal is in minutes and the clock in seconds: a goal of 10 is met at 600. The
            // whole goal is added at once, so no progress shows before that.
            if (IsActive() && Elapsed() >= MaxProgress() * 60) Advance(MaxProgress(), nullptr);
        },
        engine::TimeSpan::fromSeconds(1));
}

// Sets the beginning again, or else the time before the start would count as well. The new
// subscription takes the place of the old one.
void ReachSessionTimeChallenge::OnStart(DateTime now, const FunnelPtr& funnel) {
    ChallengeCenterChallenge::OnStart(now, funnel);
    OnInitialize();
}

// Nothing is left to measure, so the look every second stops here.
void ReachSessionTimeChallenge::OnCompleted(DateTime now, const FunnelPtr& funnel) {
    ChallengeCenterChallenge::OnCompleted(now, funnel);
    _update.reset();
}

void ReachSessionTimeChallenge::OnReset() {
    _update.reset();
    ChallengeCenterChallenge::OnReset();
}

// Uses the unscaled clock, so slowing down or speeding up the game's animations doesn't change the
// count. Fractions of a second are cut off.
int ReachSessionTimeChallenge::Elapsed() const {
    return static_cast<int>(engine::Session::current().clock().unscaledTime() - _beginning);
}

// Registers a kind whose goal is the record's x. The maker keeps copies of the function and the
// rules, since it runs long after this call has returned.
template <class TMessage>
void ChallengeCenterFactory::Count(const char* id, typename MessageChallenge<TMessage>::Count count,
                                   Challenge::Rules rules) {
    _kinds[id] = [=](const Dto& config) {
        return std::make_unique<MessageChallenge<TMessage>>(config, config.x, count, rules);
    };
}

// Like Count, but with a goal of 1 whatever x says. CreateChallenge can still replace that goal
// when there is a habit value for the record.
template <class TMessage>
void ChallengeCenterFactory::Once(const char* id, typename MessageChallenge<TMessage>::Count count,
                                  Challenge::Rules rules) {
    _kinds[id] = [=](const Dto& config) {
        return std::make_unique<MessageChallenge<TMessage>>(config, 1, count, rules);
    };
}

ChallengeCenterFactory::Challenge::Rules ChallengeCenterFactory::NeedsFeature(
    std::string tag, std::function<bool()> isRunning) {
    // Found when it is first asked for; features stay as long as the game runs.
    return {.IsValid = [&services = _services, tag = std::move(tag), isRunning = std::move(isRunning),
                        feature = std::make_shared<Features::IFeature*>()](const Challenge&) {
        // The place for the pointer is shared by all copies of this rule, so the search is done
        // once and not for each challenge. While nothing is found, the next question searches
        // again.
        if (!*feature) {
            for (Features::IFeature* each : services.GetAll<Features::IFeature>()) {
                if (each->Tag() == tag) *feature = each;
            }
        }
        // A feature that isn't there makes the kind invalid. One that is still loading gets the
        // benefit of the doubt, and isRunning isn't asked until it is ready; otherwise challenges
        // would be lost at every start of the game.
        if (!*feature) return false;
        return ((*feature)->IsInitializedAndEnabled() && (!isRunning || isRunning())) ||
               (!(*feature)->IsInitialized() && !(*feature)->WaitInitializedAsync().isDone());
    }};
}

// Farms and rooms come to an end: whoever has restored them all isn't asked to go on. The very last task still counts.
ChallengeCenterFactory::Challenge::Rules ChallengeCenterFactory::NeedsTasks() {
    // Tasks are there as long as the farms have content, or when nobody can tell. After that, one
    // active seasonal room whose farm isn't finished is enough.
    const auto areThere = [this] {
        const auto* farms = _services.Find<Vistas::IVistasContentAvailability>();
        if (!farms || !farms->IsOutOfContent()) return true;
        const auto* rooms = _services.Find<ISeasonalRoomsFeature>();
        const auto* player = _services.Find<Tillwick::Player>();
        return rooms && player && rooms->IsInitializedAndEnabled() &&
               std::ranges::any_of(rooms->SeasonalRooms(), [&](const SeasonalRoom* room) {
                   return room->IsActive() && !player->DidFarmMarkedCompleted(room->FarmId);
               });
    };
    // With a goal of 5 and no tasks left, progress 4 stays valid, so that the message of the last
    // task can still complete it, while 3 doesn't. A goal of 1 always passes here, which leaves it
    // to MayStart to hold back a new one.
    return {.IsValid =
                [areThere](const Challenge& challenge) {
                    return challenge.Progress() + 1 >= challenge.MaxProgress() || areThere();
                },
            .MayStart = [areThere](const Challenge&) { return areThere(); }};
}

namespace {

// Counts one of the deeds: with its value, or one.
auto Each(PlayerDeed deed) {
    // A matching message counts as one, whatever else it carries.
    return [deed](const PlayerDeedMessage& message, const ChallengeCenterChallenge&) {
        return message.Deed == deed ? 1 : 0;
    };
}

// Looks into what was bought, so a bundle that contains the item counts too. The amount doesn't
// matter.
auto Bought(SkuId sku) {
    return [sku](const PurchaseCompletedMessage& message, const ChallengeCenterChallenge&) {
        return message.Result().Reward().Contains(sku) ? 1 : 0;
    };
}

const ChallengeCenterChallenge::Rules Repeatable{.IsRepeatable = true};

}  // namespace

// The ids have to match those in the records letter by letter. If one is renamed here,
// CreateChallenge returns nothing for records that still use the old name.
void ChallengeCenterFactory::AddLevelKinds() {
    Count<WordCompleteMessage>("CompleteXWords");
    Count<LevelCompletedMessage>("WinXLevels");
    Count<LevelCompletedWithoutMistakesMessage>("PassXLevelsWithoutMistakes");
    Count<BonusWord::BonusWordFoundMessage>("FindXBonusWords");
    Count<BoosterUsedMessage>("UseXInGameBoosters", [](const auto& message, const auto&) {
        constexpr SkuId inLevels[] = {SkuId::Hammer,       SkuId::Fireworks, SkuId::MagicWand,
                                      SkuId::InGamePecker, SkuId::Bomb,      SkuId::Beetle};
        // Boosters outside this list add nothing, so a new one for levels has to be entered above
        // to count.
        return std::ranges::find(inLevels, message.Type) != std::end(inLevels) ? 1 : 0;
    });
    // The player is looked up when a challenge is made and not when the table is filled, so the
    // factory can be built before him.
    _kinds["ReachLevelX"] = [this](const Dto& config) {
        return std::make_unique<ReachLevelChallenge>(config, _services.Get<Player2>());
    };
    _kinds["PlayForXMinutes"] = [this](const Dto& config) {
        return std::make_unique<ReachSessionTimeChallenge>(config,
                                                           _services.Get<PlayerLoop::IUpdateProvider>());
    };
    // The goal is an amount and not a number of awards: an award of 30 points adds 30.
    _kinds["WinXGeniusPoints"] = [this](const Dto& config) {
        return std::make_unique<AccumulateSkuChallenge>(config, _services.Get<Player2>().Inventory(),
                                                        SkuId::Brilliance);
    };
    // Language and segment are read at each check, so a player who changes from English to another
    // language loses the validity of this challenge.
    Once<WordDefinitionShowedMessage>(
        "TapOnSolvedWord", {}, {.IsValid = [this](const Challenge&) {
            constexpr int knowsDefinitions = 512;
            return _services.Get<Player2>().Language() == "en" &&
                   _services.Get<Segments::ISegmentQueryable>().Query()->Contains(knowsDefinitions);
        }});
}

void ChallengeCenterFactory::AddFarmKinds() {
    Count<VistasTaskCompletedMessage>("CompleteXTasks", {}, NeedsTasks());
    // Needs a room that is active now, besides the feature itself; tasks on the ordinary farms add
    // nothing.
    Count<VistasTaskCompletedMessage>(
        "CompleteXSeasonalTasks", [](const auto& message, const auto&) { return message.IsSeasonal ? 1 : 0; },
        NeedsFeature("SeasonalRooms", [this] {
            const auto* rooms = _services.Find<ISeasonalRoomsFeature>();
            return rooms && rooms->ActiveSeasonalRoom();
        }));
    // Only choices that cost coins count; free ones add nothing.
    Count<VistasChoiceSelectedMessage>("MakeXPremiumChoices", [](const auto& message, const auto&) {
        return message.NewCoinCost > 0 ? 1 : 0;
    });
    Count<VistasLocationCompletedMessage>("CompleteCurrentLocation", {}, NeedsTasks());
    Once<VistasRechoiceMessage>("MakeRechoice",
                                [](const auto& message, const auto&) { return message.IsReChoice ? 1 : 0; });
    Once<VistasFarmCompletedMessage>("CompleteFarm");
    Once<DesignPointsBarCompletedMessage>("CompleteDesignPointsBar", {}, NeedsFeature("DesignPoints", [this] {
                                              const auto* points = _services.Find<DesignPointsFeature>();
                                              return points && points->CurrentCampaign();
                                          }));
}

void ChallengeCenterFactory::AddAccountKinds() {
    // Makes the sign-in kinds, which differ only in the modes they accept. Each challenge gets its
    // own copy of the list.
    const auto signIn = [this](const char* id, std::vector<PlayerSignInMode> modes) {
        _kinds[id] = [this, modes = std::move(modes)](const Dto& config) {
            return std::make_unique<SignInChallenge>(config, _services.Get<Player2>(), modes);
        };
    };
    signIn("SignInWithGoogle", {PlayerSignInMode::Google});
    // CheckValid asks for Google in the list, so a challenge of this kind isn't valid while it is
    // still open. The next kind is, because its list has both.
    signIn("SignInWithApple", {PlayerSignInMode::AppleId});
    signIn("SignInWithGoogleOrIos", {PlayerSignInMode::AppleId, PlayerSignInMode::Google});
    _kinds["FollowInstagram"] = [this](const Dto& config) {
        return std::make_unique<InstagramFollowChallenge>(config, _services.Get<Player2>());
    };
    _kinds["InstallLink"] = [](const Dto& config) { return std::make_unique<InstallLinkChallenge>(config); };
    // The rating is asked for at the start only, so giving stars doesn't spoil a challenge that is
    // already running.
    Once<RateUsCompleteMessage>("RateUs", {}, {.MayStart = [this](const Challenge&) {
                                    return _services.Get<Player2>().RateUsStars() < 1;
                                }});
    // Starts only while the reminders feature is running and the system still blocks its
    // notifications; otherwise there would be nothing to allow.
    Once<PlayerDeedMessage>(
        "EnableNotifications", Each(PlayerDeed::NotificationsAllowed), {.MayStart = [this](const Challenge&) {
            const auto* reminders = _services.Find<Notifications::INotificationsFeature>();
            return reminders && reminders->IsInitializedAndEnabled() &&
                   !reminders->SystemNotificationsEnabled();
        }});
    Once<ShareEmailMessage>("MailShare", {}, Repeatable);
    Once<ShareSmsMessage>("SMSShare", {}, Repeatable);
    Once<ShareWhatsAppMessage>("WatsappShare", {}, Repeatable);
    Once<ShareMessengerMessage>("MessengerShare", {}, Repeatable);
    Once<ShareTwitterMessage>("TwitterShare", {}, Repeatable);
    Once<MailingListJoinedMessage>("MailingListJoin", {}, {.MayStart = [this](const Challenge&) {
                                       return !IsJoinedToMailingList(_services.Get<Player2>());
                                   }});
    Once<AvatarChangedMessage>("ChangeAvatar");
}

void ChallengeCenterFactory::AddFeatureKinds() {
    Count<RewardedVideoCompletedMessage>("WatchXRewardedVideos");
    Count<HourlyBonusCollectedMessage>("CollectXHourlyBonuses");
    // Days are counted from zero: in a calendar of 7 days, collecting at index 6 completes the
    // challenge and at index 5 doesn't.
    Once<DailyBonusCollectedMessage>(
        "CompleteWeeklyStreak",
        [](const auto& message, const auto&) {
            // The calendar goes on to the next day after the message.
            return message.Campaign.DayIndex() >= DailyBonusCampaign::Days - 1 ? 1 : 0;
        },
        NeedsFeature("DailyBonus"));
    Once<TileChangedMessage>("ChangeTileStyle", {}, NeedsFeature("Tiles"));
    Once<SeasonalQuestUpdatedMessage>(
        "CompleteQuest",
        [](const auto& message, const auto&) { return message.CurrentLevel >= message.TotalLevels ? 1 : 0; },
        NeedsFeature("SeasonalQuest"));
    // What is done for today can't be met any more, and makes room for another one.
    Count<PlayerDeedMessage>(
        "CollectXDailyChaseBees", Each(PlayerDeed::DailyChaseCollected), NeedsFeature("DailyChase", [this] {
            // Only a campaign that is completed and not yet expired makes this invalid. When there
            // is none at hand, the feature's own state decides.
            auto* feature = _services.Find<DailyChaseFeature>();
            const DailyChaseCampaign* today = feature ? feature->TryGetCampaign() : nullptr;
            return !today || !today->IsCompleted() || today->IsExpired();
        }));
    // Both team kinds need the feature, but start from opposite sides: helping needs a team, and
    // joining needs a player without one. As a rule for the start only, it doesn't stand in the
    // way when joining changes the answer.
    const auto teams = [this](bool hasTeam) {
        Challenge::Rules rules = NeedsFeature("Teams");
        rules.MayStart = [this, hasTeam](const Challenge&) {
            const auto* feature = _services.Find<Teams::TeamsFeature>();
            return feature && feature->HasTeam() == hasTeam;
        };
        return rules;
    };
    Count<PlayerDeedMessage>("HelpXTimesToTeamMember", Each(PlayerDeed::TeammateHelped), teams(true));
    Once<PlayerDeedMessage>("JoinATeam", Each(PlayerDeed::TeamJoined), teams(false));
    Challenge::Rules friends = NeedsFeature("Gifts");
    friends.IsRepeatable = true;
    // The window that it leads to invites friends only while they bring prizes.
    friends.CanBeMet = [this] {
        // Says yes when the gifts feature is missing or off, since the validity rule above already
        // deals with that.
        const auto* gifts = _services.Find<IGiftsFeature>();
        return !gifts || !gifts->IsInitializedAndEnabled() || gifts->RewardAvailable();
    };
    Once<PlayerDeedMessage>("InviteFriendsJoin", Each(PlayerDeed::FriendJoined), friends);
    Once<PlayerDeedMessage>("PiggyBreak", Each(PlayerDeed::PiggyBankBroken), NeedsFeature("PiggyBank"));
    // A lost day makes the challenge invalid, because today's word can't be guessed any more.
    Challenge::Rules words = NeedsFeature("Wordle", [this] {
        const auto* offer = _services.Find<IWordleOffer>();
        return !offer || !offer->IsTodayLost();
    });
    // A guessed word only prevents the start. As a part of validity, it would take the challenge
    // away at the very moment it is met.
    words.MayStart = [this](const Challenge&) {
        const auto* offer = _services.Find<IWordleOffer>();
        return !offer || !offer->IsTodayGuessed();
    };
    Once<PlayerDeedMessage>("CompleteDailyWordle", Each(PlayerDeed::WordGuessDayCompleted), words);
    // Losing today's word doesn't rule out the week or the month, so these two need just the
    // feature.
    Once<PlayerDeedMessage>("CompleteWeeklyWordle", Each(PlayerDeed::WordGuessWeekCompleted),
                            NeedsFeature("Wordle"));
    Once<PlayerDeedMessage>("CompleteMonthlyWordle", Each(PlayerDeed::WordGuessMonthCompleted),
                            NeedsFeature("Wordle"));
    // Here x is a rank and not a count. With x at 10, rank 7 adds 10 and completes the challenge
    // at once, while rank 11 adds nothing, and neither does a rank of 0.
    Count<PlayerRankedMessage>(
        "TopXLeaderboardMonthRegion",
        [](const auto& message, const auto& challenge) {
            const bool isTop = message.Ranking == PlayerRanking::MonthInRegion && message.Rank > 0 &&
                               message.Rank <= challenge.MaxProgress();
            return isTop ? challenge.MaxProgress() : 0;
        },
        NeedsFeature("Leaderboard"));
    // It waits for the next tournament while there is none: the prize is collected when the last one is over.
    Challenge::Rules inTournament = NeedsFeature("TlqTournaments");
    inTournament.MayStart = [this](const Challenge&) {
        const auto* tournaments = _services.Find<Tournaments::TournamentsFeature>();
        // Without the feature or an active tournament the answer is no, so the challenge can't
        // begin between two tournaments.
        const auto tournament = tournaments ? tournaments->TryGetTournament() : nullptr;
        return tournament && tournament->IsActive();
    };
    // Only the first rank of a tournament counts, not that of another leaderboard.
    Once<PlayerRankedMessage>(
        "FirstPlaceTournament",
        [](const auto& message, const auto&) {
            return message.Ranking == PlayerRanking::Tournament && message.Rank == 1 ? 1 : 0;
        },
        inTournament);
}

void ChallengeCenterFactory::AddPurchaseKinds() {
    Count<PurchaseCompletedMessage>("MakeXPurchases");
    Once<PurchaseCompletedMessage>("PurchaseNoAds", Bought(SkuId::NoAds));
    // The pass is bought for the quest, so this kind also needs that feature to be running.
    Once<PurchaseCompletedMessage>("PurchaseQuestPass", Bought(SkuId::PipkinPass),
                                   NeedsFeature("SeasonalQuest"));
    Once<PurchaseCompletedMessage>("PurchaseTileStyle", Bought(SkuId::Tile));
    Once<PlayerDeedMessage>("SubscribeVipSaga", Each(PlayerDeed::VipSubscribed));
}

void ChallengeCenterFactory::AddChallengeKinds() {
    Count<ChallengeCenterProgressChangedMessage>(
        "CompleteXChallenges", [](const auto& message, const auto& own) {
            // Leaves out its own message, which comes through the same channel, so that the
            // challenge doesn't count itself.
            return IsMet(message) && message.Challenge.UniqueId() != own.UniqueId() ? 1 : 0;
        });
    _kinds["CompleteAllDailyChallenges"] = [](const Dto& config) {
        return std::make_unique<CompleteAllDailyChallengesChallenge>(config);
    };
    // One that has begun waits for the next event: the last rewards are collected when an event is over.
    Challenge::Rules inEvent = NeedsFeature("CollectionEvents");
    inEvent.MayStart = [this](const Challenge&) {
        auto* events = _services.Find<Collectables::TlqCollectionEventsFeature>();
        return events && events->TryGetActiveCampaign();
    };
    // A copy, so that the condition on albums applies to card sets only; the packs below keep the
    // plain rule.
    Challenge::Rules withOpenAlbum = inEvent;
    // With all albums full no set is left to complete. When the feature can't be found, this rule
    // doesn't object.
    withOpenAlbum.CanBeMet = [this] {
        auto* events = _services.Find<Collectables::TlqCollectionEventsFeature>();
        return !events || !events->Albums().AreAllFull();
    };
    Once<PlayerDeedMessage>("CompleteCollectionSet", Each(PlayerDeed::CardSetCompleted), withOpenAlbum);
    Count<PlayerDeedMessage>("CollectXPatchPacks", Each(PlayerDeed::CollectionMilestoneCollected), inEvent);
}

// Only fills the table and makes no challenge yet. The services are kept by reference and have to
// outlive the factory.
ChallengeCenterFactory::ChallengeCenterFactory(IServiceProvider& services) : _services(services) {
    AddLevelKinds();
    AddFarmKinds();
    AddAccountKinds();
    AddFeatureKinds();
    AddPurchaseKinds();
    AddChallengeKinds();
}

std::unique_ptr<ChallengeCenterFactory::Challenge> ChallengeCenterFactory::CreateChallenge(
    const Dto& config) {
    const auto kind = _kinds.find(config.id);
    // An unknown id isn't an error: the caller gets nothing and has to check for it.
    if (kind == _kinds.end()) return nullptr;
    std::unique_ptr<Challenge> challenge = kind->second(config);
    const auto* habits = _services.Find<Segments::BiProperties::IBiPropertyCollection>();
    // The key joins the id and the record's bup: "WinXLevels" and "avg" give "WinXLevels_avg".
    const auto habit = habits ? habits->TryGetValue(config.id + "_" + config.bup) : nullptr;
    // Without a current habit value the goal from the record stays as it is.
    if (!habit || habit->IsExpired()) return challenge;
    // Clamping needs limits in the right order. The check comes after the one for the habit, so a
    // wrong record shows up only for players who have such a value.
    if (config.minx > config.maxx) throw engine::Error::argument("minx", "is more than maxx");
    // Takes the fractional value if there is one, then the whole number, and otherwise 0.
    challenge->HabitValue = habit->FloatValue().value_or(static_cast<double>(habit->IntValue().value_or(0)));
    // Halves go to the even neighbour.
    const double goal = std::nearbyint(challenge->HabitValue * (config.buhpm / 100.0));
    // A habit of 5 with buhpm 150 gives 7.5, rounded to 8; with limits of 3 and 6 the goal becomes
    // 6. A value that isn't finite falls back to minx, because it couldn't be converted to a whole
    // number.
    const double inRange =
        std::isfinite(goal) ? std::clamp<double>(goal, config.minx, config.maxx) : config.minx;
    // A goal of 0 would be met before it began, so the least is 1 even when minx is 0.
    challenge->SetMaxProgress(std::max(1, static_cast<std::int32_t>(inRange)));
    return challenge;
}

}  // namespace Kestrova::Tillwick
