#pragma once
// Describes a film for the phone's player: its files, how it is shown, when it may be skipped, and the flow
// action that follows. Derived classes know where the files are.
#include "engine/objects/scenes.h"
#include "video/watched_film.h"

#include <algorithm>

namespace PlumoStudios::VideoResources {

// With the numbers of the phone's player.
enum class eScaleType { NONE, FIT_BEST, FIT_HEIGHT, FIT_WIDTH, FULLSCREEN };
ENUM_NAMES(eScaleType, NONE, FIT_BEST, FIT_HEIGHT, FIT_WIDTH, FULLSCREEN)

// How a film is fitted to screens of that aspect ratio, and wider ones.
struct AspectRatioScaleType {
    engine::Vector2 ScreenSize{4, 3};
    eScaleType ScaleType = eScaleType::FIT_BEST;
    float Ratio() const { return ScreenSize.x / ScreenSize.y; }
    static void Describe(engine::Type<AspectRatioScaleType>& type);
};

class VideoResource : public WatchedFilm {
public:
    static void Describe(engine::Type<VideoResource>& type);

    std::string m_VideoFileName = "Intro"; // without extension
    std::string m_AudioFileName;           // of a separate sound; empty: the film's own name
    float m_Volume = 1;

    bool m_IsUsingAdjustableScaling = false;
    std::vector<AspectRatioScaleType> m_AspectRatioScales;
    eScaleType m_ScaleType = eScaleType::FIT_BEST; // where none of them applies
    bool m_GLClearOnLoad = true, m_GLClearOnClose = true;
    engine::Color m_ClearOnLoadColor{1, 1, 1, 1}, m_ClearOnCloseColor{0, 0, 0, 0}; // around the picture

    std::string m_OnSkipOrCompleteAction = "CLOSE";                  // of the flow
    engine::eSceneMode m_LoadingMode = engine::eSceneMode::ADDITIVE; // when the game itself stops the film

    bool m_AreNativeControlsAlwaysVisible = true, m_ShowNativeControlsAtStart = true;
    bool m_UseNativeControls = false;
    bool m_IsActionButtonAlwaysVisible = false, m_ShowActionButtonAtStart = false, m_UseActionButton = false;
    bool m_IsSkipButtonAlwaysVisible = true, m_ShowSkipButtonAtStart = true, m_UseSkipButton = true;
    bool m_UseFullScreenTransparentSkipButton = false;
    int m_ViewsBeforeTouchSkips = 0;                   // complete viewings; small children touch everything
    int m_ViewsBeforeSkipEnabled = 1;                  // complete viewings
    float m_SkipDelay = 0;                             // seconds
    float m_FadeInDuration = 0, m_FadeOutDuration = 0; // seconds; this phone's player has no fades

    const std::string& AudioFileName() const {
        return m_AudioFileName.empty() ? m_VideoFileName : m_AudioFileName;
    }
    bool UseSeparateAudioFile() const { return !m_AudioFileName.empty(); }
    float Volume() const { return std::clamp(m_Volume, 0.0f, 1.0f); }
    eScaleType ScaleFor(float screenRatio) const; // the longer side by the shorter one

    std::string ViewCountKey() const override { return m_VideoFileName + "_ViewCount"; }
    bool CanSkip() const { return GetViewCount() >= m_ViewsBeforeSkipEnabled; }
    bool DoesTouchSkip() const { // anywhere, not only on the button
        return m_UseFullScreenTransparentSkipButton && GetViewCount() >= m_ViewsBeforeTouchSkips;
    }
};

// On the device.
class LocalVideoResource : public VideoResource {
public:
    static constexpr const char* MUTED_AUDIO_FILENAME = "Muted";
    static void Describe(engine::Type<LocalVideoResource>& type) { type.Inherits<VideoResource>(); }

    virtual std::string VideoFilePath() const = 0;
    virtual std::string AudioFilePath() const = 0;
    virtual std::string GetMutedAudioPath() const = 0;
};

// Comes with the application: "NativeMoviePlayer/NAME.mp4" among the streaming assets and, for the sound in
// the user's language, "NAME_fr-CA.mp3", "NAME_fr.mp3" or "NAME.mp3"; without one its path is empty.
class StreamingAssetsVideoResource final : public LocalVideoResource {
public:
    std::string VideoFilePath() const override;
    std::string AudioFilePath() const override;
    std::string GetMutedAudioPath() const override;

    // The nearest language first, the plain name last; a wav wins over any mp3.
    static std::string GetLocalizedFilePath(const std::string& rootPath, const std::string& fileName);
};

// In the application's data folder: "NAME.mov" with the sound "NAME.mp3", there or not.
class AppDataVideoResource final : public LocalVideoResource {
public:
    std::string VideoFilePath() const override;
    std::string AudioFilePath() const override;
    std::string GetMutedAudioPath() const override;
};

} // namespace PlumoStudios::VideoResources
