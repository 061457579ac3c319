#pragma once
// The real game at its title screen, in the test's own process: opens views over it and taps their controls. The test's
// content files replace those of the game.
#include "engine/data_folder.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "temporary_content.h"
#include "ui/texts/plui_text.h"

#include <string>

class GameScreens : public DataFolder {
protected:
    explicit GameScreens(std::initializer_list<std::pair<const char*, std::string>> files = {})
        : m_Files(files) {
        engine::Scenes::Load("MainMenu"); // the flow opens its view
        WaitFor("MAIN_MENU");
    }
    static bool IsOpen(const std::string& key) {
        if (Plumo::FlowManager::IsInstanceNull() || Plumo::FlowManager::Instance().IsBusy()) return false;
        const Plumo::View* view = Plumo::FlowManager::Instance().CurrentView();
        return view && view->Key() == key && view->State() == Plumo::View::eStateId::OPENED;
    }
    void WaitFor(const std::string& view) {
        for (int i = 0; i < 20 * 60 && !IsOpen(view); ++i) m_Runtime.Frame();
        ASSERT_TRUE(IsOpen(view)) << view;
        m_Runtime.RunFor(0.5);
    }
    // Finds an object of the topmost view; null while it is hidden.
    static const engine::SceneObject* Find(const std::string& name,
                                           const engine::SceneObject* below = nullptr) {
        if (!below) below = &Plumo::FlowManager::Instance().CurrentView()->Owner();
        for (const engine::SceneObject* child : below->Children()) {
            if (!child->IsActive()) continue;
            if (child->Name() == name) return child;
            if (const engine::SceneObject* found = Find(name, child)) return found;
        }
        return nullptr;
    }
    void Tap(const std::string& name) {
        const engine::SceneObject* object = Find(name);
        ASSERT_TRUE(object) << name;
        const engine::Vector3 middle = object->FindInChildren<engine::Renderer>()->WorldBounds().Center();
        const engine::Vector2 place(engine::Camera::ForLayer(object->Layer())->WorldToScreen(middle));
        engine::Input::Touch(1, engine::Input::eTouch::DOWN, place);
        m_Runtime.Frames(2);
        engine::Input::Touch(1, engine::Input::eTouch::UP, place);
        m_Runtime.Frames(2);
    }
    // The text of a label; empty while it is hidden.
    static std::string TextOf(const std::string& name) {
        const engine::SceneObject* object = Find(name);
        const auto* text = object ? object->FindInChildren<PlumoStudios::PlumoUI::PLUIText>(true) : nullptr;
        return text ? text->Value() : "";
    }

    TemporaryContent m_Files;
    engine::Runtime m_Runtime{{.Content = {m_Files.Folder(), "content", "build/content"}, .Seed = 3}};
};
