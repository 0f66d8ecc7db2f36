/*
 * Builds the one-line text form of the host's messages. Each ToString starts with ClassName() and
 * adds field values or, where it prints none, the class name again. Numbers and flags go through
 * the text overloads, enum values through engine::enumName, and strings are put in as they are.
 * The methods are const and share no state, so they can be called in any order.
 */
#include "host/api/messages.h"

#include "core/api/logging.h"

namespace Kestrova::Tillwick {
namespace {

// Meant for exactly an int: a size_t would fit this overload and the bool one equally well, and
// the call would not compile.
std::string text(int number) {
    return std::to_string(number);
}
// Without this overload a bool would be promoted to int and bypass the formatting of LogValue.
std::string text(bool flag) {
    return Logging::LogValue(flag).ToString();
}

// Brings its own brackets, so callers put just the class name before it. Choice 2 with costs 10
// and 5 ends in OldCost=10 NewCost=5).
std::string choiceText(const VistasChoice& choice) {
    return "(Task=" + choice.Task + " Choice=" + text(choice.ChoiceId) +
           " IsReChoice=" + text(choice.IsReChoice) + " OldCost=" + text(choice.PreviousCoinCost) +
           " NewCost=" + text(choice.NewCoinCost) + ")";
}

}  // namespace

// With LevelId "abc" and LevelIndex 7 the brackets hold abc/7.
std::string LevelStartedMessage::ToString() const {
    return ClassName() + "(" + LevelId + "/" + text(LevelIndex) + ")";
}
std::string LevelCompletedMessage::ToString() const {
    return ClassName() + "(" + LevelId + "/" + text(LevelIndex) + ")";
}
std::string BackToSeasonRoomMessage::ToString() const {
    return ClassName() + "(RunInApps=" + text(RunInApps) + ")";
}
std::string BoosterUsedMessage::ToString() const {
    return ClassName() + "(" + engine::enumName(Type) + ")";
}
std::string WordDefinitionShowedMessage::ToString() const {
    // Prints the number of definitions and not their content; std::to_string takes the size_t
    // directly.
    return ClassName() + "(Word Definitions Count = " + std::to_string(Definitions.size()) + ")";
}
std::string TileChangedMessage::ToString() const {
    return ClassName() + "(TileIndex = " + text(TileIndex) + ")";
}
std::string SeasonalQuestUpdatedMessage::ToString() const {
    return ClassName() + "(SeasonalQuest current level = " + text(CurrentLevel) + ")";
}

std::string FarmOpenedMessage::ToString() const {
    return ClassName() + "(" + ClassName() + "=" + FarmId + ")";
}
std::string VistasTaskCompletedMessage::ToString() const {
    return ClassName() + "(" + Farm + "." + Location + "." + Task + ")";
}
std::string VistasLocationCompletedMessage::ToString() const {
    return ClassName() + "(" + Farm + "." + Location + ")";
}
std::string VistasFarmCompletedMessage::ToString() const {
    return ClassName() + "(" + Farm + ")";
}
// The message itself is passed as the VistasChoice, and the helper supplies the brackets.
std::string VistasChoiceSelectedMessage::ToString() const {
    return ClassName() + choiceText(*this);
}
std::string VistasRechoiceMessage::ToString() const {
    return ClassName() + choiceText(*this);
}
std::string DesignPointsBarCompletedMessage::ToString() const {
    return ClassName() + "(" + ClassName() + ")";
}
// Uses no brackets, unlike the other messages here: the flag follows the class name after a space.
std::string LobbyUIVisibilityChangedMessage::ToString() const {
    return ClassName() + " Visible=" + text(IsVisible);
}

std::string InterstitialCompletedMessage::ToString() const {
    return ClassName() + "(" + Placement + ")";
}
std::string RewardedVideoCompletedMessage::ToString() const {
    return ClassName() + "(" + Placement + ", ShouldReward=" + text(ShouldReward) +
           ", Impressions=" + text(Impressions) + ")";
}
std::string ConnectionStatusChangedMessage::ToString() const {
    return ClassName() + "(NetworkReachability=" + engine::enumName(NetworkReachability) +
           " RequestSuccessful=" + text(NetworkRequestSuccessful) + ")";
}
std::string AvatarChangedMessage::ToString() const {
    return ClassName() + "(AvatarIndex = " + text(AvatarIndex) + ")";
}
std::string UsernameChangedMessage::ToString() const {
    return ClassName() + "(Username = " + Username + ")";
}
std::string LanguageChangedMessage::ToString() const {
    return ClassName() + "(" + Language + ")";
}
std::string MailingListJoinedMessage::ToString() const {
    return ClassName() + "(" + ClassName() + ")";
}

}  // namespace Kestrova::Tillwick
