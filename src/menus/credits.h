#pragma once
// Credits that scroll upwards in a part of a scene. They can be dragged, and continue to scroll when they are released.
//
//     credits->StartCredits({this, &Goodbye::OnCreditsOver});
//
// The text is "XML/Credits/EN/" and a file's name: <section> elements, or the root itself, with
// <text type="sectionTitle | heading | copyright | image">...</text>. Without a type the text is a name; that of an image is an
// index into m_ImageObjects. At most m_NumLinesToScroll lines exist at once: lines that leave at the top are destroyed, and the
// next ones are created below.
#include "engine/graphics/collider.h"
#include "engine/objects/event.h"
#include "engine/objects/scenes.h"
#include "presentation/touch/touch_components.h"

#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace Plumo {

struct CreditsInfo {
    enum class TextType { SectionTitle, Heading, Name, Copyright, Image };
    std::string m_Text;
    int m_ImageIndex = 0;
    TextType m_TextType = TextType::Name;
};
ENUM_NAMES(CreditsInfo::TextType, SectionTitle, Heading, Name, Copyright, Image)

class Credits final : public engine::Component, public ITouchable {
public:
    // In units; the first two in units per second.
    static constexpr float kMaxSpeed = 300, kAutoMoveSpeedTrigger = 50, kMouvementTrigger = 10;
    static constexpr float DECELERATION = 400;
    static constexpr double MAX_FLING_PAUSE = 0.1; // seconds; after a longer pause there is no fling
    static void Describe(engine::Type<Credits>& type);

    void StartCredits(engine::Callback<> over);
    void FlushCredits(); // stops, and destroys every line
    void ConsoleLog() const;

    void OnStart() override;
    void OnFrame() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

private:
    enum class eScrolling { NONE, AUTO_SCROLL, FLING };
    void Load();
    engine::SceneObject& CreateLine(const CreditsInfo& info) const;
    void CreateLines();
    void AutoScroll();
    void UpdateFling();
    void End();
    void MoveLines(float height);
    static float HeightOf(const engine::SceneObject& line); // of its visible content

    std::string m_FileName;
    std::shared_ptr<engine::Template> m_CreditsTextLineObj;
    std::vector<std::shared_ptr<engine::Template>> m_ImageObjects;
    // The heights at which lines are destroyed and created, and the limits of the visible part.
    engine::Ref<engine::SceneObject> m_TopLimitTransform, m_BottomLimitTransform;
    engine::Ref<engine::SceneObject> m_TopClipLimitTransform, m_BottomClipLimitTransform;
    float m_ScrollSpeed = 50;
    float m_SectionNameTextSize = 10, m_HeadingTextSize = 10, m_NameTextSize = 10, m_CopyrightTextSize = 10;
    engine::Color m_TextColor{1, 1, 1, 1};
    bool m_IsAutoScroll = false, m_IsLooping = false;
    std::string m_ClippingTextMeshShader = "Plumo Studios/Clipped Height 3D Text Shader";
    std::string m_ClippingImageShader = "Plumo Studios/Clip Height Alpha";
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Interface6;
    int m_NumLinesToScroll = 100;

    std::vector<CreditsInfo> m_CreditsInfoList;
    bool m_IsLoaded = false;
    size_t m_CreditsInfoNextIndex = 0;
    std::deque<engine::Ref<engine::SceneObject>> m_Lines; // from the top
    engine::Callback<> m_OnCreditsOver;
    eScrolling m_Scrolling = eScrolling::NONE;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    float m_LastTouchHeight = 0, m_DragSpeed = 0;
    double m_LastTouchTime = 0;
    bool m_IsDragging = false;
};

} // namespace Plumo
