#pragma once
// The exit gate's questions, asked before another application or a web page opens: tap the right one of several T-shirts.
#include "shell/gates/challenges.h"

namespace PlumoStudios::AgeGates {

class ExitGateChallenge : public TappedChallenge {
public:
    static std::shared_ptr<AgeGateChallenge> Create(AgeGateViewUI& ui, std::vector<std::string> images);
    void Reset() override;
    void Attempt(const std::string& value, const Callback& done) override;
    bool IsValidResponse(const std::string& input) override;

protected:
    ExitGateChallenge(AgeGateViewUI& ui, std::vector<std::string> images);
    void SetupUICommon();
    virtual void SetLocalizedChallengeGraphicQuestion(const std::string& graphic);

private:
    std::vector<std::string> m_Images;
    std::string m_ImagesShown;
};

// The same question beside the picture and name of an application.
class ExitGateImageChallenge final : public ExitGateChallenge {
public:
    static std::shared_ptr<AgeGateChallenge> Create(AgeGateViewUI& ui, std::vector<std::string> images,
                                                    const engine::Table& parameters);

protected:
    using ExitGateChallenge::ExitGateChallenge;
    void SetLocalizedChallengeGraphicQuestion(const std::string& graphic) override;

private:
    std::string m_AppName, m_TapAction;
};

} // namespace PlumoStudios::AgeGates
