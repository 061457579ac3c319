/*
 * Lays out a paragraph as separate scene objects: an object for each line and, under it, a copy of
 * a prefab for each word. OnCreate measures the width of a space, then Build cuts the text into
 * words and passes a Cursor from one placing method to the next, which holds the line, the
 * distance used and the indentation. SetText runs Build again with the spacing measured in
 * OnCreate, so OnCreate has to come first.
 */
#include "presentation/texts/text_area.h"

#include "engine/graphics/collider.h"
#include "engine/graphics/text_mesh.h"
#include "engine/objects/log.h"
#include "engine/objects/scenes.h"
#include "presentation/texts/line_breaks.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(TextArea)

void TextArea::Describe(engine::Type<TextArea>& type) {
    type.Inherits<Component>();
    type.Requires<engine::BoxCollider>();
    type.Field("defaultText", &TextArea::defaultText);
    type.Field("m_CharacterSize", &TextArea::m_CharacterSize);
    type.Field("m_LetterColor", &TextArea::m_LetterColor);
    type.Field("m_LineHeight", &TextArea::m_LineHeight);
    type.Field("m_UseMultipleSpaces", &TextArea::m_UseMultipleSpaces);
    type.Field("textColor", &TextArea::textColor);
    type.Field("boldTextOffset", &TextArea::boldTextOffset);
    type.Field("m_TextObjects", &TextArea::m_TextObjects);
    type.Field("m_AlignCenter", &TextArea::m_AlignCenter);
    type.Field("m_TextObjectOffsetY", &TextArea::m_TextObjectOffsetY);
    type.Field("m_ClippingTextMeshShader", &TextArea::m_ClippingTextMeshShader);
    type.Field("m_ClippingImageShader", &TextArea::m_ClippingImageShader);
    type.Field("m_ClippingShaderTop", &TextArea::m_ClippingShaderTop);
    type.Field("m_ClippingShaderBottom", &TextArea::m_ClippingShaderBottom);
    type.Field("m_NormalTextPrefab", &TextArea::m_NormalTextPrefab);
    type.Field("m_BoldTextPrefab", &TextArea::m_BoldTextPrefab);
    type.Field("m_TextBounds", &TextArea::m_TextBounds);
}

// --- Widths

static engine::Bounds BoundsOf(const engine::SceneObject& object) {
    engine::Bounds bounds;
    for (const engine::Renderer* renderer : object.FindAllInChildren<engine::Renderer>(true))
        bounds.Add(renderer->WorldBounds());
    return bounds;
}

// Renderers report world widths, while the layout counts in the owner's units: 300 in the world
// under a scale of 2 is 150 here.
float TextArea::WidthOf(const engine::SceneObject& object) const {
    return BoundsOf(object).Size().x / Owner().Scale().x;
}

float TextArea::BoxWidth() const { return m_TextBounds->WorldBounds().Size().x / Owner().Scale().x; }

// A space alone has no visible width: measures what it adds between two letters.
static float WordSpacing(engine::SceneObject& word, const auto& widthOf) {
    auto* text = word.FindInChildren<engine::TextMesh>(true);
    text->SetText("a");
    const float letter = widthOf(word);
    text->SetText("a a");
    // With a letter 10 wide and "a a" 26 wide, the space is 6.
    return widthOf(word) - 2 * letter;
}

void TextArea::OnCreate() {
    // Removes a preview that is only for the artist.
    engine::DestroyNow(FindComponent<engine::TextMesh>());
    engine::DestroyNow(FindComponent<engine::MeshRenderer>());

    engine::SceneObject& sample = engine::Instantiate(*m_NormalTextPrefab, &Owner());
    // The same scale as PlaceWord gives its words, or the measured space wouldn't fit them.
    sample.SetLocalScale(engine::Vector3(m_CharacterSize));
    m_WordSpacing = WordSpacing(sample, [this](const engine::SceneObject& word) { return WidthOf(word); });
    engine::DestroyNow(&sample);

    LoadDefaultText();
    Build();

    auto& box = *FindComponent<engine::BoxCollider>();
    const engine::Vector3 center = box.Center(), size = box.Size();
    // Needs the line count, so it comes after Build. Two lines of height 50 give 150 and a centre
    // at -25: the box reaches from 50, one line height above the first line, down to -100.
    const float height = GetFlowTextHeight();
    box.SetBox({center.x, m_LineHeight - height / 2, center.z}, {BoxWidth(), height, size.z});
}

void TextArea::SetText(const std::string& newText) {
    m_Text = newText;
    Build();
}

// --- Layout

void TextArea::RemoveLines() {
    // Placed pictures hang under their lines. They go back to the owner before those lines are
    // destroyed, and stay hidden until the new text places them.
    for (const auto& picture : m_TextObjects) {
        if (!picture) continue;
        picture->SetParent(&Owner());
        picture->SetActive(false);
    }
    for (const auto& line : m_Lines) engine::DestroyNow(line.Get());
    m_Lines.clear();
    m_LineCount = 0;
}

void TextArea::NewLine(Cursor& cursor, int index) {
    ++m_LineCount;
    engine::SceneObject& line = engine::SceneObject::Create("Line" + std::to_string(index), &Owner());
    line.SetLayer(Owner().Layer());
    line.SetLocalPosition({-BoxWidth() / 2, 0, 0});
    m_Lines.push_back(&line);
    // Sets X, Indentation and Spacing back to 0, so an indentation ends with its line, even when a
    // word wraps.
    cursor = {&line, index};
}

void TextArea::Build() {
    m_Text = ParseAndReplaceText(m_Text);
    RemoveLines();
    Cursor cursor;
    NewLine(cursor, 0);
    for (size_t begin = 0; begin <= m_Text.size();) {
        // Zero-width spaces separate words, too.
        constexpr std::string_view MARK = LocalizedTextUtility::ZERO_WIDTH_SPACE;
        const size_t mark = m_Text.find(MARK, begin);
        // A search that finds nothing gives npos, the largest size_t, so the end of the text wins.
        // In "ab cd" the words end at 2 and 5; begin then becomes 6, past the size, and the loop
        // stops.
        const size_t end = std::min({m_Text.find_first_of(" \n", begin), mark, m_Text.size()});
        std::string word = m_Text.substr(begin, end - begin);
        begin = end + (end == mark ? MARK.size() : 1);
        // The gap behind this word: a newline counts as a space, a zero-width space as nothing.
        cursor.Spacing = end == mark ? 0 : m_WordSpacing;
        if (word.starts_with('/')) {
            NewLine(cursor, cursor.Index - 1);
            continue;
        }
        // The rest of the word still goes through the tests below, so "^@Word" is both indented
        // and bold.
        if (word.starts_with('^')) {
            word.erase(0, 1);
            cursor.Indentation = 4 * m_WordSpacing;
        }
        if (word.empty())
            cursor.X += cursor.Spacing;
        else if (word.starts_with('#'))
            PlacePicture(cursor, word);
        else
            PlaceWord(cursor, std::move(word));
    }
    if (m_AlignCenter) AlignCenter();
}

void TextArea::PlacePicture(Cursor& cursor, const std::string& word) {
    // Reads one digit: "#12" means picture 1. A character below '0' turns into a huge size_t and,
    // like a lone "#", fails the range test.
    const size_t number = word.size() > 1 ? size_t(word[1] - '0') : m_TextObjects.size();
    engine::SceneObject* picture = number < m_TextObjects.size() ? m_TextObjects[number].Get() : nullptr;
    if (!picture) {
        engine::Log::Warning(Name() + ": the text asks for a picture that isn't there: " + word);
        return;
    }
    picture->SetActive(true);
    picture->SetParent(cursor.Line);
    const float width = WidthOf(*picture);
    // A picture is positioned by its middle: at 100 with a width of 40 it stands at 120. It isn't
    // wrapped, however far it reaches.
    picture->SetLocalPosition({cursor.Indentation + cursor.X + width / 2,
                               m_LineHeight * float(cursor.Index) + m_TextObjectOffsetY, 0});
    for (engine::Renderer* renderer : picture->FindAllInChildren<engine::Renderer>(true))
        Clip(*renderer, m_ClippingImageShader);
    cursor.X += cursor.Spacing + width;
}

void TextArea::PlaceWord(Cursor& cursor, std::string text) {
    const bool isBold = text.starts_with('@');
    if (isBold) text.erase(0, 1);
    engine::SceneObject& word =
        engine::Instantiate(isBold ? *m_BoldTextPrefab : *m_NormalTextPrefab, cursor.Line);
    word.SetLocalPosition({cursor.Indentation + cursor.X, m_LineHeight * float(cursor.Index), 0});
    word.SetLocalScale(engine::Vector3(m_CharacterSize));
    word.SetLayer(Owner().Layer(), true);
    word.FindInChildren<engine::TextMesh>(true)->SetText(std::move(text));
    auto* renderer = word.FindInChildren<engine::Renderer>(true);
    renderer->SetColor(m_LetterColor);

    // The space behind the word counts in the wrap test: with 350 used, a word of 46 and a space
    // of 6 wrap in a box of 400.
    const float advance = cursor.Spacing + WidthOf(word);
    cursor.X += advance;
    if (cursor.Indentation + cursor.X > BoxWidth()) {
        NewLine(cursor, cursor.Index - 1);
        cursor.Indentation = GetLineBreakIndentation();
        cursor.X = advance;
        word.SetParent(cursor.Line);
        word.SetLocalPosition({cursor.Indentation, m_LineHeight * float(cursor.Index), 0});
    }
    // Comes after the wrap, which sets the position afresh and would undo the offset.
    if (isBold) {
        word.SetLocalPosition(word.LocalPosition() + boldTextOffset);
        cursor.X += boldTextOffset.x;
    }
    Clip(*renderer, m_ClippingTextMeshShader);
}

void TextArea::AlignCenter() {
    // Works in world units: an owner at 0 with a box of 400 gives -200. A line from -200 to 0 has
    // its centre at -100 and so moves 100 to the left.
    const float middle = Owner().Position().x - m_TextBounds->WorldBounds().Size().x / 2;
    for (const auto& line : m_Lines) {
        const engine::Bounds bounds = BoundsOf(*line);
        // A line without renderers, as between the breaks of "/ /", has no centre to move.
        if (bounds.IsEmpty()) continue;
        line->SetPosition(line->Position() + engine::Vector3(middle - bounds.Center().x, 0, 0));
    }
}

// Without a shader the renderer is left as it is. The heights of the marks are read here once;
// when the marks move, the text follows only at the next Build.
void TextArea::Clip(engine::Renderer& renderer, const std::shared_ptr<const engine::Shader>& shader) const {
    const auto& material = shader ? renderer.OwnMaterial() : nullptr;
    if (!material) return;
    material->SetShader(shader);
    material->SetFloat("_PositionTop", m_ClippingShaderTop->Position().y);
    material->SetFloat("_PositionBottom", m_ClippingShaderBottom->Position().y);
}

} // namespace Plumo
