#pragma once
// Resizes a picture: each new pixel is half the nearest old one, for sharp edges, and half a smooth curve through sixteen.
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
    // A new texture; an empty one for a size below 1. No texture throws ArgumentNull.
    static std::shared_ptr<engine::Texture> SampleBicubic(const std::shared_ptr<engine::Texture>& texture,
                                                          engine::Vector2 size);
};

} // namespace Plumo::PlumoNetwork
