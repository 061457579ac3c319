#pragma once
// A texture: loaded by path, made from a picture, or drawn into (RenderTexture).
//
// A resource may come in several densities ("Kitchen@1x.png", "@2x", "@4x"): "Kitchen" then means the one that suits the
// screen, and follows it when the window changes size. Width and Height are those at 1x, whichever is shown, and Pixels
// reads the smallest, so that nothing in the game depends on the screen. A path that names a density means that file.
//
// Files are decoded on other threads, side by side; drawing waits for what it needs. On the graphics side colours are
// multiplied by their alpha, so that edges stay clean.
#include "engine/picture.h"

#include <cstdint>
#include <memory>
#include <string>

namespace engine {

class Texture {
public:
    static std::shared_ptr<Texture> LoadResource(const std::string& path); // .png; null when missing
    static std::shared_ptr<Texture> Create(Picture picture, std::string name = {});
    static const std::shared_ptr<Texture>& White();
    virtual ~Texture();
    Texture(const Texture&) = delete;

    const std::string& Name() const { return m_Name; } // the resource's path
    int Width() const { return m_Width; }
    int Height() const { return m_Height; }

    // Repeats outside 0..1 instead of showing the edge.
    bool IsRepeating() const { return m_IsRepeating; }
    void SetRepeating(bool repeats);

    // The picture as it was given, colours not multiplied; decoded when first asked for. A render texture reads back.
    virtual const Picture& Pixels();
    // Replaces the picture, such as a film's next one.
    virtual void SetPixels(Picture picture);
    // Gives the decoded picture back; the next Pixels() decodes it again.
    void ReleasePixels();

    // Bytes that all textures hold for drawing.
    static size_t TotalBytes();

protected:
    friend class Gpu;
    Texture() = default;
    // The graphics side's name of it, ready to draw with.
    virtual uint32_t Bind();
    void Forget(); // ends the graphics side

    struct Decoding;
    std::string m_Name;
    int m_Width = 0, m_Height = 0;
    Picture m_Pixels;
    std::shared_ptr<Decoding> m_Decoding; // the file that is being read
    uint32_t m_Id = 0, m_Context = 0;
    size_t m_Bytes = 0;
    int m_Density = 0; // 0: only one
    bool m_IsRepeating = false, m_IsChanged = false;
};

} // namespace engine
