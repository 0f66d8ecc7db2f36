/*
 * Turns the farm and scene words of a story script into commands that act on the farm's tasks, its
 * things, its camera and its curtain. AddFarmWords() and AddSceneWords() enter factories into the
 * vocabulary; a factory reads its arguments at once and returns a command whose lambda runs later.
 * Farm, camera, player and controllers are looked up afresh at that later moment, and where one is
 * missing the command does nothing or completes at once. A command made with true as its second
 * trait is waited for, so its lambda must call call.completed on each path or hand it to whoever
 * will.
 */
#include "story/lang/farm_commands.h"

#include "engine/base/enum.h"
#include "engine/base/log.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "story/lang/call.h"
#include "story/lang/environment.h"
#include "story/lang/flow_commands.h"
#include "story/lang/vocabulary.h"
#include "story/stage/locations.h"
#include "story/stage/novel_controller.h"
#include "story/tutorials/tutorial_controller.h"
#include "ui/api/popups.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/vistas_hud.h"

namespace Novel::NLang {

using Kestrova::Tillwick::AM;
using Kestrova::Vistas::CameraLocationObjectSettings;
using Kestrova::Vistas::FarmController;
using Kestrova::Vistas::PinchZoom;
using Kestrova::Vistas::VistasSwitchController;
using Kestrova::Vistas::VistasUIController;

namespace {

// Where there is none, what is waited for is done at once.
template <class Call>
CallCommand::Call OnFarm(Call call) {
    // The farm comes from the environment of the running script and isn't looked up in the scene.
    // When there is one, completing is left to the wrapped call; OnFarm() completes by itself in
    // the other branch alone.
    return [call](const CommandCall& command) {
        if (auto* farm = command.env.vistas.get()) {
            call(*farm, command);
        } else {
            command.completed();
        }
    };
}

// Like OnFarm(), but the camera is looked for in the scene each time the command runs. The wrapped
// call gets the whole CommandCall, so it can still reach the farm through call.env.
template <class Call>
CallCommand::Call OnCamera(Call call) {
    return [call](const CommandCall& command) {
        if (auto* camera = AM::Scene<PinchZoom>()) {
            call(*camera, command);
        } else {
            command.completed();
        }
    };
}

// Tasks and farms ---------------------------------------------------------------------------------------------------

CommandPtr MoveToFarmCommand(std::string farm) {
    // An empty name is logged and leaves popups and farm as they are. Otherwise the open popup is
    // closed first, even when the farm turns out to be the active one already.
    return Command({"move_to_farm"}, [farm](const CommandCall&) {
        if (farm.empty()) return engine::logError("move_to_farm :: The farm type was not recognized  ");
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->CloseActivePopup();
        auto* farms = AM::Scene<VistasSwitchController>();
        const auto* active = VistasSwitchController::ActiveFarm();
        // Switches when no farm is active or the active one is of another type, so asking for the
        // present farm doesn't load it anew. forget() lets the switch go on by itself: the script
        // runs on without waiting for it.
        if (farms && (!active || active->FarmType() != farm)) farms->SwitchFarmsAsync(farm).forget();
    });
}

// A number counts the farms in their order.
std::string FarmOf(const Argument& argument) {
    // A text is taken as the farm's type. Numbers count from 0: with three farms 0, 1 and 2 choose
    // one, while 3 or -1 falls back to the argument's own text, as does any number while the farm
    // list isn't there.
    if (!argument.IsNumber()) return argument.Text();
    const auto* content = AM::Scene<Kestrova::Vistas::ContentController>();
    if (!content || !content->Farms()) return argument.Text();
    const auto farms = content->Farms()->CombinedData();
    const int index = argument.Integer();
    return index >= 0 && index < static_cast<int>(farms.size())
               ? farms[static_cast<std::size_t>(index)]->_farmStringType
               : argument.Text();
}

// Both forms of "runtask" end here. The farm gets call.completed and decides when the script goes
// on; waitForAnimComplete tells it whether the animation counts.
CommandPtr RunPreparedTaskCommand(std::string task, bool waitForAnimComplete) {
    return Command({"runtaskx", true}, OnFarm([=](FarmController& farm, const CommandCall& call) {
                       farm.RunPreparedTask(task, call.completed, waitForAnimComplete);
                   }));
}

// The farm to be marked is the named one, which needn't be the active one. Still, some farm has to
// be active, for OnFarm() skips the call without it.
CommandPtr FarmCompleteCommand(std::string farm) {
    return Command({"farmcomplete"}, OnFarm([farm](FarmController&, const CommandCall&) {
                       if (!farm.empty()) Kestrova::Vistas::TasksUtility::MarkFarmAsCompleted(farm);
                   }));
}

CommandPtr PlayGameCommand(bool allowsClosure) {
    return Command({"play"}, [allowsClosure](const CommandCall&) {
        if (auto* farms = AM::Scene<VistasSwitchController>()) farms->PlayGame(allowsClosure);
    });
}

// Player and button are looked for separately, so the level is set even when the scene has no play
// button.
CommandPtr SetLevelCommand(int level) {
    return Command({"setLevel"}, [level](const CommandCall&) {
        if (auto* player = FindPlayer()) player->SetLastLevelWon(level);
        // It shows the new number at once, without counting up.
        if (auto* button = AM::Scene<Kestrova::Vistas::PlayButtonUI>()) {
            button->node().setActive(false);
            button->node().setActive(true);
            button->UpdateNextLevelNumber();
        }
    });
}

// The force flag picks the command's name as well as the behaviour. Without a tutorial controller
// nobody would call completed later, so it is called here.
CommandPtr RunTutorialCommand(std::string tutorial, bool force) {
    return Command({force ? "forcetutorial" : "tutorial", true, true, true}, [=](const CommandCall& call) {
        if (auto* tutorials = Kestrova::Vistas::TutorialController::Current()) {
            tutorials->RunTutorial(tutorial, nullptr, force, call.completed);
        } else {
            call.completed();
        }
    });
}

// Runs a lesson of the active farm and ends it early when the story is skipped meanwhile. The
// subscription is held through a shared pointer because two parties need it: this lambda fills it,
// and the callback that outlives the lambda releases it.
CommandPtr RunInGameTutorialCommand(std::string tutorial) {
    return Command(
        {"ingametutorial", true}, OnFarm([tutorial](FarmController& farm, const CommandCall& call) {
            // Whoever skips the story skips its lesson, too.
            const auto skipped = std::make_shared<engine::Subscription>();
            // Subscribed before the lesson begins, so a skip during its start is noticed, too.
            // Without a story on stage the handle stays as it was made.
            if (auto* story = Kestrova::Novel::NovelController::Current()) {
                *skipped = story->ScriptSkipped.subscribe([tutorial] {
                    auto* lessons = AM::Scene<Kestrova::Tillwick::IInGameTutorialController>();
                    // A name that is no TutorialNamesEnum value gives no id, and then the skip
                    // leaves the lessons alone.
                    const auto id = engine::parseEnum<Kestrova::Tillwick::TutorialNamesEnum>(tutorial);
                    if (lessons && id) lessons->EndTutorial(*id);
                });
            }
            farm.RunInGameTutorial(tutorial, [completed = call.completed, skipped] {
                // Released before the script goes on; otherwise a later skip would try to end a
                // lesson that is over.
                skipped->reset();
                completed();
            });
        }));
}

// The scene ---------------------------------------------------------------------------------------------------------

// An unknown place gives the whole farm.
CommandPtr MoveToLocationCommand(std::string location, std::optional<std::pair<float, float>> zoom) {
    // Starts from the default place and lets the farm replace it when it knows the location. The
    // zoom is used for a known location only, so an unknown one is shown with the default zoom
    // whatever the script asked for.
    return Command({"camlocation", true}, OnCamera([=](PinchZoom& camera, const CommandCall& call) {
                       auto place = CameraLocationObjectSettings::Default();
                       const auto* farm = call.env.vistas.get();
                       if (farm && farm->TryGetCameraObject(location, place) && zoom) {
                           place = place.CopyWithNewZoom(zoom->first, zoom->second);
                       }
                       camera.RollCamera(place, call.completed);
                   }));
}

// What "movecam" has read from its parameters, kept together so that the lambda can capture it
// whole. Without a zoom the place keeps its own.
struct CameraMove {
    std::string location;
    std::optional<std::pair<float, float>> zoom;
    float seconds;
    Kestrova::Vistas::ZoomMovementMode zoomMode;
    engine::Ease panMode;
};

// Unlike MoveToLocationCommand() it doesn't move at all for an unknown location: it warns and
// completes, so the script goes on with the camera where it was.
CommandPtr CustomMoveToLocationCommand(CameraMove move) {
    return Command({"custommovecamera", true}, OnCamera([move](PinchZoom& camera, const CommandCall& call) {
                       CameraLocationObjectSettings place;
                       const auto* farm = call.env.vistas.get();
                       if (!farm || !farm->TryGetCameraObject(move.location, place)) {
                           engine::logWarning("[Novel script cam location faillure]: no " + move.location);
                           return call.completed();
                       }
                       if (move.zoom) place = place.CopyWithNewZoom(move.zoom->first, move.zoom->second);
                       camera.CustomRollCamera(place, move.seconds, move.zoomMode, move.panMode,
                                               call.completed);
                   }));
}

CommandPtr SetPinchCommand(bool enable) {
    return Command({"pinch"}, OnCamera([enable](PinchZoom& camera, const CommandCall&) {
                       camera.SetIsPinchOn(enable);
                   }));
}

// One lambda serves as the action and, for a fade-in, as the call for skipping, too. A fade-out
// passes an empty call there, so that skipping never darkens the screen.
CommandPtr FadeCommand(bool isOut, float duration) {
    const auto fade = [=](const CommandCall&) {
        auto* curtain = AM::Scene<VistasUIController>();
        if (!curtain) return;
        isOut ? curtain->FadeOut(duration) : curtain->FadeIn(duration);
    };
    // Whoever hurries must not stay in the dark.
    return Command({"fade", false, true, true, duration}, fade,
                   isOut ? CallCommand::Call() : CallCommand::Call(fade));
}

// FormatString() is called when the command runs and not when it is made, so the text follows the
// language and the variables of that moment.
CommandPtr FadeTextCommand(std::string text) {
    return Command({"fadetext", false, true, true}, [text](const CommandCall&) {
        if (auto* curtain = AM::Scene<VistasUIController>()) curtain->SetFadeText(FormatString(text));
    });
}

}  // namespace

CommandPtr AddTaskCommand(std::string group, std::string task) {
    return Command({"addtask"}, OnFarm([=](FarmController& farm, const CommandCall&) {
                       farm.AddTask(group, task, true);
                   }));
}

// Goes to coordinates instead of a named location, so it needs no farm, just the camera.
CommandPtr RollCameraCommand(engine::Vec2 place, float zoom) {
    return Command({"cam", true, true, true}, OnCamera([=](PinchZoom& camera, const CommandCall& call) {
                       camera.RollCamera(place, zoom, call.completed);
                   }));
}

// The farm calls completed when the change is done. The player is marked as changed at once,
// without waiting for that.
CommandPtr ChangeObjectStateCommand(std::string object, int state, float duration) {
    return Command({"changestate", true}, OnFarm([=](FarmController& farm, const CommandCall& call) {
                       farm.ChangeObjectState(object, state, duration, call.completed, true);
                       if (auto* player = FindPlayer()) player->SetChanged();
                   }));
}

// Looks up the number behind a look's name among the choices of the object's task, then does the
// same as the overload with a number. The search happens when the command runs, since the tasks
// belong to the farm active by then.
CommandPtr ChangeObjectStateCommand(std::string object, std::string look, float duration) {
    return Command({"changestate", true, true, true},
                   OnFarm([=](FarmController& farm, const CommandCall& call) {
                       std::optional<int> state;
                       if (const auto* task = farm.TaskGroupsC().FindTask(object)) {
                           // All groups of choices are searched without stopping, so of several
                           // choices with the same name the last one counts.
                           for (const auto& choices : task->choicesList)
                               for (const auto& choice : choices)
                                   if (choice.name == look) state = choice.choiceID;
                       }
                       // An object without a task ends here as well as an unknown look. completed
                       // must be called by hand, since ChangeObjectState() isn't reached.
                       if (!state) {
                           engine::logWarning(object + " has no look \"" + look + "\"");
                           return call.completed();
                       }
                       farm.ChangeObjectState(object, *state, duration, call.completed, true);
                       if (auto* player = FindPlayer()) player->SetChanged();
                   }));
}

CommandPtr FixRemoveCommand() {
    // Farms show their repairs by themselves, when a thing changes its state.
    return Command({"fix", true}, [](const CommandCall& call) { call.completed(); });
}

CommandPtr PlaceObjectCommand(std::string object, engine::Vec2 place, int layer) {
    return Command({"placeobj", false, true, true}, OnFarm([=](FarmController& farm, const CommandCall&) {
                       farm.PlaceObject(object, place.x, place.y, layer);
                   }));
}

CommandPtr PlaceObjectCommand(std::string object, std::string location, int layer) {
    return Command({"placeobj", false, true, true}, OnFarm([=](FarmController& farm, const CommandCall&) {
                       // The name is resolved when the command runs. An unknown one gives a
                       // default Vec2, and the object is placed there.
                       const auto place =
                           Kestrova::Novel::GetStoryLocation(location).value_or(engine::Vec2());
                       farm.PlaceObject(object, place.x, place.y, layer);
                   }));
}

// Words -------------------------------------------------------------------------------------------------------------

void AddFarmWords(Vocabulary& vocabulary) {
    // Words take one argument, Calls take named parameters. The two are separate tables, so
    // "runtask" can stand in both.
    auto& words = vocabulary.Words;
    words["loadfarm"] = [](const Argument& x) { return MoveToFarmCommand(FarmOf(x)); };
    // Two spellings share one factory.
    words["fc"] = words["farmcomplete"] = [](const Argument& x) { return FarmCompleteCommand(x.Text()); };
    words["nextbatch"] = [](const Argument&) {
        return Command({"nextbatch"},
                       OnFarm([](FarmController& farm, const CommandCall&) { farm.AddBatchTasks(true); }));
    };
    words["nexttasks"] = [](const Argument&) {
        return Command({"nexttasks"},
                       OnFarm([](FarmController& farm, const CommandCall&) { farm.CheckForNextTasks(); }));
    };
    words["runtask"] = [](const Argument& x) { return RunPreparedTaskCommand(x.Text(), true); };
    words["tutorial"] = [](const Argument& x) { return RunTutorialCommand(x.Text(), false); };
    words["forcetutorial"] = [](const Argument& x) { return RunTutorialCommand(x.Text(), true); };
    words["ingametutorial"] = [](const Argument& x) { return RunInGameTutorialCommand(x.Text()); };
    words["game"] = [](const Argument& x) { return PlayGameCommand(x.Flag(true)); };
    // Farms consist of one scene.
    words["scene"] = [](const Argument&) { return EmptyCommand("scene"); };
    // The group is read when the command is made and kept in the lambda; the player is looked for
    // when it runs.
    words["setdiff"] = [](const Argument& x) {
        return Command({"setdiff"}, [group = x.Text()](const CommandCall&) {
            if (auto* player = FindPlayer()) player->SetDiffGroup(group);
        });
    };
    // Waits for the animation unless told otherwise: without "waitanim" the flag is true, with it
    // the parameter decides. The plain word "runtask" always waits.
    vocabulary.Calls["runtask"] = [](const Parameters& x) {
        return RunPreparedTaskCommand(x.Text("t"), !x.Has("waitanim") || x.Flag("waitanim", false));
    };
    words["setlevel"] = [](const Argument& x) { return SetLevelCommand(x.Integer()); };
}

void AddSceneWords(Vocabulary& vocabulary) {
    auto& words = vocabulary.Words;
    words["fadein"] = [](const Argument& x) { return FadeCommand(false, x.Number(0)); };
    words["fadeout"] = [](const Argument& x) { return FadeCommand(true, x.Number(0)); };
    words["fadetext"] = [](const Argument& x) { return FadeTextCommand(x.Text()); };
    words["pinchon"] = [](const Argument&) { return SetPinchCommand(true); };
    words["pinchoff"] = [](const Argument&) { return SetPinchCommand(false); };

    auto& calls = vocabulary.Calls;
    // "state" names the look by its number and "staten" by its name; otherwise they take the same
    // parameters. If one of the two needed ones is missing there is no command, and nullptr is
    // returned.
    calls["state"] = [](const Parameters& x) -> CommandPtr {
        if (!x.Need({"obj", "state"})) return nullptr;
        return ChangeObjectStateCommand(x.Text("obj"), x.Integer("state"), x.Number("duration", 0));
    };
    calls["staten"] = [](const Parameters& x) -> CommandPtr {
        if (!x.Need({"obj", "state"})) return nullptr;
        return ChangeObjectStateCommand(x.Text("obj"), x.Text("state"), x.Number("duration", 0));
    };
    calls["updatefake"] = [](const Parameters& x) -> CommandPtr {
        if (!x.Has("l")) {
            engine::logWarning("No Location is set in @@updatefake command");
            return nullptr;
        }
        return Command({"updatefakes"},
                       OnFarm([location = x.Text("l")](FarmController& farm, const CommandCall&) {
                           farm.UpdateFake(location);
                       }));
    };
    calls["enablefade"] = [](const Parameters& x) -> CommandPtr {
        if (!x.Need({"l", "setstate", "enable"})) return nullptr;
        return Command({"enableFade"},
                       OnFarm([location = x.Text("l"), isFaded = x.Flag("setstate", false),
                               isOn = x.Flag("enable", false)](FarmController& farm, const CommandCall&) {
                           farm.EnableLocationFade(location, isFaded, isOn);
                       }));
    };
    // "z" sets both ends of the zoom, and "zMin" or "zMax" replaces one of them. With z=3 and
    // zMax=5 the zoom is 3 to 5; with zMin=1 alone it is 1 to 2. With none of the three the
    // location keeps its own zoom.
    calls["cam"] = [](const Parameters& x) {
        std::optional<std::pair<float, float>> zoom;
        if (x.Has("z") || x.Has("zMin") || x.Has("zMax")) {
            const float both = x.Number("z", 2);
            zoom = {x.Number("zMin", both), x.Number("zMax", both)};
        }
        return MoveToLocationCommand(x.Text("l"), zoom);
    };
    // Takes 3 seconds and moves evenly unless told otherwise. An end of the zoom that isn't given
    // comes from the default constants, not from the other end as in "cam".
    calls["movecam"] = [](const Parameters& x) {
        using Kestrova::Vistas::ZoomMovementMode;
        CameraMove move{x.Text("l"), {}, x.Number("time", 3), ZoomMovementMode::Linear, engine::Ease::Linear};
        if (x.Has("zMin") || x.Has("zMax")) {
            move.zoom = {x.Number("zMin", CameraLocationObjectSettings::DEFAULT_MIN_ZOOM),
                         x.Number("zMax", CameraLocationObjectSettings::DEFAULT_MAX_ZOOM)};
        }
        // A missing "zmode" means Linear, but one that can't be parsed means Auto. "pmode" gives
        // Linear in both cases.
        if (x.Has("zmode")) {
            move.zoomMode =
                engine::parseEnum<ZoomMovementMode>(x.Text("zmode")).value_or(ZoomMovementMode::Auto);
        }
        if (x.Has("pmode")) {
            move.panMode = engine::parseEnum<engine::Ease>(x.Text("pmode")).value_or(engine::Ease::Linear);
        }
        return CustomMoveToLocationCommand(std::move(move));
    };
}

}  // namespace Novel::NLang
