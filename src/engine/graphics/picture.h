#pragma once
// A picture in memory: what textures are made from and render textures are read back into. The origin is at
// the bottom left, as everywhere in the engine; files begin at the top and are flipped.
#include "engine/objects/vectors.h"

#include <algorithm>
#include <string>
#include <vector>

namespace engine {

struct Picture {
    int Width = 0, Height = 0;
    std::vector<Color32> Pixels; // row by row from the bottom

    Picture() = default;
    Picture(int width, int height, Color32 color = {0, 0, 0, 0})
        : Width(width)
        , Height(height)
        , Pixels(size_t(width) * size_t(height), color) {}

    bool IsEmpty() const { return Pixels.empty(); }
    // Points outside read as the nearest edge.
    Color32 At(int x, int y) const {
        if (IsEmpty()) return {0, 0, 0, 0};
        return Pixels[size_t(std::clamp(y, 0, Height - 1)) * size_t(Width) +
                      size_t(std::clamp(x, 0, Width - 1))];
    }
    Color32& Edit(int x, int y) { return Pixels[size_t(y) * size_t(Width) + size_t(x)]; }

    // PNG, JPEG or WebP, whatever the file's extension. An unreadable file throws FormatError, as does a picture of more
    // pixels than allowed: a small file may claim a size of gigabytes. A missing file throws FileNotFound.
    static constexpr size_t MAX_PIXELS = size_t(1) << 25;
    static Picture Load(const std::string& file, size_t maxPixels = MAX_PIXELS);
    static Picture Decode(std::string_view bytes, size_t maxPixels = MAX_PIXELS);
    // Without decoding it. False when the file is no such picture.
    static bool ReadSize(const std::string& file, int& width, int& height);
    void Save(const std::string& file) const; // as PNG; throws std::runtime_error when it can't be written
};

} // namespace engine
