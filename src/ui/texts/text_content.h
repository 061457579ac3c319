#pragma once
// A long text of many lines, such as credits: each line is a text of its own, or a picture where it says
// <img src="Credits/Logo"/>. The elements come from two pools, so that new content uses them again.
#include "core/patterns/pool.h"
#include "engine/canvas/graphic.h"
#include "ui/layout/canvas_element_events.h"
#include "ui/styles/style_resource.h"
#include "ui/texts/plui_text.h"

namespace PlumoStudios::PlumoUI {

// A pool of elements of one kind, on the layer of the pool's object.
class PLUIPool : public Plumo::GameObjectPool {
public:
    static void Describe(engine::Type<PLUIPool>& type);
    void OnCreate() override;

protected:
    explicit PLUIPool(std::string instanceName)
        : m_InstanceName(std::move(instanceName)) {}
    virtual engine::Graphic& AddGraphic(engine::SceneObject& instance) = 0;

private:
    void OnInstanceCreated(const Instance& instance);
    bool m_RaycastTarget = false;
    float m_FillInterval = 0.1f;
    int m_FillCount = 0;
    std::string m_InstanceName;
};

class PLUITextPool : public PLUIPool, public IPLUIStylable {
public:
    static void Describe(engine::Type<PLUITextPool>& type);
    PLUITextPool()
        : PLUIPool("Text") {}
    const engine::FontData& FontData() const { return m_FontData; }
    void SetFontData(engine::FontData font) { m_FontData = std::move(font); }
    void SetStyle(PLUIStyleResource* style) override; // for texts that it hands out from now on

private:
    engine::Graphic& AddGraphic(engine::SceneObject& instance) override;
    engine::FontData m_FontData;
    engine::Color m_Color;
};

class PLUIImagePool : public PLUIPool {
public:
    static void Describe(engine::Type<PLUIImagePool>& type);
    PLUIImagePool()
        : PLUIPool("Image") {}

private:
    engine::Graphic& AddGraphic(engine::SceneObject& instance) override;
    bool m_PreserveAspect = true;
};

class PLUITextContent : public engine::Component {
public:
    static void Describe(engine::Type<PLUITextContent>& type);

    engine::Event<> LayoutCompleted; // the new elements have been laid out
    void SetContent(const std::string& value);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void ClearExistingContent();
    engine::SceneObject& AddFromPool(Plumo::GameObjectPool& pool);
    void OnLayoutCompleted() { LayoutCompleted(); }

    engine::eTextAnchor m_TextAlignment = engine::eTextAnchor::MIDDLE_CENTER;
    engine::FontData m_FontData;
    engine::Ref<PLUIImagePool> m_ImagePool;
    engine::Ref<PLUITextPool> m_TextPool;
    engine::Ref<CanvasElementEvents> m_CanvasElementEvents;
    std::string m_PendingContent; // set while it was never active: it has no pools yet
};

} // namespace PlumoStudios::PlumoUI
