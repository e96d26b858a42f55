#include "platform/formats/zip_archive.h"

#include <minizip/unzip.h>

#include <algorithm>
#include <array>
#include <cstdio>

#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/formats/deflate.h"
#include "platform/system/files.h"

namespace tovan {
namespace {

std::string keyOf(std::string name) {
    std::ranges::transform(name, name.begin(), [](char c) {
        return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
    });
    return name;
}

/// Passes counts on and throws what stands for a failure.
int check(int result) {
    if (result >= 0) return result;
    if (result == UNZ_INTERNALERROR) throw ZipError::internal;
    throw result == UNZ_CRCERROR ? ZipError::checksum : ZipError::damaged;
}

}  // namespace

void ZipArchive::Closer::operator()(void* file) const {
    unzClose(file);
}

ZipArchive::ZipArchive(std::u16string_view path) {
    auto content = readFile(path);
    if (!content) return;
    content_ = std::move(*content);
    zlib_filefunc64_def calls;
    fill_fopen64_filefunc(&calls);
    calls.opaque = &content_;
    calls.zopen64_file = [](void* opaque, const void*, int) -> void* {
        auto& bytes = *static_cast<std::vector<std::byte>*>(opaque);
        return fmemopen(bytes.data(), bytes.size(), "rb");
    };
    file_.reset(unzOpen2_64("", &calls));
    if (!file_ || !readDirectory()) {
        file_.reset();
        SetLastError(ERROR_INVALID_DATA);
    }
}

bool ZipArchive::readDirectory() {
    int result = unzGoToFirstFile(file_.get());
    while (result == UNZ_OK) {
        std::array<char, 1024> name{};
        unz_file_info64 info;
        unz64_file_pos place;
        result = unzGetCurrentFileInfo64(file_.get(), &info, name.data(), name.size() - 1, nullptr,
                                         0, nullptr, 0);
        if (result == UNZ_OK) result = unzGetFilePos64(file_.get(), &place);
        if (result != UNZ_OK) return false;
        entries_.try_emplace(keyOf(name.data()),
                             Entry{place.pos_in_zip_directory, place.num_of_file,
                                   info.compressed_size, info.uncompressed_size});
        result = unzGoToNextFile(file_.get());
    }
    return result == UNZ_END_OF_LIST_OF_FILE;
}

const ZipArchive::Entry* ZipArchive::find(std::u16string_view name) const {
    const auto found = entries_.find(keyOf(toUtf8(name)));
    return found == entries_.end() ? nullptr : &found->second;
}

std::optional<std::uint64_t> ZipArchive::sizeOf(std::u16string_view name) const {
    const Entry* entry = find(name);
    return entry ? std::optional(entry->size) : std::nullopt;
}

std::optional<std::vector<std::byte>> ZipArchive::read(std::u16string_view name,
                                                       std::uint32_t limit) const {
    const Entry* entry = find(name);
    if (!entry) return std::nullopt;
    if (entry->size > limit || !canUnpackTo(entry->packedSize, entry->size)) {
        throw ZipError::damaged;
    }
    const unz64_file_pos place{entry->directoryOffset, entry->number};
    check(unzGoToFilePos64(file_.get(), &place));
    check(unzOpenCurrentFile(file_.get()));
    std::vector<std::byte> data(entry->size);
    const int read =
        check(unzReadCurrentFile(file_.get(), data.data(), static_cast<unsigned>(data.size())));
    // Only closing compares the checksum.
    check(unzCloseCurrentFile(file_.get()));
    if (static_cast<std::size_t>(read) != data.size()) throw ZipError::damaged;
    return data;
}

}  // namespace tovan
