/*
 * Notes the path of an image in a setting named after its task, and empties that setting once the
 * destructor finds the file gone; deleteLeftovers() goes through the noted paths and has the same
 * destructor delete them.
 */
#include "plugins/copy/exact_copy/staged_image.h"

#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "plugins/copy/caddeck_lib.h"

namespace tovan::caddeck {
namespace {

using Note = plugin::Setting<std::u16string>;

std::u16string noteOf(std::u16string_view task) {
    return format(u"StagedImage%s", task);
}

}  // namespace

StagedImage::StagedImage(const plugin::PluginHost& host, std::u16string_view task,
                         std::u16string path)
    : host_(host), note_(noteOf(task)), path_(std::move(path)) {
    host.set(Note{note_}, path_);
}

StagedImage::~StagedImage() {
    // A job that is just being cancelled may still hold the file.
    if (DeleteFile(path_) || !GetFileAttributes(path_)) host_.set(Note{note_}, u"");
}

void StagedImage::deleteLeftovers(const plugin::PluginHost& host) {
    for (const auto task : {kExactCopyWindow, kExactCopyInAudioWindow, kExactCopyInDataWindow}) {
        const std::u16string path = host.get(Note{noteOf(task)});
        // An empty note fails this test too, so a task that left nothing is passed over.
        if (!hasExtension(path, u"tmp")) continue;
        // Its destructor does the deleting at the end of this round.
        const StagedImage leftover(host, task, path);
    }
}

}  // namespace tovan::caddeck
