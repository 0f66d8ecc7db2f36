/*
 * Types what characters say into two speech boxes and shows one of them at a time. DialogManager
 * brings up the speaker's box and passes the player's taps to its TextPrinter, which adds letters
 * in update() and calls the line's completion at its end. Replacing or clearing a text calls that
 * completion too, so whoever waits for a line isn't left behind.
 */
#include "story/stage/dialogs.h"

#include "engine/base/color_text.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::Novel {

namespace glide = engine::glide;

// TextPrinter -------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(TextPrinter) {
    FIELD(textBox);
    FIELD(blinker);
    FIELD(onCompleteDelay);
    FIELD(charactersPerSec);
    FIELD(pauseOnDot);
    FIELD(pauseOnSpace);
    FIELD(pauseOnQuestionMark);
    FIELD(pauseOnExclamationMark);
    FIELD(useColorMethod);
    FIELD(nonPrintedColor);
    FIELD(printedColor);
    FIELD(finishOnClickOnly);
}

namespace {

double Now() {
    return engine::Session::current().clock().realtime();
}

}  // namespace

void TextPrinter::SetText(std::string text, bool waits, engine::Completion<> completed) {
    // Whoever waits for the line before has heard enough of it.
    NotifyCompleted();
    // A delayed ending of the former line would otherwise complete this one too early.
    _completion.kill();
    textToPrint = engine::toCharacters(text);
    stringIndex = 0;
    lastUpdate = Now();
    waitForUserClick = waits;
    completedNotify = std::move(completed);
    textBox->setText("");
    // update() passes over an empty text, so its completion has to be called here.
    if (textToPrint.empty()) NotifyCompleted();
}

void TextPrinter::Skip() {
    stringIndex = textToPrint.size();
    Write(stringIndex);
}

// The completion leaves the field before it runs. One that sets the next text therefore isn't
// called a second time by SetText().
void TextPrinter::NotifyCompleted() {
    Blink(false);
    std::exchange(completedNotify, {})();
}

// The pause depends on the letter typed last: with the default values 0.5 seconds after a dot and
// 1 / 10 = 0.1 after an ordinary letter. A speed of 0 or less gives no pause.
double TextPrinter::PauseBefore() const {
    if (stringIndex > 0) {
        switch (textToPrint[stringIndex - 1]) {
            case U' ':
                return pauseOnSpace;
            case U'.':
                return pauseOnDot;
            case U'!':
                return pauseOnExclamationMark;
            case U'?':
                return pauseOnQuestionMark;
            default:
                break;
        }
    }
    return charactersPerSec > 0 ? 1 / charactersPerSec : 0;
}

void TextPrinter::update() {
    // A line without a completion isn't typed here, and one that has been completed needs no more
    // work.
    if (textToPrint.empty() || !completedNotify) return;
    if (IsAllTextVisible()) {
        if (!CompletesByItself()) {
            Blink(true);
        } else if (!_completion.isActive()) {
            // update() comes here again until the completion is gone, so the call is planned only
            // while none is pending.
            _completion = glide::call(*this, onCompleteDelay, [this] { NotifyCompleted(); });
        }
        return;
    }
    if (Now() - lastUpdate <= PauseBefore()) {
        // His first tap shows the whole line.
        if (!CompletesByItself()) Blink(true);
        return;
    }
    // Counted from now: after a late frame a single letter is added, and the lost time isn't
    // caught up.
    lastUpdate = Now();
    Write(++stringIndex);
}

// The count must not exceed the text's length, or substr throws. For "Hello" and a count of 2,
// "He" gets the printed colour and "llo" the other one.
void TextPrinter::Write(std::size_t count) {
    const std::u32string_view text = textToPrint;
    if (!useColorMethod) return textBox->setText(engine::toUtf8(text.substr(0, count)));
    textBox->setText("<color=#" + engine::colorToHex(printedColor) + ">" +
                     engine::toUtf8(text.substr(0, count)) + "</color><color=#" +
                     engine::colorToHex(nonPrintedColor) + ">" + engine::toUtf8(text.substr(count)) +
                     "</color>");
}

void TextPrinter::Blink(bool on) const {
    blinker->setActive(on);
}

// DialogController --------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(DialogController) {
    FIELD(printer);
    FIELD(nameText);
}

void DialogController::SetName(const std::string& name) {
    nameText->setText(name);
}

// DialogManager -----------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(DialogManager) {
    FIELD(leftDialog);
    FIELD(rightDialog);
    FIELD(_semitransparentBg);
    FIELD(scaleDuration);
    FIELD(fadeDuration);
    FIELD(wholeFadeDuration);
    FIELD(dialogDownscaleSize);
    OPERATION(Skip);
}

namespace {

void FadeBox(const engine::Ref<DialogController>& box, float alpha, float seconds) {
    auto* group = box ? box->node().get<engine::CanvasGroup>() : nullptr;
    if (!group) return;
    glide::fade(*group, alpha, seconds);
    // Touches change at once, so a box that is still fading out no longer takes them.
    group->setBlocksTouches(alpha > 0);
}

}  // namespace

void DialogManager::created() {
    canvasGroup = node().get<engine::CanvasGroup>();
    visibleDialog = rightDialog;
    nonVisibleDialog = leftDialog;
}

void DialogManager::ShowPrinterDialog(const DialogController& dialog) {
    TranBGOnOff(Tillwick::IsOnFarm());
    if (canvasGroup) {
        glide::fade(*canvasGroup, 1, wholeFadeDuration);
        canvasGroup->setBlocksTouches(true);
    }
    if (visibleDialog.get() != &dialog) {
        // Bounce() fades by the present roles, so the boxes change places only after it.
        Bounce(true);
        std::swap(visibleDialog, nonVisibleDialog);
    } else {
        // HidePrinterDialogs() fades this box out but leaves it the visible one, so it has to be
        // faded in again.
        FadeBox(visibleDialog, 1, fadeDuration);
    }
}

void DialogManager::Bounce(bool swap) {
    FadeBox(visibleDialog, 0, fadeDuration);
    FadeBox(nonVisibleDialog, swap ? 1.0f : 0.0f, fadeDuration);
    for (const auto& box : {visibleDialog, nonVisibleDialog}) {
        if (!box) continue;
        glide::sequence()
            .append(glide::scale(box->node(), dialogDownscaleSize, scaleDuration))
            .append(glide::scale(box->node(), 1, scaleDuration));
    }
}

void DialogManager::HidePrinterDialogs() {
    FadeAway();
    Bounce(false);
}

void DialogManager::ClearText(bool hidePrinter) {
    for (const auto& box : {leftDialog, rightDialog}) {
        // An empty text also completes the line that was still waiting.
        if (box && box->Printer()) box->Printer()->SetText("", false, {});
    }
    if (hidePrinter) HidePrinterDialogs();
}

void DialogManager::FadeAway() {
    TranBGOnOff(false);
    if (!canvasGroup) return;
    glide::fade(*canvasGroup, 0, wholeFadeDuration);
    // IsShown() reads this, so it turns false before the fade is over.
    canvasGroup->setBlocksTouches(false);
}

void DialogManager::TranBGOnOff(bool show) {
    _semitransparentBg->setActive(show);
}

void DialogManager::Skip() {
    TextPrinter* printer = visibleDialog ? visibleDialog->Printer() : nullptr;
    if (!printer) return;
    // Asked before Skip(), which makes the line whole; otherwise the first tap would both show the
    // line and end it.
    const bool wasWhole = printer->IsAllTextVisible();
    printer->Skip();
    if (wasWhole) printer->NotifyCompleted();
}

}  // namespace Kestrova::Novel
