/*
 * Gives a test a running engine with a camera and a canvas, and helpers to fill it. Show wraps the
 * children in a scene file, loads it in place of the former one and runs two frames, after which
 * Find reaches components by their path below the canvas. Listen then records a button's events as
 * text.
 */
#pragma once
// A canvas on a 1024 x 768 screen, with 0, 0 in the middle and one pixel per unit.
#include "engine/graphics/camera.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "temporary_content.h"
#include "ui/controls/plui_button.h"
#include "ui/layout/screen.h"

#include <gtest/gtest.h>

#include <string>

class UiTest : public testing::Test {
protected:
    UiTest() {
        engine::Resources::SetFolders({m_Files.Folder(), "build/content"}); // fonts
        engine::SceneObject& camera = engine::SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -500});
        camera.AddComponent<engine::Camera>();
    }
    void Show(const std::string& children) {
        m_Files.Write("scenes/Stage.json",
                      R"({ "objects": [{ "name": "Canvas", "id": "canvas", "canvas": "WORLD", "components": [
            { "type": "PLUIEventSystem", "m_Canvas": "canvas", "m_ThresholdInches": 0.25 }], "children": [)" +
                          children + "] }] }");
        engine::Scenes::Unload("Stage"); // the canvas of the call before
        engine::Scenes::Load("Stage");
        m_Runtime.Frames(2);
    }
    // The object and its component must exist, as both results are dereferenced directly.
    template <class T> T& Find(const char* path) {
        return *engine::Scenes::FindObject("Canvas")->Child(path)->FindComponent<T>();
    }
    // Writes the button's events into m_Events, one letter for each.
    void Listen(PlumoStudios::PlumoUI::IPLUIButton& button) {
        using PlumoStudios::PlumoUI::IPLUIButton;
        // Throws if the button isn't also a component.
        engine::Component& owner = dynamic_cast<engine::Component&>(button);
        const auto listen = [&](engine::Event<IPLUIButton&>& event, const char* what) {
            // The callback outlives this method, so it copies the letter instead of referring to
            // it.
            event.Add(
                engine::Callback<IPLUIButton&>(&owner, [this, what](IPLUIButton&) { m_Events += what; }));
        };
        listen(button.Selected, "s");
        listen(button.Pressed, "P");
        listen(button.Released, "R");
        listen(button.Deselected, "d");
    }

    // Declared before the runtime, so the folder outlives it.
    TemporaryContent m_Files;
    engine::Runtime m_Runtime;
    std::string m_Events;
};
