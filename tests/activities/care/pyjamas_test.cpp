/*
 * Loads a group of two toggle buttons from a template in a temporary folder and fires one of them
 * twice. Switching a button on switches the other off, but firing the one that is on leaves the
 * group with none.
 */
#include "activities/care/pyjamas/pyjama_toggle_button_group.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace Plumo;
using namespace engine;

TEST(PyjamaToggles, CanAllBeOff) {
    TemporaryContent files;
    files.Write("resources/Toggles.json", R"({"name": "Toggles", "components": [
        {"type": "PyjamaToggleButtonGroup", "m_ToggleBtnList": ["./Hat", "./Top"]}], "children": [
        {"name": "Hat", "components": [{"type": "UIToggleButton", "m_UIButtonID": 0, "m_ButtonOn": false}]},
        {"name": "Top", "components": [{"type": "UIToggleButton", "m_UIButtonID": 1, "m_ButtonOn": true}]}]})");
    Runtime runtime({.Content = {files.Folder()}});
    SceneObject& group = Instantiate(*Resources::Load<Template>("Toggles"));
    runtime.Frame();
    auto& hat = *group.Child("Hat")->FindComponent<UIToggleButton>();
    const auto& top = *group.Child("Top")->FindComponent<UIToggleButton>();
    // Hat begins off and Top on, so this first firing changes both; the second only switches Hat
    // off again.
    hat.OnButtonFire();
    EXPECT_TRUE(hat.IsButtonOn());
    EXPECT_FALSE(top.IsButtonOn());
    hat.OnButtonFire();
    EXPECT_FALSE(hat.IsButtonOn() || top.IsButtonOn());
}
