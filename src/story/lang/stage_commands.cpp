/*
 * Turns what a script says about its stage into commands for the current NovelController and its
 * characters. Each factory copies its values into a function and hands it to Command with a name,
 * flags and, for some, a duration. OnStory and OnCharacters wrap most of these functions: they
 * look the stage up when the command runs, so a command may be built before any story is open.
 * AddStageWords ties part of the factories to words; the others are called from elsewhere through
 * the header.
 */
#include "story/lang/stage_commands.h"

#include "player/api/player.h"
#include "story/lang/call.h"
#include "story/lang/environment.h"
#include "story/lang/vocabulary.h"
#include "story/stage/novel_controller.h"

namespace Novel::NLang {

using Kestrova::Novel::NLCharacterController;
using Kestrova::Novel::NovelController;

namespace {

constexpr float defaultShowDuration = 0.8f;

// Takes a function of the story and makes one that Command can run. With no story open the call is
// passed over, so the functions given to it needn't check.
template <class Call>
CallCommand::Call OnStory(Call call) {
    return [call](const CommandCall&) {
        if (auto* story = NovelController::Current()) call(*story);
    };
}

// Adds a second check to that of OnStory: a story may be there without its characters.
template <class Call>
CallCommand::Call OnCharacters(Call call) {
    return OnStory([call](NovelController& story) {
        if (auto* characters = story.Characters()) call(*characters);
    });
}

}  // namespace

// Any alpha above 0 counts as showing, so a fade to 0.5 is named "showall" too. The name follows
// from alpha alone, not from what was visible before.
CommandPtr FadeNovelCommand(float alpha, float duration) {
    return Command({alpha > 0 ? "showall" : "hideall", false, false, false, duration},
                   OnStory([=](NovelController& story) { story.FadeAll(alpha, duration); }));
}

CommandPtr FadeDialogCommand(float alpha, float duration) {
    return Command({alpha > 0 ? "showdialog" : "hidedialog", false, false, false, duration},
                   OnStory([=](NovelController& story) { story.FadeDialog(alpha, duration); }));
}

CommandPtr ShowCharacterCommand(std::string name, std::string impression, float duration, bool right) {
    // A negative duration asks for the default of 0.8 seconds. 0 is kept, and puts the character
    // in place at once.
    if (duration < 0) duration = defaultShowDuration;
    const auto show = [=](float seconds) {
        return OnCharacters([=](NLCharacterController& characters) {
            characters.ShowCharacter(name, impression, seconds, right);
        });
    };
    // The same action is given twice, with its duration and with 0 seconds. Both end with the same
    // character, face and place, so what follows finds the same stage either way.
    return Command({"show", false, true, true, duration}, show(duration), show(0));
}

CommandPtr ShowCharacterCommand(std::string name, std::string impression, engine::Vec2 place, float scale,
                                float duration, bool flipx, bool flipy) {
    if (duration < 0) duration = defaultShowDuration;
    // Here the script gives the place and both flips itself; in the overload above the character's
    // own data give the place, and `right` also serves as flipx.
    const auto show = [=](float seconds) {
        return OnCharacters([=](NLCharacterController& characters) {
            characters.ShowCharacter(name, impression, place, scale, seconds, flipx, flipy);
        });
    };
    return Command({"show", false, true, true, duration}, show(duration), show(0));
}

CommandPtr RemoveCharacterCommand(std::string name) {
    // Removing takes no time, so one function serves as both actions.
    const auto remove =
        OnCharacters([name](NLCharacterController& characters) { characters.RemoveCharacter(name); });
    return Command({"remove", false, true, true}, remove, remove);
}

CommandPtr RemoveAllCharactersCommand(bool hideAll, bool hidePrinter) {
    return Command({"removeallc"},
                   OnStory([=](NovelController& story) { story.RemoveAllCharacters(hideAll, hidePrinter); }));
}

// The caller chooses the command's name; alpha doesn't decide it as it does in FadeNovelCommand.
CommandPtr FadeCharacterCommand(std::string command, std::string name, float alpha, float duration) {
    return Command({std::move(command), false, true, true, duration},
                   OnCharacters([=](NLCharacterController& characters) {
                       characters.FadeCharacter(name, alpha, duration);
                   }));
}

CommandPtr MoveCharCommand(std::string name, engine::Vec2 place, float duration) {
    return Command({"move", false, true, true, duration},
                   OnCharacters([=](NLCharacterController& characters) {
                       characters.MoveCharacter(name, place, duration);
                   }));
}

CommandPtr MoveCharacterZCommand(std::string name, bool front) {
    return Command({"movecharz", false, true, true}, OnCharacters([=](NLCharacterController& characters) {
                       characters.MoveCharacterZ(name, front);
                   }));
}

// The duration goes to the character only. It isn't part of the command's description, as it is in
// MoveCharCommand.
CommandPtr ImpressionCharCommand(std::string name, std::string impression, bool flipx, bool flipy,
                                 float duration) {
    return Command({"impression", false, true, true}, OnCharacters([=](NLCharacterController& characters) {
                       characters.ChangeImpression(name, impression, flipx, flipy, duration);
                   }));
}

CommandPtr SayCommand(std::string name, std::string text) {
    // Alone among the commands here it reports its end itself, so each path has to lead to
    // call.completed.
    return Command({"say", true, true, true}, [=](const CommandCall& call) {
        auto* story = NovelController::Current();
        auto* characters = story ? story->Characters() : nullptr;
        // With nobody to speak the line is over at once; otherwise the script would go on waiting
        // for it.
        if (!characters) return call.completed();
        // Formatted when it is said and not when the script is compiled, so the line is built from
        // the state of that moment.
        const std::string line = FormatString(text);
        // A click is asked for only if there is text and no confirmation comes next. "Sure?"
        // before a "confirmation-popup" therefore needs no click of its own: the popup's answer is
        // enough.
        const bool isConfirmed = call.next && call.next->Name() == "confirmation-popup";
        characters->Say(name, line, !line.empty() && !isConfirmed, call.completed);
    });
}

CommandPtr ShowCurtainsCommand(bool on) {
    return Command({on ? "showcurtains" : "hidecurtains", false, true, on},
                   OnStory([on](NovelController& story) { story.SetCurtains(on); }));
}

CommandPtr TranBGOnOffCommand(bool show) {
    return Command({"tranbg", false, true, true},
                   OnStory([show](NovelController& story) { story.TranBGOnOff(show); }));
}

CommandPtr SetStoryActiveCommand(std::optional<bool> skips) {
    // Without a value the player's setting is read and turned over when the command runs, so
    // running it twice restores the first state.
    return Command({"setstoryactive"}, [skips](const CommandCall&) {
        if (auto* player = FindPlayer())
            player->SetShouldSkipStory(skips.value_or(!player->ShouldSkipStory()));
    });
}

CommandPtr LoadScriptCommand(std::string scriptName, bool cancelExec) {
    return Command({"load"},
                   OnStory([=](NovelController& story) { story.LoadScript(scriptName, cancelExec, {}); }));
}

void AddStageWords(Vocabulary& vocabulary) {
    auto& words = vocabulary.Words;
    words["showall"] = [](const Argument& x) { return FadeNovelCommand(1, x.Number(1)); };
    // Without a number this hides at once, while the three other fades here take 1 second.
    words["hideall"] =
        words["hideallinst"] = [](const Argument& x) { return FadeNovelCommand(0, x.Number(0)); };
    words["showdialog"] = [](const Argument& x) { return FadeDialogCommand(1, x.Number(1)); };
    words["hidedialog"] = [](const Argument& x) { return FadeDialogCommand(0, x.Number(1)); };
    words["curtainson"] = words["showcurtains"] = [](const Argument&) { return ShowCurtainsCommand(true); };
    words["curtainsoff"] = words["hidecurtains"] = [](const Argument&) { return ShowCurtainsCommand(false); };
    // Both words make a command named "removeallc"; they differ in what is hidden along with the
    // characters. Only the second lets the script decide about the printer.
    words["removeall"] = [](const Argument&) { return RemoveAllCharactersCommand(true, true); };
    words["removeallc"] = [](const Argument& x) { return RemoveAllCharactersCommand(false, x.IsTrue()); };
    words["tranbg"] = [](const Argument& x) { return TranBGOnOffCommand(x.IsTrue()); };
    words["load"] = [](const Argument& x) { return LoadScriptCommand(x.Text(), true); };
    vocabulary.Calls["setskip"] = [](const Parameters& x) {
        // A missing `s` must stay distinct from a written one: it means turning the setting over,
        // not a default of true.
        return SetStoryActiveCommand(x.Has("s") ? std::optional(x.Flag("s", true)) : std::nullopt);
    };
}

}  // namespace Novel::NLang
