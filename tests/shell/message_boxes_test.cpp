// Where a message box shows what it is given.
#include "engine/graphics/text_mesh.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/view.h"

#include <gtest/gtest.h>

// A box with only a title or only a message shows it in SingleMessage and leaves the two usual
// places empty. Only when both are given are Title and Message used.
TEST(MessageBoxes, ASingleTextHasItsOwnPosition) {
    // A backslash and an n, as two characters, become a line break. The number 5 is no text and
    // counts as missing, and an unknown key is shown as it is.
    const struct {
        engine::Table Parameters;
        const char *Title, *Message, *Single;
    } CASES[] = {
        {{{"MESSAGE", "one\\ntwo"}, {"TITLE", ""}}, "", "", "one\ntwo"},
        {{{"TITLE", "Hello"}, {"MESSAGE", 5}}, "", "", "Hello"},
        {{{"TITLE", "Hello"}, {"MESSAGE", "there"}}, "Hello", "there", ""},
        {{{"MESSAGE", "NO_SUCH_TEXT"}, {"IS_LOCALIZED", true}}, "", "", "NO_SUCH_TEXT"},
        {{}, "", "", ""},
    };
    for (const auto& c : CASES) {
        // Each case loads the scene into a new runtime, so no text of the case before can remain.
        engine::Runtime runtime({.Content = {"content", "build/content"}});
        engine::Scenes::Load("MessageBox");
        engine::SceneObject& box = *engine::Scenes::FindObject("MessageBox");
        const auto textOf = [&](const char* name) {
            return box.Child(name)->FindComponent<engine::TextMesh>()->Text();
        };
        box.FindComponent<Plumo::View>()->OnViewLoaded(c.Parameters);
        EXPECT_EQ(textOf("Title"), c.Title);
        EXPECT_EQ(textOf("Message"), c.Message);
        EXPECT_EQ(textOf("SingleMessage"), c.Single);
        EXPECT_EQ(box.Child("DoneButton")->LocalPosition().x, 0);
        EXPECT_FALSE(box.Child("CloseButton")->IsActive());
    }
}
