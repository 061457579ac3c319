// The records that the atlas tool saves.
#include "builds/atlas/atlas_builder.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

// Loads atlas builders from scene records and checks what survives: settings in an older layout,
// pictures and results, and the order of the picture list. Each scene test starts a runtime on a
// temporary folder, loads the scene and works on the component found there. Older settings move to
// their new place when the builder prepares to be saved, and gaps such as an empty resolution list
// are filled when it is initialized.
TEST(AtlasBuilder, KeepsOlderSettings) {
    TemporaryContent files(
        {{"scenes/Old.json",
          R"({"objects": [{"name": "Atlas", "components": [{"type": "PlumoSpriteAtlasBuilder",
        "m_ScaleFactor": 0.5, "m_PackAlgorithms": ["BEST_AREA_FIT", "BOTTOM_LEFT_RULE"],
        "m_Settings": {"DiscardColor": "#102030"}}]}]})"}});
    const Runtime runtime({.Content = {files.Folder()}});
    Scenes::Load("Old");
    auto& builder = *Scenes::FindFirst<PlumoSpriteAtlasBuilder>();
    builder.OnBeforeSerialize();
    PlumoSpriteAtlasBuildSettings settings;
    // A round trip through JSON, so the checks below see what would be read back and not just what
    // is in memory.
    PlumoSpriteAtlasBuildSettings::DeserializeJson(
        PlumoSpriteAtlasBuildSettings::SerializeToJson(builder.m_Settings), settings);
    EXPECT_EQ(settings.ScaleFactor, 0.5f);
    // The two names from the old list end up as one number with two bits set, 9 = 8 + 1.
    EXPECT_EQ(int(settings.PackAlgorithms), 9);
    // This value was already in the new place and must survive the conversion; a colour without
    // alpha is opaque, 255.
    EXPECT_EQ(settings.DiscardColor, Color32(16, 32, 48, 255));
    EXPECT_TRUE(settings.IsInitialized);

    builder.m_Settings.ScaleFactor = 2; // older settings are converted only once
    // Converting again would bring back the old 0.5 over the 2.
    builder.OnBeforeSerialize();
    EXPECT_EQ(builder.m_Settings.ScaleFactor, 2);
}

TEST(AtlasBuilder, KeepsPicturesAndResults) {
    TemporaryContent files(
        {{"scenes/Atlas.json",
          R"({"objects": [{"name": "Atlas", "components": [{"type": "PlumoSpriteAtlasBuilder",
        "m_TextureInfoContainer": {"m_TextureInfos": [{"m_TexturePath": "Sprites/hero.png", "m_Name": "hero", "m_Anchor": "CUSTOM",
            "m_CustomAnchorX": 0.25, "m_CustomAnchorY": 1, "m_OverlapVertices": true}, {"m_IsEmpty": true}]},
        "m_Resolutions": [{"m_Scale": 0.5, "m_Reuse": 3, "m_Atlases": [{"m_Wastage": 12.5, "m_Width": 1024, "m_Height": 512}]}]
        }]}, {"name": "New", "components": [{"type": "PlumoSpriteAtlasBuilder"}]}]})"}});
    const Runtime runtime({.Content = {files.Folder()}});
    Scenes::Load("Atlas");
    auto& builder = *Scenes::FindObject("Atlas")->FindComponent<PlumoSpriteAtlasBuilder>();
    auto& pictures = builder.m_TextureInfoContainer;
    ASSERT_EQ(pictures.m_TextureInfos.size(), 2u);
    EXPECT_EQ(pictures.m_TextureInfos[0].m_Anchor, eSpriteAnchor::CUSTOM);
    EXPECT_EQ(pictures.m_TextureInfos[0].m_CustomAnchorX, 0.25f);
    EXPECT_TRUE(pictures.m_TextureInfos[0].m_OverlapVertices && pictures.m_TextureInfos[1].m_IsEmpty);
    pictures.SetOverlapForAll(false);
    EXPECT_FALSE(pictures.m_TextureInfos[0].m_OverlapVertices);

    builder.Initialize();
    // The resolution from the record is kept; Initialize adds one just to the builder that has
    // none, as "New" shows below.
    ASSERT_EQ(builder.m_Resolutions.size(), 1u);
    EXPECT_EQ(builder.m_Resolutions[0].Reuse(), 3);
    EXPECT_EQ(builder.m_Resolutions[0].m_Atlases.at(0).ToString(), "1024 x 512, 12.50% of wastage");
    auto& other = *Scenes::FindObject("New")->FindComponent<PlumoSpriteAtlasBuilder>();
    other.Initialize();
    ASSERT_EQ(other.m_Resolutions.size(), 1u);
    AtlasBuilderResolution& fresh = other.m_Resolutions[0];
    EXPECT_EQ(fresh.m_MaxAtlasSize, 1024);
    fresh.SetScale(2);
    // Zero is no valid scale and 1 no valid dicing size, so the 2 and the 64 from before stay.
    fresh.SetScale(0);
    fresh.SetDicingSize(1);
    EXPECT_EQ(fresh.ToString() + " " + std::to_string(fresh.DicingSize()), "@2x 64")
        << "invalid values are ignored";
    // The comparison is reversed on purpose: scale 2 counts as less than 0.5, so an ordinary
    // ascending sort puts the largest in front.
    EXPECT_LT(fresh, builder.m_Resolutions[0]) << "the largest comes first";
}

TEST(AtlasBuilder, SortsPicturesInNaturalOrder) {
    PlumoSpriteAtlasBuilderTextureListContainer pictures;
    // Added out of order. The empty path gives an empty name, and the others lose folder and
    // extension.
    for (const char* path : {"Sprites/b.png", "Sprites/a10.png", "", "Sprites/B2.png", "Sprites/z.png",
                             "Sprites/é.png", "Sprites/a2.png"})
        pictures.Add(path);
    pictures.SortByName();
    std::string names;
    for (const auto& info : pictures.m_TextureInfos) names += info.m_Name + ",";
    // Numbers compare by value, so a2 precedes a10; case is ignored, so b precedes B2; and é sorts
    // before z, which comparing bytes would not give.
    EXPECT_EQ(names, ",a2,a10,b,B2,é,z,");
    // Takes out the first match and no more: a2 goes, while a10 fits the condition too and stays.
    pictures.Remove([](const auto& info) { return info.m_Name.starts_with("a"); });
    EXPECT_FALSE(pictures.Contains("Sprites/a2.png"));
    EXPECT_TRUE(pictures.Contains("Sprites/a10.png"));
    EXPECT_EQ((AtlasBuilderResolutionAtlas{12.5f, 1024, 512}.ToString()), "1024 x 512, 12.50% of wastage");
}
