#pragma once
// A picture as plain data: a texture or a part of one, and how large it is.
//
// LoadResource asks all SPRITE_SOURCEs, such as that of the atlases, then looks for a texture of that path.
#include "engine/graphics/texture.h"
#include "engine/objects/registered.h"
#include "engine/objects/vectors.h"

#include <memory>
#include <string>

namespace engine {

struct Sprite {
    static std::shared_ptr<Sprite> LoadResource(const std::string& path); // null when missing
    static std::shared_ptr<Sprite> Whole(std::shared_ptr<Texture> texture, float pixelsPerUnit = 1);

    std::string Name;
    std::shared_ptr<Texture> Image;
    Vector2 Low{0}, High{1}; // its corners in the texture
    Vector2 Size{0};         // in units
    Vector2 Pivot{0.5f};     // 0..1 of the size
    Vector4 Borders{
        0}; // left, right, top and bottom, in units: what keeps its size when the rest is stretched
};

// SPRITE_SOURCE(function) in a .cpp: function(path) gives the sprite, or null for a path that it doesn't know.
struct SpriteSource : Registered<SpriteSource> {
    using Function = std::shared_ptr<Sprite> (*)(const std::string& path);
    explicit SpriteSource(Function find)
        : Find(find) {}
    Function Find;
};
#define SPRITE_SOURCE(FUNCTION) static const ::engine::SpriteSource ENGINE_UNIQUE_NAME(FUNCTION);

} // namespace engine
