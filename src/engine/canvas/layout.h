#pragma once
// The layout of canvases. It runs once a frame, after destroyed objects are gone and before drawing. It only visits what
// changed: a text, size, value or child.
//
// Widths are laid out before heights, because a text's height depends on its width. For each of them, sizes are measured from
// the leaves up, then rectangles are arranged from the root down. Equal values change nothing, nor do differences below 0.01
// units. What changes during layout is laid out in the same frame, in at most four passes; the rest waits for the next frame.
#include "engine/canvas/rect_transform.h"

namespace engine {

// A component that measures how much room its rectangle needs: texts, images, rows.
class IMeasured {
public:
    virtual ~IMeasured() = default;
    virtual SizeRequest Measure(eLayoutAxis axis) = 0; // heights after the width is known
};

// A component that sets the size and position of its own rectangle, or of those below it.
class IArranging {
public:
    virtual ~IArranging() = default;
    virtual void Arrange(eLayoutAxis axis) = 0;
    virtual bool SizesItself() const { return false; } // these run before those that arrange children
};

// Called after layout when the rectangle on the same object has a new size.
class ISizeListener {
public:
    virtual ~ISizeListener() = default;
    virtual void OnSizeChanged() = 0;
};

// Gets the callbacks of one layout, the next one after it was registered.
class ICanvasElement {
public:
    enum ePhase { BEFORE_LAYOUT, LAYOUT, AFTER_LAYOUT };
    virtual ~ICanvasElement() = default;
    virtual void Rebuild(ePhase phase) = 0;
    virtual void LayoutComplete() = 0;
    virtual void GraphicUpdateComplete() = 0;
};

class Layout {
public:
    static void Register(ICanvasElement& element);
    static void Unregister(ICanvasElement& element);

    // Lays out one tree now; listeners are called by the next Update. Costs nothing where nothing changed, and does nothing
    // while a layout runs.
    static void Now(RectTransform& root);
    // The frame's layout, with all callbacks.
    static void Update();

private:
    friend class RectTransform;
    static void Add(RectTransform& root);
    static void AddResized(RectTransform& rect);
    static bool IsRunning();          // during a pass
    static bool IsLayingOutHeights(); // in its second half

    static void Pass(RectTransform& root);
    static void Measure(RectTransform& rect, eLayoutAxis axis);
    static void Arrange(RectTransform& rect, eLayoutAxis axis);
    static void NotifyResized();
};

} // namespace engine
