/*
 * Fills the monkey's home with small sound, play list, text and image files and picks paths from
 * it at random. The constructor writes the files and records their paths in all_, from which any()
 * and damaged() choose; music() and image() have short lists of their own. project() adds paths to
 * all_ as they are first handed out. The file contents are the same for each run, so the variety
 * comes from the dice.
 */
#include "tools/monkey/belongings.h"

#include <algorithm>
#include <fstream>

#include "launcher/testing/song_files.h"
#include "platform/system/paths.h"
#include "platform/testing/mutation.h"

namespace tovan::monkey {
namespace {

namespace fs = std::filesystem;
using namespace std::string_literals;

// A block is 588 stereo samples of 4 bytes; at 44100 samples a second, 75 blocks make a second.
constexpr std::size_t kSoundBlock = 2352;
constexpr std::size_t kDataBlock = 2048;
constexpr int kProjects = 12;

// Folders and missing files yield an empty string, which damaged() relies on, as all_ holds both.
std::string read(const fs::path& path) {
    std::error_code ignored;
    if (!fs::is_regular_file(path, ignored)) return {};
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Makes the parent folders itself, so files can be added in any order. Failures pass silently.
void write(const fs::path& path, const std::string& content) {
    std::error_code ignored;
    fs::create_directories(path.parent_path(), ignored);
    std::ofstream(path, std::ios::binary) << content;
}

// Takes the low 32 bits: 44100 is 0xAC44 and becomes the bytes 44 AC 00 00.
std::string littleEndian(std::size_t value) {
    return {char(value), char(value >> 8), char(value >> 16), char(value >> 24)};
}

/// In a steady tone every sample offset fits, and verifying tries them all.
std::string noise(std::size_t blocks) {
    std::string sound(blocks * kSoundBlock, '\0');
    std::ranges::generate(sound, std::minstd_rand());
    return sound;
}

std::string wave(std::size_t blocks) {
    const std::string sound = noise(blocks);
    // The s suffix keeps the zero bytes, at which a plain literal would end. For 3 blocks the
    // sound has 7056 bytes and the body 36 more, 7092.
    const std::string body = "WAVEfmt " + littleEndian(16) + "\1\0\2\0"s + littleEndian(44100) +
                             littleEndian(4 * 44100) + "\4\0\20\0data"s +
                             littleEndian(sound.size()) + sound;
    return "RIFF" + littleEndian(body.size()) + body;
}

/// Of ISO 9660 only the primary volume descriptor's mark and size.
std::string dataImage(std::size_t blocks) {
    // The descriptor begins at byte 32768, so an image needs more than 16 blocks; with fewer,
    // replace() throws.
    constexpr std::size_t kDescriptor = 16 * kDataBlock;
    constexpr std::size_t kVolumeSize = 80;
    std::string image(blocks * kDataBlock, '\0');
    image.replace(kDescriptor, 7, "\1CD001\1");
    return image.replace(kDescriptor + kVolumeSize, 4, littleEndian(blocks));
}

}  // namespace

Belongings::Belongings(fs::path home) : home_(std::move(home)) {
    using launcher::id3v2, launcher::mp3Frames;
    add("Music/Open road.wav", wave(310));
    add("Music/Blip.wav", wave(3));
    add("Music/Ida Vale/Früh.mp3", id3v2({"Früh", "Ida Vale", "Summer", "Folk"}) + mp3Frames(5));
    add("Music/Ida Vale/100% & more.mp3", id3v2({"%1 %s &", "Ida Vale"}) + mp3Frames(6));
    add("Music/Empty.mp3", "");
    // Gone.mp3 is never written: the list has an entry that leads nowhere.
    add("Music/Mix.m3u",
        "#EXTM3U\n#EXTINF:4,Open road\nOpen road.wav\nIda Vale/Früh.mp3\nGone.mp3\n");
    add("Music/Mix.pls", "[playlist]\nFile1=Open road.wav\nLength1=4\nNumberOfEntries=1\n");
    add("Music/Mix.wpl",
        R"(<?wpl version="1.0"?><smil><body><seq><media src="Blip.wav"/></seq></body></smil>)");
    add("Music/Mix.asx", R"(<asx version="3.0"><entry><ref href="Open road.wav"/></entry></asx>)");
    add("Documents/Letter.txt", "Dear all");
    add("Documents/" + std::string(200, 'n') + ".txt", "A long name");
    add("Documents/data.iso", dataImage(400));
    add("Documents/audio.bin", noise(700));
    // The second track begins at 5 seconds, block 375 of the 700, which leaves it 325.
    add("Documents/audio.cue",
        "TITLE \"Summer\"\nFILE \"audio.bin\" BINARY\nTRACK 01 AUDIO\nTITLE \"Open road\"\n"
        "INDEX 01 00:00:00\nTRACK 02 AUDIO\nINDEX 01 00:05:00\n");
    add("Documents/mixed.cue",
        "FILE \"data.iso\" BINARY\nTRACK 01 MODE1/2048\nINDEX 01 00:00:00\n"
        "FILE \"audio.bin\" BINARY\nTRACK 02 AUDIO\nINDEX 01 00:00:00\n");
    // These are only recorded: the folders exist by now, and Gone.wav stays a path without a file.
    for (const char* name : {"Music", "Music/Ida Vale", "Documents", "Gone.wav"}) {
        all_.push_back(home_ / name);
    }
}

void Belongings::add(const fs::path& name, const std::string& content) {
    write(all_.emplace_back(home_ / name), content);
}

std::u16string Belongings::any(Dice& dice) const {
    return fromHostPath(dice.among(all_).native());
}

std::u16string Belongings::music(Dice& dice) const {
    const char* const name = dice.among({"Open road.wav", "Ida Vale/Früh.mp3", "Ida Vale"});
    return fromHostPath((home_ / "Music" / name).native());
}

std::u16string Belongings::image(Dice& dice) const {
    // Listed twice, audio.cue comes up in half of the draws.
    const char* const name = dice.among({"data.iso", "audio.cue", "audio.cue", "mixed.cue"});
    return fromHostPath((home_ / "Documents" / name).native());
}

std::u16string Belongings::project(Dice& dice) {
    // With twelve names a number soon returns, and saving then meets an earlier project. The check
    // keeps such a path from being listed twice.
    const fs::path path = home_ / "Documents" / (std::to_string(dice.below(kProjects)) + ".zembo");
    if (!std::ranges::count(all_, path)) all_.push_back(path);
    return fromHostPath(path.native());
}

std::u16string Belongings::damaged(Dice& dice) const {
    const fs::path whole = dice.among(all_);
    // Letter.txt gives Documents/Damaged.txt, which the next .txt from that folder overwrites. The
    // original stays whole, and the copy doesn't enter all_.
    const fs::path copy = whole.parent_path() / ("Damaged" + whole.extension().native());
    write(copy, mutated(read(whole), dice.numbers()));
    return fromHostPath(copy.native());
}

// Both variables must be set and name existing folders, since the iterator throws for a missing
// one.
void Belongings::damageProgramData(Dice& dice) const {
    constexpr std::uintmax_t kLargerIsADisc = 100'000;
    for (const char* variable : {"XDG_DATA_HOME", "XDG_CACHE_HOME"}) {
        for (const auto& entry : fs::recursive_directory_iterator(std::getenv(variable))) {
            // The settings are mapped into this process.
            if (entry.path().filename().native().starts_with("registry.db")) continue;
            if (entry.is_regular_file() && entry.file_size() < kLargerIsADisc && dice.oneIn(2)) {
                write(entry, mutated(read(entry), dice.numbers()));
            }
        }
    }
}

}  // namespace tovan::monkey
