/*
 * Converts colours between red, green, blue and hue, saturation, lightness, and builds shades,
 * mixtures and text forms on top. A shade goes through HSLColor, changes saturation or lightness
 * and converts back, relying on the setters to clamp the result. Two colours are mixed along the
 * shorter arc between their hues, whereas a list is averaged by adding the hues up as directions.
 * The text functions work on red, green and blue directly.
 */
#include "presentation/sprites/colors.h"

#include "core/texts/digest.h"
#include "core/texts/text.h"
#include "engine/objects/errors.h"
#include "engine/objects/log.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

namespace Plumo {

// --- Hue, saturation, lightness

static float WrapHue(float hue) {
    // fmod keeps the sign of its input, hence the second step: -30 stays -30 and then becomes 330,
    // while 750 becomes 30 at once.
    hue = std::fmod(hue, 360.0f);
    return hue < 0 ? hue + 360 : hue;
}

HSLColor::HSLColor(float h, float s, float l, float a) {
    SetH(h);
    SetS(s);
    SetL(l);
    SetA(a);
}

// Clamps and doesn't wrap: 370 becomes 360, not 10. Code that computes a hue has to bring it into
// the circle before it gets here.
void HSLColor::SetH(float h) { m_h = std::clamp(h, 0.0f, 360.0f); }
void HSLColor::SetS(float s) { m_s = std::clamp(s, 0.0f, 1.0f); }
void HSLColor::SetL(float l) { m_l = std::clamp(l, 0.0f, 1.0f); }
void HSLColor::SetA(float a) { m_a = std::clamp(a, 0.0f, 1.0f); }

HSLColor HSLColor::FromRGBA(const engine::Color& color) {
    const auto [r, g, b, a] = color;
    const float max = std::max({r, g, b}), min = std::min({r, g, b});
    const float lightness = (max + min) / 2, range = max - min;
    // Black, white and greys have no hue, and the divisions below would be by zero. They get hue
    // 0.
    if (range == 0) return {0, 0, lightness, a};
    // The divisor is the widest range possible at this lightness. For (1, 0.5, 0) the lightness is
    // 0.5 and the range 1, so the saturation is 1 / 1 = 1.
    const float saturation = range / (lightness <= 0.5f ? max + min : 2 - max - min);
    // Counts in steps of 60 degrees from the strongest channel: red sits at 0, green at 2, blue at
    // 4, and the other two channels shift it by at most 1. (1, 0.5, 0) gives 0.5, which is 30
    // degrees; (1, 0, 0.5) gives -0.5, which WrapHue turns from -30 into 330.
    const float sector = r == max ? (g - b) / range : g == max ? 2 + (b - r) / range : 4 + (r - g) / range;
    return {WrapHue(sector * 60), saturation, lightness, a};
}

engine::Color HSLColor::ToRGBA() const {
    if (m_s == 0) return {m_l, m_l, m_l, m_a};
    // q is the value of the strongest channel and p that of the weakest, with the lightness midway
    // between them. Hue 30, saturation 1 and lightness 0.5 give q = 1 and p = 0. Red is then
    // looked up at 150 and gets q = 1, green at 30 gets 30/60 = 0.5, and blue at -90, wrapped to
    // 270, gets p = 0.
    const float q = m_l <= 0.5f ? m_l * (1 + m_s) : m_l + m_s - m_l * m_s;
    const float p = 2 * m_l - q;
    const auto channel = [&](float hue) {
        hue = WrapHue(hue);
        if (hue < 60) return p + (q - p) * hue / 60;
        if (hue < 180) return q;
        if (hue < 240) return p + (q - p) * (240 - hue) / 60;
        return p;
    };
    return {channel(m_h + 120), channel(m_h), channel(m_h - 120), m_a};
}

// --- Shades

engine::Color ColorExtensions::ToLuminosity(const engine::Color& color) {
    const float grey = 0.21f * color.r + 0.71f * color.g + 0.07f * color.b;
    return {grey, grey, grey, color.a};
}

// Works on its own copy of the colour. Since the setters clamp, an amount above 1 ends at the
// extreme and doesn't overshoot.
static engine::Color Shaded(HSLColor color, float saturation, float lightness) {
    color.SetS(saturation);
    color.SetL(lightness);
    return color;
}

engine::Color ColorExtensions::Darken(const engine::Color& color, float amount) {
    const HSLColor hsl(color);
    // Lightness 0.8 darkened by 0.25 loses a quarter of itself and becomes 0.6.
    return Shaded(hsl, hsl.s(), hsl.l() - hsl.l() * amount);
}

engine::Color ColorExtensions::Lighten(const engine::Color& color, float amount) {
    const HSLColor hsl(color);
    // Lightness 0.6 lightened by 0.25 gains a quarter of the 0.4 that is left up to white and
    // becomes 0.7.
    return Shaded(hsl, hsl.s(), hsl.l() + (1 - hsl.l()) * amount);
}

engine::Color ColorExtensions::Desaturate(const engine::Color& color, float amount) {
    const HSLColor hsl(color);
    return Shaded(hsl, hsl.s() - hsl.s() * amount, hsl.l());
}

engine::Color ColorExtensions::Saturate(const engine::Color& color, float amount) {
    const HSLColor hsl(color);
    // A grey comes with hue 0, so saturating it tints it red.
    return Shaded(hsl, hsl.s() + (1 - hsl.s()) * amount, hsl.l());
}

engine::Color32 ColorExtensions::Darken(const engine::Color32& color, float amount) {
    return engine::ToColor32(Darken(engine::ToColor(color), amount));
}

engine::Color32 ColorExtensions::Lighten(const engine::Color32& color, float amount) {
    return engine::ToColor32(Lighten(engine::ToColor(color), amount));
}

engine::Color ColorExtensions::Invert(const engine::Color& color, bool includeAlpha) {
    return {1 - color.r, 1 - color.g, 1 - color.b, includeAlpha ? 1 - color.a : color.a};
}

engine::Color32 ColorExtensions::Invert(const engine::Color32& color, bool includeAlpha) {
    return {uint8_t(255 - color.r), uint8_t(255 - color.g), uint8_t(255 - color.b),
            includeAlpha ? uint8_t(255 - color.a) : color.a};
}

// --- Texts

engine::Color ColorExtensions::Parse(std::string_view text) {
    if (text.empty()) throw engine::ArgumentOutOfRange("text");
    // Adding 1 to npos wraps round to 0. With a bracket, everything up to and including it is
    // skipped, such as the letters RGBA.
    const size_t begin = text.find('(') + 1; // 0 when there is none
    // The inner condition keeps the length from going below zero: when the bracket is the last
    // character, begin equals the size and the rest is empty.
    std::string_view rest = text.substr(begin, text.size() - begin - (begin < text.size() ? 1 : 0));
    std::vector<float> numbers;
    try {
        while (true) {
            const size_t comma = rest.find(',');
            numbers.push_back(float(ParseDouble(rest.substr(0, comma))));
            if (comma == std::string_view::npos) break;
            rest = rest.substr(comma + 1);
        }
    } catch (const engine::FormatError&) {
        // One unreadable number discards those already read, so the check of the count below
        // handles this case too.
        numbers.clear();
    }
    if (numbers.size() == 4) return {numbers[0], numbers[1], numbers[2], numbers[3]};
    engine::Log::Warning("Invalid color from parsing: " + std::string(text) + " returning white instead.");
    return {};
}

engine::Color ColorExtensions::FromHex(std::string_view hex, float alpha) {
    if (hex.size() != 6) {
        engine::Log::Error("ColorExtensions FromHex: string passed in is not 6 characters long!");
        return {0, 0, 0, 0};
    }
    const auto channel = [&](size_t begin) {
        int value = 0;
        const char *from = hex.data() + begin, *to = from + 2;
        // from_chars accepts a minus sign for an int, which would let "-5" through as a negative
        // channel. If it stops before the second character's end, one of the two is no hexadecimal
        // digit.
        if (*from == '-' || std::from_chars(from, to, value, 16).ptr != to)
            throw engine::FormatError("\"" + std::string(hex) + "\" is no hexadecimal colour");
        return float(value) / 255;
    };
    return {channel(0), channel(2), channel(4), alpha};
}

std::string ColorExtensions::ToHex(const engine::Color& color) {
    // Clamped first, so that the product fits a byte. The fraction is cut off, not rounded: 0.5 *
    // 255 = 127.5 gives 127, which is 7F.
    const auto byte = [](float channel) { return char(int(std::clamp(channel, 0.0f, 1.0f) * 255)); };
    const char channels[] = {byte(color.r), byte(color.g), byte(color.b)};
    return Plumo::ToHex({channels, std::size(channels)});
}

// --- Mixtures

HSLColor HSLUtility::Average(const HSLColor& color1, const HSLColor& color2, float t) {
    // Hues more than 180 apart are closer across 0, so the smaller one is moved up a full turn.
    // Between 350 and 10 at t = 0.5, 10 becomes 370, the middle is 360, and fmod brings it to 0; a
    // plain mean would give 180, the opposite hue.
    float from = color1.h(), to = color2.h();
    if (from - to > 180)
        to += 360;
    else if (to - from > 180)
        from += 360;
    const auto mix = [t](float a, float b) { return a + (b - a) * t; };
    return {std::fmod(mix(from, to), 360.0f), mix(color1.s(), color2.s()), mix(color1.l(), color2.l()),
            mix(color1.a(), color2.a())};
}

engine::Color HSLUtility::AverageColor(const engine::Color& color1, const engine::Color& color2, float t) {
    return Average(HSLColor(color1), HSLColor(color2), t);
}

HSLColor HSLUtility::Average(const std::vector<HSLColor>& colors) {
    constexpr float DEGREE = std::numbers::pi_v<float> / 180;
    float cosine = 0, sine = 0, s = 0, l = 0, a = 0;
    // Each hue is added as a unit vector, since plain means fail across 0: 350 and 10 add up to a
    // vector pointing at 0. Greys made from red, green and blue take part with their hue of 0.
    for (const HSLColor& color : colors) {
        cosine += std::cos(color.h() * DEGREE);
        sine += std::sin(color.h() * DEGREE);
        s += color.s();
        l += color.l();
        a += color.a();
    }
    const float count = float(std::max<size_t>(1, colors.size()));
    // atan2 answers between -180 and 180 degrees, so the negative half has to be wrapped before
    // the constructor would clamp it to 0.
    return {WrapHue(std::atan2(sine, cosine) / DEGREE), s / count, l / count, a / count};
}

engine::Color HSLUtility::AverageColor(const std::vector<engine::Color>& colors) {
    // Without this, the sums of zero would come out as transparent black.
    if (colors.empty()) return {};
    return Average(std::vector<HSLColor>(colors.begin(), colors.end()));
}

} // namespace Plumo
