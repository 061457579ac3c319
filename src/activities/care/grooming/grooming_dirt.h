#pragma once
// The dirt of one character: sprites that are soaped, then showered, then dried, strictly in that order.
//
// Dirt pieces are the sprites at or below the controller whose names contain "dirt"; the wet mark that showering leaves is the
// sprite below them whose name contains "water". Soap, Shower and Dry may be called at any time: a piece that isn't ready for
// the step ignores the call.
#include "core/patterns/observer.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {
class Clip;
}

namespace Plumo {

class AnchorsFinder;
class BaseAnimation;
class PlumoSprite;

// The clips that fade dirt and wet marks in and out.
struct DirtClips {
    std::shared_ptr<engine::Clip> DirtFadeIn, DirtFadeOut, WaterFadeIn, WaterFadeOut;
};

// One piece. Observers are notified of the tool (GroomingActivityController::eTools) whose step is complete.
class GroomingActivityDirt : public Subject {
public:
    static void Describe(engine::Type<GroomingActivityDirt>& type) { type.Inherits<Subject>(); }

    void Init(const DirtClips& clips, const std::string& waterName, int bubblesToSoap, int bubblesToShower);
    void Reset(); // dirty again, but hidden
    void RevealDirt(bool immediately);

    void Soap(BaseAnimation* bubble); // counts the bubble; enough bubbles complete the step
    void Soap();
    void Shower(BaseAnimation* drop);
    void Shower();
    void SetFade(float rinsed); // how far soaped dirt is rinsed off: 0 to 1
    void Dry();
    void RefreshBubbles(); // drops references to destroyed ones

    bool IsSoaped() const { return m_IsSoaped; }
    bool IsShowered() const { return m_IsShowered; }
    bool IsDried() const { return m_IsDried; }

    void OnOverlap(engine::Collider& other) override;

private:
    engine::Ref<PlumoSprite> m_Dirt, m_WaterSpot;
    bool m_IsSoaped = false, m_IsShowered = false, m_IsDried = false;
    std::vector<engine::Ref<BaseAnimation>> m_SoapBubbles, m_WaterBubbles;
    DirtClips m_Clips;
    int m_NbOfBubblesRequiredToSoap = 1, m_NbOfBubblesRequiredToShower = 1;
};

// Observers are notified, with no argument, whenever a piece has changed.
class GroomingActivityDirtController : public SubjectObserver {
public:
    using Pieces = std::vector<engine::Ref<GroomingActivityDirt>>;

    static void Describe(engine::Type<GroomingActivityDirtController>& type);

    void Initialize(const DirtClips& clips); // finds the pieces
    virtual void DisplayDirt();              // dirt that was hidden is reset, and fades in
    virtual void DisplayDirtPieces(bool isActive, bool immediately);
    void Reset() { DisplayDirtPieces(false, false); }
    void SetFade(float rinsed);
    void SetAllRinsed();
    void RefreshDirtBubbles();

    bool IsAllDirtSoaped() const { return CountSoaped() == m_DirtPieces.size(); }
    bool IsAllDirtShowered() const { return CountShowered() == m_DirtPieces.size(); }
    bool IsAllDirtDryed() const { return CountDried() == m_DirtPieces.size(); }
    size_t CountDried() const { return Count(&GroomingActivityDirt::IsDried); }

    const Pieces& DirtPieces() const { return m_DirtPieces; }
    bool DirtActive() const { return m_DirtActive; }
    void SetDirtActive(bool active) { m_DirtActive = active; } // the flag only

    // The pieces within the radius that are in exactly that state.
    std::vector<GroomingActivityDirt*> FindDirt(engine::Vector3 position, float radius, bool isSoaped,
                                                bool isShowered, bool isDried) const;
    // The part of the character that is visible at that position, or null.
    engine::SceneObject* GetHitCharacterPart(engine::Vector3 worldPosition) const;

    void OnStart() override;
    void OnDestroy() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    using Flag = bool (GroomingActivityDirt::*)() const;
    size_t Count(Flag flag) const;
    size_t CountSoaped() const { return Count(&GroomingActivityDirt::IsSoaped); }
    size_t CountShowered() const { return Count(&GroomingActivityDirt::IsShowered); }
    void AutoComplete(Flag isDone, float requiredShare, void (GroomingActivityDirt::*finish)());

    // Once this share of the pieces is soaped (showered), the others are completed too; 1: each needs its own bubbles.
    float m_SoapAutoCompletePercentage = 1, m_ShowerAutoCompletePercentage = 1;
    std::string m_DirtObjectPrefix = "dirt", m_WaterObjectPrefix = "water";
    int m_NbOfBubblesRequiredToSoap = 1, m_NbOfBubblesRequiredToShower = 1; // a piece
    engine::Ref<AnchorsFinder> m_AnchorFinder; // finds the parts of the character's body
    Pieces m_DirtPieces;
    bool m_DirtActive = false;
};

} // namespace Plumo
