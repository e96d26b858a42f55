#include "engine/tasks/generated_file.h"

#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/free_names.h"
#include "platform/system/temporary_files.h"

namespace tovan::engine {

void StagedFile::add(const GeneratedFile& file, FileList& disc) {
    remove();
    path_ = GetTempFileName(GetTempPath(), u"QVP");
    // Not flushed: a busy disk would hold up the window, and the file is of no use after a crash.
    File staged(path_, Access::write, Share::none, Disposition::createAlways);
    if (!staged || !staged.write(std::as_bytes(std::span(file.text))) || !staged.close()) {
        throw task_error::noTemporarySpace;
    }
    FreeNames names;
    for (const recorder::CatalogEntry& entry : disc.entries(u"\\")) names.takeAsItIs(entry.name);
    const recorder::Result result = disc.addReport(u"\\" + names.take(file.name), path_);
    if (result != recorder::Result::done) throw QvResultToHResult(result);
}

void StagedFile::remove() {
    if (!path_.empty()) DeleteFile(path_);
    path_.clear();
}

}  // namespace tovan::engine
