#pragma once
// What a scene says of a film: which files, how it is shown, when it may be skipped, and the flow action that follows. The
// files are "streaming/NativeMoviePlayer/NAME.mp4" and, for the sound in the user's language, "NAME_fr.mp3" or "NAME.mp3".
#include "engine/asset.h"

namespace PlumoStudios::VideoResources {

class VideoResource : public engine::Asset {
public:
    enum class eScaleType { NONE, FIT_BEST, FIT_HEIGHT, FIT_WIDTH, FULLSCREEN };

    static void Describe(engine::Type<VideoResource>& type);

    std::string m_VideoFileName = "Intro"; // without extension
    std::string m_AudioFileName;           // empty: the film's own name
    eScaleType m_ScaleType = eScaleType::FIT_BEST;
    float m_Volume = 1;
    std::string m_OnSkipOrCompleteAction = "CLOSE";
    bool m_UseSkipButton = true, m_UseFullScreenTransparentSkipButton = false;
    int m_ViewsBeforeSkipEnabled = 1; // completed viewings
    float m_SkipDelay = 0;            // seconds

    const std::string& AudioFileName() const { return m_AudioFileName.empty() ? m_VideoFileName : m_AudioFileName; }
    int ViewCount() const; // how often it was watched to its end
    void SetViewCount(int count);
    bool CanSkip() const { return ViewCount() >= m_ViewsBeforeSkipEnabled; }
};
ENUM_NAMES(VideoResource::eScaleType, NONE, FIT_BEST, FIT_HEIGHT, FIT_WIDTH, FULLSCREEN)

// The kind that comes with the application.
class StreamingAssetsVideoResource final : public VideoResource {
public:
    static void Describe(engine::Type<StreamingAssetsVideoResource>& type) { type.Inherits<VideoResource>(); }
    std::string VideoFilePath() const;
    std::string AudioFilePath() const; // empty when there is none
    static std::string MutedAudioPath();
    // Along the user's languages, then without one; a wav wins over every mp3.
    static std::string GetLocalizedFilePath(const std::string& fileName);
};

} // namespace PlumoStudios::VideoResources
