#include "outside/recorder/drives/disc_shelf.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <array>
#include <fstream>
#include <ranges>
#include <vector>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/host_file.h"
#include "outside/recorder/data/file_systems.h"
#include "outside/recorder/data/volume_head.h"
#include "outside/recorder/images/damaged_name.h"
#include "outside/recorder/images/disc_text.h"
#include "outside/recorder/images/layout.h"
#include "platform/base/byte_reader.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/base/text_boundaries.h"
#include "platform/system/change_stamp.h"
#include "platform/system/host_files.h"

namespace tovan::recorder {

namespace {

namespace fs = std::filesystem;

/// The note of the disc that is in while no image is.
constexpr const char* kBlank = "blank";

/// With this, the note of an .iso begins, which tells its image.
constexpr std::string_view kMark = "image ";

/// Where UDF (ECMA-167) names a volume and tells when it was made.
std::vector<std::byte> udfDescriptors(const HostFile& image) {
    constexpr std::uint64_t kAnchor = 256 * kDataBlock;
    constexpr std::uint16_t kAnchorTag = 2;
    constexpr std::uint32_t kLongest = 64 * kDataBlock;
    std::array<std::byte, 24> head{};
    image.readUpTo(kAnchor, head);
    ByteReader anchor(head);
    if (anchor.read<std::uint16_t>() != kAnchorTag) return {};
    anchor.skip(14);
    std::vector<std::byte> descriptors(std::min(anchor.read<std::uint32_t>(), kLongest));
    const std::uint64_t block = anchor.read<std::uint32_t>();
    descriptors.resize(image.readUpTo(block * kDataBlock, descriptors));
    return descriptors;
}

/// A sum of what a volume is called and where its root lies. Copies and backups keep that, but
/// often not the time of a file. Empty when it cannot be read.
std::string markOf(const fs::path& image) {
    // Some programs drop the dates that follow in the descriptor.
    constexpr std::size_t kVolumeDates = 16 * kDataBlock + 813;
    const HostFile file = HostFile::open(image);
    if (!file) return "";
    try {
        std::vector<std::byte> told(kVolumeDates);
        told.resize(file.readUpTo(0, told));
        const std::vector<std::byte> udf = udfDescriptors(file);
        told.insert(told.end(), udf.begin(), udf.end());
        return std::string(kMark) + std::to_string(XXH3_64bits(told.data(), told.size())) + "\n";
    } catch (const Failure&) {
        return "";
    }
}

bool isSheet(const fs::path& image) {
    return image.extension() == ".cue";
}

/// The disc of a sheet, which tells its tracks and texts: somebody may have corrected them.
Disc onMedium(Disc told, const Disc& noted) {
    Disc disc = noted;
    disc.tracks = std::move(told.tracks);
    disc.upc = std::move(told.upc);
    disc.text = std::move(told.text);
    disc.japanese = std::move(told.japanese);
    disc.files = std::move(told.files);
    return disc;
}

/// How a computer sees a disc that can only be read.
Medium pressed(Family family) {
    switch (family) {
        case Family::cd:
            return Medium::cdRom;
        case Family::dvd:
            return Medium::dvdRom;
        case Family::bluRay:
            return Medium::bdRom;
        case Family::hdDvd:
            return Medium::hdDvdRom;
        case Family::none:
            break;
    }
    return Medium::none;
}

std::string imageName(const std::u16string& title) {
    // Of the host's 255 bytes, with room for a number and an ending.
    constexpr std::size_t kLongest = 80;
    const std::string name = toUtf8(beginningOf(trim(validFileName(title)), kLongest));
    return name.empty() || name.front() == '.' ? "Disc" : name;
}

}  // namespace

Disc blankDisc(Medium medium, int layers, std::uint32_t capacity) {
    const MediumTraits& usual = traits(medium);
    Disc disc;
    disc.medium = medium;
    disc.layers = layers;
    disc.overwritable = usual.overwritable;
    disc.capacity = capacity ? capacity : layers > 1 ? usual.blocksOfTwoLayers : usual.blocks;
    disc.free = disc.capacity;
    return disc;
}

DiscShelf::DiscShelf(const std::filesystem::path& folder, const std::filesystem::path& notes)
    : folder_(folder), notes_(notes), loaded_(kBlank) {
    std::filesystem::create_directories(notes_);
}

void DiscShelf::note(const std::string& name, const Disc& disc) const {
    const fs::path image = folder_ / name;
    writeText(notes_ / name, (isSheet(image) ? "" : markOf(image)) + describe(disc));
}

/// There is a note only of what was recorded here; an image from elsewhere goes by its path.
std::optional<Disc> DiscShelf::noted(const std::string& name) const {
    if (fs::path(name).is_absolute()) return std::nullopt;
    return readDescription(readText(notes_ / name).value_or(""));
}

std::optional<Disc> DiscShelf::noteOf(const fs::path& image, const Disc& disc) const {
    if (folder_ / image.filename() != image) return std::nullopt;
    const std::string note = readText(notes_ / image.filename()).value_or("");
    std::optional<Disc> noted = readDescription(note);
    // The note is older than the image when a recording was cut off between the two.
    if (!noted || noted->used() != disc.used()) return std::nullopt;
    // Earlier versions made no mark, or one of the sheet.
    const bool isMarked = !isSheet(image) && note.starts_with(kMark);
    return isMarked && !note.starts_with(markOf(image)) ? std::nullopt : noted;
}

std::string DiscShelf::loaded() const {
    const std::scoped_lock lock(changing_);
    return loaded_;
}

void DiscShelf::insert(const std::string& name, bool isBorrowed) {
    const std::scoped_lock lock(changing_);
    loaded_ = name;
    isBorrowed_ = isBorrowed;
}

std::filesystem::path DiscShelf::imagePath() const {
    const std::string name = loaded();
    return name == kBlank ? std::filesystem::path() : folder_ / name;
}

void DiscShelf::insertBlank(Medium medium, int layers, std::uint32_t capacity) {
    note(kBlank, blankDisc(medium, layers, capacity));
    insert(kBlank);
}

void DiscShelf::insertImage(const std::filesystem::path& image, bool isBorrowed) {
    insert(image.parent_path() == folder_ ? image.filename() : std::filesystem::absolute(image),
           isBorrowed);
}

bool DiscShelf::takeOutBorrowed() {
    const std::scoped_lock lock(changing_);
    if (!std::exchange(isBorrowed_, false)) return false;
    loaded_ = kBlank;
    return true;
}

/// For the disk that has the disc.
DiskLook DiscShelf::look() const {
    const fs::path image = imagePath();
    return DiskLook((image.empty() ? folder_ : image).native());
}

ShelfDisc DiscShelf::current() const {
    const DiskLook look = this->look();
    const std::string name = loaded();
    ShelfDisc current;
    try {
        if (name != kBlank)
            current.image = std::make_shared<ImageFile>(folder_ / name, ImageFile::Unknown::taken);
    } catch (Failure& failure) {
        failure.reading = true;
        if (!isImageGone(failure.result)) throw;
        // Somebody took the file away, and the disc with it.
        current.lost = failure;
    }
    if (!current.image) {
        const std::optional<Disc> noted = this->noted(name);
        // What was on that disc may have needed a larger one than is usual.
        current.disc = noted && name == kBlank
                           ? blankDisc(noted->medium, noted->layers, noted->capacity)
                           : blankDisc(Medium::dvdPlusR, 1, 0);
        return current;
    }
    current.path = folder_ / name;
    current.disc = current.image->disc();
    const std::optional<Disc> noted = noteOf(current.path, current.disc);
    const bool raw = isSheet(current.path);
    // More can only be added to blocks as they were written.
    current.foreign =
        !noted || (raw && !current.image->liesIn(current.path.stem().native() + ".bin"));
    if (current.foreign) {
        current.disc.damaged = noted && noted->damaged;
        current.disc.medium = pressed(current.disc.family());
        current.disc.state = DiscState::closed;
        current.disc.free = 0;
    } else if (raw) {
        current.disc = onMedium(std::move(current.disc), *noted);
    } else {
        const bool takesFiles = current.disc.files.takesFiles;
        current.disc = *noted;
        // That only the image tells.
        current.disc.files.takesFiles = takesFiles;
    }
    return current;
}

std::uint64_t DiscShelf::stamp() const {
    const DiskLook look = this->look();
    // Notes are replaced, never rewritten, so their folder shows every change.
    const std::filesystem::path image = imagePath();
    if (image.empty()) return changeStamp({notes_.c_str()});
    // Beside a cue sheet lie its other files.
    return changeStamp({notes_.c_str(), image.c_str(), image.parent_path().c_str()});
}

void DiscShelf::record(const ShelfDisc& current, Recording& recording, const WriteOptions& options,
                       const std::function<bool()>& isStillIn, Progress& progress) {
    const Disc& before = current.disc;
    const bool raw = current.image ? current.image->type() == ImageType::cue : recording.isRaw();
    // If that fails, the image says why.
    std::error_code failed;
    std::filesystem::create_directories(folder_, failed);
    Disc medium = before;
    medium.capacity += options.overburn;
    NewImage image(folder_, raw ? ImageType::cue : ImageType::iso, medium, current.path);
    const Progress::Attempt attempt(progress);
    image.add(recording, progress);
    if (options.flags & kTestOnly) return;

    progress.begin(Stage::closing, 0);
    Disc disc = image.disc();
    const bool closed = (options.flags & kCloseDisc) && !disc.overwritable;
    disc.damaged = before.damaged || recording.damaged;
    disc.capacity = before.capacity;
    disc.state = closed ? DiscState::closed : DiscState::appendable;
    disc.nextWritable = nextSessionAfter(disc);
    disc.free = closed ? 0 : disc.capacity - std::min(disc.capacity, disc.nextWritable);

    std::filesystem::path path = current.path;
    if (path.empty())
        path = place(image, recording, raw, progress);
    else
        image.finish(path, true, progress);
    ImageFile readable(path, ImageFile::Unknown::taken);
    disc.files = findFileSystems(readable, disc);
    note(path.filename(), disc);
    // A disk may have answered late, when somebody has put another disc in.
    if (isStillIn()) insert(path.filename());
}

std::filesystem::path DiscShelf::place(NewImage& image, const Recording& recording, bool raw,
                                       Progress& progress) const {
    const std::string name = imageName(recording.title);
    for (int number = 1;; ++number) {
        const std::string stem = recording.damaged ? damagedName(name, number)
                                 : number > 1      ? name + " " + std::to_string(number)
                                                   : name;
        const auto path = folder_ / (stem + (raw ? ".cue" : ".iso"));
        if (image.finish(path, false, progress)) return path;
    }
}

void DiscShelf::erase(const ShelfDisc& current) {
    const Disc& disc = current.disc;
    insertBlank(disc.medium, disc.layers, disc.capacity);
    if (current.path.empty()) return;
    std::filesystem::remove(notes_ / current.path.filename());
    std::filesystem::remove(current.path);
    if (current.image->type() != ImageType::cue) return;
    for (const char* ending : {".cdt", ".bin"})
        std::filesystem::remove(std::filesystem::path(current.path).replace_extension(ending));
}

void DiscShelf::markDamaged() {
    // By its note alone: a bad image may not even open.
    const std::string before = loaded();
    std::optional<Disc> disc = noted(before);
    if (before == kBlank || !disc) return;
    disc->damaged = true;
    const fs::path bad = folder_ / before;
    const fs::path stem = fs::path(bad).replace_extension();
    const std::string ending = bad.extension();
    fs::path marked;
    for (int number = 1; marked.empty() || fs::exists(marked.native() + ending); ++number)
        marked = stem.parent_path() / damagedName(stem.filename(), number);

    std::string sheet = ending == ".cue" ? readText(bad).value_or("") : "";
    for (const char* const part : {".bin", ".cdt"}) {
        const std::string name = '"' + stem.filename().native() + part + '"';
        const std::size_t at = sheet.find(name);
        if (at == sheet.npos || !renameToNew(stem.native() + part, marked.native() + part))
            continue;
        sheet.replace(at, name.size(), '"' + marked.filename().native() + part + '"');
    }
    if (!sheet.empty()) writeText(bad, sheet);
    if (!renameToNew(bad, marked.native() + ending)) return;
    const std::string name = marked.filename().native() + ending;
    note(name, *disc);
    insert(name);
    fs::remove(notes_ / before);
}

bool DiscShelf::isMarkedDamaged(const fs::path& image, const Disc& disc) const {
    const std::optional<Disc> noted = noteOf(image, disc);
    return noted && noted->damaged;
}

/// In place: neither the disc nor the disk that holds it may have room for anything.
void DiscShelf::endAdding(const ShelfDisc& current) const {
    const HostFile image = HostFile::openToChange(current.path);
    std::vector<std::byte> descriptors((kHeadBlocks - kFirstDescriptor) * kDataBlock);
    // The first ones last: by them the disc is known to take files.
    for (const Track& session : current.disc.tracks | std::views::reverse) {
        const std::uint64_t at = std::uint64_t{session.start + kFirstDescriptor} * kDataBlock;
        image.read(at, descriptors);
        removeTakesFilesMark(descriptors);
        image.write(at, descriptors);
    }
    image.sync();
    note(current.path.filename(), current.disc);
}

void DiscShelf::close(const ShelfDisc& current) {
    if (current.disc.takesFiles()) return endAdding(current);
    Disc disc = current.disc;
    disc.state = DiscState::closed;
    disc.free = 0;
    note(current.path.filename(), disc);
}

}  // namespace tovan::recorder
