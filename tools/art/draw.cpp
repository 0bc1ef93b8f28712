#include "draw.h"

#include <cairo.h>
#include <fmt/format.h>
#include <librsvg/rsvg.h>
#include <png.h>
#include <webp/decode.h>
#include <webp/encode.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <mutex>
#include <vector>

#include <jpeglib.h>

#include "base/files.h"
#include "expression.h"

namespace {

struct Release {
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* context) const { cairo_destroy(context); }
    void operator()(RsvgHandle* handle) const { g_object_unref(handle); }
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using Surface = std::unique_ptr<cairo_surface_t, Release>;
using Context = std::unique_ptr<cairo_t, Release>;
using File = std::unique_ptr<std::FILE, Release>;

Surface render(const std::string& svg, double width, double height) {
    GError* error = nullptr;
    GInputStream* stream = g_memory_input_stream_new_from_data(svg.data(), svg.size(), nullptr);
    std::unique_ptr<RsvgHandle, Release> handle(
        rsvg_handle_new_from_stream_sync(stream, nullptr, RSVG_HANDLE_FLAG_UNLIMITED, nullptr, &error));
    g_object_unref(stream);
    if (!handle) throw TemplateError(fmt::format("no drawing: {}", error->message));
    Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, static_cast<int>(std::lround(width)),
                                               static_cast<int>(std::lround(height))));
    Context context(cairo_create(surface.get()));
    RsvgRectangle area{0, 0, width, height};
    if (!rsvg_handle_render_document(handle.get(), context.get(), &area, &error))
        throw TemplateError(fmt::format("cannot draw: {}", error->message));
    return surface;
}

Surface scaledDown(Surface large, int times) {
    int width = cairo_image_surface_get_width(large.get()) / times;
    int height = cairo_image_surface_get_height(large.get()) / times;
    Surface small(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height));
    Context context(cairo_create(small.get()));
    cairo_scale(context.get(), 1.0 / times, 1.0 / times);
    cairo_set_source_surface(context.get(), large.get(), 0, 0);
    cairo_pattern_set_filter(cairo_get_source(context.get()), CAIRO_FILTER_GOOD);
    cairo_paint(context.get());
    return small;
}

File openFile(const std::string& path) {
    File file(std::fopen(path.c_str(), "wb"));
    if (!file) throw TemplateError(fmt::format("{}: cannot be written", path));
    return file;
}

// Rounds to a multiple of a power of two, and keeps 255.
unsigned char rounded(std::uint32_t value, int bits) {
    const std::uint32_t step = 1u << bits, coarse = (value + step / 2) & ~(step - 1);
    return static_cast<unsigned char>(std::min(255u, value >= 256 - step ? value : coarse));
}

enum class Steps { all, seen };  // those that nobody sees make a PNG half as large again

// Cairo holds colours multiplied by their alpha, in the machine's byte order; files want them plain.
void plainRow(const std::uint32_t* from, int width, unsigned char* to, Steps steps = Steps::seen) {
    for (int x = 0; x < width; ++x, to += 4) {
        const std::uint32_t pixel = from[x], alpha = pixel >> 24;
        const int bits = steps == Steps::all ? 0 : alpha > 160 ? 2 : alpha > 64 ? 3 : 4;
        for (int part = 0; part < 3; ++part) {
            const std::uint32_t value = (pixel >> (16 - 8 * part)) & 255;
            to[part] = alpha ? rounded(std::min(255u, (value * 255 + alpha / 2) / alpha), bits) : 0;
        }
        to[3] = rounded(alpha, steps == Steps::all ? 0 : 2);
    }
}

struct Pixels {
    int width, height, stride;
    const unsigned char* data;
    const std::uint32_t* row(int y) const {
        return reinterpret_cast<const std::uint32_t*>(data + y * stride);
    }
};

Pixels pixelsOf(cairo_surface_t* surface) {
    cairo_surface_flush(surface);
    return {cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface),
            cairo_image_surface_get_stride(surface), cairo_image_surface_get_data(surface)};
}

bool hasHoles(const Pixels& pixels) {
    for (int y = 0; y < pixels.height; ++y) {
        const std::uint32_t* row = pixels.row(y);
        if (std::any_of(row, row + pixels.width, [](std::uint32_t pixel) { return pixel >> 24 < 255; }))
            return true;
    }
    return false;
}

void writePng(const Pixels& pixels, std::FILE* file) {
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    png_init_io(png, file);
    png_set_IHDR(png, info, pixels.width, pixels.height, 8, PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_set_compression_level(png, 6);
    png_write_info(png, info);
    std::vector<unsigned char> row(pixels.width * 4);
    for (int y = 0; y < pixels.height; ++y) {
        plainRow(pixels.row(y), pixels.width, row.data());
        png_write_row(png, row.data());
    }
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
}

void writeJpeg(const Pixels& pixels, std::FILE* file, int quality) {
    jpeg_error_mgr errors;
    jpeg_compress_struct jpeg;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    jpeg_stdio_dest(&jpeg, file);
    jpeg.image_width = pixels.width;
    jpeg.image_height = pixels.height;
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, quality, TRUE);
    jpeg.optimize_coding = TRUE;
    jpeg_start_compress(&jpeg, TRUE);
    std::vector<unsigned char> row(pixels.width * 4);
    while (jpeg.next_scanline < jpeg.image_height) {
        plainRow(pixels.row(jpeg.next_scanline), pixels.width, row.data());
        for (int x = 1; x < pixels.width; ++x) std::copy_n(&row[x * 4], 3, &row[x * 3]);
        JSAMPROW rows[] = {row.data()};
        jpeg_write_scanlines(&jpeg, rows, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
}

// What is downloaded: a third of the PNG.
void writeWebp(const Pixels& pixels, std::FILE* file, int quality) {
    std::vector<unsigned char> plain(std::size_t{4} * pixels.width * pixels.height);
    for (int y = 0; y < pixels.height; ++y)
        plainRow(pixels.row(y), pixels.width, &plain[std::size_t{4} * y * pixels.width], Steps::all);
    WebPConfig config;
    WebPPicture picture;
    WebPConfigPreset(&config, WEBP_PRESET_DRAWING, static_cast<float>(quality));
    config.method = 4;
    config.alpha_quality = 80;
    WebPPictureInit(&picture);
    picture.width = pixels.width;
    picture.height = pixels.height;
    picture.custom_ptr = file;
    picture.writer = [](const std::uint8_t* bytes, std::size_t size, const WebPPicture* to) {
        return std::fwrite(bytes, 1, size, static_cast<std::FILE*>(to->custom_ptr)) == size ? 1 : 0;
    };
    const bool written =
        WebPPictureImportRGBA(&picture, plain.data(), 4 * pixels.width) && WebPEncode(&config, &picture);
    WebPPictureFree(&picture);
    if (!written) throw TemplateError(fmt::format("no WebP picture: error {}", int(picture.error_code)));
}

void writePicture(cairo_surface_t* surface, const std::string& path, int quality) {
    const Pixels pixels = pixelsOf(surface);
    File file = openFile(path);
    if (path.ends_with(".jpg"))
        writeJpeg(pixels, file.get(), quality);
    else if (path.ends_with(".webp"))
        writeWebp(pixels, file.get(), quality);
    else
        writePng(pixels, file.get());
}

Surface readWebp(const std::string& path) {
    const std::string bytes = readFile(path);
    const auto* data = reinterpret_cast<const std::uint8_t*>(bytes.data());
    int width = 0, height = 0;
    if (!WebPGetInfo(data, bytes.size(), &width, &height))
        throw TemplateError(fmt::format("{}: no WebP picture", path));
    Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height));
    const int stride = cairo_image_surface_get_stride(surface.get());
    WebPDecoderConfig config;
    WebPInitDecoderConfig(&config);
    config.output.colorspace = MODE_bgrA;  // multiplied by alpha, as cairo wants it
    config.output.is_external_memory = 1;
    config.output.u.RGBA = {cairo_image_surface_get_data(surface.get()), stride,
                            static_cast<std::size_t>(stride) * height};
    if (WebPDecode(data, bytes.size(), &config) != VP8_STATUS_OK)
        throw TemplateError(fmt::format("{}: cannot be read", path));
    cairo_surface_mark_dirty(surface.get());
    return surface;
}

}  // namespace

void useFonts(const std::string& packagesFolder, const std::string& workFolder) {
    std::string packages = std::filesystem::absolute(packagesFolder),
                work = std::filesystem::absolute(workFolder);
    std::string path = work + "/fonts.conf";
    std::ofstream(path) << fmt::format("<fontconfig><dir>{}</dir><cachedir>{}/fonts</cachedir></fontconfig>",
                                       packages, work);
    setenv("FONTCONFIG_FILE", path.c_str(), 1);
}

void drawToFile(const Drawing& drawing, const std::string& path) {
    const double scale = drawing.scale * drawing.smooth;
    Surface surface = render(drawing.svg, drawing.width * scale, drawing.height * scale);
    for (const Island& island : drawing.islands) {
        const Surface part = render(island.svg, island.width * scale, island.height * scale);
        const Context context(cairo_create(surface.get()));
        cairo_set_source_surface(context.get(), part.get(), std::round(island.x * scale),
                                 std::round(island.y * scale));
        cairo_paint(context.get());
    }
    if (drawing.smooth > 1) surface = scaledDown(std::move(surface), drawing.smooth);
    if (drawing.isGround && hasHoles(pixelsOf(surface.get())))
        throw TemplateError("something shines through it");
    writePicture(surface.get(), path, drawing.quality);
}

void placePictures(const std::vector<PlacedPicture>& pictures, double width, double height,
                   const std::string& path) {
    Surface sheet(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, int(width), int(height)));
    Context context(cairo_create(sheet.get()));
    cairo_set_source_rgb(context.get(), .13, .06, .25);
    cairo_paint(context.get());
    for (const PlacedPicture& place : pictures) {
        if (place.path.empty()) continue;
        const Surface picture = readWebp(place.path);
        const double ownWidth = cairo_image_surface_get_width(picture.get());
        const double ownHeight = cairo_image_surface_get_height(picture.get());
        const double scale = std::min(place.width / ownWidth, place.height / ownHeight);
        cairo_save(context.get());
        cairo_translate(context.get(), place.x + 12 + (place.width - ownWidth * scale) / 2,
                        place.y + 12 + (place.height - ownHeight * scale) / 2);
        cairo_scale(context.get(), scale, scale);
        cairo_set_source_surface(context.get(), picture.get(), 0, 0);
        cairo_pattern_set_filter(cairo_get_source(context.get()), CAIRO_FILTER_GOOD);
        cairo_paint(context.get());
        cairo_restore(context.get());
    }
    writePicture(sheet.get(), path, 90);
}

TextSize measureText(const std::string& text, const std::string& family, bool bold) {
    static std::mutex lock;  // the simple text functions share one table of fonts
    std::lock_guard guard(lock);
    Surface surface(cairo_image_surface_create(CAIRO_FORMAT_A8, 1, 1));
    Context context(cairo_create(surface.get()));
    cairo_select_font_face(context.get(), family.c_str(), CAIRO_FONT_SLANT_NORMAL,
                           bold ? CAIRO_FONT_WEIGHT_BOLD : CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(context.get(), 100);
    cairo_text_extents_t ink;
    cairo_text_extents(context.get(), text.c_str(), &ink);
    return {ink.width / 100, ink.height / 100, -(ink.y_bearing + ink.height / 2) / 100,
            (ink.x_bearing + ink.width / 2 - ink.x_advance / 2) / 100};
}
