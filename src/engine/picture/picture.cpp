/*
 * Converts between PNG data and a Picture through libpng's simplified interface, in RGBA with one
 * byte a channel. Load reads the whole file into memory and leaves the rest to Decode; Save is the
 * way back. Both directions turn the rows over, so the pixels begin with the bottom row. What
 * fails is thrown.
 */
#include "engine/picture/picture.h"

#include "engine/objects/errors.h"

#include <png.h>

#include <cstring>
#include <fstream>
#include <sstream>

namespace engine {

Picture Picture::Decode(std::string_view png) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, png.data(), png.size()))
        throw FormatError(std::string("no readable PNG: ") + image.message);
    image.format = PNG_FORMAT_RGBA;
    constexpr uint32_t LONGEST_SIDE = 16384;
    if (image.width > LONGEST_SIDE || image.height > LONGEST_SIDE) {
        // Until png_image_finish_read has run, libpng keeps its reading state in the image, so
        // leaving early must free it.
        png_image_free(&image);
        throw FormatError("the picture is too large");
    }
    Picture picture(int(image.width), int(image.height));
    // A negative stride writes the file's first row last.
    if (!png_image_finish_read(&image, nullptr, picture.Pixels.data(), -int(image.width * 4), nullptr))
        throw FormatError(std::string("no readable PNG: ") + image.message);
    return picture;
}

Picture Picture::Load(const std::string& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw FileNotFound(file);
    std::ostringstream text;
    text << stream.rdbuf();
    return Decode(text.view());
}

void Picture::Save(const std::string& file) const {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = uint32_t(Width);
    image.height = uint32_t(Height);
    image.format = PNG_FORMAT_RGBA;
    // Compresses less thoroughly in exchange for speed; the pixels stay exact.
    image.flags = PNG_IMAGE_FLAG_FAST;
    if (IsEmpty() || !png_image_write_to_file(&image, file.c_str(), 0, Pixels.data(), -Width * 4, nullptr))
        throw std::runtime_error("can't write " + file + (IsEmpty() ? ": the picture is empty" : ""));
}

} // namespace engine
