/*
 * Creates the line renderers of a chain and animates the open one. Setting an end point, releasing
 * and resetting first kill the tweens keyed to the container, so a new drag does not compete with
 * an old fade or glide. SetPosition remembers the point it set, and a retraction starts from
 * there. CreateLineRenderers has to run first, as end points and releases for a line that does not
 * exist are ignored.
 */
#include "activities/bedtime/dots/dot_lines.h"

#include "engine/animation/tween.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "presentation/sprites/object_hierarchy.h"

namespace Plumo {

using engine::Vector3;

REGISTER_TYPE(DotLineRendererContainer)

engine::LineRenderer& CreateDotLine(const std::string& prefabPath, engine::SceneObject& parent) {
    constexpr float DEFAULT_WIDTH = 10;
    // An empty path, or a template that cannot be loaded, leads to the plain line below.
    if (const auto original =
            prefabPath.empty() ? nullptr : engine::Resources::Load<engine::Template>(prefabPath))
        return *engine::Instantiate<engine::LineRenderer>(*original, &parent);
    auto& line = engine::SceneObject::Create("DotLineRenderer", &parent).AddComponent<engine::LineRenderer>();
    line.SetSharedMaterial(engine::Material::Create());
    line.SetWidth(DEFAULT_WIDTH, DEFAULT_WIDTH);
    return line;
}

void DotLineRendererContainer::Describe(engine::Type<DotLineRendererContainer>& type) {
    type.Field("m_PrefabPath", &DotLineRendererContainer::m_PrefabPath);
}

void DotLineRendererContainer::OnCreate() { m_StartDepth = Owner().Position().z; }

void DotLineRendererContainer::CreateLineRenderers(int lineNumber) {
    for (int i = 0; i < lineNumber; ++i) {
        m_LineRenderers.push_back(&CreateDotLine(m_PrefabPath, Owner()));
        m_LineRenderers.back()->Owner().SetName("Dot_LineRenderer");
    }
}

void DotLineRendererContainer::SetPosition(int lineIndex, int positionIndex, Vector3 targetPosition) {
    if (lineIndex < 0 || lineIndex >= Count()) return;
    engine::Tweens::Kill(this);
    // Twice the container's depth: in front of the lines that Reset has placed.
    m_LastPosition = {targetPosition.x, targetPosition.y, Owner().Position().z + m_StartDepth};
    m_LineRenderers[size_t(lineIndex)]->SetPoint(positionIndex, m_LastPosition);
    SetAlpha(1, lineIndex);
}

void DotLineRendererContainer::OnRelease(eReleaseBehaviour releaseType, float animDuration,
                                         Vector3 targetPosition, int lineIndex, int positionIndex) {
    if (lineIndex < 0 || lineIndex >= Count()) return;
    engine::Tweens::Kill(this);
    // A line that is already invisible is not faded again: FadeLine starts at alpha 1, so the line
    // would flash up first.
    if (releaseType == eReleaseBehaviour::RETRACT)
        RetractLine(animDuration, targetPosition, lineIndex, positionIndex);
    else if (GetLineAlpha(lineIndex) > 0)
        FadeLine(animDuration, lineIndex);
}

void DotLineRendererContainer::Reset(Vector3 startPosition) {
    engine::Tweens::Kill(this); // a line may be gliding back
    startPosition.z = m_StartDepth;
    for (const auto& line : m_LineRenderers) line->SetPoints({startPosition, startPosition});
}

// Like GetLineAlpha, needs the index of an existing line; the callers in this class check the
// range beforehand.
void DotLineRendererContainer::SetAlpha(float alpha, int lineIndex) {
    ChangeShaderMainColorAlpha(m_LineRenderers[size_t(lineIndex)]->Owner(), alpha);
}

float DotLineRendererContainer::GetLineAlpha(int lineIndex) const {
    return m_LineRenderers[size_t(lineIndex)]->GetAlpha();
}

void DotLineRendererContainer::FadeLine(float seconds, int lineIndex) {
    const auto fade = [this, lineIndex](float alpha) { SetAlpha(alpha, lineIndex); };
    engine::Tweens::Number(1, 0, seconds, {this, fade}).Ease(engine::eEase::LINEAR);
}

void DotLineRendererContainer::RetractLine(float seconds, Vector3 targetPosition, int lineIndex,
                                           int positionIndex) {
    // The start is a copy taken at the release, because each step overwrites m_LastPosition.
    // Interpolating from the member would make the speed uneven: on the way from 0 to 10, ratio
    // 0.5 has to give 5 whatever the step before has set.
    const auto glide = [=, this, from = m_LastPosition](float ratio) {
        m_LastPosition = engine::Lerp(from, targetPosition, ratio);
        m_LastPosition.z = m_StartDepth;
        m_LineRenderers[size_t(lineIndex)]->SetPoint(positionIndex, m_LastPosition);
    };
    engine::Tweens::Number(0, 1, seconds, {this, glide}).Ease(engine::eEase::LINEAR);
}

} // namespace Plumo
