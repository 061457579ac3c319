/*
 * Builds credit lines from an XML list and moves them upwards through a window of the scene.
 * StartCredits() loads the list once, clears what is left of an earlier run and creates the first
 * lines; OnFrame() then scrolls or flings them according to m_Scrolling. AutoScroll() exchanges
 * lines while it runs: one that passes the top limit goes, and the next entry, found by
 * m_CreditsInfoNextIndex, joins below. When no line is left, End() reports it and may begin again.
 * A touch stops the movement, drags the lines and decides on release how they go on.
 */
#include "menus/credits.h"

#include "core/texts/text.h"
#include "engine/graphics/material.h"
#include "engine/graphics/text_mesh.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/numbers.h"
#include "engine/objects/resources.h"

#include <algorithm>
#include <pugixml.hpp>
#include <utility>

namespace Plumo {

using namespace engine;
using TextType = CreditsInfo::TextType;

REGISTER_TYPE(Credits)

void Credits::Describe(Type<Credits>& type) {
    type.Inherits<Component>();
    type.Field("m_FileName", &Credits::m_FileName);
    type.Field("m_CreditsTextLineObj", &Credits::m_CreditsTextLineObj);
    type.Field("m_ImageObjects", &Credits::m_ImageObjects);
    type.Field("m_TopLimitTransform", &Credits::m_TopLimitTransform);
    type.Field("m_BottomLimitTransform", &Credits::m_BottomLimitTransform);
    type.Field("m_TopClipLimitTransform", &Credits::m_TopClipLimitTransform);
    type.Field("m_BottomClipLimitTransform", &Credits::m_BottomClipLimitTransform);
    type.Field("m_ScrollSpeed", &Credits::m_ScrollSpeed);
    type.Field("m_SectionNameTextSize", &Credits::m_SectionNameTextSize);
    type.Field("m_HeadingTextSize", &Credits::m_HeadingTextSize);
    type.Field("m_NameTextSize", &Credits::m_NameTextSize);
    type.Field("m_CopyrightTextSize", &Credits::m_CopyrightTextSize);
    type.Field("m_TextColor", &Credits::m_TextColor);
    type.Field("m_IsAutoScroll", &Credits::m_IsAutoScroll);
    type.Field("m_IsLooping", &Credits::m_IsLooping);
    type.Field("m_ClippingTextMeshShader", &Credits::m_ClippingTextMeshShader);
    type.Field("m_ClippingImageShader", &Credits::m_ClippingImageShader);
    type.Field("m_TouchPriority", &Credits::m_TouchPriority);
    type.Field("m_NumLinesToScroll", &Credits::m_NumLinesToScroll);
}

// --- The text

static CreditsInfo ReadInfo(const pugi::xml_node& text) {
    // An absent attribute yields an empty string, so no case below matches and the entry stays a
    // Name.
    const std::string_view type = text.attribute("type").value();
    CreditsInfo info{text.text().get()};
    if (type == "sectionTitle") info.m_TextType = TextType::SectionTitle;
    if (type == "heading") info.m_TextType = TextType::Heading;
    if (type == "copyright") info.m_TextType = TextType::Copyright;
    // The element's text is an index here: "2" becomes an empty text with image index 2.
    if (type == "image") info = {"", ParseInt(info.m_Text), TextType::Image};
    return info;
}

void Credits::Load() {
    // Set before anything is read, so a missing or malformed file isn't tried again; the list then
    // stays empty.
    if (std::exchange(m_IsLoaded, true)) return;
    const auto texts = Resources::LoadTexts("XML/Credits/EN/" + m_FileName);
    pugi::xml_document document;
    if (texts.empty() || !document.load_string(texts.front()->Text.c_str())) return;
    const auto read = [this](const pugi::xml_node& section) {
        for (const pugi::xml_node& text : section.children("text"))
            m_CreditsInfoList.push_back(ReadInfo(text));
    };
    const auto sections = document.select_nodes("//section");
    for (const pugi::xpath_node& section : sections) read(section.node());
    // A file without sections may hold its texts directly below the root.
    if (sections.empty()) read(document.document_element());
}

void Credits::ConsoleLog() const {
    for (const CreditsInfo& info : m_CreditsInfoList) {
        Log::Info("-----------------------------------------------");
        Log::Info("|----- Type: " + std::string(NameOf(info.m_TextType)));
        Log::Info("|------- Text : " + info.m_Text);
        Log::Info("-----------------------------------------------");
    }
}

// --- Lines

float Credits::HeightOf(const SceneObject& line) {
    // Needs the BoxCollider that CreateLine() adds, so it works only for lines made there.
    return line.FindComponent<BoxCollider>()->WorldBounds().Size().y;
}

static void SetHeight(SceneObject& line, float height) {
    const Vector3 position = line.Position();
    line.SetPosition({position.x, height, position.z});
}

SceneObject& Credits::CreateLine(const CreditsInfo& info) const {
    const bool isImage = info.m_TextType == TextType::Image;
    // An image index outside m_ImageObjects makes at() throw; a negative one does too, since
    // size_t turns it into a huge number.
    SceneObject& line = Instantiate(
        isImage ? *m_ImageObjects.at(size_t(info.m_ImageIndex)) : *m_CreditsTextLineObj, &Owner());
    line.SetLayer(Owner().Layer(), true);
    if (auto* text = line.FindComponent<TextMesh>(); text && !isImage) {
        // Indexed by TextType, so the order must be that of the enumerators. Image would be index
        // 4, past the end, and is kept out by the condition above.
        const float sizes[] = {m_SectionNameTextSize, m_HeadingTextSize, m_NameTextSize, m_CopyrightTextSize};
        text->SetCharacterSize(sizes[size_t(info.m_TextType)]);
        text->SetText(info.m_Text);
    }
    // Added after the text and its size are set, because HeightOf() takes the line's height from
    // this box.
    auto& box = line.AddComponent<BoxCollider>();
    // Leaves some space around an image: one 10 units high counts as 12.
    if (isImage) box.SetSize(box.Size() * Vector3(1, 1.2f, 1));
    auto* renderer = line.FindComponent<Renderer>();
    if (!renderer || !renderer->OwnMaterial()) return line;
    Material& material = *renderer->OwnMaterial();
    material.SetShader(isImage ? m_ClippingImageShader : m_ClippingTextMeshShader);
    if (!isImage) material.SetMainColor(m_TextColor);
    // The clip heights are copied into the material once, so moving the limit objects later
    // doesn't change lines that already exist.
    if (m_TopClipLimitTransform) material.SetFloat("_PositionTop", m_TopClipLimitTransform->Position().y);
    if (m_BottomClipLimitTransform)
        material.SetFloat("_PositionBottom", m_BottomClipLimitTransform->Position().y);
    return line;
}

// Leaves a gap above each heading, as high as the heading.
void Credits::CreateLines() {
    // Automatic credits enter from below; those that are only dragged begin at the top, already in
    // view.
    const auto& begin = m_IsAutoScroll ? m_BottomLimitTransform : m_TopLimitTransform;
    float height = begin ? begin->Position().y : 0;
    // A negative m_NumLinesToScroll counts as 0; cast directly to size_t it would become huge and
    // no limit at all.
    const size_t count = std::min(m_CreditsInfoList.size(), size_t(std::max(m_NumLinesToScroll, 0)));
    for (m_CreditsInfoNextIndex = 0; m_CreditsInfoNextIndex < count; ++m_CreditsInfoNextIndex) {
        const CreditsInfo& info = m_CreditsInfoList[m_CreditsInfoNextIndex];
        SceneObject& line = CreateLine(info);
        // With names 10 high and a heading 20 high, starting at 0: a name is put at 0, the heading
        // at -30 instead of -10, and the next line at -50.
        if (info.m_TextType == TextType::Heading && !m_Lines.empty()) height -= HeightOf(line);
        SetHeight(line, height);
        height -= HeightOf(line);
        m_Lines.push_back(&line);
    }
}

void Credits::StartCredits(Callback<> over) {
    Load();
    // Must come before CreateLines(), which appends to m_Lines, and before m_Scrolling is set,
    // which it resets. A callback of an interrupted run is replaced without being called. Without
    // m_IsAutoScroll the new one isn't called either, as only AutoScroll() reaches End().
    FlushCredits();
    m_OnCreditsOver = std::move(over);
    CreateLines();
    if (m_IsAutoScroll) m_Scrolling = eScrolling::AUTO_SCROLL;
}

void Credits::FlushCredits() {
    m_Scrolling = eScrolling::NONE;
    // The list is emptied first and the lines are destroyed from the copy. The entries that were
    // read are kept for the next start.
    for (const auto& line : std::exchange(m_Lines, {}))
        if (line) Destroy(line.Get());
}

void Credits::MoveLines(float height) {
    for (const auto& line : m_Lines)
        if (line) SetHeight(*line, line->Position().y + height);
}

// --- Scrolling

void Credits::OnStart() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Swallows = false});
}

void Credits::OnFrame() {
    // This test comes first, so automatic scrolling that resumes after a fling begins in the next
    // frame.
    if (m_Scrolling == eScrolling::AUTO_SCROLL) AutoScroll();
    if (m_Scrolling == eScrolling::FLING) UpdateFling();
}

void Credits::AutoScroll() {
    const float top = m_TopLimitTransform ? m_TopLimitTransform->Position().y : 0;
    // Removes at most one line per frame. If a drag or fling has pushed several above the limit,
    // they go in successive frames.
    if (!m_Lines.empty() && m_Lines.front()->Position().y > top) {
        Destroy(m_Lines.front().Get());
        if (m_CreditsInfoNextIndex < m_CreditsInfoList.size()) {
            const float bottom = m_Lines.back()->Position().y;
            SceneObject& line = CreateLine(m_CreditsInfoList[m_CreditsInfoNextIndex++]);
            // With the last line at -300 and a new one 20 high, the new one is put at -330.
            SetHeight(line, bottom - 1.5f * HeightOf(line));
            m_Lines.push_back(&line);
        }
        // Removed only after the new line is appended, so that back() above has an element even
        // when the leaving line is the only one.
        m_Lines.pop_front();
    }
    if (m_Lines.empty()) return End();
    MoveLines(m_ScrollSpeed * Clock::Delta());
}

void Credits::End() {
    m_Scrolling = eScrolling::NONE;
    // Taken out before the call, so credits that the callback starts keep their own callback. When
    // looping, the same callback is handed on and called after each round.
    const Callback<> over = std::exchange(m_OnCreditsOver, nullptr);
    if (over.IsAlive()) over();
    // With an empty list a restart would end in the next frame, and the callback would be called
    // again and again.
    if (m_IsLooping && !m_CreditsInfoList.empty()) StartCredits(over);
}

void Credits::UpdateFling() {
    const float deceleration = DECELERATION * Clock::Delta();
    // The speed falls towards 0 without changing its sign. At 0.02 s per frame it loses 8: 300
    // becomes 292, and the lines move 5.84 units. The longest fling lasts about 0.75 s.
    if (std::abs(m_DragSpeed) > deceleration) {
        m_DragSpeed -= std::copysign(deceleration, m_DragSpeed);
        return MoveLines(m_DragSpeed * Clock::Delta());
    }
    m_DragSpeed = 0;
    m_Scrolling = m_IsAutoScroll ? eScrolling::AUTO_SCROLL : eScrolling::NONE;
}

// --- Touches

bool Credits::OnTouchBegan(const TouchEvent& evt) {
    m_Scrolling = eScrolling::NONE;
    m_IsDragging = false;
    // Otherwise a tap without a drag could fling with the speed of the previous touch.
    m_DragSpeed = 0;
    m_LastTouchHeight = evt.WorldPoint().y;
    return true;
}

void Credits::OnTouchMoved(const TouchEvent& evt) {
    const float travel = evt.WorldPoint().y - m_LastTouchHeight;
    const double now = Clock::Now();
    // Returns without storing the height, so small moves add up: steps of 3 units begin the drag
    // at the fourth, with 12.
    if (!m_IsDragging && std::abs(travel) <= kMouvementTrigger) return;
    // The move that begins the drag only sets the reference height and time; the lines don't jump
    // by the distance covered so far.
    if (std::exchange(m_IsDragging, true)) {
        const float seconds = float(now - m_LastTouchTime);
        // 5 units in 0.02 s give 250; 8 units would give 400 and are limited to 300. Two events at
        // the same time keep the former speed instead of dividing by 0.
        if (seconds > 0) m_DragSpeed = std::clamp(travel / seconds, -kMaxSpeed, kMaxSpeed);
        MoveLines(travel);
    }
    m_LastTouchHeight += travel;
    m_LastTouchTime = now;
}

void Credits::OnTouchEnded(const TouchEvent&) {
    m_IsDragging = false;
    // m_DragSpeed keeps its value while the finger rests, so the time since the last move must
    // tell whether the drag was still going on. The check for lines below keeps a tap after
    // FlushCredits() from resuming the scroll, whose next frame would call End().
    const bool hasRested = Clock::Now() - m_LastTouchTime >= MAX_FLING_PAUSE;
    if (std::abs(m_DragSpeed) > kAutoMoveSpeedTrigger && !hasRested)
        m_Scrolling = eScrolling::FLING;
    else if (m_IsAutoScroll && !m_Lines.empty())
        m_Scrolling = eScrolling::AUTO_SCROLL;
}

} // namespace Plumo
