#pragma once
// Views that only play one film.
#include "flow/view.h"
#include "video/video_resource.h"

namespace Plumo {

class UIButton;

// Plays its scene's film, or the one in the parameter "VIDEO_RESOURCE".
class VideoView : public View {
public:
    static constexpr const char* VIDEO_RESOURCE_KEY = "VIDEO_RESOURCE";

    static void Describe(engine::Type<VideoView>& type);
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnViewOpened() override;

protected:
    void OnUnload() override;
    virtual void Play(PlumoStudios::VideoResources::VideoResource* resource);

private:
    engine::Ref<PlumoStudios::VideoResources::VideoResource> m_VideoResource;
};

// The reward of an evening: a film with the storyteller's farewell. The title lights its next star when
// either of them ends.
class TobikOutroVideoView final : public VideoView {
public:
    static constexpr const char* AUDIO_CLIP_NAME = "TobikOutro";
    static constexpr const char* ON_VO_FINISHED_ACTION = "CLOSE_MAIN_MENU";

    static void Describe(engine::Type<TobikOutroVideoView>& type);
    void OnViewOpened() override;
    void OnPause(bool isPaused) override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

protected:
    void OnUnload() override;

private:
    void PlayVoice();
    void OnVOFinished();
    engine::Ref<UIButton> m_SkipButton;
};

} // namespace Plumo
