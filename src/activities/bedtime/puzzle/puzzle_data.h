#pragma once
// The picture of a puzzle: its texture, how the shapes of the pieces are mirrored, the pale background below them, and the
// animations that play when it is done.
#include "engine/objects/component.h"
#include "engine/objects/event.h"
#include "engine/objects/vectors.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class ClipPlayer;
class Texture;
} // namespace engine

namespace Plumo {

class PlumoAnimatedSprite;

enum class eOrientation { DEFAULT, FLIP_HORIZONTAL, FLIP_VERTICAL, FLIP_BOTH, COUNT, RANDOM };
ENUM_NAMES(eOrientation, DEFAULT, FLIP_HORIZONTAL, FLIP_VERTICAL, FLIP_BOTH, COUNT, RANDOM)

class PuzzleBG final : public engine::Component {
public:
    void FadeColor(); // visible, in its own colour
    void LightUp();   // transparent
    void OnCreate() override;

private:
    engine::Color m_FadeColor;
};

class PuzzleData final : public engine::Component {
public:
    using OnEndAnimationDone = engine::Callback<>;

    static void Describe(engine::Type<PuzzleData>& type);

    std::shared_ptr<engine::Texture> GetTexture();
    void SetTexture(std::shared_ptr<engine::Texture> texture) { m_PuzzleTexture = std::move(texture); }
    eOrientation Orientation() const { return m_Orientation; }
    void FadeBG(bool fade);

    void PlayEndAnim(OnEndAnimationDone done);
    void OnAnimOver(); // also the event at the end of the picture's clip

private:
    void PlayAnim();
    void OnAnimSpriteOver(PlumoAnimatedSprite&, int) { OnAnimOver(); }

    std::vector<engine::Ref<PlumoAnimatedSprite>> m_SpriteAnim;
    std::string m_PuzzleTexturePath = "Textures/Puzzle/";
    eOrientation m_Orientation = eOrientation::DEFAULT;
    int m_NbOfTimeToPlayAnim = 1;
    engine::Ref<PuzzleBG> m_PuzzleBG;
    std::shared_ptr<engine::Texture> m_PuzzleTexture;
    OnEndAnimationDone m_EndAnimationDone;
    int m_NbAnimOver = 0, m_NbOfAnimPlaying = 0; // of this round: ended, and started
    int m_NbTimeAnimPlayed = 0;                  // rounds
};

} // namespace Plumo
