/*
 * Gives images their sprites, lets a slider report its changes and drags, and steps through a list
 * of sprites. The setters for images and sliders pass over what is missing, so the picture shown
 * before stays.
 */
#include "ui/controls/images.h"

namespace PlumoStudios::PlumoUI {

REGISTER_TYPE(PLUIImage)
REGISTER_TYPE(Branding::PlumoGamesImage)
REGISTER_TYPE(PLUISliderHandle)
REGISTER_TYPE(PLUIMask)
REGISTER_TYPE(PLUIRectMask2D)
REGISTER_TYPE(PLUIScrollRect)
REGISTER_TYPE(PLUISlider)
REGISTER_TYPE(SpriteSwapper)

void PLUIImage::SetTexture(const std::shared_ptr<engine::Texture>& texture) {
    // The new sprite covers the whole texture.
    if (texture) SetSprite(Sprite::Whole(texture));
}

void Branding::PlumoGamesImage::Describe(engine::Type<PlumoGamesImage>& type) {
    type.Inherits<Component>();
    type.Field("m_Image", &PlumoGamesImage::m_Image);
    type.Field("m_Texture", &PlumoGamesImage::m_Texture);
}

void Branding::PlumoGamesImage::SetTexture(PLUIImage* image,
                                           const std::shared_ptr<engine::Texture>& texture) {
    if (image) image->SetTexture(texture);
}

std::shared_ptr<Sprite> Texture2DExtensions::ToSprite(const std::shared_ptr<engine::Texture>& texture) {
    return Sprite::Whole(texture, 100);
}

// --- Sliders

void PLUISlider::Describe(engine::Type<PLUISlider>& type) {
    type.Inherits<Slider>();
    // The registered names differ from those of the members, so renaming a member must leave the
    // string alone.
    type.Field("m_BackgroundImage", &PLUISlider::m_Background);
    type.Field("m_HandleImage", &PLUISlider::m_Handle);
    type.Field("m_FillImage", &PLUISlider::m_Fill);
}

void PLUISlider::SetSprite(const engine::Ref<engine::Image>& image, const std::shared_ptr<Sprite>& sprite) {
    if (image && sprite) image->SetSprite(sprite);
}

void PLUISlider::OnEnable() {
    Slider::OnEnable();
    ValueChanged.Replace(this, &PLUISlider::OnValueChanged);
}

void PLUISlider::OnDisable() {
    // In the reverse order of OnEnable: the own listener goes first, then the base slider is
    // disabled.
    ValueChanged.Remove(this, &PLUISlider::OnValueChanged);
    Slider::OnDisable();
}

// Drags are only passed on, with their pointer, to whoever listens to the slider.
void PLUISlider::OnBeginDrag(const engine::Pointer& pointer) { DragStarted(pointer); }
void PLUISlider::OnEndDrag(const engine::Pointer& pointer) { DragEnded(pointer); }

// --- SpriteSwapper

void SpriteSwapper::Describe(engine::Type<SpriteSwapper>& type) {
    type.Inherits<Component>();
    type.Field("m_Image", &SpriteSwapper::m_Image);
    type.Field("m_Sprites", &SpriteSwapper::m_Sprites);
    type.Field("m_Index", &SpriteSwapper::m_Index);
    type.Method("Next", &SpriteSwapper::Next);
    type.Method("Previous", &SpriteSwapper::Previous);
}

void SpriteSwapper::Next() { Step(1); }
void SpriteSwapper::Previous() { Step(-1); }

void SpriteSwapper::Step(int by) {
    const int count = int(m_Sprites.size());
    // Also keeps the remainder below from dividing by zero.
    if (count == 0) return;
    // In C++ the remainder of a negative number is negative, hence the added count: with 3
    // sprites, a step back from 0 gives -1, then 2. A step on from 2 gives 0, and an index out of
    // range returns into it.
    m_Index = ((m_Index + by) % count + count) % count;
    const auto& sprite = m_Sprites[size_t(m_Index)];
    // An empty entry leaves the old picture, but the index has moved, so the next step gets past
    // it.
    if (m_Image && sprite) m_Image->SetSprite(sprite);
}

} // namespace PlumoStudios::PlumoUI
