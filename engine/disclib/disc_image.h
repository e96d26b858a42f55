#pragma once

#include <filesystem>
#include <optional>
#include <stop_token>
#include <string>
#include <string_view>

#include "engine/interfaces/engine_types.h"
#include "engine/interfaces/refused_image.h"
#include "outside/recorder/values.h"

namespace tovan::engine {

/// A file that can be recorded as a whole disc.
struct DiscImage {
    /// What the disc will be; the smallest medium that has room, where the image does not tell.
    recorder::Disc disc;
    FileImageType type = FIT_GI;
    /// Bare blocks, whose content nobody knows.
    bool isPlain = false;
    /// When somebody has last written to the file.
    std::filesystem::file_time_type written;

    friend bool operator==(const DiscImage&, const DiscImage&) = default;

    struct Opened;
    /// Messages are dispatched while its disk takes its time.
    static Opened open(std::u16string_view path, const std::stop_token& stop);
};

struct DiscImage::Opened {
    /// None for any other file, or once that is stopped.
    std::optional<DiscImage> image;
    /// The file for whose sake there is none.
    UnusableFile unusable;
};

/// Why the library has refused an image. Looks at it once more.
UnusableFile whyUnusable(std::u16string_view image, recorder::Result refusal);

}  // namespace tovan::engine
