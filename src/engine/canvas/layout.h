#pragma once
// The layout of canvases: after destruction and before drawing, and only where a text, size, value or child changed.
//
// Widths come first, then heights, because a text's height hangs on its width: what is below says how much room it asks
// for, then what is above hands it out. Equal values change nothing, nor do differences below a hundredth of a unit. What
// layout changes is laid out in the same frame, in four passes at most; the rest waits for the next one.
#include "engine/canvas/rect_transform.h"

namespace engine {

// A component that says how much room its rectangle asks for: texts, pictures, rows.
class IMeasured {
public:
    virtual ~IMeasured() = default;
    virtual Room Measure(eExtent axis) = 0; // heights after the width is known
};

// A component that gives sizes and places; it sizes only its own rectangle or what lies below.
class IArranging {
public:
    virtual ~IArranging() = default;
    virtual void Arrange(eExtent axis) = 0;
    virtual bool SizesItself() const { return false; } // such come before those that size what lies below
};

// Hears after layout that its rectangle has a new size.
class ISizeListener {
public:
    virtual ~ISizeListener() = default;
    virtual void OnSizeChanged() = 0;
};

// Hears of one whole cycle after it was registered. What it changes or registers meanwhile waits for the next frame.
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

    // Lays out one tree and tells nobody; free where nothing changed. Inside of a layout it does nothing.
    static void Now(RectTransform& root);
    // The whole cycle.
    static void Update();

private:
    friend class RectTransform;
    static void Add(RectTransform& root);
    static void AddResized(RectTransform& rect);
    static bool IsRunning();   // handing out room
    static bool IsOnHeights(); // when widths are through

    static void Pass(RectTransform& root);
    static void Measure(RectTransform& rect, eExtent axis);
    static void Arrange(RectTransform& rect, eExtent axis);
    static void TellSizes();
};

} // namespace engine
