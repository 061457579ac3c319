/*
 * Both components work on an engine text mesh: one follows the mesh on its own object, the other
 * writes to the mesh that m_TextMesh refers to.
 */
#pragma once
// A line under a text, and a text that shows a number.
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

#include <string>

namespace engine {
class LineRenderer;
class TextMesh;
} // namespace engine

namespace Plumo {

class UnderlineText : public engine::Component {
public:
    static void Describe(engine::Type<UnderlineText>& type);
    void OnStart() override;
    void OnFrame() override;

private:
    void DrawLine();

    engine::Color m_LineColor;
    float m_SpaceBetweenLineAndText = 0;
    float m_LineWidth = 0;
    engine::Ref<engine::TextMesh> m_Text;
    engine::Ref<engine::LineRenderer> m_LineRenderer;
    std::string m_CurrentText;
};

// Subclasses format the value.
class DataInfoTextView : public engine::Component {
public:
    static void Describe(engine::Type<DataInfoTextView>& type);

    engine::Ref<engine::TextMesh> m_TextMesh;

    virtual void UpdateView(int value);
    virtual void UpdateView(const std::string& value);
    virtual void UpdateView(float value);

protected:
    // UpdateView picks the overload by the type of its argument. Overriding one of them hides the
    // other two by name in the subclass, though UpdateView still reaches them.
    virtual std::string FormatData(int value) const;
    virtual std::string FormatData(const std::string& value) const { return value; }
    virtual std::string FormatData(float value) const;
};

} // namespace Plumo
