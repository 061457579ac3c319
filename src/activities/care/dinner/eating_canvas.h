#pragma once
// Food that is eaten bite by bite: each tap on the remaining food removes a bite-shaped piece; dragging removes nothing.
// Black parts of the canvas are food, white parts are eaten. Observers are notified of EATING, and of EATING_COMPLETE when so
// little is left that the last bite removes it, too.
//
// A bite also removes the food above it, and pieces that lose their support.
#include "activities/care/dinner/food_support.h"
#include "activities/care/paint/canvas_evaluation.h"
#include "activities/care/paint/touchable_canvas.h"

namespace Plumo {

class Crumbs;

class EatingCanvas final : public TouchableCanvas {
public:
    enum class eEatingStates { NONE, EATING, EATING_COMPLETE };

    static void Describe(engine::Type<EatingCanvas>& type);

    // Resets the evaluation and accepts bites from now on. False if the food has no picture: then there is nothing to eat.
    bool Enable();
    void Disable(); // clears the food away, too

    eEatingStates CurrentEatingState() const { return m_CurrentEatingState; }
    engine::Vector3 LastBite() const { return m_LastBite; } // in the world
    engine::Event<> m_OnMissed;                             // a tap where nothing is left to bite
    const CanvasEvaluation& Evaluation() const { return *m_Evaluation; }

    void OnCreate() override;
    void OnStart() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent&) override {}

private:
    void SetState(eEatingStates state);
    void ChooseBiteSize(engine::Vector2 bite);
    void RemoveAbove(engine::Vector2 bite);
    void RemoveUnsupported();
    void EraseColumns(const std::vector<engine::Vector2>& points);
    void ApplyStroke(engine::Vector2 from, engine::Vector2 to);

    std::shared_ptr<engine::Texture> m_Food;
    std::vector<std::shared_ptr<engine::Texture>> m_EatingBrushes;
    engine::Ref<CanvasEvaluation> m_Evaluation;
    engine::Ref<Crumbs> m_Crumbs; // may be missing
    engine::Color m_CrumbsColour;
    eEatingStates m_CurrentEatingState = eEatingStates::NONE;
    engine::Vector3 m_LastBite{0};
    FoodSupport m_Support;
};
ENUM_NAMES(EatingCanvas::eEatingStates, NONE, EATING, EATING_COMPLETE)

} // namespace Plumo
