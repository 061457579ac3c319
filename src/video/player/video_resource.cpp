/*
 * Holds the settings of one film and derives its name, its view count key and its list of audio
 * tracks from the clip. Describe ties the fields to the names used in resource data. SetClip is
 * the way to change the clip in code, since it also rebuilds the track records. The name matters
 * beyond display: the count of viewings, which decides whether the film may be skipped, is kept
 * under a key made from it.
 */
#include "video/player/video_resource.h"

#include "core/texts/text.h"

namespace PlumoStudios::Videos::VideoResources {

using namespace engine;

REGISTER_TYPE(VideoResource)

void VideoAudioTrackData::Describe(Type<VideoAudioTrackData>& type) {
    type.Field("m_Name", &VideoAudioTrackData::m_Name);
    type.Field("m_IsEnabled", &VideoAudioTrackData::m_IsEnabled);
    type.Field("m_IsMuted", &VideoAudioTrackData::m_IsMuted);
    type.Field("m_Volume", &VideoAudioTrackData::m_Volume);
    type.Field("m_Language", &VideoAudioTrackData::m_Language);
    type.Field("m_SampleRate", &VideoAudioTrackData::m_SampleRate);
    type.Field("m_ChannelCount", &VideoAudioTrackData::m_ChannelCount);
}

// The arguments follow the numbers {0} to {6}, not the order of the fields in the struct, so a new
// one needs its place in both lists.
std::string VideoAudioTrackData::ToString() const {
    return Plumo::Format("VideoAudioTrackData (ChannelCount=\"{0}\", IsEnabled=\"{1}\", IsMuted=\"{2}\", "
                         "Language=\"{3}\", Name=\"{4}\", SampleRate=\"{5}\", Volume=\"{6}\")",
                         m_ChannelCount, m_IsEnabled, m_IsMuted, m_Language, m_Name, m_SampleRate, m_Volume);
}

// The strings are the keys that resource data uses, as "m_Clip" and "m_UIControlsMask" do. If a
// member is renamed its string has to stay, or existing data no longer matches.
void VideoResource::Describe(Type<VideoResource>& type) {
    using Self = VideoResource;
    type.Inherits<Asset>();
    type.Field("m_AudioTracks", &Self::m_AudioTracks);
    type.Field("m_AudioClip", &Self::m_AudioClip);
    type.Field("m_ControlledAudioTrackCount", &Self::m_ControlledAudioTrackCount);
    type.Field("m_AspectRatio", &Self::m_AspectRatio);
    type.Field("m_GLClearOnLoad", &Self::m_GLClearOnLoad);
    type.Field("m_ClearOnLoadColor", &Self::m_ClearOnLoadColor);
    type.Field("m_GLClearOnClose", &Self::m_GLClearOnClose);
    type.Field("m_ClearOnCloseColor", &Self::m_ClearOnCloseColor);
    type.Field("m_IsLooping", &Self::m_IsLooping);
    type.Field("m_SendFrameReadyEvents", &Self::m_SendFrameReadyEvents);
    type.Field("m_SkipOnDrop", &Self::m_SkipOnDrop);
    type.Field("m_WaitForFirstFrame", &Self::m_WaitForFirstFrame);
    type.Field("m_Source", &Self::m_Source);
    type.Field("m_Clip", &Self::m_Clip);
    type.Field("m_Url", &Self::m_Url);
    type.Field("m_PlaybackSpeed", &Self::m_PlaybackSpeed);
    type.Field("m_StartTime", &Self::m_StartTime);
    type.Field("m_TimeSource", &Self::m_TimeSource);
    type.Field("m_BackgroundColor", &Self::m_BackgroundColor);
    type.Field("m_IsUIVisibleOnPlaybackStart", &Self::m_IsUIVisibleOnPlaybackStart);
    type.Field("m_SkipButtonSprite", &Self::m_SkipButtonSprite);
    type.Field("m_SkipButtonSpriteOnPress", &Self::m_SkipButtonSpriteOnPress);
    type.Field("m_PauseButtonSprite", &Self::m_PauseButtonSprite);
    type.Field("m_PauseButtonSpriteOnPress", &Self::m_PauseButtonSpriteOnPress);
    type.Field("m_PlayButtonSprite", &Self::m_PlayButtonSprite);
    type.Field("m_PlayButtonSpriteOnPress", &Self::m_PlayButtonSpriteOnPress);
    type.Field("m_SliderHandleSprite", &Self::m_SliderHandleSprite);
    type.Field("m_SliderBackgroundSprite", &Self::m_SliderBackgroundSprite);
    type.Field("m_SliderFillSprite", &Self::m_SliderFillSprite);
    // Given as a list of flag names: "PauseButton" and "Slider" together make 4 | 8 = 12, which
    // leaves out both ways to skip that the default 3 allows.
    type.Field("m_UIControlsMask", &Self::m_UIControlsMask);
    type.Field("m_UIControlsHideDelay", &Self::m_UIControlsHideDelay);
    type.Field("m_UIControlsShowDelay", &Self::m_UIControlsShowDelay);
    // With the default 1, a count of 0 fails 0 >= 1 and the film can't be skipped; after one full
    // viewing 1 >= 1 holds. A value of 0 allows it from the first viewing.
    type.Field("m_ViewsBeforeSkipEnabled", &Self::m_ViewsBeforeSkipEnabled);
}

// --- The film

void VideoResource::SetClip(std::shared_ptr<Film> clip) {
    m_Clip = std::move(clip);
    // Has to follow the assignment, as it reads m_Clip; the parameter is empty after the move. A
    // null clip leaves no tracks and a count of 0.
    UpdateAudioTracksData();
}

std::string VideoResource::GetName() const { return m_Clip ? m_Clip->Name() : Name(); }

void VideoResource::SetName(const std::string& name) {
    Asset::SetName(name);
    // The clip is renamed too because GetName prefers its name. The clip is shared, so its other
    // holders see the new name, and ViewCountKey changes with it: a count stored under the old
    // name is no longer found.
    if (m_Clip) m_Clip->SetName(name);
}

// A clip named "Intro" gives "Intro_ViewCount". Resources whose names are equal therefore have the
// same key.
std::string VideoResource::ViewCountKey() const { return Plumo::Format(VIEW_COUNT_KEY_FORMAT, GetName()); }

// --- Its sound

int VideoResource::GetAudioLanguageIndex(const Film* clip, std::string_view language) {
    // Also the answer for a null clip, an empty language or no match. It is 65535, not a negative
    // number, so callers must compare with INDEX_NOT_FOUND before they use the result as an index.
    int found = INDEX_NOT_FOUND;
    if (!clip || language.empty()) return found;
    // The loop doesn't stop at a match: with tracks "eng", "fra" and "ENG", a search for "eng"
    // finds 0, then 2, and returns 2.
    for (size_t i = 0; i < clip->Tracks().size(); ++i)
        if (Plumo::EqualsIgnoringCase(clip->Tracks()[i].Language, language)) found = int(i);
    return found;
}

// Makes one record for each track, in the clip's order, so an index from GetAudioLanguageIndex
// fits this list too. Each track must have its Sound. Fields not set here keep their defaults:
// enabled, not muted, volume 1.
std::vector<VideoAudioTrackData> VideoResource::GetAudioTracksData(const Film* clip) {
    std::vector<VideoAudioTrackData> tracks;
    if (!clip) return tracks;
    for (const Film::Track& track : clip->Tracks()) {
        VideoAudioTrackData& data = tracks.emplace_back();
        data.m_ChannelCount = track.Sound->Channels();
        data.m_SampleRate = uint32_t(track.Sound->Frequency());
        data.m_Language = track.Language;
        // The record is already in the list, so size() - 1 is its own index: the first is named,
        // for example, "Track 0 (2 ch, 48000 Hz) [eng]".
        data.m_Name = Plumo::Format("Track {0} ({1} ch, {2} Hz) [{3}]", int(tracks.size()) - 1,
                                    data.m_ChannelCount, data.m_SampleRate, data.m_Language);
    }
    return tracks;
}

// Replaces the whole list, so changes made to the old records, such as a volume, are lost.
void VideoResource::UpdateAudioTracksData() {
    m_AudioTracks = GetAudioTracksData(m_Clip.get());
    // Every track of the clip counts as controlled, in place of the default of 1.
    m_ControlledAudioTrackCount = int(m_AudioTracks.size());
}

} // namespace PlumoStudios::Videos::VideoResources
