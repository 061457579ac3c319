#pragma once
// Lighter, darker, greyer and mixed colours, and colours as texts. Mixing and shading happen in hue,
// saturation and lightness, where they look right.
#include "engine/objects/vectors.h"

#include <string>
#include <string_view>
#include <vector>

namespace Plumo {

// Hue in degrees 0..360, the others 0..1; everything that is set is clamped to that.
class HSLColor {
public:
    HSLColor(float h, float s, float l, float a = 1);
    HSLColor(const engine::Color& color)
        : HSLColor(FromRGBA(color)) {}
    static HSLColor FromRGBA(const engine::Color& color);
    engine::Color ToRGBA() const;
    operator engine::Color() const { return ToRGBA(); }

    float h() const { return m_h; }
    float s() const { return m_s; }
    float l() const { return m_l; }
    float a() const { return m_a; }
    void SetH(float h);
    void SetS(float s);
    void SetL(float l);
    void SetA(float a);

private:
    float m_h, m_s, m_l, m_a;
};

namespace ColorExtensions {
engine::Color ToLuminosity(const engine::Color& color); // the grey of the same perceived brightness
// By a fraction, 0..1, of the distance to the extreme.
engine::Color Darken(const engine::Color& color, float amount);
engine::Color Lighten(const engine::Color& color, float amount);
engine::Color Desaturate(const engine::Color& color, float amount);
engine::Color Saturate(const engine::Color& color, float amount);
engine::Color32 Darken(const engine::Color32& color, float amount);
engine::Color32 Lighten(const engine::Color32& color, float amount);
// Inverts each channel.
engine::Color Invert(const engine::Color& color, bool includeAlpha = false);
engine::Color32 Invert(const engine::Color32& color, bool includeAlpha = false);

// "RGBA(1.000, 0.500, 0.000, 1.000)". White, with a warning, when there aren't four numbers in it.
engine::Color Parse(std::string_view text);
// "05FF7F". Transparent black, with an error in the log, when it isn't six characters long; other letters
// throw.
engine::Color FromHex(std::string_view hex, float alpha = 1);
std::string ToHex(const engine::Color& color); // without alpha
} // namespace ColorExtensions

namespace HSLUtility {
// From the first (t = 0) to the second (t = 1), the short way round the hues.
HSLColor Average(const HSLColor& color1, const HSLColor& color2, float t);
engine::Color AverageColor(const engine::Color& color1, const engine::Color& color2, float t);
HSLColor Average(const std::vector<HSLColor>& colors);                // of at least one
engine::Color AverageColor(const std::vector<engine::Color>& colors); // white for none
} // namespace HSLUtility

} // namespace Plumo
