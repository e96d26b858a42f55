#include "engine/disclib/results.h"

#include <algorithm>

#include "engine/builds.h"

namespace tovan::engine {
namespace {

template <class From, class To = HRESULT>
struct Translation {
    From from;
    To to;
};

template <class From, class To, std::size_t count>
To translate(const Translation<From, To> (&table)[count], From from, To otherwise) {
    const auto* const found = std::ranges::find(table, from, &Translation<From, To>::from);
    return found == std::end(table) ? otherwise : found->to;
}

constexpr HRESULT fromLibrary(recorder::Result result) {
    const int number = static_cast<int>(result);
    return number < 0 ? makeResult(0xE0000000 | static_cast<DWORD>(-number))
                      : makeResult(0x20000000 | static_cast<DWORD>(number));
}

}  // namespace

HRESULT QvResultToHResult(recorder::Result result) {
    using enum recorder::Result;
    static constexpr Translation<recorder::Result> own[] = {
        {cancelled, kJobCancelled},
        {done, kJobDone},
        {fileMissing, makeResult(0xE00007D2)},
        {recorder::Result{-1008}, makeResult(0xE000006F)},
        {importFailed, Build::importFailed},
    };
    return translate(own, result, fromLibrary(result));
}

HRESULT QvResultToHResult(recorder::ToolkitResult result) {
    static constexpr Translation<int> own[] = {
        {0x20001, makeResult(0xE0000002)}, {0x20002, makeResult(0xE0000045)},
        {0x20003, makeResult(0xE0000020)}, {0x30000, makeResult(0x30000)},
        {0x40000, makeResult(0xE0040000)}, {0x40002, makeResult(0xE0000005)},
    };
    const int number = static_cast<int>(result);
    return number < 0x10000 ? S_OK : translate(own, number, E_FAIL);
}

HRESULT MapJobError(HRESULT jobResult) {
    using enum recorder::Result;
    static constexpr Translation<HRESULT> own[] = {
        {fromLibrary(diskFull), task_error::diskFullWhileReading},
        // A disc must not be blamed for what keeps the drive from it.
        {fromLibrary(mounted), task_error::mounted},
        {fromLibrary(busy), task_error::driveBusy},
        {fromLibrary(noPermission), task_error::noPermission},
        {fromLibrary(discGone), task_error::discGone},
        {fromLibrary(writeFailed), task_error::writeFailed},
        {fromLibrary(readFailed), task_error::readFailed},
        {fromLibrary(different), task_error::different},
        {fromLibrary(notPossible), task_error::notPossible},
        {fromLibrary(notBlank), task_error::notBlank},
        {fromLibrary(doesNotFit), task_error::doesNotFit},
        {fromLibrary(nothingToWrite), task_error::nothingToWrite},
        {fromLibrary(noImage), task_error::sourceGone},
        {fromLibrary(damagedImage), task_error::sourceGone},
        {fromLibrary(unsupportedImage), task_error::sourceGone},
        {fromLibrary(imageCut), task_error::sourceGone},
        {fromLibrary(sheetMismatch), task_error::sourceGone},
        {fromLibrary(fileForbidden), task_error::sourceGone},
        {fromLibrary(diskGone), task_error::sourceGone},
        {fromLibrary(imageChanged), task_error::imageChanged},
        {fromLibrary(fileDamaged), task_error::badImage},
        // Our own library never answers these.
        {fromLibrary(recorder::Result{-1012}), task_error::needsBdRe},
        {fromLibrary(recorder::Result{-120}), task_error::noRoomToFinalize},
    };
    // What a task has found out itself stands.
    const bool isOwn = (static_cast<DWORD>(jobResult) & 0xFFFFF000) == 0xE0002000;
    return isOwn ? jobResult : translate(own, jobResult, task_error::jobFailed);
}

FileTrouble troubleOf(HRESULT jobResult) {
    using enum recorder::Result;
    static constexpr Translation<HRESULT, FileTrouble> own[] = {
        {fromLibrary(diskGone), FileTrouble::diskGone},
        {fromLibrary(noImage), FileTrouble::missing},
        {fromLibrary(fileMissing), FileTrouble::missing},
        {fromLibrary(fileForbidden), FileTrouble::forbidden},
        {fromLibrary(imageCut), FileTrouble::incomplete},
        {fromLibrary(sheetMismatch), FileTrouble::unlikeSheet},
        {fromLibrary(damagedImage), FileTrouble::unknownKind},
        {fromLibrary(unsupportedImage), FileTrouble::unsupported},
        {fromLibrary(fileNotAudio), FileTrouble::unsupported},
        {fromLibrary(fileProtected), FileTrouble::unsupported},
        {fromLibrary(notPossible), FileTrouble::unsupported},
        {fromLibrary(fileDamaged), FileTrouble::damaged},
        {fromLibrary(imageChanged), FileTrouble::changed},
        {fromLibrary(folderGone), FileTrouble::folderGone},
        {fromLibrary(folderForbidden), FileTrouble::folderForbidden},
        {fromLibrary(folderFailed), FileTrouble::folderFailed},
    };
    return translate(own, jobResult, FileTrouble::unreadable);
}

}  // namespace tovan::engine
