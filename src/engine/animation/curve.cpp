/*
 * Evaluates curves as cubic segments between keys, and reads them from content. At brings the time
 * into the keys' range, then blends the two keys around it by their values and slopes. ReadField
 * notes an interpolation per key while parsing and turns them into slopes once the keys are known,
 * with an infinite Out for a held value.
 */
#include "engine/animation/curve.h"

#include "engine/objects/fields.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {

// At tests for this before its formula, where an infinite slope would spoil the result.
static constexpr float STEP = std::numeric_limits<float>::infinity();

static float Slope(const Curve::Key& a, const Curve::Key& b) {
    return b.Time > a.Time ? (b.Value - a.Value) / (b.Time - a.Time) : 0;
}

// Needs at least one key. A time exactly at the last key isn't wrapped, so a loop does reach its
// end value. With PING_PONG and keys from 0 to 2, time 3 lies 3 into a period of 4 and is mirrored
// to 1.
static float Wrapped(const Curve& curve, float time) {
    const float begin = curve.Keys.front().Time, length = curve.Keys.back().Time - begin;
    const bool loops = curve.Wrap == eWrap::LOOP || curve.Wrap == eWrap::PING_PONG;
    if (!loops || length <= 0 || (time >= begin && time <= begin + length)) return time;
    const float period = curve.Wrap == eWrap::PING_PONG ? 2 * length : length;
    float within = std::fmod(time - begin, period);
    if (within < 0) within += period;
    return begin + (within > length ? period - within : within);
}

float Curve::At(float time) const {
    if (Keys.empty()) return 0;
    time = Wrapped(*this, time);
    if (time <= Keys.front().Time) return Keys.front().Value;
    if (time >= Keys.back().Time) return Keys.back().Value;
    // The two returns above ensure that a later key exists, so the search stays in bounds and the
    // segment's length is above 0.
    size_t next = 1; // curves have a handful of keys
    while (Keys[next].Time <= time) ++next;
    const Key &a = Keys[next - 1], &b = Keys[next];
    if (std::isinf(a.Out)) return a.Value;
    // Cubic Hermite; slopes are per unit of time, hence the factor length. From 0 to 10 with flat
    // ends, t = 0.5 gives 0.25 * 2 * 10 = 5.
    const float length = b.Time - a.Time, t = (time - a.Time) / length, rest = 1 - t;
    return rest * rest * ((1 + 2 * t) * a.Value + t * length * a.Out) +
           t * t * ((3 - 2 * t) * b.Value - rest * length * b.In);
}

// Between two segments that rise (or fall) together the harmonic mean of their slopes never leaves the keys' range.
static float SmoothSlope(const std::vector<Curve::Key>& keys, size_t i) {
    if (i == 0 || i + 1 == keys.size()) return 0;
    const float before = Slope(keys[i - 1], keys[i]), after = Slope(keys[i], keys[i + 1]);
    // Slopes 20 and 5 give 200 / 25 = 8. At a turning point or beside a flat segment the product
    // isn't positive, which also keeps the divisor from being 0.
    return before * after > 0 ? 2 * before * after / (before + after) : 0;
}

void Curve::Smooth() {
    for (size_t i = 0; i < Keys.size(); ++i) Keys[i].In = Keys[i].Out = SmoothSlope(Keys, i);
}

Curve Curve::Linear(float fromTime, float from, float toTime, float to) {
    const Key a{fromTime, from}, b{toTime, to};
    const float slope = Slope(a, b);
    return {{{fromTime, from, slope, slope}, {toTime, to, slope, slope}}};
}

namespace {

enum class eSegment { SMOOTH, LINEAR, STEP, SLOPES };

eSegment ReadSegment(const Value& value, ContentReader& reader) {
    const bool isLinear = value.Is("linear"), isStep = value.Is("step");
    if (!isLinear && !isStep && !value.Is("smooth"))
        reader.Fail("\"smooth\", \"linear\" or \"step\" is expected, not " + value.ToText());
    return isLinear ? eSegment::LINEAR : isStep ? eSegment::STEP : eSegment::SMOOTH;
}

} // namespace

void ReadField(Curve& curve, const Value& value, ContentReader& reader) {
    curve = Curve();
    if (value.IsTable()) {
        for (const auto& member : value.Members())
            if (member.Key != "keys" && member.Key != "wrap")
                reader.Fail("a curve has no \"" + member.Key + "\"");
        // This call resets the curve, so the wrap has to be read after it.
        ReadField(curve, value["keys"], reader);
        if (const Value& wrap = value["wrap"]; !wrap.IsNull())
            curve.Wrap = eWrap(detail::ReadEnum(EnumInfoOf<eWrap>(), wrap, reader));
        return;
    }
    if (value.IsNumber()) { // a constant
        curve.Keys.push_back({0, float(value.Number())});
        return;
    }
    eSegment usual = eSegment::SMOOTH;
    std::vector<eSegment> segments;
    for (const Value& item : detail::ReadList(value, reader)) {
        if (item.IsText() && curve.Keys.empty()) {
            usual = ReadSegment(item, reader);
            continue;
        }
        const List& parts = detail::ReadList(item, reader);
        if (parts.size() < 2 || parts.size() > 4)
            reader.Fail("a key is [time, value], then its interpolation or slopes");
        Curve::Key key;
        ReadField(key.Time, parts[0], reader);
        if (parts[1].Holds<bool>())
            key.Value = parts[1].As<bool>();
        else
            ReadField(key.Value, parts[1], reader);
        if (!curve.Keys.empty() && key.Time < curve.Keys.back().Time)
            reader.Fail("keys are written in the order of time");
        segments.push_back(parts.size() == 3 ? ReadSegment(parts[2], reader) : usual);
        // A bool without its own interpolation is held, whatever the usual one is: [0.5, true]
        // stays 1 up to the next key.
        if (parts[1].Holds<bool>() && parts.size() == 2) segments.back() = eSegment::STEP;
        if (parts.size() == 4) {
            segments.back() = eSegment::SLOPES;
            ReadField(key.In, parts[2], reader);
            ReadField(key.Out, parts[3], reader);
        }
        curve.Keys.push_back(key);
    }
    auto& keys = curve.Keys;
    for (size_t i = 0; i < keys.size(); ++i)
        if (segments[i] != eSegment::SLOPES) keys[i].In = keys[i].Out = SmoothSlope(keys, i);
    // Has to follow the smooth slopes, some of which it replaces. A straight segment also sets the
    // In of the key after it, even of one written with slopes. From [0, 0] to [2, 360] both become
    // 180.
    for (size_t i = 0; i + 1 < keys.size(); ++i) {
        if (segments[i] == eSegment::STEP) keys[i].Out = STEP;
        if (segments[i] == eSegment::LINEAR) keys[i].Out = keys[i + 1].In = Slope(keys[i], keys[i + 1]);
    }
}

} // namespace engine
