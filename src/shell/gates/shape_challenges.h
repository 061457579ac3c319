#pragma once
// Questions that are answered by tapping one of several shapes: "Tap the grey heart".
#include "shell/gates/challenges.h"

namespace PlumoStudios::AgeGates {

// Four shapes in black, grey and white.
class ShapeChallenge : public TappedChallenge {
public:
    static std::shared_ptr<AgeGateChallenge> Create(AgeGateViewUI& ui);
    void Reset() override;

protected:
    using TappedChallenge::TappedChallenge;
    virtual void SetLocalizedShapeQuestion(const std::string& colorShape);
};

// The same question beside the picture of an application.
class ShapeImageChallenge final : public ShapeChallenge {
public:
    static std::shared_ptr<AgeGateChallenge> Create(AgeGateViewUI& ui, const engine::Table& parameters);

protected:
    using ShapeChallenge::ShapeChallenge;
    void SetLocalizedShapeQuestion(const std::string& colorShape) override;
};

} // namespace PlumoStudios::AgeGates
