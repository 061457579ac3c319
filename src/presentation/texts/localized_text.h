#pragma once
// Localized texts and sprites, which update at once when the language changes. Without the localisation
// service they keep their present content.
//
//     { "type": "TextMesh" }, { "type": "BoxCollider", "m_Size": [400, 60] },
//     { "type": "LocalizedText", "m_LocalizedKey": "OK" }, { "type": "LocalizedFontText" }
#include "localization/localization_service.h"
#include "presentation/texts/bounded_text.h"
#include "presentation/texts/text_area.h"

#include <optional>

namespace Plumo {

class PlumoSprite;

class LocalizedText : public BoundedText {
public:
    static void Describe(engine::Type<LocalizedText>& type);

    std::string m_DefaultText; // for a key without text
    bool m_RefreshTextOnStart = true;

    const std::string& Key() const { return m_LocalizedKey; }
    virtual void SetKey(const std::string& key);
    virtual void RefreshText();

    void OnCreate() override;
    void OnStart() override;

private:
    void OnLocaleUpdated(const Localization::Locales::LocalePtr& locale);
    std::string m_LocalizedKey;
};

// Has a shadow, which is a copy of itself. Switching m_EnableShadow off leaves the shadow where it is.
class LocalizedTextShadow : public LocalizedText {
public:
    static void Describe(engine::Type<LocalizedTextShadow>& type);

    bool m_EnableShadow = false;
    engine::Vector3 m_ShadowOffset{0}; // in the world
    engine::Color m_ShadowColor{0, 0, 0, 1};

    void OnFrame() override;

private:
    LocalizedTextShadow& MakeShadow();
    engine::Ref<LocalizedTextShadow> m_Shadow;
};

class LocalizedTextArea : public TextArea {
public:
    static void Describe(engine::Type<LocalizedTextArea>& type);
    std::string localizedKey;
    void OnCreate() override;

protected:
    void LoadDefaultText() override;

private:
    void OnLocaleUpdated(const Localization::Locales::LocalePtr& locale);
};

// Gives the text on the same object the font, size and position for the language.
class LocalizedFontText : public engine::Component {
public:
    static void Describe(engine::Type<LocalizedFontText>& type);

    std::optional<engine::Vector3> m_DefaultObjectScale; // set with each font; else the scale is left alone

    // Replaces the original size of the text. Has no effect in languages that use the original font.
    void SetCharacterSize(float characterSize);
    void ForceRefresh(); // font and text
    void Refresh();      // the text

    void OnCreate() override;

private:
    void OnLocaleUpdated(const Localization::Locales::LocalePtr&) { ForceRefresh(); }
    void Initialize();
    void UpdateFont();
    const Localization::Assets::LocalizedFont* FindFont() const;
    void Resize(float scale);

    // The text as it was designed; what a language changes always starts from there.
    engine::Ref<engine::TextMesh> m_TextMesh;
    std::shared_ptr<engine::Font> m_InitialFont;
    float m_InitialSize = 0, m_InitialSizeMin = 0;
    engine::Vector3 m_Offset{0}; // the object's present distance from its designed position
    bool m_IsInitialized = false;
};

// Shows the sprite named after the language: "titleZH_HANT", else "titlezh-Hant", else the fallback's.
class LocalizedSprite : public engine::Component {
public:
    static void Describe(engine::Type<LocalizedSprite>& type);

    const std::string& SpriteBaseName() const { return m_SpriteBaseName; }
    std::string m_FallbackLanguage; // behind the base name, as the last resort: "EN"

    void Localize(const std::optional<std::string>& spriteName = {}); // a new base name, if any
    static std::string GetLocalizedName(const std::string& spriteBaseName, bool useOldLocale);

    void OnCreate() override;

private:
    void OnLocaleUpdated(const Localization::Locales::LocalePtr&) { Localize(); }
    engine::Ref<PlumoSprite> m_Sprite;
    std::string m_SpriteBaseName;
};

} // namespace Plumo
