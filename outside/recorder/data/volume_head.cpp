#include "outside/recorder/data/volume_head.h"

#include <algorithm>
#include <string_view>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/iso_import.h"

namespace tovan::recorder {

namespace {

constexpr std::byte kPrimary{1};
constexpr std::byte kSupplementary{2};
constexpr std::byte kTerminator{255};
constexpr std::size_t kVolumeSizeAt = 80;

std::string_view identifier(std::span<const std::byte> head, std::uint32_t block) {
    return {reinterpret_cast<const char*>(&head[block * kDataBlock + 1]), 5};
}

/// The block behind the terminator; 0 without one.
std::uint32_t endOfDescriptors(std::span<const std::byte> head) {
    for (std::uint32_t block = kFirstDescriptor;
         block < kHeadBlocks && identifier(head, block) == "CD001"; ++block)
        if (head[block * kDataBlock] == kTerminator) return block + 1;
    return 0;
}

/// With those that announce UDF (ECMA-167's volume recognition sequence).
std::uint32_t endOfRecognition(std::span<const std::byte> head) {
    constexpr std::string_view kKnown[] = {"CD001", "BEA01", "NSR02", "NSR03", "BOOT2", "TEA01"};
    std::uint32_t block = kFirstDescriptor;
    while (block < kHeadBlocks && std::ranges::count(kKnown, identifier(head, block))) ++block;
    return block;
}

void setVolumeSize(std::span<std::byte> descriptor, std::uint32_t blocks) {
    // In both byte orders.
    for (std::size_t i = 0; i < 4; ++i)
        descriptor[kVolumeSizeAt + i] = descriptor[kVolumeSizeAt + 7 - i] =
            static_cast<std::byte>(blocks >> 8 * i);
}

bool tellsVolumeSize(std::span<const std::byte> descriptor) {
    return descriptor[0] == kPrimary || descriptor[0] == kSupplementary;
}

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
    disc.read(track, track.start,
              std::span(head).first(std::min(track.length, kHeadBlocks) * kDataBlock));
    return head;
}

std::vector<std::byte> headLeadingTo(DiscReader& disc, std::span<const std::byte> newest,
                                     std::uint32_t end) {
    const std::uint32_t needed = endOfDescriptors(newest);
    if (needed == 0) return {};
    const Track first = disc.disc().tracks.front();
    std::vector<std::byte> head = readHead(disc, first);
    const std::uint32_t old = endOfRecognition(head);
    if (first.start != 0 || holdsFiles(disc, first, head, old, needed))
        throw Failure(Result::notPossible, "no room for the volume descriptors");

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
