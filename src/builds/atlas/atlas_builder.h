/*
 * Holds the atlas tool's state as plain data: lists of source pictures, build settings, and the
 * resulting sizes, materials and textures. The legacy settings are a base of both the builder and
 * its settings record, so one assignment can carry them over. Initialize prepares a new builder,
 * while OnBeforeSerialize fills the record of one that still has its settings in the old place.
 */
#pragma once
// A component in which the maker's atlas tool saves its pictures, settings and results. The game never uses them.
#include "engine/graphics/material.h"
#include "engine/objects/component.h"
#include "presentation/sprites/sprite_atlas.h"

#include <functional>

namespace Plumo {

// Saved to JSON as numbers from 0, so new enumerators belong at the end. The list in ENUM_NAMES
// has to be kept in step.
enum class eShaderType { PRE_MULTIPLIED_ALPHA, BLEND_ALPHA, CUSTOM };
ENUM_NAMES(eShaderType, PRE_MULTIPLIED_ALPHA, BLEND_ALPHA, CUSTOM)
enum class eTextureCompression { UNCOMPRESSED, REDUCED_16BIT, COMPRESSED };
ENUM_NAMES(eTextureCompression, UNCOMPRESSED, REDUCED_16BIT, COMPRESSED)
// Flags that can be combined.
enum class ePackingAlgorithm {
    // Each value is a bit of its own, so a sum is unambiguous: 1 + 8 = 9 stands for BEST_AREA_FIT
    // with BOTTOM_LEFT_RULE.
    BEST_AREA_FIT = 1,
    BEST_LONG_SIDE_FIT = 2,
    BEST_SHORT_SIDE_FIT = 4,
    BOTTOM_LEFT_RULE = 8
};
ENUM_NAMES(ePackingAlgorithm, BEST_AREA_FIT, BEST_LONG_SIDE_FIT, BEST_SHORT_SIDE_FIT, BOTTOM_LEFT_RULE)

// Settings that older content stores in the builder itself.
struct AtlasLegacySettings {
    // These defaults apply to the builder and to its record alike, and remain in force for a
    // setting that the JSON lacks.
    eShaderType ShaderType = eShaderType::BLEND_ALPHA;
    std::string CustomShader;
    bool FixBilinearFiltering = true;
    int BilinearFilteringPassCount = 1;
    float ScaleFactor = 1;
    ePackingAlgorithm PackAlgorithms = ePackingAlgorithm::BOTTOM_LEFT_RULE;
    bool UsePVRTC_ExtraPadding = false;
    int PVRTC_ExtraPadding = 9;
    bool UseDicing = false, NormalizeVertices = false;
    int MaxVerticesCount = 2;
    bool DetectIdentical = false;
    float ColorTolerance = 0.02f, AlphaTolerance = 0.05f;
    bool CanCreateMultipleAtlases = true;
    eTextureCompression AtlasCompression = eTextureCompression::UNCOMPRESSED;
    bool AutoSyncFiles = true, UseResolutionInName = true;
};

struct PlumoSpriteAtlasBuildSettings : AtlasLegacySettings {
    static void Describe(engine::Type<PlumoSpriteAtlasBuildSettings>& type);
    static std::string SerializeToJson(const PlumoSpriteAtlasBuildSettings& settings);
    // Missing members keep their values.
    static void DeserializeJson(const std::string& json, PlumoSpriteAtlasBuildSettings& settings);

    bool DiscardPaddedTransparency = true, UseDithering = false;
    engine::Color32 DiscardColor{255, 0, 255, 255}, DiscardColorTolerance{0, 0, 0, 0};
    // OverlapVertices is separate from the flag of each picture, which starts as false;
    // SetOverlapForAll changes the pictures, not this.
    bool UseDiscardColor = false, OverlapVertices = true, DeleteSourceTextures = false,
         UseSpriteGroups = false;
    // False means that the legacy settings of the builder have yet to be copied here.
    bool IsInitialized = false;
};

struct PlumoSpriteAtlasBuilderTextureInfo {
    static void Describe(engine::Type<PlumoSpriteAtlasBuilderTextureInfo>& type);
    PlumoSpriteAtlasBuilderTextureInfo() = default;
    explicit PlumoSpriteAtlasBuilderTextureInfo(const std::string& texturePath) {
        SetTexturePath(texturePath);
    }
    void SetTexturePath(const std::string& path); // and the name: the file's, without extension

    std::string m_TexturePath, m_Name;
    eSpriteAnchor m_Anchor = eSpriteAnchor::MIDDLE_CENTER;
    float m_CustomAnchorX = 0, m_CustomAnchorY = 0;
    bool m_OverlapVertices = false, m_IsEmpty = false;
};

struct PlumoSpriteAtlasBuilderTextureListContainer {
    using Info = PlumoSpriteAtlasBuilderTextureInfo;
    static void Describe(engine::Type<PlumoSpriteAtlasBuilderTextureListContainer>& type);
    bool Contains(const std::string& path) const;
    // Doesn't look for duplicates; ask Contains first where a path may be listed once only.
    void Add(const std::string& path) { m_TextureInfos.emplace_back(path); }
    int FindIndex(const std::function<bool(const Info&)>& predicate) const; // -1 when there is none
    void Remove(const std::function<bool(const Info&)>& predicate);         // the first
    void SortByName(); // in natural order: "frame2" before "frame10"
    void SetOverlapForAll(bool overlaps);

    std::vector<Info> m_TextureInfos;
};

struct AtlasBuilderResolutionAtlas {
    static void Describe(engine::Type<AtlasBuilderResolutionAtlas>& type);
    std::string ToString() const; // "1024 x 512, 12.50% of wastage"
    float m_Wastage = 0;
    int m_Width = 0, m_Height = 0;
};

struct AtlasBuilderResolution : AssetResolution {
    static void Describe(engine::Type<AtlasBuilderResolution>& type);
    // NaN is the one value unequal to itself, so it reads as 0 here while the field keeps it.
    // Compiler options that assume there is no NaN would break this test.
    float Reuse() const { return m_Reuse == m_Reuse ? m_Reuse : 0; } // older tools stored NaN
    std::vector<AtlasBuilderResolutionAtlas> m_Atlases;
    float m_Reuse = 0;
};

// Through the base class the builder has its own ScaleFactor beside m_Settings.ScaleFactor. After
// the copy the two are independent, and a change to one doesn't reach the other.
class PlumoSpriteAtlasBuilder final : public engine::Component, public AtlasLegacySettings {
public:
    static void Describe(engine::Type<PlumoSpriteAtlasBuilder>& type);
    void Initialize();        // with one resolution at least
    void OnBeforeSerialize(); // older settings move into the record
    // Counts the entries of the texture list, null ones included.
    int NumberOfAtlases() const { return int(m_AtlasTextures.size()); }

    PlumoSpriteAtlasBuilderTextureListContainer m_TextureInfoContainer;
    // The 1 is a size: the builder starts with one empty group.
    std::vector<PlumoSpriteAtlasBuilderTextureListContainer> m_TextureGroupInfoContainers{1};
    // Empty until Initialize adds a default entry or stored ones are loaded.
    std::vector<AtlasBuilderResolution> m_Resolutions;
    PlumoSpriteAtlasBuildSettings m_Settings;
    int m_FinalAtlasWidth = 0, m_FinalAtlasHeight = 0;
    float m_FinalAtlasWastage = 0;
    engine::Ref<PlumoSpriteAtlasData> m_AtlasData;
    std::vector<std::shared_ptr<engine::Material>> m_AtlasMaterials;
    std::vector<std::shared_ptr<engine::Texture>> m_AtlasTextures;
};

} // namespace Plumo
