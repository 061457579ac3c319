#pragma once
// Layout components other than rows and columns.
#include "engine/canvas/graphic.h"
#include "engine/canvas/layout_element.h"
#include "ui/layout/canvas_element_events.h"

namespace PlumoStudios::PlumoUI {

// Disables layout components after they have done their work.
class LayoutFinalizer : public engine::Component {
public:
    enum class eComponentMask : int32_t {
        AspectRatioFitter = 1,
        CanvasScalar = 2,
        ContentSizeFitter = 4,
        LayoutElement = 8,
        LayoutGroup = 16,
        Default = 2147483647
    };
    static void Describe(engine::Type<LayoutFinalizer>& type);
    void FinalizeLayout();
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    template <class T> void Disable(eComponentMask kind);
    eComponentMask m_ComponentsMask = eComponentMask::Default;
    bool m_IncludeChildren = false, m_IncludeSelf = true;
    engine::Ref<CanvasElementEvents> m_CanvasElementEvents;
};
ENUM_NAMES(LayoutFinalizer::eComponentMask, AspectRatioFitter, CanvasScalar, ContentSizeFitter, LayoutElement,
           LayoutGroup, Default)

// A row of an image, whose height follows from its aspect ratio, and other content beside it. A side without active
// children leaves its width to the other.
class SplitLayoutGroup : public engine::Row, public engine::ISizeListener {
public:
    static void Describe(engine::Type<SplitLayoutGroup>& type);
    void OnCreate() override;
    void OnSizeChanged() override { RecalculateContainerSize(); }
    engine::SizeRequest Measure(engine::eLayoutAxis axis) override;
    void Arrange(engine::eLayoutAxis axis) override;

private:
    using Rects = std::vector<engine::Ref<engine::RectTransform>>;
    void RecalculateContainerSize();
    void UpdateTransformSizes();

    engine::Ref<engine::Image> m_Image;
    engine::Ref<engine::RectTransform> m_ParentRectTransform, m_LeftTransform, m_RightTransform;
    Rects m_LeftChildren, m_RightChildren;
    float m_WidthRatio = 0.75f;      // of the left side
    float m_DefaultInverseRatio = 1; // height by width of a missing picture
    engine::Vector2 m_ImageSize{0}, m_RemainderSize{0};
    float m_ImageAspectRatio = 1; // height by width
};

// Keeps the square cells of a grid with a fixed number of columns as wide as its parent allows.
class GridLayoutGroupScaler : public engine::Component, public engine::ISizeListener {
public:
    static void Describe(engine::Type<GridLayoutGroupScaler>& type);
    void OnCreate() override { m_LayoutGroup = FindComponent<engine::Grid>(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnSizeChanged() override;

private:
    engine::Ref<engine::RectTransform> m_ParentRectTransform;
    engine::Ref<engine::Grid> m_LayoutGroup;
    engine::Vector2 m_InitialCellSize{0}, m_InitialSpacing{0};
};

} // namespace PlumoStudios::PlumoUI
