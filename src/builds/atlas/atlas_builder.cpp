/*
 * Describes the atlas tool's data for storage, converts its settings to and from JSON, and manages
 * its list of pictures. Two visitor templates pair each setting's name with its member; the type
 * descriptions and both JSON directions run through them, so a setting is listed in one place.
 * Settings exist twice, in the builder itself and in its m_Settings record, and OnBeforeSerialize
 * copies the first into the second once, guarded by IsInitialized.
 */
#include "builds/atlas/atlas_builder.h"

#include "core/documents/json.h"
#include "core/texts/text.h"

#include <unicode/ucol.h>

#include <algorithm>
#include <charconv>
#include <filesystem>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(PlumoSpriteAtlasBuilder)

// --- Settings

namespace {

// Calls visit with a stored name and a member pointer. The members differ in type, so the visitor
// has to be generic. A changed name changes both the builder's field and the JSON key, and content
// saved under the old name no longer matches.
template <class Visit> void VisitLegacy(const Visit& visit) {
    using Legacy = AtlasLegacySettings;
    visit("m_ShaderType", &Legacy::ShaderType);
    visit("m_CustomShader", &Legacy::CustomShader);
    visit("m_FixBilinearFiltering", &Legacy::FixBilinearFiltering);
    visit("m_BilinearFilteringPassCount", &Legacy::BilinearFilteringPassCount);
    visit("m_ScaleFactor", &Legacy::ScaleFactor);
    visit("m_PackAlgorithms", &Legacy::PackAlgorithms);
    visit("m_UsePVRTC_ExtraPadding", &Legacy::UsePVRTC_ExtraPadding);
    visit("m_PVRTC_ExtraPadding", &Legacy::PVRTC_ExtraPadding);
    visit("m_UseDicing", &Legacy::UseDicing);
    visit("m_NormalizeVertices", &Legacy::NormalizeVertices);
    visit("m_MaxVerticesCount", &Legacy::MaxVerticesCount);
    visit("m_DetectIdentical", &Legacy::DetectIdentical);
    visit("m_ColorTolerance", &Legacy::ColorTolerance);
    visit("m_AlphaTolerance", &Legacy::AlphaTolerance);
    visit("m_CanCreateMultipleAtlases", &Legacy::CanCreateMultipleAtlases);
    visit("m_AtlasCompression", &Legacy::AtlasCompression);
    visit("m_AutoSyncFiles", &Legacy::AutoSyncFiles);
    visit("m_UseResolutionInName", &Legacy::UseResolutionInName);
}

template <class Visit> void VisitAll(const Visit& visit) {
    using Settings = PlumoSpriteAtlasBuildSettings;
    // Cuts off the "m_", so "m_ScaleFactor" becomes "ScaleFactor" in the record and in JSON. Names
    // in VisitLegacy therefore need a prefix of exactly two characters.
    VisitLegacy([&](std::string_view name, auto member) { visit(name.substr(2), member); });
    visit("DiscardPaddedTransparency", &Settings::DiscardPaddedTransparency);
    visit("UseDithering", &Settings::UseDithering);
    visit("DiscardColor", &Settings::DiscardColor);
    visit("DiscardColorTolerance", &Settings::DiscardColorTolerance);
    visit("UseDiscardColor", &Settings::UseDiscardColor);
    visit("OverlapVertices", &Settings::OverlapVertices);
    visit("DeleteSourceTextures", &Settings::DeleteSourceTextures);
    visit("UseSpriteGroups", &Settings::UseSpriteGroups);
    // The flag is saved with the rest, so a record that was filled once is not overwritten by
    // legacy values after loading.
    visit("IsInitialized", &Settings::IsInitialized);
}

// Enums are written as their numbers, so renumbering enumerators changes the meaning of saved
// JSON. A colour becomes a table of four channels.
template <class T> Value ToJson(const T& value) {
    if constexpr (std::is_enum_v<T>)
        return int(value);
    else if constexpr (std::is_same_v<T, Color32>)
        return Table{{"r", int(value.r)}, {"g", int(value.g)}, {"b", int(value.b)}, {"a", int(value.a)}};
    else
        return value;
}

// The current value serves as the default, so a colour that has just "r" keeps its other three
// channels. Numbers are cast without a range check: 256 for a channel wraps to 0.
template <class T> void FromJson(T& value, const Value& json) {
    if constexpr (std::is_enum_v<T>)
        value = T(json.Or(int(value)));
    else if constexpr (std::is_same_v<T, Color32>)
        value = {uint8_t(json["r"].Or(int(value.r))), uint8_t(json["g"].Or(int(value.g))),
                 uint8_t(json["b"].Or(int(value.b))), uint8_t(json["a"].Or(int(value.a)))};
    else
        value = json.Or(value);
}

} // namespace

void PlumoSpriteAtlasBuildSettings::Describe(Type<PlumoSpriteAtlasBuildSettings>& type) {
    VisitAll([&](std::string_view name, auto member) { type.Field(name, member); });
}

std::string PlumoSpriteAtlasBuildSettings::SerializeToJson(const PlumoSpriteAtlasBuildSettings& settings) {
    Table json;
    VisitAll(
        [&](std::string_view name, auto member) { json.Set(std::string(name), ToJson(settings.*member)); });
    return PlumoStudios::JsonUtilities::JsonConvert::Serialize(json);
}

void PlumoSpriteAtlasBuildSettings::DeserializeJson(const std::string& json,
                                                    PlumoSpriteAtlasBuildSettings& settings) {
    // The text is parsed before the first setting is assigned. The caller's values act as
    // defaults, so settings should be filled beforehand.
    const Value read = PlumoStudios::JsonUtilities::JsonConvert::Deserialize(json);
    VisitAll([&](std::string_view name, auto member) { FromJson(settings.*member, read[name]); });
}

// --- Pictures

void PlumoSpriteAtlasBuilderTextureInfo::Describe(Type<PlumoSpriteAtlasBuilderTextureInfo>& type) {
    using Self = PlumoSpriteAtlasBuilderTextureInfo;
    type.Field("m_TexturePath", &Self::m_TexturePath);
    type.Field("m_Name", &Self::m_Name);
    type.Field("m_Anchor", &Self::m_Anchor);
    type.Field("m_CustomAnchorX", &Self::m_CustomAnchorX);
    type.Field("m_CustomAnchorY", &Self::m_CustomAnchorY);
    type.Field("m_OverlapVertices", &Self::m_OverlapVertices);
    type.Field("m_IsEmpty", &Self::m_IsEmpty);
}

void PlumoSpriteAtlasBuilderTextureInfo::SetTexturePath(const std::string& path) {
    m_TexturePath = path;
    // Cuts the last extension only: "art/hero.idle.png" gives "hero.idle". A name that was set
    // separately is overwritten.
    m_Name = std::filesystem::path(path).stem();
}

void PlumoSpriteAtlasBuilderTextureListContainer::Describe(
    Type<PlumoSpriteAtlasBuilderTextureListContainer>& type) {
    type.Field("m_TextureInfos", &PlumoSpriteAtlasBuilderTextureListContainer::m_TextureInfos);
}

// Gives the first match in list order. The index holds until the list is sorted or an earlier
// entry is removed.
int PlumoSpriteAtlasBuilderTextureListContainer::FindIndex(
    const std::function<bool(const Info&)>& predicate) const {
    const auto found = std::ranges::find_if(m_TextureInfos, predicate);
    return found == m_TextureInfos.end() ? -1 : int(found - m_TextureInfos.begin());
}

bool PlumoSpriteAtlasBuilderTextureListContainer::Contains(const std::string& path) const {
    // Compares the texts exactly, so two spellings of one path count as different pictures.
    return FindIndex([&](const Info& info) { return info.m_TexturePath == path; }) >= 0;
}

void PlumoSpriteAtlasBuilderTextureListContainer::Remove(const std::function<bool(const Info&)>& predicate) {
    const int index = FindIndex(predicate);
    // Later entries move down by one. Without a match the list stays as it is.
    if (index >= 0) m_TextureInfos.erase(m_TextureInfos.begin() + index);
}

void PlumoSpriteAtlasBuilderTextureListContainer::SortByName() {
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UCollator, decltype(&ucol_close)> order(ucol_open("", &error), ucol_close);
    // Compares runs of digits by their value, so 2 comes before 10, where a comparison by
    // characters would put "10" first.
    ucol_setAttribute(order.get(), UCOL_NUMERIC_COLLATION, UCOL_ON, &error);
    // Entries whose names compare equal keep their order. If ICU has failed, the error code makes
    // each comparison return equal, so the list stays unsorted.
    std::ranges::stable_sort(
        m_TextureInfos,
        [&](const std::string& a, const std::string& b) {
            return ucol_strcollUTF8(order.get(), a.data(), int32_t(a.size()), b.data(), int32_t(b.size()),
                                    &error) < 0;
        },
        &Info::m_Name);
}

void PlumoSpriteAtlasBuilderTextureListContainer::SetOverlapForAll(bool overlaps) {
    for (Info& info : m_TextureInfos) info.m_OverlapVertices = overlaps;
}

// --- Results

void AtlasBuilderResolutionAtlas::Describe(Type<AtlasBuilderResolutionAtlas>& type) {
    type.Field("m_Wastage", &AtlasBuilderResolutionAtlas::m_Wastage);
    type.Field("m_Width", &AtlasBuilderResolutionAtlas::m_Width);
    type.Field("m_Height", &AtlasBuilderResolutionAtlas::m_Height);
}

std::string AtlasBuilderResolutionAtlas::ToString() const {
    // The wastage is a percentage already and is not scaled: 12.5 prints as "12.50%".
    return Format("{0} x {1}, {2:F2}% of wastage", m_Width, m_Height, m_Wastage);
}

void AtlasBuilderResolution::Describe(Type<AtlasBuilderResolution>& type) {
    DescribeFields(type);
    type.Field("m_Atlases", &AtlasBuilderResolution::m_Atlases);
    type.Field("m_Reuse", &AtlasBuilderResolution::m_Reuse);
}

void PlumoSpriteAtlasBuilder::Describe(Type<PlumoSpriteAtlasBuilder>& type) {
    using Self = PlumoSpriteAtlasBuilder;
    type.Inherits<Component>();
    type.Field("m_TextureInfoContainer", &Self::m_TextureInfoContainer);
    type.Field("m_TextureGroupInfoContainers", &Self::m_TextureGroupInfoContainers);
    type.Field("m_Resolutions", &Self::m_Resolutions);
    // The legacy fields keep their "m_" names directly on the builder, beside m_Settings, which
    // stores the same settings under the shortened names.
    VisitLegacy([&](std::string_view name, auto member) { type.Field(name, member); });
    type.Field("m_Settings", &Self::m_Settings);
    type.Field("m_FinalAtlasWidth", &Self::m_FinalAtlasWidth);
    type.Field("m_FinalAtlasHeight", &Self::m_FinalAtlasHeight);
    type.Field("m_FinalAtlasWastage", &Self::m_FinalAtlasWastage);
    type.Field("m_AtlasData", &Self::m_AtlasData);
    type.Field("m_AtlasMaterials", &Self::m_AtlasMaterials);
    type.Field("m_AtlasTextures", &Self::m_AtlasTextures);
}

// Can be called again: a resolution is added only to an empty list. Setting the flag also means
// that OnBeforeSerialize will no longer copy, so legacy values that have not moved by then stay
// out of m_Settings.
void PlumoSpriteAtlasBuilder::Initialize() {
    if (m_Resolutions.empty()) m_Resolutions.emplace_back();
    m_Settings.IsInitialized = true;
}

void PlumoSpriteAtlasBuilder::OnBeforeSerialize() {
    // exchange sets the flag and returns its former value, so the copy below runs once at most.
    if (std::exchange(m_Settings.IsInitialized, true)) return;
    // Assigns just the base part of the record. Settings that the legacy struct lacks, such as
    // UseDithering, keep their values.
    static_cast<AtlasLegacySettings&>(m_Settings) = *this;
}

} // namespace Plumo
