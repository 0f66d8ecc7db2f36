#pragma once

#include <string>
#include <vector>

#include "effects/move_by_arc_effect.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/ui/canvas_group.h"

namespace Kestrova::Tillwick::Presentation {

// One tile of the strip: a letter on one of three backgrounds. A tile without a letter is switched off.
class SelectedLetterUI final : public engine::Component {
    ENGINE_TYPE(SelectedLetterUI, engine::Component)

public:
    std::string Text() const { return _tileText->text(); }
    void SetLetter(const std::string& letter);
    void SetSelected() { Show(_selectedImage, _selectedColor); }
    void SetCorrect() { Show(_correctImage, _correctColor); }
    void SetWrong() { Show(_wrongImage, _wrongColor); }
    void SetTransparentBackground();
    // The letter of the board's cell that this one flies to.
    void SetTarget(engine::Node* target);
    void PlayToBoard();
    // The letter that flies is dark, as it lies on the strip.
    void PrepareFlightOfBonusWord();

    void destroyed() override;

private:
    void Show(const engine::Ref<engine::Image>& background, const engine::Color& color);

    engine::Ref<engine::Image> _wrongImage, _correctImage, _selectedImage;
    engine::Ref<engine::Text> _tileText, _tileText2;
    engine::Color _selectedColor, _wrongColor, _correctColor, _textBoardColor;
    bool _colorCorrection = false;
    engine::Ref<MoveByArcEffect> _characterRightMoveEffect;
    engine::Ref<BaseEffect> _animationTextEffect;
    engine::Tween _colorTween;
};

// The letters that are being selected, above the wheel, and the outcome of the word: correct letters fly to their cells,
// a wrong word shakes, a word that was found already makes way.
class SelectedLetters final : public engine::Component {
    ENGINE_TYPE(SelectedLetters, engine::Component)

public:
    void SetSelectedLetters(const std::string& letters);
    void SetCorrect();
    void SetCorrectCaracterTargets(std::vector<engine::Node*> targets);
    void PlayCorrectCharactersToBoard();
    // Shows the word's other form and lets it fly to the word's place on the board.
    void SetCorrectChinese(const std::string& text, engine::Vec3 position);
    void SetWrong();
    void SetAlreadyFound(bool shake);
    void SetExtraWord(int lettersCount, bool playCoinAnim);
    void ShowBonusWordFoundEffect();
    void ShakePigUp();

    void destroyed() override;

private:
    void ShowTiles(const std::vector<std::string>& characters);
    void SetEnds(const engine::AssetPtr<engine::Sprite>& sprite);
    void FadeOutContainer();
    void HideAfterCorrect();
    void ShakeJar(engine::Vec3 strength);
    engine::Routine ShakeAndHide();
    void DestroyChineseCopy();

    engine::Ref<engine::Node> _container, ExtraWords;
    engine::Ref<MoveByArcSetupListEffect> _arcMoveList;
    engine::AssetPtr<engine::Sprite> CorrectImage, SelectedImage, WrongImage;
    engine::Ref<engine::Image> LeftImageUI, RightImageUI;
    float TimeToShowCorrect = 0.5f, ChineseMoveTime = 1.5f;
    std::vector<engine::Ref<SelectedLetterUI>> LetterObjects;

    bool _needClearAfterAnimation = false;
    engine::Ref<engine::Node> _chineseSelectedSceneNode;
    engine::Tween _shakeTween;
    engine::Sequence _leaving;
};

}  // namespace Kestrova::Tillwick::Presentation
