/*
 * Finds the mesh and material of a sprite by its name, at the resolution that suits the screen.
 * Reading an atlas ends with indexing its sprite names; a name then leads to an index, and the
 * index to the record of that name in the dictionary of one resolution. ReadSpritePath splits the
 * paths of content files into atlas and sprite, while FindInAtlas goes the whole way and turns a
 * record into an engine sprite.
 */
#include "presentation/sprites/sprite_atlas.h"

#include "core/texts/text.h"
#include "engine/graphics/material.h"
#include "engine/graphics/sprite.h"
#include "engine/objects/resources.h"
#include "presentation/sprites/plumo_sprite.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(PlumoSpriteAtlasData)

void SpriteData::Describe(engine::Type<SpriteData>& type) {
    type.Field("name", &SpriteData::name);
    type.Field("vertices", &SpriteData::vertices);
    type.Field("uvs", &SpriteData::uvs);
    type.Field("indices", &SpriteData::indices);
    type.Field("material", &SpriteData::material);
    type.Field("sourceTextureGUID", &SpriteData::sourceTextureGUID);
    type.Field("anchor", &SpriteData::anchor);
    type.Field("borders", &SpriteData::borders);
}

void AtlasDataResolution::Describe(engine::Type<AtlasDataResolution>& type) {
    type.Field("m_Scale", &AtlasDataResolution::m_Scale);
    type.Field("m_SpriteDataList", &AtlasDataResolution::m_SpriteDataList);
}

std::string AtlasDataResolution::ToString() const { return "@" + GeneralText(m_Scale) + "x"; }

std::string AssetResolution::ToString() const { return "@" + GeneralText(m_Scale) + "x"; }

void PlumoSpriteAtlasData::Describe(engine::Type<PlumoSpriteAtlasData>& type) {
    type.Inherits<Asset>();
    type.Field("m_Resolutions", &PlumoSpriteAtlasData::m_Resolutions);
    type.Field("m_Sprites", &PlumoSpriteAtlasData::m_Sprites);
    type.Field("m_AtlasName", &PlumoSpriteAtlasData::m_AtlasName);
    type.Field("m_CreatedVersion", &PlumoSpriteAtlasData::m_CreatedVersion);
    type.Field("m_GeneratedVersion", &PlumoSpriteAtlasData::m_GeneratedVersion);
    // The index is not stored, so it has to be built after each read; before that IndexOf finds
    // nothing.
    type.AfterRead<&PlumoSpriteAtlasData::IndexSprites>();
}

void PlumoSpriteAtlasData::IndexSprites() {
    m_Ids.clear();
    // If a name is listed twice, try_emplace keeps the first index.
    for (size_t i = 0; i < m_Sprites.size(); ++i) m_Ids.try_emplace(m_Sprites[i], int(i));
}

int PlumoSpriteAtlasData::IndexOf(std::string_view sprite) const {
    const auto found = m_Ids.find(sprite);
    return found == m_Ids.end() ? -1 : found->second;
}

static const SpriteData NO_SPRITE;

const SpriteData& PlumoSpriteAtlasData::GetSpriteDataByIndex(int index) const {
    // Scales fall from first to last, so the last is the smallest. Without resolutions this passes
    // -1, which the other overload answers with NO_SPRITE before it checks the range.
    return GetSpriteDataByIndex(int(m_Resolutions.size()) - 1, index);
}

const SpriteData& PlumoSpriteAtlasData::GetSpriteDataByIndex(int resolution, int index) const {
    if (m_Resolutions.empty()) return NO_SPRITE;
    // As size_t a negative number becomes a huge one, so one comparison refuses both ends of the
    // range.
    if (size_t(resolution) >= m_Resolutions.size()) throw engine::ArgumentOutOfRange("resolution");
    if (size_t(index) >= m_Sprites.size()) throw engine::ArgumentOutOfRange("index");
    // Goes by name, since the dictionary of a resolution has its own order and may lack a sprite.
    const SpriteData* data = m_Resolutions[resolution].m_SpriteDataList.Find(m_Sprites[index]);
    if (!data) throw engine::KeyNotFound(m_Sprites[index]);
    return *data;
}

const SpriteData& PlumoSpriteAtlasData::GetCurrentResolutionSpriteDataByIndex(int index) {
    if (m_Resolutions.empty()) return NO_SPRITE;
    // Chosen at the first call and kept, so later calls don't ask for the screen's scale.
    if (m_CurrentResolutionIndex == INVALID_RESOLITION_INDEX)
        m_CurrentResolutionIndex = GetCurrentResolutionIndex();
    return GetSpriteDataByIndex(m_CurrentResolutionIndex, index);
}

const std::vector<SpriteData>& PlumoSpriteAtlasData::GetCurrentResolutionSpriteDatas() const {
    static const std::vector<SpriteData> NONE;
    if (m_Resolutions.empty()) return NONE;
    return m_Resolutions[GetCurrentResolutionIndex()].m_SpriteDataList.Values();
}

int PlumoSpriteAtlasData::GetCurrentResolutionIndex() const {
    const float scale = PlumoSprite::ScreenScale();
    int index = int(m_Resolutions.size()) - 1;
    // Walks from the smallest scale upwards and stops at the first that exceeds the screen's. With
    // scales 4, 2, 1 and a screen at 3 it passes 1 and 2, stops at 4 and returns index 1. A screen
    // below all scales gets the smallest one.
    for (int i = index; i >= 0 && scale >= m_Resolutions[i].m_Scale; --i) index = i;
    return index;
}

SpritePath ReadSpritePath(const engine::Value& value, engine::ContentReader& reader) {
    std::string text;
    engine::ReadField(text, value, reader);
    const size_t slash = text.rfind('/');
    if (slash == std::string::npos) return {false, nullptr, text};
    // Splits at the last slash, so "A/B/Duck" is "Duck" of "Atlases/A/B".
    SpritePath path{true, nullptr, text.substr(slash + 1)};
    engine::KindOf<engine::Ref<PlumoSpriteAtlasData>>().Read(&path.Atlas, "Atlases/" + text.substr(0, slash),
                                                             reader);
    return path;
}

// --- For canvases

static std::shared_ptr<engine::Sprite> FindInAtlas(const std::string& path) {
    const size_t slash = path.rfind('/');
    if (slash == path.npos) return nullptr;
    // "Sprites/ExitGate/SUN" is of "ExitGate"
    const size_t folder = slash == 0 ? path.npos : path.rfind('/', slash - 1);
    // In the example the slashes are at 7 and 16, so the name begins at 8 and is 8 characters
    // long. Folders above it don't count, unlike in ReadSpritePath.
    const size_t begin = folder == path.npos ? 0 : folder + 1;
    auto* atlas =
        engine::Resources::LoadAsset<PlumoSpriteAtlasData>("Atlases/" + path.substr(begin, slash - begin));
    const int index = atlas ? atlas->IndexOf(path.substr(slash + 1)) : -1;
    if (index < 0) return nullptr;
    const SpriteData& data = atlas->GetCurrentResolutionSpriteDataByIndex(index);
    const auto material = engine::Material::LoadResource(data.material);
    // The result is a single rectangle, so a mesh without exactly four corners is refused.
    if (!material || data.vertices.size() != 4 || data.uvs.size() != 4) return nullptr;
    const engine::Vector2 low(data.vertices[2]), high(data.vertices[1]); // lower left, upper right
    auto sprite = std::make_shared<engine::Sprite>();
    sprite->Name = data.name;
    sprite->Image = material->MainTexture();
    sprite->Low = data.uvs[2];
    sprite->High = data.uvs[1];
    sprite->Size = high - low;
    // The place of the origin as a fraction of the size, from the lower left: a low of (-60, -40)
    // and a high of (60, 40) give (60, 40) / (120, 80) = (0.5, 0.5). The tiny minimum prevents a
    // division by zero for a flat sprite.
    sprite->Pivot = -low / glm::max(sprite->Size, engine::Vector2(1e-6f));
    sprite->Borders = data.borders;
    return sprite;
}
SPRITE_SOURCE(FindInAtlas)

} // namespace Plumo
