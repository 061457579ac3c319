/*
 * Turns a long text into one pooled element per line: a text, or a picture where the line holds an
 * image tag. SetContent gives the earlier elements back to their pools, takes new ones line by
 * line and then forces a layout rebuild, whose end OnLayoutCompleted passes on. Both pools share a
 * base that names each new instance and sets its layer, while the subclass adds the graphic.
 * Content that arrives before OnCreate waits in m_PendingContent.
 */
#include "ui/texts/text_content.h"

#include "core/texts/text.h"
#include "ui/controls/images.h"

#include <optional>
#include <utility>

namespace PlumoStudios::PlumoUI {

REGISTER_TYPE(PLUITextPool)
REGISTER_TYPE(PLUIImagePool)
REGISTER_TYPE(PLUITextContent)

// --- Pools

void PLUIPool::Describe(engine::Type<PLUIPool>& type) {
    type.Inherits<GameObjectPool>();
    type.Field("m_RaycastTarget", &PLUIPool::m_RaycastTarget);
    type.Field("m_FillInterval", &PLUIPool::m_FillInterval);
    type.Field("m_FillCount", &PLUIPool::m_FillCount);
    type.Field("m_InstanceName", &PLUIPool::m_InstanceName);
}

void PLUIPool::OnCreate() {
    GameObjectPool::OnCreate();
    SetContainerName(std::string(GetType().Name));
    // The callback is added before the fill starts, so that the instances made by the fill are set
    // up too.
    Objects().ActionOnCreate.Add(this, &PLUIPool::OnInstanceCreated);
    TemporalFill(m_FillCount, m_FillInterval);
}

void PLUIPool::OnInstanceCreated(const Instance& instance) {
    instance->SetName(m_InstanceName);
    instance->SetLayer(Owner().Layer());
    AddGraphic(*instance).SetAcceptsTouches(m_RaycastTarget);
}

void PLUITextPool::Describe(engine::Type<PLUITextPool>& type) {
    type.Inherits<PLUIPool>();
    type.Field("m_FontData", &PLUITextPool::m_FontData);
    type.Field("m_Color", &PLUITextPool::m_Color);
}

// A text takes the font and colour that the pool holds when it is created; a later SetFontData
// doesn't reach it.
engine::Graphic& PLUITextPool::AddGraphic(engine::SceneObject& instance) {
    auto& text = instance.AddComponent<PLUIText>();
    text.SetFontData(m_FontData);
    text.SetColor(m_Color);
    return text;
}

// The new colour is kept for texts still to be created. Those under the container got theirs at
// creation, so they are recoloured here.
void PLUITextPool::SetStyle(PLUIStyleResource* style) {
    if (!style) return;
    m_Color = ToColor(style->TextColor());
    if (!Container()) return;
    for (PLUIText* text : Container()->FindAllInChildren<PLUIText>(true)) text->SetColor(m_Color);
}

void PLUIImagePool::Describe(engine::Type<PLUIImagePool>& type) {
    type.Inherits<PLUIPool>();
    type.Field("m_PreserveAspect", &PLUIImagePool::m_PreserveAspect);
}

engine::Graphic& PLUIImagePool::AddGraphic(engine::SceneObject& instance) {
    auto& image = instance.AddComponent<PLUIImage>();
    image.SetPreservesAspect(m_PreserveAspect);
    return image;
}

// --- Lines

// The path in <img src="..."/>, in any letter case and with either quote; nothing when the line has no such tag.
static std::optional<std::string_view> ImagePathIn(std::string_view line) {
    constexpr std::string_view BEGIN = "<img src=";
    // The strict bound leaves at least one character after BEGIN, so rest[0] can be read.
    for (size_t at = 0; at + BEGIN.size() < line.size(); ++at) {
        if (!Plumo::EqualsIgnoringCase(line.substr(at, BEGIN.size()), BEGIN)) continue;
        std::string_view rest = line.substr(at + BEGIN.size());
        if (rest[0] != '"' && rest[0] != '\'') continue;
        // Either quote ends the path, whichever one began it, so a path can't contain quotes.
        const size_t end = rest.find_first_of("\"'", 1);
        if (end == rest.npos) continue;
        const std::string_view path = rest.substr(1, end - 1);
        rest.remove_prefix(end + 1);
        // When only blanks or nothing follow, the search gives npos, and remove_prefix must not go
        // beyond the end.
        rest.remove_prefix(std::min(rest.find_first_not_of(" \t\r"), rest.size()));
        if (rest.starts_with("/>")) return path;
    }
    return std::nullopt;
}

// Only a dot after the last slash counts: "Credits/Logo.png" becomes "Credits/Logo", while
// "Credits/v1.2/Logo" stays whole.
static std::string WithoutExtension(std::string_view path) {
    const size_t slash = path.rfind('/'), dot = path.rfind('.');
    const bool hasExtension = dot != path.npos && (slash == path.npos || dot > slash);
    return std::string(hasExtension ? path.substr(0, dot) : path);
}

void PLUITextContent::Describe(engine::Type<PLUITextContent>& type) {
    type.Inherits<Component>();
    type.Field("m_TextAlignment", &PLUITextContent::m_TextAlignment);
    type.Field("m_FontData", &PLUITextContent::m_FontData);
    type.Field("m_ImagePool", &PLUITextContent::m_ImagePool);
    type.Field("m_TextPool", &PLUITextContent::m_TextPool);
}

void PLUITextContent::OnCreate() {
    // SetContent takes this reference as the sign that OnCreate has run, so it must be set before
    // the pending content is passed on below.
    m_CanvasElementEvents = &Owner().GetOrAddComponent<CanvasElementEvents>();
    // m_TextAlignment replaces the alignment in m_FontData. The pool needs the font before pending
    // content makes it create texts.
    m_FontData.m_Align = m_TextAlignment;
    if (m_TextPool) m_TextPool->SetFontData(m_FontData);
    if (!m_PendingContent.empty()) SetContent(std::exchange(m_PendingContent, {}));
}

void PLUITextContent::OnEnable() {
    m_CanvasElementEvents->LayoutCompleted.Replace(this, &PLUITextContent::OnLayoutCompleted);
}

void PLUITextContent::OnDisable() {
    if (m_CanvasElementEvents)
        m_CanvasElementEvents->LayoutCompleted.Remove(this, &PLUITextContent::OnLayoutCompleted);
}

void PLUITextContent::ClearExistingContent() {
    for (Plumo::GameObjectPoolTag* tag : Owner().FindAllInChildren<Plumo::GameObjectPoolTag>(true))
        if (tag->Owner().Parent() == &Owner())
            tag->Release(); // deeper below, the pools may keep free elements
}

engine::SceneObject& PLUITextContent::AddFromPool(Plumo::GameObjectPool& pool) {
    engine::SceneObject& element = *pool.Objects().Get();
    element.SetParent(&Owner(), false);
    return element;
}

void PLUITextContent::SetContent(const std::string& value) {
    // Only the latest value is kept when this is called several times before OnCreate.
    if (!m_CanvasElementEvents) {
        m_PendingContent = value;
        return;
    }
    ClearExistingContent();
    // The condition looks at the whole value, not at the rest, so a final line break still gives
    // an empty last line: "A\n\nB\n" makes four texts, the second and fourth being a space.
    for (std::string_view rest = value; !value.empty();) {
        const size_t end = rest.find('\n');
        const std::string_view line = rest.substr(0, end);
        // A line with a tag gives only the picture, and other words on it are dropped. Without a
        // path, a texture or an image pool it gives nothing, rather than showing the tag.
        if (const auto path = ImagePathIn(line)) {
            auto texture = path->empty() ? nullptr : engine::Texture::LoadResource(WithoutExtension(*path));
            if (texture && m_ImagePool) {
                engine::SceneObject& element = AddFromPool(*m_ImagePool);
                const auto sprite = Texture2DExtensions::ToSprite(texture);
                // Without a slash, npos + 1 wraps to 0 and the whole name is taken.
                element.SetName(sprite->Name.substr(sprite->Name.rfind('/') + 1));
                element.FindComponent<PLUIImage>()->SetSprite(sprite);
            }
        } else if (m_TextPool) {
            AddFromPool(*m_TextPool)
                .FindComponent<PLUIText>()
                ->SetValue(line.empty() ? " " : std::string(line)); // as high as a line
        }
        if (end == rest.npos) break;
        rest.remove_prefix(end + 1);
    }
    m_CanvasElementEvents->ForceRebuild();
}

} // namespace PlumoStudios::PlumoUI
