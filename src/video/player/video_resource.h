#pragma once
// Describes a film for the engine's own player: where it comes from, how it plays, which controls its viewer has and
// when it may be skipped. It also keeps how often the film was watched to its end.
//
//     { "type": "VideoResource", "m_Clip": "NativeMoviePlayer/Intro", "m_UIControlsMask": ["PauseButton", "Slider"] }
//
// The films that the phone's player shows have a resource of their own, in video/video_resource.h.
#include "engine/graphics/film.h"
#include "engine/graphics/sprite.h"
#include "video/watched_film.h"

#include <string_view>

namespace PlumoStudios::Videos::VideoResources {

enum class eAspectMode { NO_SCALING, FIT_VERTICALLY, FIT_HORIZONTALLY, FIT_INSIDE, FIT_OUTSIDE, STRETCH };
ENUM_NAMES(eAspectMode, NO_SCALING, FIT_VERTICALLY, FIT_HORIZONTALLY, FIT_INSIDE, FIT_OUTSIDE, STRETCH)
enum class eVideoSource { CLIP, URL };
ENUM_NAMES(eVideoSource, CLIP, URL)
enum class eTimeSource { AUDIO_CLOCK, GAME_TIME };
ENUM_NAMES(eTimeSource, AUDIO_CLOCK, GAME_TIME)

enum class eUIControlFlags { None = 0, FullscreenButton = 1, SkipButton = 2, PauseButton = 4, Slider = 8 };
ENUM_NAMES(eUIControlFlags, None, FullscreenButton, SkipButton, PauseButton, Slider)

struct VideoAudioTrackData {
    static void Describe(engine::Type<VideoAudioTrackData>& type);
    std::string ToString() const;

    std::string m_Name;
    bool m_IsEnabled = true, m_IsMuted = false; // not used by the player
    float m_Volume = 1;
    std::string m_Language; // "eng"
    uint32_t m_SampleRate = 0;
    int m_ChannelCount = 0;
};

class VideoResource : public WatchedFilm {
public:
    static constexpr std::string_view VIEW_COUNT_KEY_FORMAT = "{0}_ViewCount";
    static constexpr int INDEX_NOT_FOUND = 65535;
    static void Describe(engine::Type<VideoResource>& type);

    // --- The film
    eVideoSource m_Source = eVideoSource::CLIP;
    std::string m_Url; // a file's path, or an address
    virtual std::shared_ptr<engine::Film> GetVideoClip() { return m_Clip; }
    // Replaces m_AudioTracks by the records of the new clip.
    void SetClip(std::shared_ptr<engine::Film> clip);
    std::string GetName() const;           // the clip's, else its own
    void SetName(const std::string& name); // of both

    // --- Its sound
    std::vector<VideoAudioTrackData> m_AudioTracks;
    std::shared_ptr<engine::AudioClip> m_AudioClip; // in place of the film's own
    int m_ControlledAudioTrackCount = 1;
    // The last track in that language, in any letter case.
    int GetAudioLanguageIndex(std::string_view language) const {
        return GetAudioLanguageIndex(m_Clip.get(), language);
    }
    static int GetAudioLanguageIndex(const engine::Film* clip, std::string_view language);
    static std::vector<VideoAudioTrackData> GetAudioTracksData(const engine::Film* clip);
    void UpdateAudioTracksData();

    // --- How it plays
    eAspectMode m_AspectRatio = eAspectMode::FIT_INSIDE;
    bool m_IsLooping = false;
    float m_PlaybackSpeed = 1;
    double m_StartTime = 0;              // seconds
    bool m_SendFrameReadyEvents = false; // for each picture, not only the first
    // Not used by the engine's player: it always starts with the first frame, follows the game's clock and drops late
    // frames.
    bool m_WaitForFirstFrame = true, m_SkipOnDrop = false;
    eTimeSource m_TimeSource = eTimeSource::AUDIO_CLOCK;

    // --- Colours around the picture
    bool m_GLClearOnLoad = true, m_GLClearOnClose = true;
    engine::Color m_ClearOnLoadColor{1, 1, 1, 1}, m_ClearOnCloseColor{0, 0, 0, 0};
    engine::Color m_BackgroundColor{0, 0, 0, 0};

    // --- Controls. One without a sprite here keeps its own.
    eUIControlFlags m_UIControlsMask = eUIControlFlags(3);
    bool m_IsUIVisibleOnPlaybackStart = false;                  // otherwise a touch brings them
    float m_UIControlsHideDelay = 3, m_UIControlsShowDelay = 3; // seconds; 0: they stay
    std::shared_ptr<engine::Sprite> m_SkipButtonSprite, m_SkipButtonSpriteOnPress;
    std::shared_ptr<engine::Sprite> m_PauseButtonSprite, m_PauseButtonSpriteOnPress;
    // What the pause button shows while paused.
    std::shared_ptr<engine::Sprite> m_PlayButtonSprite, m_PlayButtonSpriteOnPress;
    std::shared_ptr<engine::Sprite> m_SliderHandleSprite, m_SliderBackgroundSprite, m_SliderFillSprite;

    // --- Viewings to the end
    int m_ViewsBeforeSkipEnabled = 1;
    std::string ViewCountKey() const override;
    bool IsSkippable() const { return GetViewCount() >= m_ViewsBeforeSkipEnabled; }

protected:
    std::shared_ptr<engine::Film> m_Clip;
};

} // namespace PlumoStudios::Videos::VideoResources
