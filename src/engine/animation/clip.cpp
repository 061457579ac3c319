#include "engine/animation/clip.h"

#include "engine/objects/content.h"
#include "engine/objects/resources.h"

#include <algorithm>

namespace engine {

namespace {

int ParseChannel(std::string_view name) {
    constexpr std::string_view AXES = "xyzw", CHANNELS = "rgba";
    if (name.size() != 1) return -1;
    const size_t axis = AXES.find(name[0]), channel = CHANNELS.find(name[0]);
    return axis != std::string_view::npos ? int(axis) : channel != std::string_view::npos ? int(channel) : -1;
}

// "Body/Arm/Type.field.x"
Clip::Track ReadTarget(std::string_view text, ContentReader& reader) {
    Clip::Track track;
    if (const size_t slash = text.rfind('/'); slash != std::string_view::npos) {
        track.Object = text.substr(0, slash);
        text.remove_prefix(slash + 1);
    }
    if (const size_t dot = text.rfind('.'); dot != std::string_view::npos) {
        track.Channel = ParseChannel(text.substr(dot + 1));
        if (track.Channel >= 0) text = text.substr(0, dot);
    }
    if (const size_t dot = text.rfind('.'); dot != std::string_view::npos) {
        track.Type = text.substr(0, dot);
        text.remove_prefix(dot + 1);
        if (!TypeInfo::Find(track.Type)) reader.Fail("unknown type \"" + track.Type + "\"");
    }
    track.Field = text;
    if (text.empty()) reader.Fail("a curve needs a field to write");
    return track;
}

void ReadTexts(Clip::Track& track, const List& keys, ContentReader& reader) {
    for (const Value& key : keys) {
        if (!key.IsList() || key.Items().size() != 2) reader.Fail("a key is [time, text]");
        Clip::Text& text = track.Texts.emplace_back();
        ReadField(text.Time, key.Items()[0], reader);
        text.Item = key.Items()[1];
        if (track.Texts.size() > 1 && text.Time < track.Texts[track.Texts.size() - 2].Time)
            reader.Fail("keys are written in the order of time");
    }
}

// The keys of one channel, such as x: each key may hold a list of numbers, or one number for all channels.
Value ChannelOf(const Value& keys, size_t channel, ContentReader& reader) {
    List result = keys.Items();
    for (Value& key : result) {
        if (!key.IsList() || key.Items().size() < 2 || !key.Items()[1].IsList()) continue;
        const List numbers = key.Items()[1].Items();
        if (channel >= numbers.size()) reader.Fail("all lists of numbers in a curve are of one length");
        key.EditItems()[1] = numbers[channel];
    }
    return result;
}

void ReadTrack(Clip::Track& track, const Value& value, ContentReader& reader) {
    size_t channels = 1;
    if (value.IsList()) {
        for (const Value& key : value.Items()) {
            if (!key.IsList() || key.Items().size() < 2) continue;
            const Value& item = key.Items()[1];
            if (item.IsText()) return ReadTexts(track, value.Items(), reader);
            if (item.IsList()) channels = std::max(channels, item.Items().size());
        }
    }
    if (channels > 4 || (channels > 1 && track.Channel >= 0)) reader.Fail("too many numbers");
    if (channels == 1 && track.Channel < 0 && track.Type.empty() && track.Field == "position")
        reader.Fail("a position needs [x, y] in its keys, or a channel such as position.x");
    track.Curves.resize(channels);
    for (size_t i = 0; i < channels; ++i)
        ReadField(track.Curves[i], channels > 1 ? ChannelOf(value, i, reader) : value, reader);
}

} // namespace

void ReadField(std::vector<Clip::Track>& tracks, const Value& value, ContentReader& reader) {
    tracks.clear();
    for (const auto& [target, curve] : detail::ReadTable(value, reader)) {
        reader.FieldPath.push_back(target);
        tracks.push_back(ReadTarget(target, reader));
        ReadTrack(tracks.back(), curve, reader);
        reader.FieldPath.pop_back();
    }
}

void Clip::Event::Describe(Type<Event>& type) {
    type.Field("time", &Event::Time);
    type.Field("method", &Event::Method);
    type.Field("argument", &Event::Argument);
}

void Clip::Describe(Type<Clip>& type) {
    type.Field("name", &Clip::Name);
    type.Field("length", &Clip::Length);
    type.Field("wrap", &Clip::Wrap);
    type.Field("curves", &Clip::Tracks);
    type.Field("events", &Clip::Events);
    type.AfterRead<&Clip::Complete>();
}

void Clip::Complete() {
    std::stable_sort(Events.begin(), Events.end(),
                     [](const Event& a, const Event& b) { return a.Time < b.Time; });
    float last = Events.empty() ? 0 : Events.back().Time;
    for (const Event& event : Events)
        if (event.Time < 0 || event.Method.empty())
            throw ContentError(Name + ": an event needs a time and a method");
    if (Length > 0 && last > Length) throw ContentError(Name + ": an event lies behind the clip's end");
    if (Length > 0) return;
    for (const Track& track : Tracks) {
        for (const Curve& curve : track.Curves) last = std::max(last, curve.End());
        if (!track.Texts.empty()) last = std::max(last, track.Texts.back().Time);
    }
    Length = last;
}

std::shared_ptr<Clip> Clip::LoadResource(const std::string& path) {
    return Resources::Cached<Clip>(path, [&]() -> std::shared_ptr<Clip> {
        const std::string file = Resources::FindResource(path, {".clip.json"});
        const auto text = file.empty() ? std::nullopt : Resources::ReadFile(file);
        if (!text) return nullptr;
        DataReader reader(file);
        auto clip = std::make_shared<Clip>();
        clip->Name = path.substr(path.rfind('/') + 1);
        reader.ReadRecord(TypeOf<Clip>(), clip.get(), ParseContent(*text, file));
        return clip;
    });
}

void ReadField(std::shared_ptr<Clip>& clip, const Value& value, ContentReader& reader) {
    clip = nullptr;
    if (value.IsTable()) {
        clip = std::make_shared<Clip>();
        reader.ReadRecord(TypeOf<Clip>(), clip.get(), value);
        if (clip->Name.empty()) reader.Fail("a clip that is written in place needs its \"name\"");
        return;
    }
    const std::string path = ReadAs<std::string>(value, reader);
    if (path.empty()) return;
    clip = Clip::LoadResource(path);
    if (!clip) reader.Warn("missing clip \"" + path + "\"");
}

} // namespace engine
