/*
 * Works out where a film and its sound lie and how the picture is fitted to a screen. The Describe
 * functions list the fields for the engine's type system, and ScaleFor picks from the described
 * ratios. Both concrete resources build their paths from the same extensionless names: one
 * searches the packed assets for a sound in the user's language, the other joins names to the data
 * folder without looking. No result is stored, so a changed name shows in the next call.
 */
#include "video/video_resource.h"

#include "engine/host/files.h"
#include "media/audio_manager.h"
#include "video/native_movie_player_worker.h"

namespace PlumoStudios::VideoResources {

using namespace engine;

REGISTER_TYPE(StreamingAssetsVideoResource)
REGISTER_TYPE(AppDataVideoResource)

void AspectRatioScaleType::Describe(Type<AspectRatioScaleType>& type) {
    // Just the proportion counts: {4, 3} and {1024, 768} both give 1.333. The longer side goes
    // first, because ScaleFor gets its ratio that way round.
    type.Field("ScreenSize", &AspectRatioScaleType::ScreenSize);
    type.Field("ScaleType", &AspectRatioScaleType::ScaleType);
}

void VideoResource::Describe(Type<VideoResource>& type) {
    using Self = VideoResource;
    // Asset is named directly, since WatchedFilm in between has neither fields nor a Describe of
    // its own.
    type.Inherits<Asset>();
    type.Field("m_VideoFileName", &Self::m_VideoFileName);
    type.Field("m_AudioFileName", &Self::m_AudioFileName);
    type.Field("m_Volume", &Self::m_Volume);
    type.Field("m_IsUsingAdjustableScaling", &Self::m_IsUsingAdjustableScaling);
    type.Field("m_AspectRatioScales", &Self::m_AspectRatioScales);
    type.Field("m_ScaleType", &Self::m_ScaleType);
    type.Field("m_GLClearOnLoad", &Self::m_GLClearOnLoad);
    type.Field("m_ClearOnLoadColor", &Self::m_ClearOnLoadColor);
    type.Field("m_GLClearOnClose", &Self::m_GLClearOnClose);
    type.Field("m_ClearOnCloseColor", &Self::m_ClearOnCloseColor);
    type.Field("m_OnSkipOrCompleteAction", &Self::m_OnSkipOrCompleteAction);
    type.Field("m_LoadingMode", &Self::m_LoadingMode);
    type.Field("m_AreNativeControlsAlwaysVisible", &Self::m_AreNativeControlsAlwaysVisible);
    type.Field("m_ShowNativeControlsAtStart", &Self::m_ShowNativeControlsAtStart);
    type.Field("m_UseNativeControls", &Self::m_UseNativeControls);
    type.Field("m_IsActionButtonAlwaysVisible", &Self::m_IsActionButtonAlwaysVisible);
    type.Field("m_ShowActionButtonAtStart", &Self::m_ShowActionButtonAtStart);
    type.Field("m_UseActionButton", &Self::m_UseActionButton);
    type.Field("m_IsSkipButtonAlwaysVisible", &Self::m_IsSkipButtonAlwaysVisible);
    type.Field("m_ShowSkipButtonAtStart", &Self::m_ShowSkipButtonAtStart);
    type.Field("m_UseSkipButton", &Self::m_UseSkipButton);
    type.Field("m_UseFullScreenTransparentSkipButton", &Self::m_UseFullScreenTransparentSkipButton);
    type.Field("m_ViewsBeforeSkipEnabled", &Self::m_ViewsBeforeSkipEnabled);
    type.Field("m_ViewsBeforeTouchSkips", &Self::m_ViewsBeforeTouchSkips);
    type.Field("m_SkipDelay", &Self::m_SkipDelay);
    type.Field("m_FadeInDuration", &Self::m_FadeInDuration);
    type.Field("m_FadeOutDuration", &Self::m_FadeOutDuration);
}

// Takes the entry with the largest ratio that doesn't exceed the screen's. With entries for 4:3
// and 16:9, a screen of 1.5 gets the first and one of 2.0 the second; a screen of 1.2 is narrower
// than both and gets m_ScaleType. Of two equal ratios the later entry wins.
eScaleType VideoResource::ScaleFor(float screenRatio) const {
    const AspectRatioScaleType* widest = nullptr;
    if (m_IsUsingAdjustableScaling)
        for (const auto& entry : m_AspectRatioScales)
            if (entry.Ratio() <= screenRatio && (!widest || entry.Ratio() >= widest->Ratio()))
                widest = &entry;
    return widest ? widest->ScaleType : m_ScaleType;
}

// --- Films in the streaming assets

static const std::string MODULE_KEY = "NativeMoviePlayer";

std::string StreamingAssetsVideoResource::VideoFilePath() const {
    return MODULE_KEY + "/" + m_VideoFileName + ".mp4";
}
std::string StreamingAssetsVideoResource::AudioFilePath() const {
    return GetLocalizedFilePath(MODULE_KEY, AudioFileName());
}
std::string StreamingAssetsVideoResource::GetMutedAudioPath() const {
    return GetLocalizedFilePath(MODULE_KEY, MUTED_AUDIO_FILENAME);
}

std::string StreamingAssetsVideoResource::GetLocalizedFilePath(const std::string& rootPath,
                                                               const std::string& fileName) {
    std::vector<std::string> names;
    for (const std::string& locale : Plumo::AudioManager::GetFallbackLocaleIdentifiers())
        names.push_back(fileName + "_" + locale);
    names.push_back(fileName);
    // The extension is the outer loop, so if "Intro_fr.mp3" and "Intro.wav" exist, the plain wav
    // is returned. Swapping the loops would put the language before the format.
    for (const char* extension : {".wav", ".mp3"})
        for (const std::string& name : names) {
            const std::string path = rootPath + "/" + name + extension;
            if (Plumo::NativeMoviePlayerWorker_Android::AssetExists(path)) return path;
        }
    // No candidate exists. VideoFilePath makes no such check and returns its path in any case.
    return {};
}

// --- On the disk

static std::string InDataFolder(const std::string& file) { return Files::Folder() + "/" + file; }

std::string AppDataVideoResource::VideoFilePath() const { return InDataFolder(m_VideoFileName + ".mov"); }
std::string AppDataVideoResource::AudioFilePath() const { return InDataFolder(AudioFileName() + ".mp3"); }
std::string AppDataVideoResource::GetMutedAudioPath() const {
    return InDataFolder(std::string(MUTED_AUDIO_FILENAME) + ".mp3");
}

} // namespace PlumoStudios::VideoResources
