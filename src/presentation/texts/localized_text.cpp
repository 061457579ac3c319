/*
 * Keeps texts, fonts and pictures in step with the current language. The components register for
 * LocaleUpdated when they are created, and their handlers look up what belongs to a key, a font or
 * a base name and pass it on: a text to its fitting, a font to the text mesh, a name to
 * PlumoSprite. LocalizedFontText works from the stored original design and not from its last
 * result, so changes of language don't add up. A shadow is a copy of its text's object, which
 * OnFrame keeps alike.
 */
#include "presentation/texts/localized_text.h"

#include "core/start/core_services.h"
#include "core/texts/dorizuv.h"
#include "core/texts/text.h"
#include "engine/graphics/font.h"
#include "engine/graphics/text_mesh.h"
#include "engine/objects/scenes.h"
#include "localization/localized_text_utility.h"
#include "localization/string_table.h"
#include "presentation/sprites/plumo_sprite.h"

namespace Plumo {

using Localization::Assets::LocalizedFont;
using Localization::Locales::LocalePtr;
using LocalizedTextUtility::GetLocalizedText;

REGISTER_TYPE(LocalizedText)
REGISTER_TYPE(LocalizedTextShadow)
REGISTER_TYPE(LocalizedTextArea)
REGISTER_TYPE(LocalizedFontText)
REGISTER_TYPE(LocalizedSprite)

template <class T> static void ListenToLocale(T* owner, void (T::*handler)(const LocalePtr&)) {
    ILocalizationService::LocaleUpdated.Replace(owner, handler);
}

// --- One text

void LocalizedText::Describe(engine::Type<LocalizedText>& type) {
    type.Inherits<BoundedText>();
    type.Field("m_DefaultText", &LocalizedText::m_DefaultText);
    type.Field("m_LocalizedKey", &LocalizedText::m_LocalizedKey);
    type.Field("m_RefreshTextOnStart", &LocalizedText::m_RefreshTextOnStart);
}

void LocalizedText::OnCreate() { ListenToLocale(this, &LocalizedText::OnLocaleUpdated); }

void LocalizedText::OnStart() {
    BoundedText::OnStart();
    if (m_RefreshTextOnStart) RefreshText();
}

void LocalizedText::OnLocaleUpdated(const LocalePtr&) {
    if (!m_LocalizedKey.empty()) RefreshText(); // without a key, other code has set the text
}

void LocalizedText::SetKey(const std::string& key) {
    m_LocalizedKey = key;
    RefreshText();
}

void LocalizedText::RefreshText() {
    // The empty fallback lets a missing translation be recognised, so that m_DefaultText takes its
    // place; a translation that is itself empty is treated the same way.
    const std::string text = GetLocalizedText(m_LocalizedKey, "");
    UpdateText(text.empty() ? m_DefaultText : text);
}

// --- Its shadow

void LocalizedTextShadow::Describe(engine::Type<LocalizedTextShadow>& type) {
    type.Inherits<LocalizedText>();
    type.Field("m_EnableShadow", &LocalizedTextShadow::m_EnableShadow);
    type.Field("m_ShadowOffset", &LocalizedTextShadow::m_ShadowOffset);
    type.Field("m_ShadowColor", &LocalizedTextShadow::m_ShadowColor);
}

LocalizedTextShadow& LocalizedTextShadow::MakeShadow() {
    engine::SceneObject& copy = engine::Instantiate(Owner(), &Owner());
    engine::DestroyNow(copy.FindComponent<LocalizedFontText>()); // it looks like its text, see OnFrame
    copy.SetPosition(Owner().Position() + m_ShadowOffset);
    copy.SetRotation(Owner().Rotation());
    // The shadow hangs below the object of its text and already inherits that object's scale.
    copy.SetLocalScale(engine::Vector3(1));
    auto& shadow = *copy.FindComponent<LocalizedTextShadow>();
    shadow.SetTextColor(m_ShadowColor, true);
    // The copy has this component too, and would otherwise make a shadow of its own in its
    // OnFrame.
    shadow.m_EnableShadow = false;
    return shadow;
}

void LocalizedTextShadow::OnFrame() {
    if (!m_EnableShadow) {
        m_Shadow = nullptr;
        return;
    }
    if (!m_Shadow) m_Shadow = &MakeShadow();
    // CurrentText already contains the breaks of the fit, so the shadow starts from the same
    // lines.
    if (m_Shadow->CurrentText() != CurrentText()) m_Shadow->UpdateText(CurrentText());
    auto& shadow = *m_Shadow->FindComponent<engine::TextMesh>();
    const auto& text = *FindComponent<engine::TextMesh>();
    shadow.SetFont(text.GetFont());
    // Copied after UpdateText, which fits the shadow by itself and may have left it at another
    // size. It is done in each frame with a shadow, because font and size can change while the
    // text stays the same.
    shadow.SetCharacterSize(text.CharacterSize());
}

// --- A paragraph

void LocalizedTextArea::Describe(engine::Type<LocalizedTextArea>& type) {
    type.Inherits<TextArea>();
    type.Field("localizedKey", &LocalizedTextArea::localizedKey);
}

void LocalizedTextArea::OnCreate() {
    TextArea::OnCreate();
    ListenToLocale(this, &LocalizedTextArea::OnLocaleUpdated);
}

void LocalizedTextArea::OnLocaleUpdated(const LocalePtr&) {
    if (!localizedKey.empty()) SetText(GetLocalizedText(localizedKey, localizedKey));
}

void LocalizedTextArea::LoadDefaultText() {
    m_Text = GetLocalizedText(localizedKey, localizedKey);
    // The key is its own fallback above, so the default text of TextArea serves only when the
    // lookup gives an empty text. The log comes last because it quotes the text then in use.
    if (!m_Text.empty()) return;
    TextArea::LoadDefaultText();
    Dorizuv::Log(
        Format("LocalizedTextArea, LoadDefaultText: \"{0}\", invalid key \"{1}\", using default text "
               "string: \"{2}\"",
               Name(), localizedKey, m_Text));
}

// --- The font

void LocalizedFontText::Describe(engine::Type<LocalizedFontText>& type) {
    type.Inherits<Component>();
    type.Field("m_DefaultObjectScale", &LocalizedFontText::m_DefaultObjectScale);
    // Stored so that a copy knows the original design even after a language has changed the text.
    type.Field("m_InitialFont", &LocalizedFontText::m_InitialFont);
    type.Field("m_InitialSize", &LocalizedFontText::m_InitialSize);
    type.Field("m_InitialSizeMin", &LocalizedFontText::m_InitialSizeMin);
    type.Field("m_Offset", &LocalizedFontText::m_Offset);
}

void LocalizedFontText::OnCreate() {
    Initialize();
    ListenToLocale(this, &LocalizedFontText::OnLocaleUpdated);
}

void LocalizedFontText::Initialize() {
    if (m_IsInitialized) return;
    m_IsInitialized = true;
    m_TextMesh = FindComponent<engine::TextMesh>();
    if (!m_TextMesh) return;
    // A copy brings the design with it. Taking it from the mesh again would apply a language's
    // scale twice: size 1 at a scale of 0.8 stands in the mesh as 0.8 and would become 0.64.
    if (!m_InitialFont) {
        m_InitialFont = m_TextMesh->GetFont() ? m_TextMesh->GetFont() : engine::Font::Default();
        m_InitialSize = m_TextMesh->CharacterSize();
        if (const auto* bounded = FindComponent<BoundedText>())
            m_InitialSizeMin = bounded->m_CharacterSizeMin;
    }
    UpdateFont();
}

const LocalizedFont* LocalizedFontText::FindFont() const {
    const auto* localization = CoreServices::Get<ILocalizationService>();
    if (!m_TextMesh || !localization || !localization->GetLocale()) return nullptr;
    // Asks with the original font, not the one in the mesh, so the answer doesn't depend on the
    // language shown before.
    const LocalizedFont* font = localization->GetFont(localization->GetLocale(), m_InitialFont);
    return font && font->m_Font ? font : nullptr;
}

void LocalizedFontText::UpdateFont() {
    if (!m_TextMesh) return;
    const LocalizedFont* font = FindFont();
    m_TextMesh->SetFont(font ? font->m_Font : m_InitialFont);
    // A language that keeps the original font gets no offset, though its scale still counts.
    const engine::Vector3 offset =
        font && font->m_Font != m_InitialFont ? font->m_Offset : engine::Vector3(0);
    // Takes back the offset applied before as it adds the new one: after 0.1, an offset of 0.3
    // moves the object by 0.2. m_Offset is stored because the position of a copy already includes
    // it.
    Owner().SetLocalPosition(Owner().LocalPosition() + offset - m_Offset);
    m_Offset = offset;
    Resize(font ? font->m_Scale : 1);
}

void LocalizedFontText::Resize(float scale) {
    if (m_DefaultObjectScale) Owner().SetLocalScale(*m_DefaultObjectScale);
    // Has to come before ForceRefresh: if the bounded text is first initialized there, it takes
    // its starting size from the mesh, in place of the one set below.
    m_TextMesh->SetCharacterSize(m_InitialSize * scale);
    auto* bounded = FindComponent<BoundedText>();
    if (!bounded) return;
    bounded->m_CharacterSizeMin = m_InitialSizeMin * scale;
    bounded->SetDefaultCharacterSize(m_InitialSize * scale);
    // The fit starts from the default size and stops at the minimum, so both have to be set by
    // now.
    bounded->ForceRefresh();
}

void LocalizedFontText::SetCharacterSize(float characterSize) {
    Initialize();
    const LocalizedFont* font = FindFont();
    if (!font) return;
    // With the minimum equal to the design size, a bounded text no longer shrinks to its box. The
    // size is meant before scaling: 2 at a scale of 0.9 is shown at 1.8.
    m_InitialSize = m_InitialSizeMin = characterSize;
    Resize(font->m_Scale);
}

void LocalizedFontText::ForceRefresh() {
    Initialize();
    // The font goes first, so that a text fetched by Refresh is measured with the new font.
    UpdateFont();
    Refresh();
}

void LocalizedFontText::Refresh() {
    Initialize();
    auto* text = m_TextMesh ? FindComponent<LocalizedText>() : nullptr;
    if (text && !text->Key().empty()) text->RefreshText();
}

// --- Pictures

void LocalizedSprite::Describe(engine::Type<LocalizedSprite>& type) {
    type.Inherits<Component>();
    type.Requires<PlumoSprite>();
    type.Field("m_SpriteBaseName", &LocalizedSprite::m_SpriteBaseName);
    type.Field("m_FallbackLanguage", &LocalizedSprite::m_FallbackLanguage);
}

void LocalizedSprite::OnCreate() {
    m_Sprite = FindComponent<PlumoSprite>();
    Localize();
    ListenToLocale(this, &LocalizedSprite::OnLocaleUpdated);
}

std::string LocalizedSprite::GetLocalizedName(const std::string& spriteBaseName, bool useOldLocale) {
    const auto* localization = CoreServices::Get<ILocalizationService>();
    const LocalePtr locale = localization ? localization->GetLocale() : nullptr;
    // Without a locale the base name stands alone, with no language behind it.
    if (!locale) return spriteBaseName;
    using Localization::IO::XmlContentProvider;
    return spriteBaseName + (useOldLocale ? XmlContentProvider::GetPlumoLocaleID(*locale) : locale->ID());
}

void LocalizedSprite::Localize(const std::optional<std::string>& spriteName) {
    // Kept, so that a later change of language builds on the new name.
    if (spriteName) m_SpriteBaseName = *spriteName;
    if (!m_Sprite || m_SpriteBaseName.empty()) return;
    std::string name = GetLocalizedName(m_SpriteBaseName, true);
    const PlumoSpriteAtlasData* atlas = m_Sprite->AtlasData();
    // Tries the name with the ID from GetPlumoLocaleID, then the one with the locale's own ID,
    // then the fallback language: "Logo_" with the fallback "en" ends as "Logo_en". That last name
    // is not looked up here, and without an atlas the first is passed on unchecked.
    if (atlas && atlas->IndexOf(name) < 0) {
        name = GetLocalizedName(m_SpriteBaseName, false);
        if (atlas->IndexOf(name) < 0 && !m_FallbackLanguage.empty())
            name = m_SpriteBaseName + m_FallbackLanguage;
    }
    m_Sprite->SwitchSprite(name);
}

} // namespace Plumo
