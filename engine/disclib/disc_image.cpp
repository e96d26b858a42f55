#include "engine/disclib/disc_image.h"

#include "outside/recorder/qv_library.h"
#include "platform/base/path_text.h"
#include "platform/system/files.h"

namespace tovan::engine {
namespace {

recorder::Disc closedDiscOf(std::uint32_t blocks) {
    recorder::Disc disc = recorder::smallestDiscFor(blocks);
    disc.state = recorder::DiscState::closed;
    disc.tracks = {{.length = blocks}};
    return disc;
}

FileImageType typeOf(std::u16string_view path) {
    if (hasExtension(path, u".cue")) return FIT_BinCue;
    return hasExtension(path, u".iso") || hasExtension(path, u".img") ? FIT_ISO : FIT_GI;
}

/// Any file could be written to a disc. These say that they are meant to be.
bool claimsToBeBlocks(std::u16string_view path) {
    if (typeOf(path) != FIT_ISO) return false;
    const File file(path, Access::read, Share::read, Disposition::openExisting);
    return file && file.size().value_or(1) % recorder::kDataBlock == 0;
}

}  // namespace

std::optional<DiscImage> DiscImage::open(std::u16string_view path) {
    DiscImage image{.disc = {}, .type = typeOf(path)};
    if (qv(library::imageDisc, path, image.disc) == recorder::Result::done) return image;
    recorder::PlainImage plain;
    const bool isPlain =
        claimsToBeBlocks(path) && qv(library::plainImage, path, plain) == recorder::Result::done;
    return isPlain ? std::optional(DiscImage{closedDiscOf(plain.blocks), FIT_ISO, true})
                   : std::nullopt;
}

}  // namespace tovan::engine
