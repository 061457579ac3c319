// What the atlas tool keeps with an object.
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "pack.h"
#include "tools/atlas/atlas_builder.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

TEST(AtlasBuilder, KeepsOlderSettings) {
    Pack pack({{"scenes/Old.json",
                R"({"objects": [{"name": "Atlas", "components": [{"type": "PlumoSpriteAtlasBuilder",
        "m_ScaleFactor": 0.5, "m_PackAlgorithms": ["BEST_AREA_FIT", "BOTTOM_LEFT_RULE"],
        "m_Settings": {"DiscardColor": "#102030"}}]}]})"}});
    const Runtime runtime({.Content = {pack.Folder()}});
    Scenes::Load("Old");
    auto& builder = *Scenes::FindFirst<PlumoSpriteAtlasBuilder>();
    // Moves the values of the older fields into m_Settings. The trip through JSON below then shows
    // that they also survive being saved.
    builder.OnBeforeSerialize();
    PlumoSpriteAtlasBuildSettings settings;
    PlumoSpriteAtlasBuildSettings::DeserializeJson(
        PlumoSpriteAtlasBuildSettings::SerializeToJson(builder.m_Settings), settings);
    EXPECT_EQ(settings.ScaleFactor, 0.5f);
    EXPECT_EQ(int(settings.PackAlgorithms), 9);
    // The hexadecimal pairs 10, 20 and 30 are 16, 32 and 48, and a colour without a fourth pair is
    // opaque.
    EXPECT_EQ(settings.DiscardColor, Color32(16, 32, 48, 255));
    EXPECT_TRUE(settings.IsInitialized);

    builder.m_Settings.ScaleFactor = 2; // by the tool, which never looks at the old ones again
    builder.OnBeforeSerialize();
    // If the old m_ScaleFactor were carried over a second time, this would be 0.5 again.
    EXPECT_EQ(builder.m_Settings.ScaleFactor, 2);
}

TEST(AtlasBuilder, SortsPicturesAsPeopleDo) {
    PlumoSpriteAtlasBuilderTextureListContainer pictures;
    for (const char* path : {"Sprites/b.png", "Sprites/a10.png", "", "Sprites/B2.png", "Sprites/a2.png"})
        pictures.Add(path);
    pictures.SortByName();
    std::string names;
    for (const auto& info : pictures.m_TextureInfos) names += info.m_Name + ",";
    // The picture without a name comes first. Digits are compared as numbers, so a2 precedes a10,
    // and case is ignored, so b precedes B2.
    EXPECT_EQ(names, ",a2,a10,b,B2,");
    // Both a2 and a10 fit the condition, but Remove takes only the first match in the sorted
    // order.
    pictures.Remove([](const auto& info) { return info.m_Name.starts_with("a"); });
    EXPECT_FALSE(pictures.Contains("Sprites/a2.png"));
    EXPECT_TRUE(pictures.Contains("Sprites/a10.png"));
    EXPECT_EQ((AtlasBuilderResolutionAtlas{12.5f, 1024, 512}.ToString()), "1024 x 512, 12.50% of wastage");
}
