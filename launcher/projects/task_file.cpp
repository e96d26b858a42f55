/*
 * Wraps a plug-in's file behind a fixed header and unwraps it again. Both directions stream the
 * payload through CopyRest(), which goes on from wherever the source stands: at its start for
 * Save(), just behind the header for Load(). Each reports success only once its output is
 * complete.
 */
#include "launcher/projects/task_file.h"

#include <bit>
#include <vector>

#include "launcher/foundation/places.h"
#include "platform/base/last_error.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

struct Header {
    static constexpr std::uint32_t kMagic = 0xBB00BB00;
    static constexpr std::uint32_t kVersion = 1;

    std::uint32_t magic = kMagic;
    std::uint32_t version = kVersion;
    GUID taskId;
};
// The header is written and read as raw memory, so padding or another byte order would change the
// format.
static_assert(sizeof(Header) == TaskFile::kHeaderSize &&
              std::endian::native == std::endian::little);

File openToRead(std::u16string_view path) {
    return File(path, Access::read, Share::read, Disposition::openExisting);
}

std::optional<Header> readHeader(File& file) {
    Header header;
    const bool valid = file.read(std::as_writable_bytes(std::span(&header, 1))) == sizeof header &&
                       header.magic == Header::kMagic && header.version == Header::kVersion;
    return valid ? std::optional(header) : std::nullopt;
}

}  // namespace

bool TaskFile::isOne(std::u16string_view path) {
    File file = openToRead(path);
    return file && readHeader(file);
}

HRESULT TaskFile::Save(const GUID& taskId, std::u16string_view sourcePath,
                       std::u16string_view destinationPath, const std::function<bool()>& isWanted) {
    // The destination is replaced only by commit(), so each earlier return leaves it alone, and it
    // may even be the source.
    ReplacementFile destination(destinationPath);
    if (!destination) return kCannotCreate;
    File source = openToRead(sourcePath);
    if (!source) return kCannotOpenSource;

    const Header header{.taskId = taskId};
    File& file = destination.file();
    // The size is checked as well: a source of 4 bytes has to give 28.
    const bool whole = file.write(std::as_bytes(std::span(&header, 1))) && CopyRest(source, file) &&
                       file.size() == sizeof header + source.size().value_or(0);
    return whole && destination.commit(ReplacementFile::Flush::now, isWanted) ? S_OK : kCannotCopy;
}

HRESULT TaskFile::Load(std::u16string_view taskFilePath, std::u16string& tempPath, GUID& taskId,
                       bool headerOnly) {
    File source = openToRead(taskFilePath);
    if (!source) return kCannotOpen;
    const auto header = readHeader(source);
    if (!header) return kNoTaskFile;

    const std::uint64_t kilobytes = (source.size().value_or(0) + sizeof(Header)) / 1024;
    const std::u16string path = GetTempLocation(TFT_TempFile, u"Vn", kilobytes);
    File payload(path, Access::write, Share::none, Disposition::createAlways);
    HRESULT result = payload ? S_OK : kCannotCreateTemporary;
    // Closing has to succeed too, even for the empty file of `headerOnly`.
    if (payload && !((headerOnly || CopyRest(source, payload)) && payload.close())) {
        result = kCannotCopy;
    }
    if (FAILED(result)) {
        // Fetched first, since closing and deleting may replace the last error.
        const DWORD reason = GetLastError();
        payload = {};
        DeleteFile(path);
        SetLastError(reason);
        return result;
    }
    // The results are set only here, so that a failure changes neither.
    tempPath = path;
    taskId = header->taskId;
    return S_OK;
}

bool TaskFile::CopyRest(File& source, File& destination) {
    std::vector<std::byte> buffer(64 * 1024);
    for (;;) {
        const auto count = source.read(buffer);
        // No count means that reading failed, and a count of 0 is the end of the file.
        if (!count || *count == 0) return count.has_value();
        if (!destination.write(std::span(buffer).first(*count))) return false;
    }
}

}  // namespace tovan::launcher
