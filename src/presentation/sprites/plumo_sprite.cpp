/*
 * Draws one named sprite of an atlas as a mesh and a material on the renderer. The setters store a
 * name or an atlas and end in Build, where PreBuild settles name, resolution and sprite data, the
 * mesh is filled from them, and UpdateMaterial decides between the atlas's material and an effect.
 * m_Resolution is a cache that points into the atlas, so whatever changes the atlas or the name
 * clears it before the next Build. Without an atlas Build does nothing, and values set early are
 * simply stored.
 */
#include "presentation/sprites/plumo_sprite.h"

#include "engine/graphics/renderer.h"
#include "engine/host/device.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"

#include <algorithm>
#include <cstring>

namespace Plumo {

REGISTER_TYPE(PlumoSprite)

// Setting a field builds the picture at once, so that the bounds of inactive sprites are right too. The name
// comes first: a copy then builds once.
void PlumoSprite::Describe(engine::Type<PlumoSprite>& type) {
    type.Inherits<Component>();
    type.Requires<engine::MeshRenderer>();
    // Without an atlas this only stores the name; the atlas property that follows does the one
    // build.
    type.Property("m_CurrentSprite", &PlumoSprite::CurrentSprite, &PlumoSprite::SetCurrentSprite);
    type.Property("m_AtlasData", &PlumoSprite::AtlasRef, &PlumoSprite::SetAtlasRef);
    type.Property("m_Color", &PlumoSprite::color, &PlumoSprite::SetColor);
    type.Property("m_Alpha", &PlumoSprite::Alpha,
                  &PlumoSprite::SetAlpha); // after the colour, which sets the alpha, too
    type.Key("sprite", &PlumoSprite::ReadSprite);
}

void PlumoSprite::ReadSprite(const engine::Value& value, engine::ContentReader& reader) {
    const SpritePath path = ReadSpritePath(value, reader);
    if (path.HasAtlas)
        SwitchCollection(path.Atlas.Get());
    else if (!m_AtlasData)
        reader.Fail("the atlas is missing: \"Atlas/" + path.Name + "\"");
    // SwitchCollection has cleared the name without building, so this counts as a change even if
    // the new atlas has a sprite of the same name.
    SetCurrentSprite(path.Name);
}

// --- The screen's density

static engine::RuntimeScoped<float> s_CustomScreenScale; // 0: the device's

// A screen of 264 dpi gives 264 / 132 = 2. Models whose text contains "iPhone4", in either case,
// get 1 whatever their dpi.
float PlumoSprite::ScreenScale() {
    if (s_CustomScreenScale > 0) return s_CustomScreenScale;
    if (strcasestr(engine::Device::Profile().Model.c_str(), "iPhone4")) return DEFAULT_SCREEN_SCALE;
    return engine::Screen::Dpi() / DEFAULT_DPI;
}

// A scale of 0 or less is ignored. Sprites already built keep their resolution until they are
// refreshed.
void PlumoSprite::SetScreenScale(float scale) {
    if (scale > 0) s_CustomScreenScale = scale;
}

// Refresh drops the cached resolution, as the resized screen may have another density. False keeps
// the earlier verdict on the renderer's material.
static void RefreshAll() {
    for (PlumoSprite* sprite : engine::Scenes::FindAll<PlumoSprite>(true)) sprite->Refresh(false);
}
static void WatchScreen() {
    // Removing first keeps a single registration if the hook runs again.
    engine::Screen::OnResized().Remove(&RefreshAll);
    engine::Screen::OnResized().Add(&RefreshAll);
}
LOAD_HOOK(0, WatchScreen)

// --- Choosing the sprite

void PlumoSprite::SetAtlasData(PlumoSpriteAtlasData* atlas) {
    if (m_AtlasData == atlas) return;
    m_AtlasData = atlas;
    // The cached resolution belongs to the old atlas. The name is kept: if the new atlas lacks it,
    // PreBuild falls back to the first sprite.
    m_Resolution = nullptr;
    Build(true);
}

void PlumoSprite::SetCurrentSprite(const std::string& name) {
    if (name == m_CurrentSprite) return;
    m_CurrentSprite = name;
    // The resolution was chosen because it had the previous sprite; it may lack this one.
    Refresh(false);
}

int PlumoSprite::SpriteId() const { return GetSpriteIdFromName(m_CurrentSprite); }

void PlumoSprite::SetSpriteId(int id) {
    if (id < 0) throw engine::ArgumentOutOfRange("SpriteId");
    if (m_AtlasData && id < m_AtlasData->SpriteCount()) SetCurrentSprite(m_AtlasData->Sprites()[id]);
}

int PlumoSprite::GetSpriteIdFromName(std::string_view name) const {
    return m_AtlasData ? std::max(0, m_AtlasData->IndexOf(name)) : 0;
}

// An empty name stays silent, since SwitchCollection leaves one behind until a sprite is chosen.
static void WarnIfMissing(const PlumoSprite& sprite, std::string_view name) {
    const PlumoSpriteAtlasData* atlas = sprite.AtlasData();
    if (atlas && !name.empty() && atlas->IndexOf(name) < 0)
        engine::Log::Warning(sprite.Name() + ": atlas " + atlas->AtlasName() + " has no sprite \"" +
                             std::string(name) + "\"");
}

void PlumoSprite::SwitchSprite(std::string_view name) {
    // Has to come before the lookup, which turns an unknown name into id 0 and so hides that it
    // was missing.
    WarnIfMissing(*this, name);
    SetSpriteId(GetSpriteIdFromName(name));
}

// Unlike SetAtlasData, this does not build: the old mesh stays visible. Clearing the name makes
// the next SetCurrentSprite build even for an equal name.
void PlumoSprite::SwitchCollection(PlumoSpriteAtlasData* atlas) {
    if (m_AtlasData == atlas) return;
    m_AtlasData = atlas;
    m_CurrentSprite.clear();
    m_Resolution = nullptr;
}

void PlumoSprite::SwitchCollectionAndSprite(PlumoSpriteAtlasData* atlas, int id) {
    // The atlas goes first, because the id is looked up in the atlas that is set at that moment.
    SwitchCollection(atlas);
    SetSpriteId(id);
}

void PlumoSprite::SwitchCollectionAndSprite(PlumoSpriteAtlasData* atlas, std::string_view name) {
    SwitchCollection(atlas);
    SetSpriteId(GetSpriteIdFromName(name));
}

// Needs an atlas. The atlas decides which resolution is current here; m_Resolution plays no part.
const std::vector<SpriteData>& PlumoSprite::SpriteDataList() const {
    return m_AtlasData->GetCurrentResolutionSpriteDatas();
}

void PlumoSprite::SetColor(const engine::Color& color) {
    if (color == m_Color) return;
    m_Color = color;
    m_Alpha = color.a;
    UpdateColors();
}

void PlumoSprite::SetAlpha(float alpha) {
    m_Alpha = alpha;
    ApplyAlpha(alpha);
}

// SetAlpha has already stored the requested value in m_Alpha, so an override may draw another
// alpha without losing it.
void PlumoSprite::ApplyAlpha(float alpha) {
    m_Color.a = alpha;
    UpdateColors();
}

void PlumoSprite::SetUseVertexColor(bool use) {
    if (use == m_UseVertexColor) return;
    m_UseVertexColor = use;
    // Colours already written would stay in the mesh, so a new one is made. This also takes an
    // effect material off the renderer, and Build puts the atlas's own back.
    Clean();
    Build(true);
}

// --- Building

void PlumoSprite::OnCreate() {
    // The property setters build as soon as the atlas is there, so a full build is needed only if
    // they left no usable mesh.
    if (!m_Mesh || m_Mesh->TextureCoordinates().empty()) {
        Build(true);
        return;
    }
    // The renderer's own fields may have been read or copied after this sprite was built.
    MeshRenderer().SetSharedMesh(m_Mesh);
    // Judged anew, because a material that the renderer received since must be recognised as an
    // effect before UpdateMaterial runs.
    CheckForOriginalMaterial();
    UpdateMaterial();
}

void PlumoSprite::OnDestroy() {
    m_AtlasData = nullptr;
    m_Resolution = nullptr;
    m_CurrentSpriteData = nullptr;
    m_Mesh = nullptr;
}

engine::MeshRenderer& PlumoSprite::MeshRenderer() const {
    // Looked up once and kept. Describe requires the component, which the dereference below relies
    // on.
    if (!m_MeshRenderer) m_MeshRenderer = FindComponent<engine::MeshRenderer>();
    return *m_MeshRenderer;
}

void PlumoSprite::Refresh(bool checkForOriginalMaterial) {
    m_Resolution = nullptr;
    Build(checkForOriginalMaterial);
}

bool PlumoSprite::AtlasDataExists(const AtlasDataResolution& resolution) const {
    const SpriteData* data = resolution.m_SpriteDataList.Find(m_CurrentSprite);
    if (!data || data->material.empty()) return false;
    // The material at hand is compared first, so that a sprite on the same texture needs no
    // loading.
    return (m_CurrentMaterial && data->material == m_CurrentMaterialPath) ||
           engine::Material::LoadResource(data->material);
}

// The largest that the screen can show and that has the sprite, else the smallest. Only that one's texture is
// loaded.
const AtlasDataResolution* PlumoSprite::GetResolution(bool getDefaultResolution) const {
    const auto& resolutions = m_AtlasData->Resolutions();
    if (resolutions.empty())
        throw engine::InvalidOperation("the atlas " + m_AtlasData->AtlasName() + " is empty");
    if (!getDefaultResolution) {
        // Relies on the atlas listing its resolutions from large to small. With scales 4, 2 and 1
        // on a screen of 2.5, 4 is skipped and 2 is taken if it has the sprite, else 1. The last
        // one is returned unchecked.
        const float screen = ScreenScale();
        for (const AtlasDataResolution& resolution : resolutions)
            if (resolution.m_Scale <= screen && AtlasDataExists(resolution)) return &resolution;
    }
    return &resolutions.back();
}

void PlumoSprite::PreBuild() {
    if (!m_AtlasData) return;
    // The empty name is replaced by the first sprite, too, but without a warning.
    if (m_AtlasData->IndexOf(m_CurrentSprite) < 0 && m_AtlasData->SpriteCount() > 0) {
        WarnIfMissing(*this, m_CurrentSprite);
        m_CurrentSprite = m_AtlasData->Sprites().front();
    }
    if (!m_Resolution) m_Resolution = GetResolution(false);
    const SpriteData* data = m_Resolution->m_SpriteDataList.Find(m_CurrentSprite);
    // Reached when even the fallback resolution lacks the sprite.
    if (!data) throw engine::KeyNotFound(m_CurrentSprite);
    m_CurrentSpriteData = data;
}

void PlumoSprite::Build(bool checkForOriginalMaterial) {
    PreBuild();
    if (!m_AtlasData) return;
    if (!m_Mesh) {
        m_Mesh = engine::Mesh::Create();
        MeshRenderer().SetSharedMesh(m_Mesh);
    }
    const SpriteData& data = *m_CurrentSpriteData;
    // The old triangles and colours fit the old number of vertices, so they go before a different
    // number comes in.
    if (m_Mesh->Vertices().size() != data.vertices.size()) m_Mesh->Clear();
    m_Mesh->SetVertices(data.vertices);
    m_Mesh->SetTextureCoordinates(data.uvs);
    m_Mesh->SetTriangles(data.indices);
    UpdateColors();
    // Must precede UpdateMaterial: the check compares the renderer's material with
    // m_CurrentMaterial, which UpdateMaterial replaces.
    if (checkForOriginalMaterial) CheckForOriginalMaterial();
    UpdateMaterial();
}

void PlumoSprite::UpdateColors() {
    // Without a mesh the colour is only stored; Build applies it later.
    if (m_Mesh && m_UseVertexColor) m_Mesh->SetColor(m_Color);
}

void PlumoSprite::Clean() {
    m_Mesh = nullptr;
    MeshRenderer().SetSharedMesh(nullptr);
    MeshRenderer().SetSharedMaterial(nullptr);
    m_Resolution = nullptr;
}

void PlumoSprite::Unload(bool resourceUnload) {
    m_AtlasData = nullptr;
    if (resourceUnload && m_CurrentMaterial) {
        // Other users of the texture keep it in memory.
        if (MeshRenderer().SharedMaterial() == m_CurrentMaterial) MeshRenderer().SetSharedMaterial(nullptr);
        // Both the renderer's reference and this one must be gone before ReleaseUnused, or the
        // material would still count as used.
        m_CurrentMaterial = nullptr;
        engine::Resources::ReleaseUnused();
    }
    m_CurrentMaterial = nullptr;
    m_Resolution = nullptr;
    m_CurrentSpriteData = nullptr;
    // Otherwise GetMaterial would take the same path as already loaded and return the null
    // material.
    m_CurrentMaterialPath.clear();
}

// --- Materials

const std::shared_ptr<engine::Material>& PlumoSprite::GetMaterial(const std::string& path) {
    // A failed load is remembered as well and is not repeated until the path changes.
    if (path != m_CurrentMaterialPath) {
        m_CurrentMaterialPath = path;
        m_CurrentMaterial = engine::Material::LoadResource(path);
    }
    return m_CurrentMaterial;
}

void PlumoSprite::CheckForOriginalMaterial() { m_UsingOriginalMaterial = IsCurrentMaterialOriginal(); }

// Whether the renderer carries nothing but this atlas's material, of whichever resolution.
bool PlumoSprite::IsCurrentMaterialOriginal() {
    const auto& shown = MeshRenderer().SharedMaterial();
    if (!m_AtlasData || !shown || shown == m_CurrentMaterial) return true;
    // Tried last, since it may load the smallest resolution's material just to compare it.
    const SpriteData* data = GetResolution(true)->m_SpriteDataList.Find(m_CurrentSprite);
    return data && shown == engine::Material::LoadResource(data->material);
}

void PlumoSprite::UpdateMaterial() {
    if (!m_CurrentSpriteData) return;
    engine::MeshRenderer& renderer = MeshRenderer();
    // Fetched even if the renderer keeps an effect, because the new texture is taken from it.
    const auto& material = GetMaterial(m_CurrentSpriteData->material);
    const auto& shown = renderer.SharedMaterial();
    if (shown == material) return;
    // A renderer with its own copy of the material has an effect, such as a fade: keep the copy and change
    // only its texture.
    if (!shown || (m_UsingOriginalMaterial && !renderer.HasOwnMaterial())) {
        renderer.SetSharedMaterial(material);
        return;
    }
    if (material && shown->MainTexture() != material->MainTexture())
        renderer.OwnMaterial()->SetMainTexture(material->MainTexture());
}

} // namespace Plumo
