#pragma once
// Image, slider, mask and scroll view of the engine's canvas, under the framework's names.
#include "engine/canvas/gui_canvas.h"
#include "engine/canvas/scroll_view.h"

#include <vector>

namespace PlumoStudios::PlumoUI {

using engine::Sprite;

class PLUIImage : public engine::Image {
public:
    static void Describe(engine::Type<PLUIImage>& type) { type.Inherits<Image>(); }
    void SetTexture(const std::shared_ptr<engine::Texture>& texture); // a pixel a unit; null changes nothing
};

namespace Branding {

// The maker's logo. This edition of the game leaves the image as the scene has it.
class PlumoGamesImage : public engine::Component {
public:
    static void Describe(engine::Type<PlumoGamesImage>& type);
    static void SetTexture(PLUIImage* image, const std::shared_ptr<engine::Texture>& texture);

private:
    engine::Ref<PLUIImage> m_Image;
    std::shared_ptr<engine::Texture> m_Texture;
};

} // namespace Branding

class PLUISliderHandle : public PLUIImage {};

class PLUIMask : public engine::Mask {};

class PLUIRectMask2D : public engine::RectMask {};

class PLUIScrollRect : public engine::ScrollView {};

namespace Texture2DExtensions {
std::shared_ptr<Sprite> ToSprite(const std::shared_ptr<engine::Texture>& texture); // 100 pixels a unit
}

class PLUISlider : public engine::Slider {
public:
    static void Describe(engine::Type<PLUISlider>& type);

    engine::Event<const engine::Pointer&> DragStarted, DragEnded;
    engine::Event<float> ValueUpdated; // while it is enabled

    void SetHandleImage(const std::shared_ptr<Sprite>& sprite) { SetSprite(m_Handle, sprite); }
    void SetBackgroundImage(const std::shared_ptr<Sprite>& sprite) { SetSprite(m_Background, sprite); }
    void SetFillImage(const std::shared_ptr<Sprite>& sprite) { SetSprite(m_Fill, sprite); }

    void OnEnable() override;
    void OnDisable() override;
    void OnBeginDrag(const engine::Pointer& pointer) override;
    void OnEndDrag(const engine::Pointer& pointer) override;

private:
    static void SetSprite(const engine::Ref<engine::Image>& image, const std::shared_ptr<Sprite>& sprite);
    void OnValueChanged(float value) { ValueUpdated(value); }
    engine::Ref<engine::Image> m_Background, m_Handle, m_Fill;
};

// Switches an image through a list of sprites, in a circle.
class SpriteSwapper : public engine::Component {
public:
    static void Describe(engine::Type<SpriteSwapper>& type);
    void Next();
    void Previous();

private:
    void Step(int by);
    engine::Ref<engine::Image> m_Image;
    std::vector<std::shared_ptr<Sprite>> m_Sprites;
    int m_Index = 0;
};

} // namespace PlumoStudios::PlumoUI
