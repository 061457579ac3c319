#include "core/documents/resource_asset_loader.h"
#include "log_capture.h"

#include "core/texts/text.h"
#include "engine/objects/scenes.h"
#include "services/saving/test_installation.h"

#include <gtest/gtest.h>

using namespace ResourceAssetLoader;
using engine::SceneObject;
using engine::Vector3;

TEST(ResourceAssetLoader, CreatesTemplatesBelowItsObjectAndNotifies) {
    TestInstallation installation;
    installation.AddContent("resources/Props/Lamp.json",
                            R"({"name": "Lamp", "position": [1, 2, 3], "scale": [2, 2, 2]})");
    installation.AddContent("resources/XML/ResourceAssetLoader/Room_7.xml",
                            R"(<?xml version="1.0"?><PathCollection><Paths>
                                <sAssetKeyValuePair Key="lamp" AssetPath="Props/Lost" />
                                <sAssetKeyValuePair Key="lamp" AssetPath="Props/Lamp.prefab" AssetPrefixPath="" />
                                </Paths><UniqueID>7</UniqueID></PathCollection>)");
    installation.AddContent("scenes/Room.json",
                            R"({"objects": [{"name": "Room", "position": [10, 0, 0], "components": [
        {"type": "ResourceAssetLoader.Loader", "m_SaveToXML": true, "m_PathHandler": { "UniqueID": "7" }},
        {"type": "AutoLoader", "ResourceToLoad": "lamp", "NbToLoad": 3}]}]})");
    engine::Runtime runtime(installation.Options());
    engine::Scenes::Load("Room");
    SceneObject& room = *engine::Scenes::FindObject("Room");
    auto& automatic = *room.FindComponent<AutoLoader>();
    std::vector<SceneObject*> loaded;
    engine::Object owner;
    automatic.ItemLoaded.Add({&owner, [&](SceneObject* lamp) { loaded.push_back(lamp); }});
    automatic.OnPause(true);
    runtime.Frames(3);
    ASSERT_EQ(room.Children().size(), 3u);
    EXPECT_TRUE(loaded.empty()) << "the application is in the background";
    automatic.OnPause(false);
    runtime.Frame();
    EXPECT_EQ(loaded, std::vector<SceneObject*>(3, room.Children()[2]));

    const auto& loader = *room.FindComponent<Loader>();
    const struct {
        sPlacement Placement;
        Vector3 Position, Scale;
    } CASES[] = {
        {{}, {-9, 2, 3}, Vector3(2)},
        {{.IsLocalPosition = true}, {1, 2, 3}, Vector3(2)},
        {{.ForceToParentPosition = true}, Vector3(0), Vector3(2)},
        {{.ForceToParentScale = true}, {-9, 2, 3}, Vector3(1)},
    };
    for (const auto& test : CASES) {
        const SceneObject* lamp = loader.LoadAndAssignAssetAsChildren("lamp", &room, test.Placement);
        ASSERT_TRUE(lamp);
        EXPECT_EQ(lamp->Name(), "Lamp");
        EXPECT_EQ(lamp->LocalPosition(), test.Position);
        EXPECT_EQ(lamp->LocalScale(), test.Scale);
    }
    EXPECT_EQ(loader.LoadAndAssignAssetAsChildren("chair", &room, {}), nullptr);
    const engine::Ref<SceneObject> lost = Loader::LoadAsset("Props/Lamp");
    Loader::AssignAssetAsChildren(*lost, nullptr, {});
    runtime.Frame();
    EXPECT_FALSE(lost) << "without a parent it is destroyed";
    LogCapture log;
    EXPECT_EQ(Loader::LoadAsset("Props/Lost"), nullptr);
    EXPECT_NE(log.Take().find("Resource doesn't exist in this path Props/Lost"), std::string::npos);
}

TEST(ResourceAssetLoader, LoadsInTheNextFrameOrWhenTriggered) {
    TestInstallation installation;
    installation.AddContent("resources/Props/Lamp.json",
                            R"({"name": "Lamp", "position": [1, 2, 3], "scale": 2})");
    installation.AddContent("scenes/Room.json",
                            R"({"objects": [{"name": "Room", "layer": "GUI", "components": [
        {"type": "ResourceAssetLoader.Loader", "m_AssetPathList": [{"key": "lamp", "AssetPath": "Props/Lamp"}]},
        {"type": "AutoLoader", "ResourceToLoad": "lamp", "LoadAsync": true, "ForceScale": false,
         "m_DeactivateGeneratedObjectOnLoad": true}]}]})");
    engine::Runtime runtime(installation.Options());
    const auto open = [&]() -> AutoLoader& {
        return *engine::Scenes::Load("Room").Roots()[0]->FindComponent<AutoLoader>();
    };
    int loaded = 0;
    engine::Object owner;
    AutoLoader& later = open();
    later.ItemLoaded.Add({&owner, [&](SceneObject*) { ++loaded; }});
    runtime.Frame();
    EXPECT_EQ(later.GeneratedGameObject(), nullptr);
    runtime.Frames(2);
    ASSERT_NE(later.GeneratedGameObject(), nullptr);
    EXPECT_EQ(loaded, 1);
    EXPECT_FALSE(later.GeneratedGameObject()->IsActive());
    EXPECT_EQ(later.GeneratedGameObject()->LocalPosition(), Vector3(1, 2, 3));

    AutoLoader& atOnce = open();
    atOnce.ItemLoaded.Add({&owner, [&](SceneObject*) { ++loaded; }});
    atOnce.TriggerAutoLoad();
    EXPECT_EQ(loaded, 2);
    EXPECT_EQ(atOnce.GeneratedGameObject()->LocalPosition(), Vector3(0));
    EXPECT_EQ(atOnce.GeneratedGameObject()->LocalScale(), Vector3(2));
    EXPECT_EQ(atOnce.GeneratedGameObject()->Layer(), atOnce.Owner().Layer());
    runtime.Frames(4);
    EXPECT_EQ(atOnce.Owner().Children().size(), 1u) << "it isn't loaded a second time";
    EXPECT_EQ(loaded, 2);

    // With LoadAsync, position, rotation and scale are all forced to the parent's.
    installation.AddContent("scenes/Room.json",
                            R"({"objects": [{"name": "Room", "components": [
        {"type": "ResourceAssetLoader.Loader", "m_AssetPathList": [{"key": "lamp", "AssetPath": "Props/Lamp"}]},
        {"type": "AutoLoader", "ResourceToLoad": "lamp", "LoadAsync": true, "ForceScale": false,
         "ForcePrefabToParentScaleAndPosition": true}]}]})");
    AutoLoader& placed = open();
    runtime.Frames(4);
    EXPECT_EQ(placed.GeneratedGameObject()->LocalPosition(), Vector3(0));
    EXPECT_EQ(placed.GeneratedGameObject()->LocalScale(), Vector3(1));

    AutoLoader::CanAutoLoadAsync = false;
    AutoLoader& inOneFrame = open();
    runtime.Frame();
    AutoLoader::CanAutoLoadAsync = true;
    ASSERT_NE(inOneFrame.GeneratedGameObject(), nullptr);
    EXPECT_EQ(inOneFrame.GeneratedGameObject()->LocalScale(), Vector3(1)) << "placed like the one before";
}

TEST(ResourceAssetLoader, WritesItsListAsItWasRead) {
    namespace fs = std::filesystem;
    // Line breaks are CR LF in the file.
    const std::string list = Plumo::ReplaceAll(
        R"(<?xml version="1.0" encoding="utf-8"?>
<PathCollection xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance" xmlns:xsd="http://www.w3.org/2001/XMLSchema">
|<Paths>
||<sAssetKeyValuePair Key="lamp" AssetPath="Props/Lamp.json" />
||<sAssetKeyValuePair Key="cat &amp; boy" AssetPath="Props/Basket" AssetPrefixPath="Props" />
|</Paths>
|<UniqueID>7</UniqueID>
</PathCollection>
)",
        "|", "\t ");
    TestInstallation installation;
    installation.AddContent("resources/XML/ResourceAssetLoader/Room_7.xml", list);
    installation.AddContent("scenes/Room.json", R"({"objects": [{"name": "Room", "components": [
        {"type": "Loader", "m_SaveToXML": true, "m_PathHandler": { "UniqueID": "7" }}]}]})");
    engine::Runtime runtime(installation.Options());
    SceneObject& room = *engine::Scenes::Load("Room").Roots()[0];
    auto& loader = *room.FindComponent<Loader>();

    const TemporaryContent project;
    const fs::path tests = fs::current_path();
    fs::current_path(project.Folder());
    EXPECT_EQ(loader.SavePaths(), "");
    std::ostringstream written;
    written << std::ifstream(loader.XMLPath(), std::ios::binary).rdbuf();
    EXPECT_EQ(written.str(), Plumo::ReplaceAll(list, "\n", "\r\n"));

    room.SetName("Den");
    EXPECT_EQ(loader.SavePaths(), "");
    const auto files = [] {
        std::string names;
        for (const auto& file : fs::directory_iterator(PathHandler::XML_PATH_BASE))
            names += file.path().filename().string() + " ";
        return names;
    };
    EXPECT_EQ(files(), "Den_7.xml ") << "the file with the old name is deleted";
    EXPECT_EQ(loader.CleanOldXML(), "");
    EXPECT_EQ(files(), "");
    fs::remove_all("content");
    std::ofstream("content") << "a file where the folder should be";
    EXPECT_NE(loader.SavePaths(), "");
    fs::current_path(tests);
}
