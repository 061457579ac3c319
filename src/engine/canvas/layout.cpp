/*
 * Turns the stale flags of rectangles into sizes and positions, one tree at a time. Changed trees
 * and resized rectangles wait in two lists, and a flag in each rectangle prevents double entries.
 * The lists are swapped out before they are walked, so whatever the walk adds lands in the emptied
 * list and is met by the next pass. Measure trades a measure flag for an arrange flag and stores
 * the requests that arranging components read. Registered elements get one round of callbacks
 * around the passes and must register again for another.
 */
#include "engine/canvas/layout.h"

#include "engine/canvas/gui_canvas.h"
#include "engine/canvas/layout_element.h"
#include "engine/objects/runtime.h"

#include <algorithm>
#include <vector>

namespace engine {

namespace {

constexpr int MAX_PASSES = 4;

RuntimeScoped<std::vector<Ref<RectTransform>>> s_Roots, s_Resized;
RuntimeScoped<std::vector<Ref<ICanvasElement>>> s_Elements;
bool s_IsRunning = false, s_IsLayingOutHeights = false;

FRAME_HOOK(LAYOUT, 10, Layout::Update) // after clips that have just begun show their first pose

template <class Call> void ForEach(const std::vector<Ref<ICanvasElement>>& elements, Call call) {
    // Checked right before each call, because an earlier callback may have destroyed the element.
    for (const auto& element : elements)
        if (element) CatchAndLog("layout", [&] { call(*element); });
}

} // namespace

void Layout::Register(ICanvasElement& element) {
    if (std::find(s_Elements.begin(), s_Elements.end(), &element) == s_Elements.end())
        s_Elements.push_back(&element);
}

void Layout::Unregister(ICanvasElement& element) { std::erase(s_Elements, &element); }

void Layout::Add(RectTransform& root) {
    if (root.m_IsListed) return;
    root.m_IsListed = true;
    s_Roots.push_back(&root);
}

void Layout::AddResized(RectTransform& rect) {
    if (rect.m_IsResized) return;
    rect.m_IsResized = true;
    s_Resized.push_back(&rect);
}

bool Layout::IsRunning() { return s_IsRunning; }
bool Layout::IsLayingOutHeights() { return s_IsLayingOutHeights; }

// --- A pass

void Layout::Measure(RectTransform& rect, eLayoutAxis axis) {
    // The shift relies on the flag for heights sitting one bit above the one for widths.
    const auto measure = uint8_t(RectTransform::MEASURE_X << axis);
    // An unmarked rectangle hides everything below it from the pass, so a change deep down has to
    // mark the rectangles above it as well.
    if (!(rect.m_Stale & measure)) return;
    rect.m_Stale = uint8_t((rect.m_Stale & ~measure) | RectTransform::ARRANGE_X << axis);
    const SceneObject& self = rect.Owner();
    for (size_t i = 0; i < self.Children().size(); ++i) {
        const SceneObject& child = *self.Children()[i];
        auto* below = child.IsActive() ? child.FindComponent<RectTransform>() : nullptr;
        if (below) Measure(*below, axis);
    }
    SizeRequest total;
    const LayoutElement* element = nullptr;
    for (size_t i = 0; i < self.Components().size(); ++i) {
        Component* component = self.Components()[i];
        if (!component->IsEnabled()) continue;
        // Only remembered here and applied after the loop, so its place among the components does
        // not matter. The other requests merge by their largest values: preferred sizes of 80 and
        // 120 give 120.
        if (auto* own = dynamic_cast<LayoutElement*>(component))
            element = own;
        else if (auto* part = dynamic_cast<IMeasured*>(component)) {
            const SizeRequest request = part->Measure(axis);
            total = {std::max(total.Min, request.Min), std::max(total.Preferred, request.Preferred),
                     std::max(total.Flex, request.Flex)};
        }
    }
    if (element) element->Override(axis, total);
    // LinearGroup::Arrange shares out the room between Min and Preferred, so Preferred must not be
    // the smaller one.
    total.Preferred = std::max(total.Preferred, total.Min);
    rect.m_Requests[axis] = total;
}

void Layout::Arrange(RectTransform& rect, eLayoutAxis axis) {
    const auto arrange = uint8_t(RectTransform::ARRANGE_X << axis);
    if (!(rect.m_Stale & arrange)) return;
    const SceneObject& self = rect.Owner();
    // Components that size their own rectangle go first, so that those arranging the children read
    // its new size.
    for (const bool sizesItself : {true, false})
        for (size_t i = 0; i < self.Components().size(); ++i) {
            Component* component = self.Components()[i];
            auto* arranging = component->IsEnabled() ? dynamic_cast<IArranging*>(component) : nullptr;
            if (arranging && arranging->SizesItself() == sizesItself) arranging->Arrange(axis);
        }
    rect.m_Stale &= uint8_t(~arrange); // also the flags that its own new size has just set
    for (size_t i = 0; i < self.Children().size(); ++i) {
        const SceneObject& child = *self.Children()[i];
        auto* below = child.IsActive() ? child.FindComponent<RectTransform>() : nullptr;
        if (below) Arrange(*below, axis);
    }
}

void Layout::Pass(RectTransform& root) {
    s_IsRunning = true;
    CatchAndLog(root.Name(), [&] {
        for (const eLayoutAxis axis : {WIDTH, HEIGHT}) {
            s_IsLayingOutHeights = axis == HEIGHT;
            Measure(root, axis);
            Arrange(root, axis);
        }
    });
    s_IsRunning = s_IsLayingOutHeights = false;
}

void Layout::NotifyResized() {
    std::vector<Ref<RectTransform>> resized;
    resized.swap(s_Resized);
    for (const auto& rect : resized) {
        if (!rect) continue;
        // Cleared before the listeners run, so that a resize made by one of them can list the
        // rectangle again.
        rect->m_IsResized = false;
        // Copied as Refs, since a listener may add or remove components; one destroyed meanwhile
        // gives null and is skipped.
        for (const Ref<Component> component : std::vector<Ref<Component>>(rect->Owner().Components().begin(),
                                                                          rect->Owner().Components().end()))
            if (auto* listener = dynamic_cast<ISizeListener*>(component.Get()))
                CatchAndLog(rect->Name(), [&] { listener->OnSizeChanged(); });
    }
}

void Layout::Now(RectTransform& root) {
    if (s_IsRunning) return;
    root.Size();
    // Repeats while a pass leaves stale flags behind. The root may still be listed for Update,
    // whose pass then finds no flags and returns at once.
    for (int pass = 0; pass < MAX_PASSES && root.m_Stale; ++pass) Pass(root);
}

void Layout::Update() {
    if (s_IsRunning) return;
    GuiCanvas::FitAll();
    std::vector<Ref<ICanvasElement>> elements;
    elements.swap(s_Elements);
    ForEach(elements, [](ICanvasElement& element) { element.Rebuild(ICanvasElement::BEFORE_LAYOUT); });
    for (int pass = 0; pass < MAX_PASSES && !(s_Roots.empty() && s_Resized.empty()); ++pass) {
        std::vector<Ref<RectTransform>> roots;
        roots.swap(s_Roots);
        for (const auto& root : roots) {
            if (!root) continue;
            // Cleared before the pass, so that a change made during it can list the root again. An
            // inactive root leaves the list without being laid out.
            root->m_IsListed = false;
            if (root->Owner().IsActive()) Pass(*root);
        }
        NotifyResized();
    }
    ForEach(elements, [](ICanvasElement& element) { element.Rebuild(ICanvasElement::LAYOUT); });
    ForEach(elements, [](ICanvasElement& element) { element.Rebuild(ICanvasElement::AFTER_LAYOUT); });
    ForEach(elements, [](ICanvasElement& element) { element.LayoutComplete(); });
    // Follows the callbacks that may still add or move objects, and precedes
    // GraphicUpdateComplete, which can then rely on the new order.
    GuiCanvas::OrderAll();
    ForEach(elements, [](ICanvasElement& element) { element.GraphicUpdateComplete(); });
}

} // namespace engine
