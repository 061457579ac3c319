#pragma once
// Fits a text into the box collider of its object: several lines that wrap and shrink until they fit, or one
// line that shrinks to the box's width.
#include "engine/graphics/text_mesh.h"
#include "engine/objects/component.h"
#include "engine/objects/event.h"
#include "engine/objects/vectors.h"

#include <optional>
#include <string>

namespace Plumo {

// How large a text mesh draws a text, in the world.
class TextSizeCalculator {
public:
    explicit TextSizeCalculator(engine::TextMesh& textMesh)
        : m_TextMesh(&textMesh) {}
    float Width() const; // of the present text
    float Height() const;
    float GetTextWidth(const std::string& text) const; // of its widest line

private:
    engine::Ref<engine::TextMesh> m_TextMesh;
};

class BoundedText : public engine::Component {
public:
    static void Describe(engine::Type<BoundedText>& type);

    bool m_IsMultiline = false;
    float m_CharacterSizeMin = 0.02f;
    float m_MultilineCharacterSizeStep = 0.5f; // by which it shrinks; 0 goes to the smallest at once
    engine::Color m_TextColor{0, 0, 0, 1};
    bool m_IgnoreTextColor = false; // the text keeps the colour it has

    const std::string& CurrentText() const { return m_CurrentText; }      // as it was fitted
    float DefaultCharacterSize() const { return m_DefaultCharacterSize; } // from which each fit begins
    void SetDefaultCharacterSize(float size) { m_DefaultCharacterSize = size; }
    engine::Event<> OnTextRefreshed; // after every fit

    virtual void UpdateText(const std::string& text);
    void SetTextColor(const engine::Color& color, bool useMaterialColor = true);
    void ForceRefresh(); // fits the text anew, after its font or its box changed

    void OnStart() override { Initialize(); }
    void OnLateFrame() override; // fits text that other code has set in the text mesh

protected:
    virtual std::string ParseAndReplaceText(const std::string& text) { return text; }
    void Initialize();
    void Refresh();

private:
    void SetWrappedText(const std::string& text, float width);
    void BalanceLines(float width);

    engine::Ref<engine::TextMesh> m_TextMesh;
    std::optional<TextSizeCalculator> m_TextSizeCalculator;
    float m_DefaultCharacterSize = 0;
    std::string m_UnwrappedText; // before it was broken into lines
    std::string m_CurrentText;
    bool m_IsInitialized = false;
};

} // namespace Plumo
