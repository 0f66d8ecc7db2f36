#pragma once

#include <string>

#include "engine/base/datetime.h"
#include "engine/base/finish_later.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/tween/tween.h"
#include "engine/ui/canvas_group.h"

namespace Kestrova::Novel {

// Types a line letter by letter, with pauses where a speaker would make them. The whole line is laid out from the start,
// so that no word jumps. A line that waits for the player is done with his tap, any other one shortly after its end.
class TextPrinter final : public engine::Component {
    ENGINE_TYPE(TextPrinter, engine::Component)

public:
    void SetText(std::string text, bool waitForUserClick, engine::Completion<> completed);
    // Shows all of the line.
    void Skip();
    bool IsAllTextVisible() const { return stringIndex >= textToPrint.size(); }
    void NotifyCompleted();

    void update() override;
    void destroyed() override { engine::finishLater(completedNotify); }

private:
    double PauseBefore() const;
    bool CompletesByItself() const { return !waitForUserClick || !finishOnClickOnly; }
    void Write(std::size_t count);
    void Blink(bool on) const;

    engine::Ref<engine::Text> textBox;
    engine::Ref<engine::Node> blinker;  // invites to tap
    float onCompleteDelay = 0.5f, charactersPerSec = 10;
    float pauseOnDot = 0.5f, pauseOnSpace = 0.1f, pauseOnQuestionMark = 0.5f, pauseOnExclamationMark = 0.5f;
    // The whole line has its place from the first letter on; otherwise words may jump to the next row while they are typed.
    bool useColorMethod = true;
    engine::Color nonPrintedColor{1, 1, 1, 1}, printedColor{0, 0, 1, 1};
    bool finishOnClickOnly = true;

    std::u32string textToPrint;
    std::size_t stringIndex = 0;  // of the next letter
    double lastUpdate = 0;
    bool waitForUserClick = false;
    engine::Completion<> completedNotify;
    engine::Tween _completion;
};

// One of the two boxes in which characters speak.
class DialogController final : public engine::Component {
    ENGINE_TYPE(DialogController, engine::Component)

public:
    TextPrinter* Printer() const { return printer.get(); }
    void SetName(const std::string& name);

private:
    engine::Ref<TextPrinter> printer;
    engine::Ref<engine::Text> nameText;
};

// Shows the box of who speaks, and hides the other one.
class DialogManager final : public engine::Component {
    ENGINE_TYPE(DialogManager, engine::Component)

public:
    void ShowPrinterDialog(const DialogController& dialog);
    void HidePrinterDialogs();
    void ClearText(bool hidePrinter);
    void FadeAway();
    void TranBGOnOff(bool show);
    bool IsShown() const { return canvasGroup && canvasGroup->blocksTouches(); }
    // The player's tap: first the whole line, then the next one.
    void Skip();

    void created() override;

private:
    void Bounce(bool swap);

    engine::Ref<DialogController> leftDialog, rightDialog;
    engine::Ref<engine::Node> _semitransparentBg;
    float scaleDuration = 0.2f, fadeDuration = 0.4f, wholeFadeDuration = 0.1f, dialogDownscaleSize = 0.95f;
    engine::Ref<DialogController> visibleDialog, nonVisibleDialog;
    engine::Ref<engine::CanvasGroup> canvasGroup;
};

}  // namespace Kestrova::Novel
