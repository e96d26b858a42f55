#include "plugins/audio/project/song_marks.h"

#include <array>

#include "platform/system/files.h"

namespace tovan::brantor {
namespace {

/// From the middle: many songs begin and end alike.
constexpr std::size_t kSample = 16 * 1024;

/// FNV-1a
SongMark hashed(std::span<const std::byte> bytes, SongMark hash = 0xCBF29CE484222325) {
    for (const std::byte each : bytes) {
        hash = (hash ^ std::to_integer<SongMark>(each)) * 0x100000001B3;
    }
    return hash;
}

}  // namespace

SongMark markOf(std::u16string_view path) {
    File file(path, Access::read, Share::readWrite, Disposition::openExisting);
    const auto size = file ? file.size() : std::nullopt;
    if (!size) return 0;
    std::array<std::byte, kSample> sample;
    const std::uint64_t start = *size > kSample ? (*size - kSample) / 2 : 0;
    const auto count =
        file.seek(static_cast<std::int64_t>(start)) ? file.read(sample) : std::nullopt;
    if (!count) return 0;
    return hashed(std::span(sample).first(*count), hashed(std::as_bytes(std::span(&*size, 1))));
}

void SongMarks::learn(const std::u16string& path) {
    const SongMark mark = markOf(path);
    const std::scoped_lock lock(mutex_);
    if (mark) marks_[path] = mark;
}

void SongMarks::learnFrom(const AudioProjectFile& project) {
    const std::scoped_lock lock(mutex_);
    for (const AudioProjectFile::Entry& entry : project.entries) {
        if (entry.mark) marks_[entry.first] = entry.mark;
    }
}

SongMark SongMarks::of(const std::u16string& path) const {
    const std::scoped_lock lock(mutex_);
    const auto known = marks_.find(path);
    return known == marks_.end() ? 0 : known->second;
}

void SongMarks::addTo(AudioProjectFile& project) const {
    for (AudioProjectFile::Entry& entry : project.entries) {
        if (const SongMark known = of(entry.first)) entry.mark = known;
    }
}

}  // namespace tovan::brantor
