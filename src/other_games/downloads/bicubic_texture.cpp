/*
 * Resizes a picture in one pass over the target's pixels. SampleBicubic computes four weighted
 * positions for each target pixel, has SampleBilinear read the source there, and averages their
 * sum with the nearest source pixel. Colours are floats from 0 to 1 in between and become bytes
 * again only at the end.
 */
#include "other_games/downloads/bicubic_texture.h"

#include "engine/graphics/texture.h"
#include "engine/objects/errors.h"

#include <glm/common.hpp>

namespace Plumo::PlumoNetwork {

using engine::Color32;
using engine::Picture;
using engine::Vector2;
using engine::Vector4;

static Vector4 ToVector(Color32 c) { return Vector4(c.r, c.g, c.b, c.a) / 255.0f; }
static Color32 ToColor32(Vector4 c) { // rounds down
    // Two of the bicubic weights can be negative, so a sum may leave the range 0 to 1; converting
    // it to a byte unclamped would be undefined.
    const Vector4 v = glm::clamp(c, 0.0f, 1.0f) * 255.0f;
    return {uint8_t(v.r), uint8_t(v.g), uint8_t(v.b), uint8_t(v.a)};
}

// Bilinear interpolation at a point in texture coordinates.
static Vector4 SampleBilinear(const Picture& picture, Vector2 point) {
    // Pixel centres lie at halves: in a picture 4 wide, 0.375 becomes 1.0, exactly pixel 1.
    const Vector2 position = point * Vector2(picture.Width, picture.Height) - 0.5f;
    const Vector2 low = glm::floor(position), frac = position - low;
    const auto at = [&](int x, int y) { return ToVector(picture.At(int(low.x) + x, int(low.y) + y)); };
    return glm::mix(glm::mix(at(0, 0), at(1, 0), frac.x), glm::mix(at(0, 1), at(1, 1), frac.x), frac.y);
}

std::shared_ptr<engine::Texture>
BicubicTexture2DProcessor::SampleBicubic(const std::shared_ptr<engine::Texture>& texture, Vector2 size) {
    if (!texture) throw engine::ArgumentNull("texture");
    // Written as a negation so that a NaN size also gives the empty texture.
    if (!(size.x >= 1 && size.y >= 1)) return engine::Texture::Create({});
    const Picture& source = texture->Pixels();
    Picture target(int(size.x), int(size.y));
    const Vector2 whole(target.Width, target.Height), texel = 1.0f / size;
    for (int y = 0; y < target.Height; ++y)
        for (int x = 0; x < target.Width; ++x) {
            const Vector2 uv = Vector2(x, y) / whole, p = uv * size;
            // Catmull-Rom interpolation of sixteen pixels, combined into four bilinear samples.
            const Vector2 c = glm::floor(p - 0.5f) + 0.5f, f = p - c, f2 = f * f, f3 = f2 * f;
            const Vector2 w0 = f2 - 0.5f * (f3 + f), w1 = 1.5f * f3 - 2.5f * f2 + 1.0f, w3 = 0.5f * (f3 - f2),
                          w2 = 1.0f - w0 - w1 - w3;
            const Vector2 s0 = w0 + w1, s1 = w2 + w3;
            // Each sample sits between two pixels in the ratio of their weights. For f = 0.5 the
            // weights are -0.0625, 0.5625, 0.5625 and -0.0625, so t0 lies at c + 0.125 and t1 at c
            // + 0.875.
            const Vector2 t0 = (c - 1.0f + w1 / s0) * texel, t1 = (c + 1.0f + w3 / s1) * texel;
            const Vector4 smooth = SampleBilinear(source, t0) * s0.x * s0.y +
                                   SampleBilinear(source, {t1.x, t0.y}) * s1.x * s0.y +
                                   SampleBilinear(source, {t0.x, t1.y}) * s0.x * s1.y +
                                   SampleBilinear(source, t1) * s1.x * s1.y;
            // The samples' weights add up to 1, so the average with the nearest pixel keeps the brightness.
            const Vector4 nearest =
                ToVector(source.At(int(uv.x * float(source.Width)), int(uv.y * float(source.Height))));
            target.Edit(x, y) = ToColor32((nearest + smooth) * 0.5f);
        }
    return engine::Texture::Create(std::move(target));
}

} // namespace Plumo::PlumoNetwork
