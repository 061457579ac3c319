/*
 * Boots a runtime on the play menu, starts one catalogue activity by its record name and steps
 * frames until the matching view has opened. Open has to come first in a test, because WaitFor and
 * Play use the runtime it creates. After that a test sends finger scripts through Play and reads
 * the outcome from CurrentView, which is null while the flow has no view.
 */
#pragma once
// Opens an activity of the catalogue as the house map does, and plays it with scripted fingers.
#include "engine/data_folder.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/activity_manager.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "presentation/fingers.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

class ActivityTest : public DataFolder {
protected:
    // `parameters` replace the record's; `files` hide those of the game.
    void Open(const std::string& record, std::vector<std::string> parameters = {},
              const TemporaryContent* files = nullptr) {
        std::vector<std::string> content{"content", "build/content"};
        if (files) content.insert(content.begin(), files->Folder());
        m_Runtime = std::make_unique<engine::Runtime>(
            engine::RuntimeOptions{.Content = std::move(content), .Seed = 3});
        engine::Scenes::Load("PlayMenu");
        WaitFor("PLAY_MENU");
        Plumo::ActivityManager& activities = Plumo::ActivityManager::Instance();
        for (const auto& activity : activities.AllActivities()) {
            if (activity->ActivityName != record) continue;
            // The shared record itself is changed, not a copy, so this has to happen before the
            // manager starts it.
            if (!parameters.empty()) activity->Parameters = std::move(parameters);
            activities.StartActivity(activity);
            return WaitFor(std::string(engine::NameOf(activity->ActivityEnum)));
        }
        FAIL() << "the catalogue has no " << record;
    }
    void WaitFor(const std::string& view, int seconds = 20) {
        // Sixty frames count as one second, so the default gives up after 1200 frames.
        for (int i = 0; i < seconds * 60 && !IsOpen(view); ++i) m_Runtime->Frame();
        ASSERT_TRUE(IsOpen(view)) << view;
    }
    static bool IsOpen(const std::string& key) {
        const Plumo::View* view = CurrentView();
        return view && view->Key() == key && view->State() == Plumo::View::eStateId::OPENED;
    }
    static Plumo::View* CurrentView() {
        return Plumo::FlowManager::IsInstanceNull() ? nullptr : Plumo::FlowManager::Instance().CurrentView();
    }
    void Play(const std::string& script) { PlayFingers(*m_Runtime, script); }

    std::unique_ptr<engine::Runtime> m_Runtime;
};
