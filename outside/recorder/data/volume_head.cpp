/*
 * Reads and rewrites the first blocks of a track, where the ISO 9660 volume descriptors lie.
 * headLeadingTo() puts a newer session's descriptors into the head of the first track, once
 * holdsFiles() has found the additional blocks free. The rest marks a disc as unfinished and
 * recognizes the mark, reads a volume's creation time, or edits descriptors in place, block by
 * block up to the terminator.
 */
#include "outside/recorder/data/volume_head.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <string_view>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/iso_import.h"

namespace tovan::recorder {

namespace {

constexpr std::string_view kUnfinished = "THIS DISC IS NOT FINISHED\n";
constexpr std::byte kPrimary{1};
constexpr std::byte kSupplementary{2};
constexpr std::byte kTerminator{255};
constexpr std::size_t kVolumeSizeAt = 80;
constexpr std::size_t kCreatedAt = 813;
constexpr std::size_t kDateSize = 17;

std::string_view identifier(std::span<const std::byte> head, std::uint32_t block) {
    return {reinterpret_cast<const char*>(&head[block * kDataBlock + 1]), 5};
}

/// The block behind the terminator; 0 without one.
std::uint32_t endOfDescriptors(std::span<const std::byte> head) {
    // A chain that breaks off before its terminator counts as none; with the terminator in block
    // 18 the result is 19.
    for (std::uint32_t block = kFirstDescriptor;
         block < kHeadBlocks && identifier(head, block) == "CD001"; ++block)
        if (head[block * kDataBlock] == kTerminator) return block + 1;
    return 0;
}

/// With those that announce UDF (ECMA-167's volume recognition sequence).
std::uint32_t endOfRecognition(std::span<const std::byte> head) {
    constexpr std::string_view kKnown[] = {"CD001", "BEA01", "NSR02", "NSR03", "BOOT2", "TEA01"};
    // Goes on past the ISO terminator, which is CD001 too, to the UDF descriptors behind it.
    std::uint32_t block = kFirstDescriptor;
    while (block < kHeadBlocks && std::ranges::count(kKnown, identifier(head, block))) ++block;
    return block;
}

/// A date is sixteen digits, down to hundredths of a second, and the time zone in quarters of an
/// hour.
std::int64_t timeIn(std::string_view date) {
    using namespace std::chrono;
    const auto number = [&](std::size_t at, std::size_t digits) {
        int value = 0;
        std::from_chars(&date[at], &date[at] + digits, value);
        return value;
    };
    // Digits that do not parse leave 0, so a blank date is as unknown as one of zeros.
    if (number(0, 4) == 0) return 0;
    const sys_days day = year(number(0, 4)) / number(4, 2) / number(6, 2);
    // Local time less its zone: 12:00 with a zone of 4 quarters is 11:00 UTC.
    const sys_seconds time = day + hours(number(8, 2)) + minutes(number(10, 2)) +
                             seconds(number(12, 2)) - 15min * static_cast<signed char>(date[16]);
    return time.time_since_epoch().count();
}

// For 0x01020304 the eight bytes become 04 03 02 01 01 02 03 04.
void setVolumeSize(std::span<std::byte> descriptor, std::uint32_t blocks) {
    // In both byte orders.
    for (std::size_t i = 0; i < 4; ++i)
        descriptor[kVolumeSizeAt + i] = descriptor[kVolumeSizeAt + 7 - i] =
            static_cast<std::byte>(blocks >> 8 * i);
}

bool tellsVolumeSize(std::span<const std::byte> descriptor) {
    return descriptor[0] == kPrimary || descriptor[0] == kSupplementary;
}

// Tells whether something lies in the blocks from `from` on and before `end`, which may not pass
// the head. If the old descriptors are complete, the imported tree shows where files are;
// otherwise a single byte that is not zero is enough.
bool holdsFiles(DiscReader& disc, const Track& first, std::span<const std::byte> head,
                std::uint32_t from, std::uint32_t end) {
    if (from >= end) return false;
    if (endOfDescriptors(head) != 0)
        return std::ranges::any_of(fileExtents(importSession(disc, first).get()), [&](Extent file) {
            return file.first < end && file.end > from;
        });
    return std::ranges::any_of(head.first(end * kDataBlock).subspan(from * kDataBlock),
                               [](std::byte each) { return each != std::byte{}; });
}

}  // namespace

std::vector<std::byte> readHead(DiscReader& disc, const Track& track) {
    std::vector<std::byte> head(kHeadBlocks * kDataBlock);
    // A track shorter than the head leaves zeros behind its end, so callers can go by kHeadBlocks.
    disc.read(track, track.start,
              std::span(head).first(std::min(track.length, kHeadBlocks) * kDataBlock));
    return head;
}

std::vector<std::byte> unfinishedHead() {
    std::vector<std::byte> head(kHeadBlocks * kDataBlock);
    std::ranges::copy(std::as_bytes(std::span(kUnfinished)), head.begin());
    return head;
}

/// Whoever makes a file system there later changes at least some of it.
bool isUnfinished(DiscReader& disc) try {
    return readHead(disc, {.length = kHeadBlocks}) == unfinishedHead();
} catch (const Failure&) {
    return false;
}

// Needs a disc with at least one track, and kHeadBlocks blocks in `newest`. Gives nothing if
// `newest` has no complete descriptors; throws `notPossible` if the first track does not begin at
// block 0, or if something lies where the new descriptors reach beyond the old ones.
std::vector<std::byte> headLeadingTo(DiscReader& disc, std::span<const std::byte> newest,
                                     std::uint32_t end) {
    const std::uint32_t needed = endOfDescriptors(newest);
    if (needed == 0) return {};
    const Track first = disc.disc().tracks.front();
    std::vector<std::byte> head = readHead(disc, first);
    const std::uint32_t old = endOfRecognition(head);
    if (first.start != 0 || holdsFiles(disc, first, head, old, needed))
        throw Failure(Result::notPossible, "no room for the volume descriptors");

    // With old = 22 and needed = 19, the blocks up to 18 are replaced, and 19 to 21 are only
    // cleared.
    for (std::uint32_t block = kFirstDescriptor; block < std::max(old, needed); ++block) {
        const auto descriptor = std::span(head).subspan(block * kDataBlock, kDataBlock);
        // What is left of the old ones would lead to a UDF tree that lacks the new files.
        std::ranges::fill(descriptor, std::byte{});
        if (block >= needed) continue;
        std::ranges::copy(newest.subspan(block * kDataBlock, kDataBlock), descriptor.begin());
        if (tellsVolumeSize(descriptor)) setVolumeSize(descriptor, end);
    }
    return head;
}

std::int64_t volumeCreated(DiscReader& disc, const Track& track) {
    // 0 stands for whatever gives no date: a track that is too short, another kind of first
    // descriptor, or a date that is not set.
    if (track.length <= kFirstDescriptor) return 0;
    std::vector<std::byte> descriptor(kDataBlock);
    disc.read(track, track.start + kFirstDescriptor, descriptor);
    if (descriptor[0] != kPrimary || identifier(descriptor, 0) != "CD001") return 0;
    return timeIn({reinterpret_cast<const char*>(&descriptor[kCreatedAt]), kDateSize});
}

// Goes by the type byte alone, not by the identifier, so `descriptors` must consist of whole
// blocks that each begin with one.
void removeTakesFilesMark(std::span<std::byte> descriptors) {
    constexpr std::size_t kSize = 128;
    for (std::size_t at = 0; at < descriptors.size(); at += kDataBlock) {
        if (descriptors[at] == kTerminator) return;
        if (!tellsVolumeSize(descriptors.subspan(at))) continue;
        // The letters of a supplementary volume are UCS-2, most significant byte first.
        const bool isWide = descriptors[at] == kSupplementary;
        const auto mark = descriptors.subspan(at + kTakesFilesMarkAt, kSize);
        for (std::size_t i = 0; i < kSize; ++i)
            mark[i] = static_cast<std::byte>(isWide && i % 2 == 0 ? '\0' : ' ');
    }
}

// Copies the sizes, in both byte orders, from the same offsets in `before`, which must hold the
// same descriptors in the same order.
void keepVolumeSizes(std::span<std::byte> descriptors, std::span<const std::byte> before) {
    constexpr std::size_t kSize = 8;
    for (std::size_t at = 0; at < descriptors.size(); at += kDataBlock) {
        if (descriptors[at] == kTerminator) return;
        if (tellsVolumeSize(descriptors.subspan(at)))
            std::ranges::copy(before.subspan(at + kVolumeSizeAt, kSize),
                              descriptors.begin() + at + kVolumeSizeAt);
    }
}

}  // namespace tovan::recorder
