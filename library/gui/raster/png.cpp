#include <png.h>

#include <exception>

#include "core/streams/file_stream.h"
#include "gui/raster/bitmap.h"

namespace {

constexpr const char* LoadFailure = "Error loading a PNG file.";

// Connects a stream to libpng's callbacks. No exception may pass through libpng: what the stream throws is
// kept, and thrown again after libpng has left the callback by a long jump.
struct StreamLink {
    ZStream& stream;
    std::exception_ptr failure;

    template <typename Transfer>
    void Run(png_structp png, const char* error, Transfer&& transfer) {
        bool complete = false;
        try {
            complete = transfer(stream);
        } catch (...) {
            failure = std::current_exception();
        }
        if (!complete) png_error(png, error);
    }
};

StreamLink& GetLink(png_structp png) {
    return *static_cast<StreamLink*>(png_get_io_ptr(png));
}

void ZPNGReadCallback(png_structp png, png_bytep data, size_t size) {
    GetLink(png).Run(png, "read error", [=](ZStream& stream) {
        const int count = static_cast<int>(size);
        return stream.Read(data, count) == count;
    });
}

void ZPNGWriteCallback(png_structp png, png_bytep data, size_t size) {
    GetLink(png).Run(png, "write error", [=](ZStream& stream) {
        stream.Write(data, static_cast<int>(size));
        return true;
    });
}

void ZPNGFlushCallback(png_structp png) {
    GetLink(png).Run(png, "write error", [](ZStream& stream) {
        stream.Flush();
        return true;
    });
}

// Without these libpng would write to the host's error output.
[[noreturn]] void OnError(png_structp png, png_const_charp) {
    png_longjmp(png, 1);
}
void OnWarning(png_structp, png_const_charp) {}

// libpng's state for one picture, read or written.
class PNG {
public:
    PNG(ZStream& stream, bool isReading) : link{stream, {}}, reading(isReading) {
        const auto create = reading ? png_create_read_struct : png_create_write_struct;
        png = create(PNG_LIBPNG_VER_STRING, nullptr, OnError, OnWarning);
        if (!png) throw ZException("Could not initialize libpng.");
        info = png_create_info_struct(png);
        if (!info) {
            Destroy();
            throw ZException("Could not initialize libpng info structure.");
        }
        if (reading)
            png_set_read_fn(png, &link, ZPNGReadCallback);
        else
            png_set_write_fn(png, &link, ZPNGWriteCallback, ZPNGFlushCallback);
    }
    ~PNG() { Destroy(); }
    PNG(const PNG&) = delete;
    PNG& operator=(const PNG&) = delete;

    // Runs calls of libpng that may fail. They can be left by a long jump: nothing in them may have a
    // destructor.
    template <typename Calls>
    void Run(Calls&& calls) {
        if (!TryRun(calls)) {
            if (link.failure) std::rethrow_exception(link.failure);
            throw ZException(ZTranslate(LoadFailure));
        }
    }

    png_structp png;
    png_infop info = nullptr;

private:
    template <typename Calls>
    bool TryRun(Calls& calls) {
        if (setjmp(png_jmpbuf(png))) return false;
        calls();
        return true;
    }
    void Destroy() {
        if (reading)
            png_destroy_read_struct(&png, &info, nullptr);
        else
            png_destroy_write_struct(&png, &info);
    }

    StreamLink link;
    const bool reading;
};

// Asks for one byte in each pixel of palette and grey pictures, and for the bytes of a ZColor in all others.
void SetTransforms(const PNG& file, bool isIndexed) {
    png_set_scale_16(file.png);
    png_set_interlace_handling(file.png);
    if (isIndexed) {
        png_set_packing(file.png);
        if (png_get_color_type(file.png, file.info) == PNG_COLOR_TYPE_GRAY)
            png_set_expand_gray_1_2_4_to_8(file.png);
    } else {
        png_set_expand(file.png);
        png_set_gray_to_rgb(file.png);
        png_set_add_alpha(file.png, 255, PNG_FILLER_AFTER);
        png_set_bgr(file.png);
    }
    png_read_update_info(file.png, file.info);
}

ZBitmap::Palette GetPalette(const PNG& file) {
    ZBitmap::Palette palette;
    if (png_get_color_type(file.png, file.info) == PNG_COLOR_TYPE_GRAY) {
        for (int i = 0; i < 256; ++i) palette[i] = ZColor(i, i, i);
        return palette;
    }
    png_colorp colors = nullptr;
    int count = 0;
    png_get_PLTE(file.png, file.info, &colors, &count);
    if (count > 256) throw ZException(ZTranslate("Error loading PNG palette."));
    for (int i = 0; i < count; ++i) palette[i] = ZColor(colors[i].red, colors[i].green, colors[i].blue);
    png_bytep alphas = nullptr;
    int alphaCount = 0;
    if (png_get_tRNS(file.png, file.info, &alphas, &alphaCount, nullptr))
        for (int i = 0; i < std::min(alphaCount, count); ++i) palette[i].alpha = alphas[i];
    return palette;
}

}  // namespace

void ZBitmap::LoadPNG(ZStream& stream) {
    Free();
    PNG file(stream, true);
    bool isIndexed = false;
    file.Run([&] {
        png_read_info(file.png, file.info);
        const int type = png_get_color_type(file.png, file.info);
        isIndexed = type == PNG_COLOR_TYPE_PALETTE ||
                    (type == PNG_COLOR_TYPE_GRAY && !png_get_valid(file.png, file.info, PNG_INFO_tRNS));
        SetTransforms(file, isIndexed);
    });

    const auto newWidth = static_cast<int>(png_get_image_width(file.png, file.info));
    const auto newHeight = static_cast<int>(png_get_image_height(file.png, file.info));
    if (png_get_rowbytes(file.png, file.info) != newWidth * (isIndexed ? 1 : sizeof(ZColor)))
        throw ZException(ZTranslate(LoadFailure));
    if (isIndexed)
        SetSizeIndexed(newWidth, newHeight, GetPalette(file));
    else
        SetSize(newWidth, newHeight);

    std::vector<png_bytep> rows;
    for (int y = 0; y < height; ++y)
        rows.push_back(isIndexed ? IndexRow(y) : reinterpret_cast<png_bytep>(Row(y)));
    file.Run([&] { png_read_image(file.png, rows.data()); });
}

void ZBitmap::SavePNG(ZStream& stream) const {
    if (IsEmpty()) throw ZException("Empty image cannot be saved to PNG.");
    PNG file(stream, false);
    file.Run([&] {
        png_set_compression_level(file.png, 9);
        png_set_IHDR(file.png, file.info, static_cast<png_uint_32>(width), static_cast<png_uint_32>(height),
                     8, IsIndexed() ? PNG_COLOR_TYPE_PALETTE : PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE,
                     PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        if (IsIndexed()) {
            png_color palette[256];
            png_byte alphas[256];
            bool isOpaque = true;
            for (int i = 0; i < 256; ++i) {
                palette[i] = {colors[i].red, colors[i].green, colors[i].blue};
                alphas[i] = colors[i].alpha;
                isOpaque &= alphas[i] == 255;
            }
            png_set_PLTE(file.png, file.info, palette, 256);
            if (!isOpaque) png_set_tRNS(file.png, file.info, alphas, 256, nullptr);
        } else {
            png_set_bgr(file.png);
        }
        png_write_info(file.png, file.info);
        for (int y = 0; y < height; ++y)
            png_write_row(file.png, IsIndexed() ? IndexRow(y) : reinterpret_cast<png_const_bytep>(Row(y)));
        png_write_end(file.png, file.info);
    });
}

void ZBitmap::LoadPNGFile(const ZString& fileName) {
    ZStdFileStream file(fileName, ZFileMode::Read);
    LoadPNG(file);
}

void ZBitmap::SavePNGFile(const ZString& fileName) const {
    ZReplacementStream file(fileName);
    SavePNG(file);
    file.Finish();
}
