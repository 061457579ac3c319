#pragma once
// Resizes a picture: each new pixel is the average of the nearest pixel, for sharp edges, and a bicubic interpolation.
#include "engine/objects/vectors.h"

#include <memory>

namespace engine {
class Texture;
}

namespace Plumo::PlumoNetwork {

class ITexture2DProcessor {
public:
    virtual ~ITexture2DProcessor() = default;
    virtual std::shared_ptr<engine::Texture> Process(const std::shared_ptr<engine::Texture>& texture) = 0;
};

class BicubicTexture2DProcessor final : public ITexture2DProcessor {
public:
    engine::Vector2 Size{0};
    std::shared_ptr<engine::Texture> Process(const std::shared_ptr<engine::Texture>& texture) override {
        return SampleBicubic(texture, Size);
    }
    // Returns a new texture, which is empty for a size below 1. Throws ArgumentNull without a texture.
    static std::shared_ptr<engine::Texture> SampleBicubic(const std::shared_ptr<engine::Texture>& texture,
                                                          engine::Vector2 size);
};

} // namespace Plumo::PlumoNetwork
