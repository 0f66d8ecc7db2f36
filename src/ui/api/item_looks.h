#pragma once

// What item views ask of pieces that other subsystems draw.

namespace Kestrova::Tillwick::Presentation {

// Shows a look of the letter tiles.
class ITileImage {
public:
    virtual ~ITileImage() = default;
    virtual void SetTileId(int id) = 0;
};

// Shows one of the exclusive items.
class IExclusiveItemImage {
public:
    virtual ~IExclusiveItemImage() = default;
    virtual void SetExclusiveItemId(int id) = 0;
};

// Shows a letter of the week's sentence.
class ILetterImage {
public:
    virtual ~ILetterImage() = default;
    virtual void SetLetterId(int id) = 0;
};

// The boxes that stand for a reward whose items are still a secret.
class IRewardBoxes {
public:
    virtual ~IRewardBoxes() = default;
    virtual void ShowDefaultBox() = 0;  // at once
    virtual void PlayDefaultBox() = 0;
    virtual void HideBox() = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
