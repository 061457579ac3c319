#pragma once
// A texture: loaded by path, made from a picture, or drawn into (RenderTexture).
//
// A resource may come in several densities ("Kitchen@1x.webp", "@2x", "@4x"): "Kitchen" then means the one
// that suits the screen, and follows it when the window changes size. Width and Height are those at 1x,
// whichever is shown, and Pixels reads the smallest, so that nothing in the game depends on the screen. A
// path that names a density means that file.
//
// Files are decoded in parallel on other threads. Drawing waits for the textures that it needs, unless something covers the
// screen (pending_textures.h). On the GPU colours are premultiplied by alpha, so that edges stay clean.
#include "engine/graphics/picture.h"

#include <cstdint>
#include <memory>
#include <string>

namespace engine {

class Texture {
public:
    static std::shared_ptr<Texture> LoadResource(const std::string& path); // .webp, .png; null when missing
    // A file from outside the content, such as a downloaded one; null when it is no picture, or a huge one. In a visible window
    // frames don't wait for it: it is drawn once it is loaded.
    static std::shared_ptr<Texture> LoadExternal(const std::string& file);
    static bool IsLoadable(const std::string& file); // thread-safe
    static std::shared_ptr<Texture> Create(Picture picture, std::string name = {});
    static const std::shared_ptr<Texture>& White();
    virtual ~Texture();
    Texture(const Texture&) = delete;

    const std::string& Name() const { return m_Name; } // the resource's path
    int Width() const { return m_Width; }
    int Height() const { return m_Height; }

    // Repeats outside 0..1 instead of showing the edge.
    bool IsRepeating() const { return m_Sampling.Repeats; }
    void SetRepeating(bool repeats) { m_Sampling.Repeats = repeats; }
    // Linear filtering where it is drawn larger or smaller; otherwise each pixel shows as it is.
    bool IsFiltered() const { return m_Sampling.IsFiltered; }
    void SetFiltered(bool filters) { m_Sampling.IsFiltered = filters; }

    // The picture as it was given, not premultiplied. A file is decoded when it is first asked for. A
    // render texture reads back.
    virtual const Picture& Pixels();
    // Replaces the picture, such as a film's next one.
    virtual void SetPixels(Picture picture);

    // The memory of all textures on the GPU, in bytes.
    static size_t TotalBytes();
    // Whether what was last uploaded has no transparent pixels.
    bool IsOpaque() const { return m_IsOpaque; }

    // Whether its picture can't change: it comes from a file, and is completely loaded.
    virtual bool IsStatic() const;

    // --- For drawing
    virtual void Prepare(); // begins to decode what Bind will need
    uint32_t Bind();        // its OpenGL name, ready to draw with; 0 while it is loading
    // Uploads textures in small parts before they are first drawn, so that the frame that shows them isn't delayed.
    static void UploadAhead();

protected:
    Texture();
    virtual void Refresh(); // uploads what has changed
    // Allocates storage of that size and format on the GPU, and uploads the pixels unless they are null.
    void Store(int width, int height, const void* pixels, bool isOneChannel = false);
    void Free(); // frees the storage on the GPU

    std::string m_Name;
    int m_Width = 0, m_Height = 0;
    uint32_t m_Id = 0, m_Context = 0;
    bool m_IsOpaque = false;

private:
    struct File; // the files it is loaded from
    void UploadFile(bool mayBeMissing);
    std::unique_ptr<File> m_File;
    Picture m_Pixels;
    size_t m_Bytes = 0;
    int m_StoredWidth = 0, m_StoredHeight = 0;
    struct Sampling {
        bool Repeats = false, IsFiltered = true;
        bool operator==(const Sampling&) const = default;
    };
    Sampling m_Sampling, m_StoredSampling;
    bool m_IsChanged = false; // m_Pixels aren't uploaded yet
};

} // namespace engine
