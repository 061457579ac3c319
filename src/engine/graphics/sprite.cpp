/*
 * Turns a path into a sprite: the first source that knows it wins, otherwise a texture becomes one
 * whole sprite.
 */
#include "engine/graphics/sprite.h"

namespace engine {

std::shared_ptr<Sprite> Sprite::LoadResource(const std::string& path) {
    for (const SpriteSource* source : SpriteSource::All())
        if (auto sprite = source->Find(path)) return sprite;
    auto texture = Texture::LoadResource(path);
    return texture ? Whole(std::move(texture)) : nullptr;
}

std::shared_ptr<Sprite> Sprite::Whole(std::shared_ptr<Texture> texture, float pixelsPerUnit) {
    if (!texture) return nullptr;
    auto sprite = std::make_shared<Sprite>();
    sprite->Name = texture->Name();
    // At 100 pixels a unit, 200 by 50 pixels become 2 by 0.5 units.
    sprite->Size = Vector2(texture->Width(), texture->Height()) / pixelsPerUnit;
    sprite->Image = std::move(texture);
    return sprite;
}

} // namespace engine
