/*
 * Describes a film's settings to the type system, keeps its view count in the preferences and
 * turns file names into paths. The sound's path is found by asking the player which candidate
 * exists; the video's is built without a check.
 */
#include "media/video_resource.h"

#include "core/core_services.h"
#include "engine/platform_calls.h"
#include "engine/preferences.h"
#include "localization/localization_service.h"

namespace PlumoStudios::VideoResources {

using namespace engine;

REGISTER_TYPE(StreamingAssetsVideoResource)

void VideoResource::Describe(Type<VideoResource>& type) {
    type.Inherits<Asset>();
    type.Field("m_VideoFileName", &VideoResource::m_VideoFileName);
    type.Field("m_AudioFileName", &VideoResource::m_AudioFileName);
    type.Field("m_ScaleType", &VideoResource::m_ScaleType);
    type.Field("m_Volume", &VideoResource::m_Volume);
    type.Field("m_OnSkipOrCompleteAction", &VideoResource::m_OnSkipOrCompleteAction);
    type.Field("m_UseSkipButton", &VideoResource::m_UseSkipButton);
    type.Field("m_UseFullScreenTransparentSkipButton", &VideoResource::m_UseFullScreenTransparentSkipButton);
    type.Field("m_ViewsBeforeSkipEnabled", &VideoResource::m_ViewsBeforeSkipEnabled);
    type.Field("m_SkipDelay", &VideoResource::m_SkipDelay);
}

// Stored under the file name, as "Intro_ViewCount", so resources naming the same film share one
// count.
int VideoResource::ViewCount() const { return Preferences::GetInt(m_VideoFileName + "_ViewCount"); }

void VideoResource::SetViewCount(int count) {
    Preferences::SetInt(m_VideoFileName + "_ViewCount", count);
    Preferences::Save();
}

static const std::string FOLDER = "NativeMoviePlayer/";

std::string StreamingAssetsVideoResource::VideoFilePath() const { return FOLDER + m_VideoFileName + ".mp4"; }
std::string StreamingAssetsVideoResource::AudioFilePath() const { return GetLocalizedFilePath(AudioFileName()); }
std::string StreamingAssetsVideoResource::MutedAudioPath() { return GetLocalizedFilePath("Muted"); }

std::string StreamingAssetsVideoResource::GetLocalizedFilePath(const std::string& fileName) {
    std::vector<std::string> suffixes;
    const auto* languages = Plumo::CoreServices::Get<Plumo::ILocalizationService>();
    if (languages && languages->GetLocale())
        for (const auto& locale : languages->GetFallbacks(languages->GetLocale()))
            if (locale) suffixes.push_back("_" + locale->ID());
    // The empty suffix comes last and is there even without a locale, so the plain name is still a
    // candidate.
    suffixes.emplace_back();
    // For a user whose only language is fr the order is Intro_fr.wav, Intro.wav, Intro_fr.mp3,
    // Intro.mp3.
    for (const char* extension : {".wav", ".mp3"})
        for (const std::string& suffix : suffixes) {
            const std::string path = FOLDER + fileName + suffix + extension;
            // The player puts "streaming/" before the path both here and when it plays; a call
            // without an answer counts as absent.
            if (CallPlatform("com.NativeMoviePlayer.MoviePlayerController", "AssetExists", {path}).Or(false)) return path;
        }
    return {};
}

} // namespace PlumoStudios::VideoResources
