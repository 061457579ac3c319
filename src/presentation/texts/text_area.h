#pragma once
// A paragraph laid out word by word, each an object of its own. In the text, separated by spaces:
//
//     /          a new line             ^Word   the line is indented from here on
//     @Word      bold                   #2      the picture number 2 of m_TextObjects
//
// A word beginning with "/" is a line break, whatever follows in it.
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class BoxCollider;
class Renderer;
class Shader;
class Template;
} // namespace engine

namespace Plumo {

class TextArea : public engine::Component {
public:
    static void Describe(engine::Type<TextArea>& type);

    std::string defaultText;
    float m_CharacterSize = 1; // the scale of every word
    engine::Color m_LetterColor{0, 0, 0, 1};
    float m_LineHeight = 50;
    bool m_UseMultipleSpaces = false; // for the artist's tools, as is the next one
    engine::Color textColor{0, 0, 0, 1};
    engine::Vector3 boldTextOffset{0};
    std::vector<engine::Ref<engine::SceneObject>> m_TextObjects; // shown only where the text places them
    bool m_AlignCenter = false; // each line's middle then stands where the lines begin
    float m_TextObjectOffsetY = 0;
    // Words and pictures drawn with these are cut off above and below the two marks.
    std::shared_ptr<const engine::Shader> m_ClippingTextMeshShader, m_ClippingImageShader;
    engine::Ref<engine::SceneObject> m_ClippingShaderTop, m_ClippingShaderBottom;
    std::shared_ptr<engine::Template> m_NormalTextPrefab, m_BoldTextPrefab; // each with a text mesh
    engine::Ref<engine::BoxCollider> m_TextBounds;                          // as wide as the lines may get

    void SetText(const std::string& newText);
    float GetFlowTextHeight() const { return m_LineHeight * float(m_LineCount + 1); }

    void OnCreate() override;

protected:
    virtual std::string ParseAndReplaceText(const std::string& text) { return text; }
    virtual void LoadDefaultText() { m_Text = defaultText; }
    virtual float GetLineBreakIndentation() const { return 0; } // of a wrapped line
    virtual void Build();

    std::string m_Text;
    float m_WordSpacing = 1;

private:
    struct Cursor { // where the next word goes
        engine::SceneObject* Line = nullptr;
        int Index = 0; // 0, -1, -2, ...
        float X = 0;
        float Indentation = 0;
        float Spacing = 0; // behind that word
    };
    void NewLine(Cursor& cursor, int index);
    void PlaceWord(Cursor& cursor, std::string word);
    void PlacePicture(Cursor& cursor, const std::string& word);
    void AlignCenter();
    void Clip(engine::Renderer& renderer, const std::shared_ptr<const engine::Shader>& shader) const;
    void RemoveLines();
    float WidthOf(const engine::SceneObject& object) const; // in this object's units
    float BoxWidth() const;

    std::vector<engine::Ref<engine::SceneObject>> m_Lines;
    int m_LineCount = 0;
};

} // namespace Plumo
