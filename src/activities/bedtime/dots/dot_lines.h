#pragma once
// The lines of a chain of dots: line k joins dot k and dot k + 1. The open one follows the finger, and on its release
// fades out or glides back.
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

#include <string>
#include <vector>

namespace engine {
class LineRenderer;
}

namespace Plumo {

enum class eReleaseBehaviour { FADE, RETRACT };
ENUM_NAMES(eReleaseBehaviour, FADE, RETRACT)

// A new line below the parent, from a template or plain.
engine::LineRenderer& CreateDotLine(const std::string& prefabPath, engine::SceneObject& parent);

class DotLineRendererContainer final : public engine::Component {
public:
    static void Describe(engine::Type<DotLineRendererContainer>& type);

    void CreateLineRenderers(int lineNumber);
    int Count() const { return int(m_LineRenderers.size()); }

    // Moves an end of a line (0: its start). Stops a running release animation and makes the line opaque again.
    void SetPosition(int lineIndex, int positionIndex, engine::Vector3 targetPosition);
    void OnRelease(eReleaseBehaviour releaseType, float animDuration, engine::Vector3 targetPosition,
                   int lineIndex, int positionIndex);
    void Reset(engine::Vector3 startPosition);
    void SetAlpha(float alpha, int lineIndex);
    float GetLineAlpha(int lineIndex) const;

    void OnCreate() override;

private:
    void FadeLine(float seconds, int lineIndex);
    void RetractLine(float seconds, engine::Vector3 targetPosition, int lineIndex, int positionIndex);

    std::string m_PrefabPath;
    std::vector<engine::Ref<engine::LineRenderer>> m_LineRenderers;
    engine::Vector3 m_LastPosition{0}; // the last point that was set
    float m_StartDepth = 0;
};

} // namespace Plumo
