/*
 * Decodes PNG, JPEG and WebP into RGBA pixels, reads a picture's size without decoding it, and
 * saves PNG files. Load passes a file's bytes to Decode, which chooses the decoder by their
 * beginning. Each decoder first reads the size from the header and has Allocate check it, and only
 * then decodes, straight into the picture's own memory.
 */
#include "engine/graphics/picture.h"

#include "engine/objects/errors.h"
#include "engine/objects/resources.h"

#include <png.h>
#include <turbojpeg.h>
#include <webp/decode.h>

#include <cstring>
#include <fstream>

namespace engine {

namespace {

Picture Allocate(int width, int height, size_t maxPixels) {
    // Checked before any memory is taken. The factors are widened first, as the product of two
    // ints may overflow; 8192 x 4096 is just within the default limit. A width too large for an
    // int arrives here negative and is refused too.
    if (width < 1 || height < 1 || size_t(width) * size_t(height) > maxPixels)
        throw FormatError("the picture is too large: " + std::to_string(width) + " x " +
                          std::to_string(height));
    return {width, height};
}

// The decoders turn the rows upside down, because files begin at the top.
Picture DecodePng(std::string_view bytes, size_t maxPixels) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()))
        throw FormatError(std::string("no readable PNG: ") + image.message);
    // Releases the reader on every way out, also when Allocate throws.
    const std::unique_ptr<png_image, decltype(&png_image_free)> freeing(&image, png_image_free);
    image.format = PNG_FORMAT_RGBA;
    Picture picture = Allocate(int(image.width), int(image.height), maxPixels);
    // A negative row length makes libpng fill the memory from its last row up: for a width of 100
    // it is -400 bytes.
    if (!png_image_finish_read(&image, nullptr, picture.Pixels.data(), -int(image.width * 4), nullptr))
        throw FormatError(std::string("no readable PNG: ") + image.message);
    return picture;
}

Picture DecodeJpeg(std::string_view bytes, size_t maxPixels) {
    const std::unique_ptr<void, decltype(&tjDestroy)> decoder(tjInitDecompress(), tjDestroy);
    const auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
    int width = 0, height = 0, sampling = 0, colors = 0;
    if (tjDecompressHeader3(decoder.get(), data, bytes.size(), &width, &height, &sampling, &colors) != 0)
        throw FormatError(std::string("no readable JPEG: ") + tjGetErrorStr2(decoder.get()));
    Picture picture = Allocate(width, height, maxPixels);
    // TJFLAG_BOTTOMUP turns the rows, and TJFLAG_LIMITSCANS stops progressive files with an
    // excessive number of scans, which would take very long. Errors that aren't fatal are let
    // through.
    auto* pixels = reinterpret_cast<unsigned char*>(picture.Pixels.data());
    // A truncated file gives the part that it has.
    if (tjDecompress2(decoder.get(), data, bytes.size(), pixels, width, 0, height, TJPF_RGBA,
                      TJFLAG_BOTTOMUP | TJFLAG_LIMITSCANS) != 0 &&
        tjGetErrorCode(decoder.get()) == TJERR_FATAL)
        throw FormatError(std::string("no readable JPEG: ") + tjGetErrorStr2(decoder.get()));
    return picture;
}

Picture DecodeWebP(std::string_view bytes, size_t maxPixels) {
    const auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
    WebPDecoderConfig job;
    WebPInitDecoderConfig(&job);
    if (WebPGetFeatures(data, bytes.size(), &job.input) != VP8_STATUS_OK || job.input.has_animation)
        throw FormatError("no readable WebP");
    Picture picture = Allocate(job.input.width, job.input.height, maxPixels);
    job.options.flip = 1;
    job.output.colorspace = MODE_RGBA;
    // The library writes into the vector's memory, so its output buffer needs no freeing.
    job.output.is_external_memory = 1;
    job.output.u.RGBA = {reinterpret_cast<uint8_t*>(picture.Pixels.data()), picture.Width * 4,
                         picture.Pixels.size() * sizeof(Color32)};
    if (WebPDecode(data, bytes.size(), &job) != VP8_STATUS_OK) throw FormatError("no readable WebP");
    return picture;
}

// Bytes 4 to 7 are the length of the file. Callers check that there are more than 12 bytes, since
// substr throws when it begins past the end.
bool IsWebP(std::string_view bytes) { return bytes.starts_with("RIFF") && bytes.substr(8, 4) == "WEBP"; }

} // namespace

Picture Picture::Decode(std::string_view bytes, size_t maxPixels) {
    if (bytes.size() > 12 && IsWebP(bytes)) return DecodeWebP(bytes, maxPixels);
    if (bytes.starts_with("\xFF\xD8")) return DecodeJpeg(bytes, maxPixels);
    // Whatever is neither of the others ends here, so unknown formats fail as unreadable PNG
    // files.
    return DecodePng(bytes, maxPixels);
}

Picture Picture::Load(const std::string& file, size_t maxPixels) {
    const std::optional<std::string> bytes = Resources::ReadFile(file);
    if (!bytes) throw FileNotFound(file);
    return Decode(*bytes, maxPixels);
}

// A JPEG file is a sequence of segments: FF, marker, length. The size is in the start-of-frame segment.
static bool ReadJpegSize(std::istream& stream, int& width, int& height) {
    // A file shorter than the 64 bytes asked for has left the stream in a failed state, in which
    // it can't be read further.
    stream.clear();
    stream.seekg(2);
    for (unsigned char part[9]; stream.read(reinterpret_cast<char*>(part), 9) && part[0] == 0xFF;) {
        const int kind = part[1], length = part[2] << 8 | part[3];
        // These three lie among the start-of-frame markers but mean something else: C4 holds
        // Huffman tables, C8 is reserved, and CC sets up arithmetic coding.
        const bool isFrame = kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
        if (isFrame) {
            // After the length comes one byte with the sample precision, then the height before
            // the width, high bytes first.
            height = part[5] << 8 | part[6];
            width = part[7] << 8 | part[8];
            return width > 0 && height > 0;
        }
        // The length counts its own two bytes but not the marker's, and nine are already read. A
        // length of 16 makes a segment of 18, so 9 are skipped; one of 4 steps back by 3.
        stream.seekg(2 + length - 9, std::ios::cur);
    }
    return false;
}

bool Picture::ReadSize(const std::string& file, int& width, int& height) {
    std::ifstream stream(file, std::ios::binary);
    std::string head(64, '\0');
    stream.read(head.data(), std::streamsize(head.size()));
    // The checks below go by what was really read.
    head.resize(size_t(stream.gcount()));
    if (head.size() > 12 && IsWebP(head))
        return WebPGetInfo(reinterpret_cast<const uint8_t*>(head.data()), head.size(), &width, &height);
    if (head.starts_with("\xFF\xD8")) return ReadJpegSize(stream, width, height);
    // A PNG file begins with its signature, the length and name of its first chunk, then width and height.
    if (head.size() < 24 || head.substr(1, 3) != "PNG" || head.substr(12, 4) != "IHDR") return false;
    // Big-endian: 00 00 01 2C is 300. Without the cast to uint8_t, bytes from 80 up could be
    // negative and spoil the higher bits.
    const auto number = [&head](size_t at) {
        uint32_t value = 0;
        for (size_t i = 0; i < 4; ++i) value = value << 8 | uint8_t(head[at + i]);
        return int(value);
    };
    width = number(16);
    height = number(20);
    return width > 0 && height > 0;
}

void Picture::Save(const std::string& file) const {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = uint32_t(Width);
    image.height = uint32_t(Height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    // The negative row length writes the top row first, as files have it. An empty picture never
    // reaches libpng.
    if (IsEmpty() || !png_image_write_to_file(&image, file.c_str(), 0, Pixels.data(), -Width * 4, nullptr))
        throw std::runtime_error("can't write " + file + (IsEmpty() ? ": the picture is empty" : ""));
}

} // namespace engine
