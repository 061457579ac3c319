// "expect rest": after all fingers have left, nothing holds one, no button looks pressed, and every draggable object is on
// the screen or in its place (which may be a closed drawer).
#include "engine/graphics/camera.h"
#include "engine/objects/scenes.h"
#include "engine/rehearsal.h"
#include "engine/sound/audio_source.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/touch/draggable_item.h"
#include "presentation/touch/touch_manager.h"
#include "presentation/widgets/ui_button.h"

namespace Plumo {

// Reports a second looping sound beside the music. The night's ambience ("UIMusic") doesn't count.
static std::string FindEndlessSound() {
    const engine::AudioSource* music = nullptr;
    for (const engine::AudioSource* source : engine::Scenes::FindAll<engine::AudioSource>()) {
        if (!source->IsPlaying() || !source->IsLooping() || source->Name() == "UIMusic") continue;
        if (music) return source->Clip()->Name() + " still plays beside " + music->Clip()->Name();
        music = source;
    }
    return {};
}

static std::string FindUnfinishedTouch() {
    for (const TouchHandler* handler : TouchManager::Instance().ActiveTouchHandlers())
        return handler->ToString() + " holds a finger";
    for (UIButton* button : engine::Scenes::FindAll<UIButton>()) {
        const auto* sprite = button->FindInChildren<PlumoSprite>();
        if (sprite && sprite->CurrentSprite().ends_with("Down"))
            return "the button " + button->Name() + " looks pressed";
    }
    const engine::Camera* camera = engine::Camera::Main();
    for (DraggableItem* item : engine::Scenes::FindAll<DraggableItem>()) {
        const engine::Vector3 position = item->Owner().Position();
        const bool isInPlace = glm::distance(position, item->InitialPosition()) < 1;
        const engine::Vector2 pixel(camera->WorldToScreen(position));
        if (!isInPlace && !camera->PixelRect().Contains(pixel))
            return "the object " + item->Name() + " is outside the screen";
    }
    return {};
}

static bool ExpectRest(engine::RehearsalStep& step) {
    const std::string reason = FindUnfinishedTouch() + FindEndlessSound();
    if (!reason.empty()) step.FailAfter(5, reason); // objects may still be moving back to their places
    return reason.empty();
}
REHEARSAL_STEP("expect rest", ExpectRest)

} // namespace Plumo
