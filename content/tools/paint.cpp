// Renders drawings into one picture. Reads the job from standard input:
//
//     picture FILE WIDTH HEIGHT QUALITY NEAR_LOSSLESS
//     drawing NUMBER X Y W H BORDER BYTES    (pixels; then that many bytes of SVG, and a line end)
//     end
//
// A drawing's SVG is larger than its box by BORDER on every side. That border is only used to detect drawings that are cut off by
// their box, which are reported as "cut SIDES". In the picture, the border repeats the outermost pixels of the box, so that
// texture filtering never shows a neighbour.
//
// The picture has straight alpha; the game premultiplies it when it loads it. A FILE that ends in ".webp" is for the game: little
// more than half as large as a PNG, and read three times as fast. An opaque picture with a QUALITY below 100 is compressed with
// losses. All others are lossless, or nearly: with a NEAR_LOSSLESS of 60, values change by at most 3 of 255 where neighbours
// differ. Any other FILE is a PNG.
//
// Standard output also has the warnings of the SVG library, after a line "drawing NUMBER".
#include <librsvg/rsvg.h>
#include <png.h>
#include <unistd.h>
#include <webp/encode.h>

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <sstream>
#include <string>
#include <vector>

struct Pixel {
    uint8_t R = 0, G = 0, B = 0, A = 0;
};

struct Picture {
    int Width = 0, Height = 0;
    std::vector<Pixel> Pixels;
    Pixel& At(int x, int y) { return Pixels[size_t(y) * Width + x]; }
};

struct Box {
    int Number = 0, X = 0, Y = 0, W = 0, H = 0, Border = 0;
};

[[noreturn]] static void Fail(const std::string& what) {
    std::cerr << what << std::endl;
    exit(1);
}

// Writes without a buffer, since the SVG library writes to the same file.
static void PrintLine(const std::string& line) {
    if (write(STDOUT_FILENO, (line + "\n").c_str(), line.size() + 1) < 0) exit(1);
}

static Pixel Unpremultiply(uint32_t premultiplied) {
    const uint32_t alpha = premultiplied >> 24;
    if (!alpha) return {};
    const auto part = [&](int shift) {
        return uint8_t(std::min(255u, (((premultiplied >> shift) & 255) * 255 + alpha / 2) / alpha));
    };
    return {part(16), part(8), part(0), uint8_t(alpha)};
}

static void ReportClipping(const Box& box, const uint32_t* pixels, int stride) {
    constexpr uint32_t VISIBLE = 32; // soft shadows may fade out beyond the box
    bool left = false, right = false, top = false, bottom = false;
    for (int y = 0; y < box.H + 2 * box.Border; ++y)
        for (int x = 0; x < box.W + 2 * box.Border; ++x) {
            if (pixels[size_t(y) * stride + x] >> 24 < VISIBLE) continue;
            left |= x < box.Border - 1;
            right |= x > box.Border + box.W;
            top |= y < box.Border - 1;
            bottom |= y > box.Border + box.H;
        }
    std::string sides;
    for (const auto& [cut, name] :
         {std::pair(left, " left"), {right, " right"}, {top, " top"}, {bottom, " bottom"}})
        if (cut) sides += name;
    if (!sides.empty()) PrintLine("cut" + sides);
}

static void Draw(Picture& picture, const Box& box, const std::string& svg) {
    GError* error = nullptr;
    RsvgHandle* handle =
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error);
    if (!handle) Fail(error->message);
    const int width = box.W + 2 * box.Border, height = box.H + 2 * box.Border;
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
    cairo_t* context = cairo_create(surface);
    const RsvgRectangle all = {0, 0, double(width), double(height)};
    if (!rsvg_handle_render_document(handle, context, &all, &error)) Fail(error->message);
    cairo_surface_flush(surface);

    const auto* pixels = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface));
    const int stride = cairo_image_surface_get_stride(surface) / 4;
    ReportClipping(box, pixels, stride);
    for (int y = -box.Border; y < box.H + box.Border; ++y)
        for (int x = -box.Border; x < box.W + box.Border; ++x) {
            const int fromX = std::clamp(x, 0, box.W - 1) + box.Border,
                      fromY = std::clamp(y, 0, box.H - 1) + box.Border;
            picture.At(box.X + x, box.Y + y) = Unpremultiply(pixels[size_t(fromY) * stride + fromX]);
        }
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    g_object_unref(handle);
}

static void WriteWebP(const Picture& picture, const std::string& file, float quality, int nearLossless) {
    WebPConfig config;
    WebPConfigInit(&config);
    if (quality < 100 &&
        std::ranges::all_of(picture.Pixels, [](const Pixel& pixel) { return pixel.A == 255; })) {
        config.quality = quality;
        config.use_sharp_yuv = 1;   // keeps the edges between colours
        config.filter_strength = 0; // has no effect at this quality, and slows down decoding
    } else {
        WebPConfigLosslessPreset(&config, 6); // a fifth smaller than at level 1, and takes half as long again
        config.near_lossless = nearLossless;
    }
    config.thread_level = 1;
    WebPPicture job;
    WebPPictureInit(&job);
    job.use_argb = 1;
    job.width = picture.Width;
    job.height = picture.Height;
    WebPMemoryWriter written;
    WebPMemoryWriterInit(&written);
    job.writer = WebPMemoryWrite;
    job.custom_ptr = &written;
    if (!WebPPictureImportRGBA(&job, &picture.Pixels[0].R, picture.Width * 4) || !WebPEncode(&config, &job))
        Fail(file + ": cannot be encoded");
    FILE* out = fopen(file.c_str(), "wb");
    if (!out || fwrite(written.mem, 1, written.size, out) != written.size || fclose(out))
        Fail(file + ": cannot be written");
    WebPMemoryWriterClear(&written);
    WebPPictureFree(&job);
}

static void WritePng(const Picture& picture, const std::string& file) {
    FILE* out = fopen(file.c_str(), "wb");
    if (!out) Fail(file + ": cannot be written");
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    if (setjmp(png_jmpbuf(png))) Fail(file + ": cannot be written");
    png_init_io(png, out);
    png_set_IHDR(png, info, picture.Width, picture.Height, 8, PNG_COLOR_TYPE_RGBA, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_set_compression_level(png, 4);
    png_write_info(png, info);
    for (int y = 0; y < picture.Height; ++y)
        png_write_row(png, reinterpret_cast<png_const_bytep>(&picture.Pixels[size_t(y) * picture.Width]));
    png_write_end(png, nullptr);
    png_destroy_write_struct(&png, &info);
    if (fclose(out)) Fail(file + ": cannot be written");
}

int main() {
    std::string line, file;
    Picture picture;
    float quality = 100;
    int nearLossless = 100;
    while (std::getline(std::cin, line)) {
        std::istringstream words(line);
        std::string word;
        words >> word;
        if (word == "picture") {
            words >> file >> picture.Width >> picture.Height >> quality >> nearLossless;
            picture.Pixels.assign(size_t(picture.Width) * picture.Height, {});
        } else if (word == "drawing") {
            Box box;
            size_t bytes = 0;
            words >> box.Number >> box.X >> box.Y >> box.W >> box.H >> box.Border >> bytes;
            std::string svg(bytes, 0);
            std::cin.read(svg.data(), std::streamsize(bytes)).ignore();
            if (!words || !std::cin || box.X < box.Border || box.Y < box.Border || box.W < 1 || box.H < 1 ||
                box.X + box.W + box.Border > picture.Width || box.Y + box.H + box.Border > picture.Height)
                Fail("no place for a drawing: " + line);
            PrintLine("drawing " + std::to_string(box.Number));
            Draw(picture, box, svg);
        } else if (word == "end") {
            file.ends_with(".webp") ? WriteWebP(picture, file, quality, nearLossless)
                                    : WritePng(picture, file);
            return 0;
        }
    }
    Fail("the job has no end");
}
