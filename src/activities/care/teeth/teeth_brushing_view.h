#pragma once
// Brushing teeth: choose a brush and a paste, rub the paste on the brush, brush, and rinse; each is a state of the scene's
// state machine (teeth_brushing_states.h). The film of gargling follows the last one, and leads back here for the end.
#include "flow/activity_view.h"

namespace Plumo {

class PlumoSprite;

enum class eToothBrushId { YELLOW, RED, BLUE };
enum class eToothPasteId { ORANGE, WHITE, GREEN };
ENUM_NAMES(eToothBrushId, YELLOW, RED, BLUE)
ENUM_NAMES(eToothPasteId, ORANGE, WHITE, GREEN)

class TeethBrushingView final : public ActivityView {
public:
    static constexpr const char* EMPTY_GLASS_SPRITE_NAME = "WaterGlassEmpty";

    static void Describe(engine::Type<TeethBrushingView>& type);

    // What the child has chosen, for the whole activity.
    eToothBrushId m_CurrenToothBrush = eToothBrushId::YELLOW;
    eToothPasteId m_CurrenToothPaste = eToothPasteId::ORANGE;

    using ActivityView::PlayPraiseVO;
    void OnTeethClean(); // from now on the activity counts, whatever the child does next
    void OnRinsed();     // the film is over, or there is none

    void OnGameBegin() override;
    void GainFocus(const engine::Table& parameters) override;

private:
    engine::Ref<PlumoSprite> m_WaterGlass;
    engine::Ref<SingleAnimationWrapper> m_Finale; // after the film
};

} // namespace Plumo
