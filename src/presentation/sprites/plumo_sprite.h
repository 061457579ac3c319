#pragma once
// A picture: one named sprite of an atlas, drawn as a small mesh at the resolution that suits the screen.
//
//     sprite.SwitchSprite("DoorOpen");
//
// Content files write "sprite": "Bath/Duck", atlas and name; "sprite": "Duck" stays in the atlas that a copy has.
//
// A sprite keeps the atlas's own material, so that neighbours are drawn in one batch. If its renderer was given another
// material (an effect), it keeps that, and only the texture changes with the sprite.
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"
#include "presentation/sprites/sprite_atlas.h"

#include <memory>
#include <string>
#include <string_view>

namespace engine {
class Material;
class Mesh;
class MeshRenderer;
} // namespace engine

namespace Plumo {

class PlumoSprite : public engine::Component {
public:
    static constexpr float DEFAULT_DPI = 132; // the density of scale 1
    static constexpr float DEFAULT_SCREEN_SCALE = 1;

    static void Describe(engine::Type<PlumoSprite>& type);

    PlumoSpriteAtlasData* AtlasData() const { return m_AtlasData.Get(); }
    void SetAtlasData(PlumoSpriteAtlasData* atlas);

    const std::string& CurrentSprite() const { return m_CurrentSprite; }
    void SetCurrentSprite(const std::string& name);
    // Its index in the atlas; 0 when the name is not listed. An id beyond the end changes nothing, a negative
    // one throws.
    int SpriteId() const;
    void SetSpriteId(int id);
    int GetSpriteIdFromName(std::string_view name) const; // 0 when there is none
    // The usual way to change a picture. A name that the atlas lacks shows its first sprite.
    virtual void SwitchSprite(std::string_view name);
    virtual void SwitchCollection(PlumoSpriteAtlasData* atlas); // shows nothing new until a sprite is chosen
    void SwitchCollectionAndSprite(PlumoSpriteAtlasData* atlas, int id);
    void SwitchCollectionAndSprite(PlumoSpriteAtlasData* atlas, std::string_view name);
    const std::vector<SpriteData>& SpriteDataList() const;

    const engine::Color& color() const { return m_Color; }
    void SetColor(const engine::Color& color);
    float Alpha() const { return m_Alpha; }
    void SetAlpha(float alpha);

    bool UseVertexColor() const { return m_UseVertexColor; }
    void SetUseVertexColor(bool use);

    // The device's density, as a factor of DEFAULT_DPI, unless the application forces one (above 0).
    static float ScreenScale();
    static void SetScreenScale(float scale);

    engine::MeshRenderer& MeshRenderer() const;

    virtual void Refresh(bool checkForOriginalMaterial); // chooses the resolution anew
    const AtlasDataResolution* GetResolution(bool getDefaultResolution) const;
    // Drops the atlas and, when asked, what only this picture kept in memory. The mesh stays.
    virtual void Unload(bool resourceUnload);
    void CheckForOriginalMaterial();

    void OnCreate() override;
    void OnDestroy() override;

protected:
    virtual void Build(bool checkForOriginalMaterial);
    virtual void PreBuild();
    virtual void UpdateMaterial();
    virtual void UpdateColors();
    virtual void ApplyAlpha(float alpha); // to the colour only
    virtual void Clean();
    virtual bool IsCurrentMaterialOriginal();

    engine::Ref<PlumoSpriteAtlasData> m_AtlasData;
    engine::Color m_Color;
    float m_Alpha = 1;
    std::string m_CurrentSprite;

private:
    const engine::Ref<PlumoSpriteAtlasData>& AtlasRef() const { return m_AtlasData; }
    void SetAtlasRef(const engine::Ref<PlumoSpriteAtlasData>& atlas) { SetAtlasData(atlas.Get()); }
    void ReadSprite(const engine::Value& value, engine::ContentReader& reader);
    const std::shared_ptr<engine::Material>& GetMaterial(const std::string& path);
    bool AtlasDataExists(const AtlasDataResolution& resolution) const;

    const SpriteData* m_CurrentSpriteData = nullptr; // both in the atlas, which lives for the whole run
    const AtlasDataResolution* m_Resolution = nullptr;
    std::string m_CurrentMaterialPath;
    std::shared_ptr<engine::Material> m_CurrentMaterial;
    std::shared_ptr<engine::Mesh> m_Mesh;
    mutable engine::Ref<engine::MeshRenderer> m_MeshRenderer;
    bool m_UseVertexColor = true;
    bool m_UsingOriginalMaterial = true;
};

} // namespace Plumo
