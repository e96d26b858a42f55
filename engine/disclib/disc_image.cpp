/*
 * Finds out whether a file can be recorded as a whole disc, and which disc it would make. The
 * library is asked for a proper image first; failing that, a file named .iso or .img may pass as
 * bare blocks. The reading runs through askDrive(), so that a slow disk can be waited for and the
 * wait stopped.
 */
#include "engine/disclib/disc_image.h"

#include "engine/disclib/ask_drive.h"
#include "engine/disclib/results.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/path_text.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

recorder::Disc closedDiscOf(std::uint32_t blocks) {
    recorder::Disc disc = recorder::smallestDiscFor(blocks);
    disc.state = recorder::DiscState::closed;
    // A single track takes up the whole length.
    disc.tracks = {{.length = blocks}};
    return disc;
}

FileImageType typeOf(std::u16string_view path) {
    if (hasExtension(path, u".cue")) return FIT_BinCue;
    return hasExtension(path, u".iso") || hasExtension(path, u".img") ? FIT_ISO : FIT_GI;
}

DiscImage::Opened read(std::u16string_view path) {
    std::error_code unknown;
    DiscImage image{.disc = {},
                    .type = typeOf(path),
                    .written = std::filesystem::last_write_time(findHostPath(path), unknown)};
    const recorder::Result result = qv(library::imageDisc, path, image.disc);
    if (result == recorder::Result::done) return {image};
    recorder::PlainImage plain;
    // Any file could be written to a disc. These say by their names that they are meant to be.
    const bool isPlain =
        image.type == FIT_ISO && qv(library::plainImage, path, plain) == recorder::Result::done;
    // Gives the refusal of the first attempt, even if the second one failed too.
    if (!isPlain) return {.image = {}, .unusable = whyUnusable(path, result)};
    image.disc = closedDiscOf(plain.blocks);
    image.isPlain = true;
    return {image};
}

}  // namespace

UnusableFile whyUnusable(std::u16string_view image, recorder::Result refusal) {
    recorder::UnusableFile file{std::u16string(image), refusal};
    qv(library::unusableFile, image, file);
    return {file.path, troubleOf(QvResultToHResult(file.why))};
}

// The path is copied, as the reading may outlast the caller's view. When stopped, both members
// stay empty.
DiscImage::Opened DiscImage::open(std::u16string_view path, const std::stop_token& stop) {
    return askDrive([path = std::u16string(path)] { return read(path); }, stop).value_or(Opened());
}

}  // namespace tovan::engine
