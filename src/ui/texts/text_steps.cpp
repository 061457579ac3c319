// A step of rehearsals for the framework's screens.
//
//     expect text Title For grown-ups       the label "Title" shows these words within 5 s
#include "engine/objects/scenes.h"
#include "engine/rehearsal.h"
#include "ui/texts/plui_text.h"

namespace PlumoStudios::PlumoUI {

static bool ExpectText(engine::RehearsalStep& step) {
    const engine::SceneObject* object = step.FindObject(step.Word(0));
    const auto* text = object ? object->FindInChildren<PLUIText>() : nullptr;
    if (text && text->Value() == step.Rest(1)) return true;
    step.FailAfter(5, text ? "it shows \"" + text->Value() + "\"" : "there is no such text");
    return false;
}
REHEARSAL_STEP("expect text", ExpectText)

} // namespace PlumoStudios::PlumoUI
