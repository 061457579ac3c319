#pragma once
// An atlas: the names of its sprites, and for each resolution at which it was drawn the mesh and material of
// every sprite. The content build makes it as a settings asset with its textures beside it:
//
//     { "type": "PlumoSpriteAtlasData", "m_AtlasName": "Kitchen", "m_Sprites": ["Plate", "Cup"],
//       "m_Resolutions": [ { "m_Scale": 4, "m_SpriteDataList": {
//           "m_Keys": ["Plate", "Cup"],
//           "m_Values": [ { "name": "Plate", "vertices": [[-60, 40, 0], ...], "uvs": [[0, 1], ...],
//                           "indices": [0, 3, 1, 2, 3, 0], "material": "Atlases/Kitchen@4x" }, ... ] } } ] }
//
// Vertices are in world units whatever the resolution, so a sprite keeps its size.
#include "engine/objects/asset.h"
#include "engine/objects/errors.h"
#include "engine/objects/vectors.h"

#include <compare>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Plumo {

enum class eSpriteAnchor {
    TOP_LEFT,
    TOP_CENTER,
    TOP_RIGHT,
    MIDDLE_LEFT,
    MIDDLE_CENTER,
    MIDDLE_RIGHT,
    BOTTOM_LEFT,
    BOTTOM_CENTER,
    BOTTOM_RIGHT,
    CUSTOM
};
ENUM_NAMES(eSpriteAnchor, TOP_LEFT, TOP_CENTER, TOP_RIGHT, MIDDLE_LEFT, MIDDLE_CENTER, MIDDLE_RIGHT,
           BOTTOM_LEFT, BOTTOM_CENTER, BOTTOM_RIGHT, CUSTOM)

struct SpriteData {
    static void Describe(engine::Type<SpriteData>& type);

    std::string name;
    std::vector<engine::Vector3> vertices; // in the sprite's own space; they hold its size and pivot
    std::vector<engine::Vector2> uvs;
    std::vector<uint32_t> indices{0, 3, 1, 2, 3, 0};
    std::string material; // a resource path
    std::string sourceTextureGUID;
    eSpriteAnchor anchor = eSpriteAnchor::TOP_LEFT; // what the vertices were made with
    engine::Vector4 borders{0}; // left, right, top and bottom: what a stretched picture keeps, as frames do
};

// A dictionary that is stored as two parallel lists.
template <class K, class V> class PlumoSpriteDictionary {
public:
    static void Describe(engine::Type<PlumoSpriteDictionary>& type) {
        type.Field("m_Keys", &PlumoSpriteDictionary::m_Keys);
        type.Field("m_Values", &PlumoSpriteDictionary::m_Values);
        type.template AfterRead<&PlumoSpriteDictionary::Rebuild>();
    }

    const std::vector<K>& Keys() const { return m_Keys; }
    const std::vector<V>& Values() const { return m_Values; }
    void Add(const K& key, V value) { // an existing key is refused
        if (!m_Index.try_emplace(key, m_Keys.size()).second)
            throw engine::ArgumentError("this key is there already");
        m_Keys.push_back(key);
        m_Values.push_back(std::move(value));
    }
    void Clear() {
        m_Keys.clear();
        m_Values.clear();
        m_Index.clear();
    }
    V& operator[](const K& key) {
        if (!m_Index.contains(key)) Add(key, {});
        return m_Values[m_Index.at(key)];
    }

    const V* Find(const K& key) const {
        const auto found = m_Index.find(key);
        return found == m_Index.end() ? nullptr : &m_Values[found->second];
    }

private:
    void Rebuild() {
        m_Index.clear();
        if (m_Keys.size() != m_Values.size())
            throw engine::ContentError(
                "There are " + std::to_string(m_Keys.size()) + " keys and " +
                std::to_string(m_Values.size()) +
                " values after deserialization. Make sure that both key and value types are "
                "serializable.");
        for (size_t i = 0; i < m_Keys.size(); ++i)
            if (!m_Index.try_emplace(m_Keys[i], i).second)
                throw engine::ContentError("this key is there twice");
    }

    std::vector<K> m_Keys;
    std::vector<V> m_Values;
    std::unordered_map<K, size_t> m_Index;
};
using DictionaryStringSpriteData = PlumoSpriteDictionary<std::string, SpriteData>;

struct AtlasDataResolution {
    static void Describe(engine::Type<AtlasDataResolution>& type);
    std::string ToString() const; // "@2x"
    void ClearData() { m_SpriteDataList.Clear(); }

    float m_Scale = 1;
    DictionaryStringSpriteData m_SpriteDataList;
};

// A resolution that an atlas is to be made at. The largest scale comes first.
class AssetResolution {
public:
    static constexpr int DEFAULT_TEXTURE_MAXIMUM_SIZE = 1024, DEFAULT_DICING_SIZE = 64;
    template <class T> static void DescribeFields(engine::Type<T>& type) { // for derived classes
        type.Field("m_Scale", &AssetResolution::m_Scale);
        type.Field("m_MaxAtlasSize", &AssetResolution::m_MaxAtlasSize);
        type.Field("m_DicingSize", &AssetResolution::m_DicingSize);
        type.Field("m_IsEnabled", &AssetResolution::m_IsEnabled);
    }

    float Scale() const { return m_Scale; }
    void SetScale(float scale) {
        if (scale > 0) m_Scale = scale;
    }
    int DicingSize() const { return m_DicingSize; }
    void SetDicingSize(int size) {
        if (size > 1) m_DicingSize = size;
    }
    std::string ToString() const; // "@2x"
    bool operator==(const AssetResolution& other) const { return m_Scale == other.m_Scale; }
    std::partial_ordering operator<=>(const AssetResolution& other) const {
        return other.m_Scale <=> m_Scale;
    }

    int m_MaxAtlasSize = DEFAULT_TEXTURE_MAXIMUM_SIZE;
    bool m_IsEnabled = true;

private:
    float m_Scale = 1;
    int m_DicingSize = DEFAULT_DICING_SIZE;
};

class PlumoSpriteAtlasData : public engine::Asset {
public:
    static constexpr int INVALID_RESOLITION_INDEX = -1;
    static void Describe(engine::Type<PlumoSpriteAtlasData>& type);

    const std::string& AtlasName() const { return m_AtlasName; }
    void SetAtlasName(std::string name) { m_AtlasName = std::move(name); }
    const std::vector<std::string>& Sprites() const { return m_Sprites; } // a sprite's id is its index here
    int SpriteCount() const { return int(m_Sprites.size()); }
    int IndexOf(std::string_view sprite) const; // -1 when there is none
    const std::vector<AtlasDataResolution>& Resolutions() const { return m_Resolutions; }
    const std::string& CreatedVersion() const { return m_CreatedVersion; }
    const std::string& GeneratedVersion() const { return m_GeneratedVersion; }

    // Of the smallest resolution, or of the given one; an empty record when there are no resolutions.
    const SpriteData& GetSpriteDataByIndex(int index) const;
    const SpriteData& GetSpriteDataByIndex(int resolution, int index) const;
    // Of the resolution that suits the screen.
    virtual const SpriteData& GetCurrentResolutionSpriteDataByIndex(int index);
    virtual const std::vector<SpriteData>& GetCurrentResolutionSpriteDatas() const;
    virtual int GetCurrentResolutionIndex() const;

private:
    void IndexSprites();

    std::vector<AtlasDataResolution> m_Resolutions; // from the largest scale to the smallest
    std::vector<std::string> m_Sprites;
    std::map<std::string, int, std::less<>> m_Ids;
    std::string m_AtlasName;
    int m_CurrentResolutionIndex = INVALID_RESOLITION_INDEX;
    std::string m_CreatedVersion, m_GeneratedVersion;
};

// A sprite as content files name it: "Bath/Duck" is "Duck" of "Atlases/Bath".
struct SpritePath {
    bool HasAtlas;
    engine::Ref<PlumoSpriteAtlasData> Atlas;
    std::string Name;
};
SpritePath ReadSpritePath(const engine::Value& value, engine::ContentReader& reader);

} // namespace Plumo
