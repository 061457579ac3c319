#pragma once
// A long text of many lines, such as credits: each line is a text of its own, or a picture where it says
// <img src="Credits/Logo"/>. The elements come from two pools, so that new content uses them again.
#include "core/patterns/pool.h"
#include "engine/canvas/graphic.h"
#include "ui/layout/canvas_element_events.h"
#include "ui/styles/style_resource.h"
#include "ui/texts/plui_text.h"

namespace PlumoStudios::PlumoUI {

class PLUITextPool : public Plumo::GameObjectPool, public IPLUIStylable {
public:
    static void Describe(engine::Type<PLUITextPool>& type);
    const engine::FontData& FontData() const { return m_FontData; }
    void SetFontData(engine::FontData font) { m_FontData = std::move(font); }
    void SetStyle(PLUIStyleResource* style) override; // for texts that it hands out from now on
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnInstanceCreated(const Instance& instance);
    engine::FontData m_FontData;
    engine::Color m_Color;
    bool m_RaycastTarget = false;
    float m_FillInterval = 0.1f;
    int m_FillCount = 0;
    std::string m_InstanceName = "Text";
};

class PLUIImagePool : public Plumo::GameObjectPool {
public:
    static void Describe(engine::Type<PLUIImagePool>& type);
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnInstanceCreated(const Instance& instance);
    bool m_PreserveAspect = true, m_RaycastTarget = false;
    float m_FillInterval = 0.1f;
    int m_FillCount = 0;
    std::string m_InstanceName = "Image";
};

class PLUITextContent : public engine::Component {
public:
    static void Describe(engine::Type<PLUITextContent>& type);

    engine::Event<> LayoutCompleted; // the new elements stand where they belong
    void SetContent(const std::string& value);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void ClearExistingContent();
    engine::SceneObject& Take(Plumo::GameObjectPool& pool);
    void OnLayoutCompleted() { LayoutCompleted(); }

    engine::eTextAnchor m_TextAlignment = engine::eTextAnchor::MIDDLE_CENTER;
    engine::FontData m_FontData;
    engine::Ref<PLUIImagePool> m_ImagePool;
    engine::Ref<PLUITextPool> m_TextPool;
    engine::Ref<CanvasElementEvents> m_CanvasElementEvents;
    std::string m_FirstContent; // set while it was never active: it has no pools yet
};

} // namespace PlumoStudios::PlumoUI
