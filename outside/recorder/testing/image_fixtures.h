#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/failure.h"

/// Small images as other programs make them.
namespace tovan::recorder {

/// ISO 9660 at its tightest: no Joliet, the root in block 18 + `gap`, and one file that fills the
/// rest. Block numbers count from `start`, as in a later session.
struct TinyVolume {
    std::uint32_t start = 0;
    std::uint32_t blocks = 40;
    std::uint32_t gap = 4;
    std::string name = "OLD.TXT;1";
    /// Makes the entry a folder, which is the root once more.
    bool loops = false;
    /// Puts the file before the root, right behind the descriptors.
    bool fileFirst = false;

    std::uint32_t fileBlock() const { return fileFirst ? 18 : 19 + gap; }
    std::string content() const { return std::string((blocks - 19 - gap) * kDataBlock, 'f'); }

    std::string bytes() const {
        const std::uint32_t root = fileFirst ? blocks - 1 : 18 + gap;
        const auto folder = [&](const std::string& as) { return entry(as, root, kDataBlock, 2); };
        std::string image(blocks * kDataBlock, '\0');
        const auto put = [&](std::uint32_t block, std::size_t at, const std::string& text) {
            image.replace(block * kDataBlock + at, text.size(), text);
        };
        put(16, 0, "\1CD001\1");
        put(16, 40, "TINY");
        put(16, 80, both(blocks));
        put(16, 120, {1, 0, 0, 1, 1, 0, 0, 1, 0, 8, 8, 0});
        put(16, 156, folder({'\0'}));
        put(16, 881, "\1");
        put(17, 0, std::string("\xFF") + "CD001\1");
        put(root, 0,
            folder({'\0'}) + folder("\1") +
                (loops ? folder(name) : entry(name, fileBlock(), content().size(), 0)));
        put(fileBlock(), 0, content());
        return image;
    }

    /// A record of a folder; `flags` 2 is for a folder within it.
    std::string entry(const std::string& as, std::uint32_t block, std::size_t size,
                      char flags) const {
        std::string record = std::string(2, '\0') + both(start + block) + both(size) +
                             std::string{100, 1, 1, 0, 0, 0, 0, flags, 0, 0, 1, 0, 0, 1} +
                             static_cast<char>(as.size()) + as;
        record.resize(record.size() + record.size() % 2);
        record[0] = static_cast<char>(record.size());
        return record;
    }

  private:
    static std::string both(std::size_t number) {
        std::string bytes;
        for (const int shift : {0, 8, 16, 24, 24, 16, 8, 0})
            bytes += static_cast<char>(number >> shift);
        return bytes;
    }
};

/// The pause and all blocks of a track.
inline std::string bytesOf(DiscReader& disc, const Track& track) {
    std::string bytes((track.pregap + track.length) * blockSize(track.audio), '\0');
    disc.read(track, track.start - track.pregap, std::as_writable_bytes(std::span(bytes)));
    return bytes;
}

Result resultOf(auto work) {
    try {
        work();
        return Result::done;
    } catch (const Failure& failure) {
        return failure.result;
    }
}

}  // namespace tovan::recorder
