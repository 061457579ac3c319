// The pictures that the build makes from the drawings.
#include "engine/graphics/material.h"
#include "engine/graphics/picture.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "presentation/sprites/sprite_atlas.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <map>

using namespace engine;
namespace fs = std::filesystem;

static const fs::path MADE = "build/content";

static std::vector<fs::path> Files(const fs::path& folder, const std::string& extension) {
    std::vector<fs::path> files;
    if (!fs::exists(folder)) return files;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.path().extension() == extension) files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

// The build warns of drawings that are cut off by their box, misspelt attributes and invalid colours.
TEST(ContentPictures, HaveNoWarnings) {
    for (const fs::path& file : Files(MADE / "warnings", ".txt"))
        ADD_FAILURE() << Resources::ReadFile(file.string()).value_or(file.string());
}

// Phones take textures of 4096 pixels.
TEST(ContentPictures, FitTheMaximumTextureSize) {
    const auto files = Files(MADE / "resources", ".webp");
    ASSERT_FALSE(files.empty());
    for (const fs::path& file : files) {
        int width = 0, height = 0;
        ASSERT_TRUE(Picture::ReadSize(file.string(), width, height)) << file;
        EXPECT_LE(std::max(width, height), 4096) << file;
    }
}

// The mist covers the screen between two views, and must not dazzle a child in a dark bedroom.
TEST(ContentPictures, TheMistIsNoBrighterThanTheHouse) {
    const auto brightness = [](const char* name) {
        const Picture picture = Picture::Load((MADE / "resources/Backdrops" / name).string() + "@1x.webp");
        double sum = 0;
        for (const Color32 pixel : picture.Pixels) sum += 0.21 * pixel.r + 0.72 * pixel.g + 0.07 * pixel.b;
        return sum / double(picture.Pixels.size());
    };
    EXPECT_LT(brightness("DuskMist"), brightness("HouseMap"));
}

// Every sprite is there at every scale, inside its picture, in a place of its own, and as large as at the others.
TEST(ContentPictures, AtlasesContainTheirSprites) {
    Runtime runtime({.Content = {"content", "build/content"}});
    const auto files = Files(MADE / "resources/Atlases", ".json");
    ASSERT_FALSE(files.empty());
    for (const fs::path& file : files) {
        SCOPED_TRACE(file);
        const auto* atlas =
            Resources::LoadAsset<Plumo::PlumoSpriteAtlasData>("Atlases/" + file.stem().string());
        ASSERT_TRUE(atlas);
        ASSERT_EQ(atlas->Resolutions().size(), 3u);
        for (const auto& resolution : atlas->Resolutions()) {
            std::map<std::string, std::vector<Rect>> places;
            for (const std::string& name : atlas->Sprites()) {
                SCOPED_TRACE(name + " " + resolution.ToString());
                const Plumo::SpriteData* sprite = resolution.m_SpriteDataList.Find(name);
                ASSERT_TRUE(sprite);
                EXPECT_EQ(sprite->vertices,
                          atlas->Resolutions().back().m_SpriteDataList.Find(name)->vertices);
                ASSERT_EQ(sprite->uvs.size(), 4u);
                const Vector2 low = sprite->uvs[2], high = sprite->uvs[1]; // bottom left, top right
                EXPECT_TRUE(low.x > 0 && low.y > 0 && high.x < 1 && high.y < 1 && low.x < high.x &&
                            low.y < high.y);
                auto& others = places[sprite->material];
                if (others.empty()) {
                    EXPECT_TRUE(Material::LoadResource(sprite->material)) << sprite->material;
                }
                for (const Rect& other : others)
                    EXPECT_FALSE(low.x < other.x + other.width && other.x < high.x &&
                                 low.y < other.y + other.height && other.y < high.y);
                others.push_back({low.x, low.y, high.x - low.x, high.y - low.y});
            }
        }
    }
}
