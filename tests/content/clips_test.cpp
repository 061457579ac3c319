// Plays every clip of every template on the pack that players get: nothing that a clip writes or calls may be missing.
#include "engine/animation/clip_player.h"
#include "engine/graphics/picture.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "presentation/screen/camera_manager.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace engine;
namespace fs = std::filesystem;

static std::vector<std::string> Templates() {
    std::vector<std::string> paths;
    const fs::path root = "content/resources";
    for (const auto& entry : fs::recursive_directory_iterator(root / "Prefabs"))
        if (entry.path().extension() == ".json" && entry.path().stem().extension().empty())
            paths.push_back(fs::relative(entry.path(), root).replace_extension().string());
    std::sort(paths.begin(), paths.end());
    return paths;
}

TEST(ContentClips, AnimateExistingFields) {
    LogCapture complaints(eLogLevel::WARNING);
    int played = 0;
    for (const std::string& path : Templates()) {
        Runtime runtime({.Content = {"content", "build/content"}});
        if (Resources::LoadAsset(path)) continue; // settings, no template
        Plumo::CameraManager::Instance();         // some objects keep to the corners of its view
        const auto original = Template::LoadResource(path);
        ASSERT_TRUE(original) << path;
        for (ClipPlayer* player : Instantiate(*original).FindAllInChildren<ClipPlayer>(true)) {
            auto clips = player->Clips();
            clips.push_back(player->DefaultClip());
            player->Owner().SetActive(true);
            for (const auto& clip : clips) {
                if (!clip) continue;
                player->Stop();
                player->Play(clip->Name);
                runtime.RunFor(clip->Length + 0.1);
                ++played;
            }
        }
        EXPECT_EQ(complaints.Take(), "") << path;
    }
    EXPECT_GT(played, 0);
}

// What interrupts a hop brings the figure back to the ground.
TEST(ContentClips, LeaveNobodyInTheAir) {
    Runtime runtime({.Content = {"content", "build/content"}});
    SceneObject& stargazers = Instantiate(*Template::LoadResource("Prefabs/Characters/Stargazers"));
    auto& player = *stargazers.Child("Mirra")->FindComponent<ClipPlayer>();
    for (const char* next : {"Wave", "Wonder"}) {
        player.Play("Happy");
        runtime.RunFor(0.35);
        EXPECT_GT(player.Owner().Child("Legs")->LocalPosition().y, 20);
        player.CrossFade(next);
        runtime.RunFor(0.5);
        for (const char* part : {"Body", "Legs"})
            EXPECT_EQ(player.Owner().Child(part)->LocalPosition().y, 0) << part << " during " << next;
    }
}

// Everything that scenes refer to exists: types, fields, references, sprites, sounds, texts.
TEST(ContentScenes, HaveOnlyValidReferences) {
    LogCapture complaints(eLogLevel::WARNING);
    for (const auto& entry : fs::directory_iterator("content/scenes")) {
        const std::string name = entry.path().stem().string();
        Runtime runtime({.Content = {"content", "build/content"}});
        Plumo::CameraManager::Instance();
        EXPECT_NO_THROW(Scenes::Load(name)) << name;
        EXPECT_EQ(complaints.Take(), "") << name;
    }
}

// Films are recorded from scenes of their own, on backdrops that only the recording paints.
TEST(ContentFilms, HaveOnlyValidReferences) {
    const TemporaryContent stage{{"resources/Stage/Place.txt", ""}};
    for (const auto& entry : fs::directory_iterator("content/streaming/stage"))
        Picture(2, 2).Save(stage.Folder() + "/resources/Stage/" + entry.path().stem().string() + ".png");
    LogCapture complaints(eLogLevel::WARNING);
    for (const auto& entry : fs::directory_iterator("content/streaming/scenes")) {
        const std::string name = entry.path().stem().string();
        Runtime runtime({.Content = {"content", "build/content", "content/streaming", stage.Folder()}});
        Plumo::CameraManager::Instance();
        EXPECT_NO_THROW(Scenes::Load(name)) << name;
        runtime.RunFor(8); // longer than any shot
        EXPECT_EQ(complaints.Take(), "") << name;
    }
}
