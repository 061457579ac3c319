/*
 * Runs the hub button: it slides in and out, and its icon changes in a loop that passes through
 * other objects. ShowButton looks for an app whose icon is at hand and has the panel slide in; the
 * panel reports its progress through SetCurrentStatus. CycleIcons shows one icon, waits, moves the
 * index on and starts the effect, and the loop goes on when that effect sends SWITCH_ICON. The
 * index is shared by all buttons and is loaded and saved according to the cycle type.
 * InitializeButton belongs before ShowButton, since it supplies the times and the offset of the
 * location.
 */
#include "other_games/button/hub_button.h"

#include "core/texts/text.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/material.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/clock.h"
#include "engine/objects/numbers.h"
#include "engine/objects/runtime.h"
#include "other_games/button/hub_button_effects.h"
#include "other_games/button/hub_button_manager.h"
#include "other_games/downloads/content_provider.h"
#include "other_games/downloads/creatives_configuration.h"
#include "platform/internet_reachability.h"
#include "services/saving/save_manager.h"

#include <algorithm>

namespace Plumo::PlumoNetwork::Hub::Button {

using engine::Vector2;
using engine::Vector3;
using Manager = PlumoNetworkHubButtonManager;

REGISTER_TYPE(PlumoNetworkHubButton)

// Draws the icon inside the mask, with the outline on top. Two parameters add a moving band of light and a flash.
static const engine::Shader::Data SHADER(
    "Hub Button", "texture _MaskTex, texture _OutlineTex, float _ShineLocation, float _FlashAmount",
    "vec4 outline = texture(_OutlineTex, v_Uv2);\n"
    "color = outline + Picture() * texture(_MaskTex, v_Uv2).a * (1.0 - outline.a);\n"
    "float band = 1.0 - smoothstep(0.0, 0.15, abs(v_Uv2.x + 0.25 * (v_Uv2.y - 0.5) - _ShineLocation));\n"
    "color.rgb = mix(color.rgb, vec3(color.a), max(_ShineLocation > 0.0 ? band * 0.6 : 0.0, _FlashAmount));\n"
    "color *= v_Tint;");

static const std::vector<std::string>& Apps() { return Manager::Instance().Configuration()->Apps; }
// An app counts only if at least one of its icons has a positive weight and a file that the
// content provider already has.
static bool HasIcon(const std::string& app) {
    const auto metadata = PlumoNetworkCreativesConfiguration::GetAppMetadata(app);
    return metadata && std::ranges::any_of(metadata->IconURIInfo.Creatives, [](const CreativeInfo& icon) {
               return icon.Weight > 0 && PlumoNetworkContentProvider::HasFile(icon.URI);
           });
}

void PlumoNetworkHubButton::Describe(engine::Type<PlumoNetworkHubButton>& type) {
    type.Inherits<Component>();
    type.Field("m_Button", &PlumoNetworkHubButton::m_Button);
    type.Field("m_ButtonCollider", &PlumoNetworkHubButton::m_ButtonCollider);
    type.Field("m_PlumoNetworkHubButtonUIPanel", &PlumoNetworkHubButton::m_PlumoNetworkHubButtonUIPanel);
    type.Field("m_PlumoNetworkHubButtonUIEffect", &PlumoNetworkHubButton::m_PlumoNetworkHubButtonUIEffect);
    type.Field("m_ButtonRenderer", &PlumoNetworkHubButton::m_ButtonRenderer);
}

// --- Clock

bool ButtonClock::IsUnscaled() { return !Manager::IsInstanceNull() && Manager::Instance().UseUnscaledTime(); }
float ButtonClock::Delta() { return IsUnscaled() ? engine::Clock::UnscaledDelta() : engine::Clock::Delta(); }

// Game time uses the engine's own wait. For unscaled time the clock itself is the waitable and
// IsWaiting compares with m_Until, so a second wait on the same clock would move the end of the
// first.
engine::Wait ButtonClock::WaitForSeconds(float duration) {
    if (!IsUnscaled()) return engine::Seconds(duration);
    m_Until = engine::Clock::UnscaledNow() + duration;
    return {engine::Wait::eKind::WAITABLE, 0, engine::Ref<engine::IWaitable>(this)};
}
bool ButtonClock::IsWaiting() { return engine::Clock::UnscaledNow() < m_Until; }

// --- Position and textures

// Two numbers, such as "10,0". Anything else counts as 0.
static Vector2 ReadOffset(const std::string& text) {
    const auto number = [](std::string_view part) {
        float value = 0;
        return engine::ReadNumber(Trimmed(part), value) ? value : 0;
    };
    // Without a comma, as in "10", comma becomes 2 and rest starts at min(3, 2), the end of the
    // text. So x is 10 and y is 0.
    const size_t comma = std::min(text.find(','), text.size());
    const std::string_view rest = std::string_view(text).substr(std::min(comma + 1, text.size()));
    return {number(std::string_view(text).substr(0, comma)), number(rest.substr(0, rest.find(',')))};
}

void PlumoNetworkHubButton::InitializeButton(const LocationEntry& entry, const std::string& location) {
    m_LocationName = location;
    m_LocationEntry = entry;
    const Vector3 position = Owner().LocalPosition();
    // At position (200, 100), the offset "10,0" gives (0.1 * 200, 0 * 100) = (20, 0), and the
    // button ends up at (180, 100). A second call would start from there and move it again.
    const Vector2 inward = ReadOffset(entry.ButtonOffsetPercentage) / 100.0f * Vector2(position);
    m_PlumoNetworkHubButtonUIPanel->KeepHiddenPosition(inward);
    Owner().SetLocalPosition(position - Vector3(inward, 0));
}

Vector3 PlumoNetworkHubButton::GetButtonResolution() {
    return PlumoNetworkHardwareSettings::ButtonResolution(
        Manager::Instance().Configuration()->StandardImageResolution);
}

void PlumoNetworkHubButton::SetTextures(engine::Material* material, std::shared_ptr<engine::Texture> texture,
                                        std::shared_ptr<engine::Texture> mask,
                                        std::shared_ptr<engine::Texture> outline) {
    if (!material) throw engine::ArgumentNull("material");
    // A null texture leaves the material's present one in place, so an icon can be set while its
    // mask or outline is still absent.
    if (texture) material->SetMainTexture(std::move(texture));
    if (mask) material->SetTexture("_MaskTex", std::move(mask));
    if (outline) material->SetTexture("_OutlineTex", std::move(outline));
}

// --- Showing

bool PlumoNetworkHubButton::CanBePressed() const { return m_Button && m_Button->IsEnabled(); }

void PlumoNetworkHubButton::SetVisible(bool isVisible) {
    m_IsVisible = isVisible;
    if (m_Button) m_Button->SetActive(isVisible);
}

void PlumoNetworkHubButton::SetCurrentStatus(eStatus status) {
    m_IsAnimating = status == eStatus::SLIDING_OUT || status == eStatus::SLIDING_IN;
    // Stored before the event is raised, so that a listener that asks for CurrentStatus gets the
    // new one.
    m_Status = status;
    StatusChanged(status);
    if (status == eStatus::SWITCH_ICON) RestartCycle();
}

void PlumoNetworkHubButton::ShowButton() {
    LoadCycleSettings();
    if (m_CurrentImageIndex < 0) return;
    if (Apps().empty()) {
        // Listeners hear of the missing icons, but the status does not last: HideImmediately sets
        // HIDDEN right after it.
        SetCurrentStatus(eStatus::NO_APP_ICONS_FOUND);
        return HideImmediately();
    }
    // The loaded index may point to an app without a usable icon, so the cycle starts at the next
    // one that has one.
    if (!HasIcon(GetCurrentImage())) SetNextImageIndex();
    RestartCycle();
    if (CanBePressed() && !m_IsAnimating) Show();
}

void PlumoNetworkHubButton::Show() {
    if (!PlumoInternetReachability::Instance().IsInternetReachable() || m_IsAnimating || !CanBePressed())
        return;
    StartAnimation();
    Manager::Instance().LogShowButtonTelemetry();
    Manager::Instance().LogTelemetryEventWithLocation(TELEMETRY_MORE_APPS_BUTTON_SERVED);
}

void PlumoNetworkHubButton::StartAnimation() {
    if (std::ranges::none_of(Apps(), HasIcon)) {
        SetCurrentStatus(eStatus::NO_APP_ICONS_FOUND);
        return HideImmediately();
    }
    if (m_Status == eStatus::DISPLAYED || m_IsAnimating) return;
    RestartCycle();
    // Lasts only until the panel's Show below, which sets SLIDING_IN. From then on, m_IsAnimating
    // keeps further calls out until the slide ends.
    SetCurrentStatus(eStatus::WILL_DISPLAY);
    m_PlumoNetworkHubButtonUIPanel->Show(true, true, Manager::Instance().UseUnscaledTime());
    m_PlumoNetworkHubButtonUIEffect->PlaySlideEffect();
}

void PlumoNetworkHubButton::Hide() {
    if (m_Status != eStatus::HIDDEN) {
        // With false, an effect may end in its own way while the panel slides out, as the balloon
        // does with its "Out" clip. HideImmediately passes true to cut it off.
        m_PlumoNetworkHubButtonUIEffect->StopEffect(false);
        m_PlumoNetworkHubButtonUIPanel->Hide(true, true, Manager::Instance().UseUnscaledTime());
    }
    CleanUp();
}

void PlumoNetworkHubButton::HideImmediately() {
    m_PlumoNetworkHubButtonUIEffect->StopEffect(true);
    m_PlumoNetworkHubButtonUIPanel->HideImmediate(true);
    SetCurrentStatus(eStatus::HIDDEN);
    // Set directly and not with SetVisible, so this line does not touch the widget's active state.
    m_IsVisible = false;
    CleanUp();
}

void PlumoNetworkHubButton::CleanUp() {
    StopAllRoutines();
    SaveCycleSettings();
    // The next run of CycleIcons waits for the start delay again.
    m_InitialWaitDone = false;
}

void PlumoNetworkHubButton::OnDestroy() {
    // When the program ends, OnQuit does the saving.
    if (!engine::Runtime::IsQuitting()) SaveCycleSettings();
}

// --- Cycling through the icons

std::string PlumoNetworkHubButton::GetCurrentImage() const {
    const std::vector<std::string>& apps = Apps();
    // A negative index turns into a huge size_t, so one comparison catches both ends of the range.
    const size_t index = size_t(int(m_CurrentImageIndex));
    return index < apps.size() ? apps[index] : "";
}

void PlumoNetworkHubButton::LoadCycleSettings() {
    m_CycleType = Manager::Instance().Configuration()->CycleType;
    // ResumeCycle continues from the saved position and NoCycle begins with the first app; other
    // types go on with the index that the buttons share.
    if (m_CycleType == PlumoNetworkHubCycle::eType::ResumeCycle)
        m_CurrentImageIndex = SaveManager::Instance().Load(APP_POSITION_SAVE_KEY, int(m_CurrentImageIndex));
    else if (m_CycleType == PlumoNetworkHubCycle::eType::NoCycle)
        m_CurrentImageIndex = 0;
    // The saved position may come from a longer list: a 4 with only 3 apps left becomes 0.
    if (m_CurrentImageIndex >= int(Apps().size())) m_CurrentImageIndex = 0;
}

void PlumoNetworkHubButton::SaveCycleSettings() {
    if (m_CycleType == PlumoNetworkHubCycle::eType::ResumeCycle)
        SaveManager::Instance().Save(APP_POSITION_SAVE_KEY, int(m_CurrentImageIndex));
    else if (m_CycleType == PlumoNetworkHubCycle::eType::NoCycle)
        m_CurrentImageIndex = 0;
}

void PlumoNetworkHubButton::SetNextImageIndex() {
    const std::vector<std::string>& apps = Apps();
    // Tries each app once, the current one last. With 3 apps and index 2, the order is 0, 1, 2. If
    // no app has an icon, the index is back where it started.
    for (size_t step = 0; step < apps.size(); ++step) {
        m_CurrentImageIndex = (m_CurrentImageIndex + 1) % int(apps.size());
        if (HasIcon(apps[size_t(int(m_CurrentImageIndex))])) return;
    }
}

void PlumoNetworkHubButton::RestartCycle() {
    StopAllRoutines();
    StartRoutine(CycleIcons());
}

engine::Routine PlumoNetworkHubButton::CycleIcons() {
    if (m_CurrentImageIndex >= int(Apps().size()))
        m_CurrentImageIndex = 0; // the list may have become shorter
    const std::string app = GetCurrentImage();
    if (!m_ButtonRenderer && m_Button) m_ButtonRenderer = m_Button->FindComponent<engine::Renderer>();
    const Manager& manager = Manager::Instance();
    if (auto icon = manager.GetTexture(app); icon && m_ButtonRenderer && m_ButtonRenderer->SharedMaterial())
        SetTextures(m_ButtonRenderer->OwnMaterial().get(), icon, manager.GetMaskTexture(),
                    manager.GetOutlineTexture());
    if (!m_IsVisible) co_await engine::NextFrame();
    // The flag is set before the wait, so a run that restarts during the delay skips it. With the
    // default times, a run with the delay waits 10 + 5 = 15 seconds before the change, and one
    // without it 5.
    if (!std::exchange(m_InitialWaitDone, true))
        co_await m_Clock.WaitForSeconds(float(m_LocationEntry.CycleStartDelayInSecs));
    // Apps with this text in their name, in upper or lower case, give way to the next icon without
    // the cycle time.
    const bool isBrief = ToLower(app).find("plumoicon") != app.npos;
    co_await m_Clock.WaitForSeconds(isBrief ? 0 : float(m_LocationEntry.AppCycleTimeInSecs));
    SetNextImageIndex();
    // Without the effect, nothing here leads to SWITCH_ICON, so a cycle time of 0 keeps the icon
    // on the button.
    if (m_LocationEntry.AppCycleTimeInSecs >= 1) m_PlumoNetworkHubButtonUIEffect->StartEffect();
}

} // namespace Plumo::PlumoNetwork::Hub::Button
