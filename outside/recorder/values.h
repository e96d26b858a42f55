#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "outside/recorder/disc.h"
#include "outside/recorder/result.h"
#include "outside/recorder/track_volume.h"

/// What the recorder and its callers tell each other about units, discs to be made and progress.
namespace tovan::recorder {

/// What a unit answers when asked how it is.
enum class UnitStatus : int {
    ready = 17,
    noDisc = 58,
    trayOpen = 59,
    becomingReady = 71,
    /// Loading or ejecting.
    moving = 82,
    /// Unplugged.
    gone = -13,
};

enum class TrayState : int { unknown = 1, closed = 2, open = 3 };

/// What a unit can write, as bits of a mask.
enum WriteAbility : std::uint32_t {
    kWritesCdR = 1u << 7,
    kWritesCdRw = 1u << 8,
    kWritesDvdMinusR = 1u << 9,
    kWritesDvdMinusRw = 1u << 10,
    kWritesDvdPlusR = 1u << 11,
    kWritesDvdPlusRw = 1u << 12,
    kWritesDvdRam = 1u << 13,
    kWritesDvdMinusRTwoLayers = 1u << 14,
    kWritesDvdPlusRTwoLayers = 1u << 16,
    kWritesBdR = 1u << 17,
    kWritesBdRe = 1u << 18,
    kReadsBdRom = 1u << 19,
    kWritesHdDvdR = 1u << 21,
};

/// What else a unit can do.
enum UnitFeature : std::uint32_t {
    kTestsWriting = 1,
    kSurvivesUnderruns = 2,
    kWritesCdText = 4,
    /// Discs of this unit are files on the computer.
    kSimulated = 8,
    /// Changes its discs by itself when asked to (entry 9003).
    kChangesDiscs = 16,
};

struct UnitIdentity {
    std::u16string vendor;
    std::u16string model;
    std::u16string revision;
    /// Stays the same from start to start: for settings that belong to this unit.
    std::u16string key;
};

enum class MoveDisc : std::uint32_t { eject = 1, load = 2 };
/// Added to MoveDisc: return when it is done.
inline constexpr std::uint32_t kWaitForTray = 0x80000000;

// How to write, as bits of a word.
enum WriteFlag : std::uint32_t {
    /// Go through everything without switching the laser on.
    kTestOnly = 0x1,
    kLeaveOpen = 0x4,
    kCloseDisc = 0x8,
    kTrackAtOnce = 0x10,
    kDiscAtOnce = 0x20,
    /// Write nothing: read the disc and compare. For a catalog or tracks that this library wrote
    /// to that disc before, or for an image or disc that was copied to it.
    kVerify = 0x80,
    kVerifyData = 0x100,
    kSurviveUnderruns = 0x2000,
    /// Don't let a Blu-ray unit check each block as it goes.
    kFastBluRay = 0x400000,
};

/// File systems of a data disc, as bits of a word. There is no UDF: a disc for which it is asked
/// gets the others.
enum FileSystemFlag : std::uint32_t {
    kIsoLevel3 = 2,
    kIsoRelaxed = 4,
    kUdf102 = 8,
    kUdf250 = 128,
    kUdf260 = 256,
    kJoliet = 1024,
};

/// A write speed, in hundredths of the medium's single speed.
inline constexpr std::int32_t kFullSpeed = static_cast<std::int32_t>(0x80000000);

/// A disc whose content its user has agreed to lose for a recording.
struct UsedDisc {
    Disc disc;
    /// The UnitState::reading in which it was shown to them. Whatever has come in since then, and
    /// be it the same again, is another disc.
    std::uint64_t reading = 0;
    bool quick = true;
};

struct WriteOptions {
    std::uint32_t flags = kCloseDisc | kDiscAtOnce | kSurviveUnderruns;
    std::int32_t speed = kFullSpeed;
    /// Blocks that may be tried beyond what a CD is made for.
    std::uint32_t overburn = 0;
    /// The fifo between the source and the unit; 0 for the usual size.
    std::uint32_t fifoBytes = 0;
    /// This is erased first: as the last step before the first block is written, which has been
    /// read by then.
    std::optional<UsedDisc> erases;
};

/// Stands where programs may name themselves, on a disc to which files are added one by one.
inline constexpr std::string_view kTakesFilesMark = "FILES ARE ADDED ONE BY ONE";
/// In the descriptor of the volume.
inline constexpr std::size_t kTakesFilesMarkAt = 574;

/// What a data disc says about itself.
struct DataOptions {
    std::uint32_t fileSystems = kIsoRelaxed | kJoliet;
    std::u16string label;
    std::u16string publisher;
    std::u16string preparer;
    std::u16string application;
    /// Whether files are added to it one by one from here on. Without a value, a disc that goes on
    /// stays as it is.
    std::optional<bool> takesFiles;
    /// Every file gets the time of recording instead of its own.
    bool useMasteringDate = false;
    /// Mode 2, on a CD that is blank or has it already.
    bool isXa = false;

    friend bool operator==(const DataOptions&, const DataOptions&) = default;
};

/// Formatting counts as erasing: both are over once the unit says so, and cannot be broken off.
/// `waiting` is for another unit, since only one at a time writes or erases. `withdrawing` makes a
/// disc blank again whose recording has broken off.
enum class Stage : int {
    preparing,
    waiting,
    erasing,
    reading,
    writing,
    closing,
    verifying,
    withdrawing,
};

/// What has become of the disc that a job is there to change, however the job ends. Whoever sends
/// the unit a command that changes the disc says so right before.
enum class DiscFate : int {
    unchanged,
    /// Its content is probably lost, and it takes no other yet.
    erasing,
    /// Blank, and fit for use; also once more, after its recording has broken off.
    erased,
    /// The first block may have been written.
    begun,
    /// It has all of the recording, and is closed as that was to leave it.
    complete,
};

/// Among the attributes of a file that nobody has chosen, such as a list of the others.
inline constexpr std::uint32_t kMadeForDisc = 0x100;

struct JobState {
    Stage stage = Stage::preparing;
    DiscFate fate = DiscFate::unchanged;
    /// Blocks of this stage; where it erases, thousandths.
    std::uint32_t done = 0;
    std::uint32_t total = 0;
    std::uint32_t blocksPerSecond = 0;
    /// The file or track at work, from 1, and the path of a file. What belongs to the disc itself
    /// does not count: a boot image, or what has kMadeForDisc.
    std::uint32_t item = 0;
    std::u16string path;
    /// The file or folder whose disk does not answer; mostly empty.
    std::u16string awaited;
    /// Once the job has failed: what the unit said, and whether it was the unit that was read from.
    Sense sense;
    bool whileReading = false;
    /// In words, for logs.
    std::string reason;
};

/// What is in a catalog. A file that stands there by several names is recorded once, so its bytes
/// and blocks count once.
struct CatalogCounts {
    /// By their names.
    std::uint32_t files = 0;
    /// Without the root.
    std::uint32_t folders = 0;
    /// Those that a recording reads: its last JobState::item.
    std::uint32_t items = 0;
    std::uint64_t bytes = 0;
    /// What a recording takes at most, counted quickly: see blocksNeeded.
    std::uint64_t blocks = 0;
};

enum class BootMedia : int {
    none = 0,
    noEmulationDefault = 1,
    floppy144 = 2,
    floppy288 = 4,
    hardDisk = 8,
    noEmulation = 16,
};

enum class ImageType : int {
    /// Holds any disc.
    gi = 1,
    /// Holds the data of a disc with one data track.
    iso = 2,
    /// A sheet and a file with all blocks, for discs with sound.
    cue = 4,
};

/// The file for whose sake an image cannot be used: its own, or one that it needs.
struct UnusableFile {
    /// What is missing is called as the image calls it.
    std::u16string path;
    Result why = Result::damagedImage;
};

/// Layout of an image whose content is not known: bare blocks.
struct PlainImage {
    std::uint32_t blocks = 0;
    std::uint32_t blockSize = 2048;
};

struct AudioDisc {
    std::string upc;
    /// Written only when there is any text.
    CdText text;
    CdText japanese;
};

/// By which it shows that a file was written to. Inode numbers tell nothing here: FAT makes them up
/// anew.
struct FileVersion {
    std::uint64_t size = 0;
    /// In nanoseconds since 1970.
    std::int64_t modified = 0;

    friend bool operator==(const FileVersion&, const FileVersion&) = default;
};

/// How a file becomes a track.
struct AudioTrack {
    std::u16string path;
    /// Of the file that was checked: its volume and its neighbours may not suit another. Only its
    /// tags may change.
    std::optional<FileVersion> version;
    std::uint64_t soundSum = 0;
    /// Of silence before the track; the first track always has 150.
    std::uint32_t pregap = 150;
    std::string isrc;
    bool preEmphasis = false;
    bool copyPermitted = false;
    TrackVolume volume;
    /// Its samples go on where those of the track before end.
    bool goesOn = false;
};

/// The loudest samples of a file, 1 being full scale. Some files go beyond that, which counts as
/// far as it lasts for more than a click.
struct AudioPeaks {
    double plain = 0;
    /// With pre-emphasis, which can take them beyond full scale.
    double emphasized = 0;
    /// Of all samples. Never 0 for a file that was read.
    std::uint64_t soundSum = 0;
    std::uint64_t samples = 0;
    /// The last one may be shorter.
    std::vector<AudioMoment> moments;
};

struct AudioFile {
    /// 1/75 second each, the last one filled up.
    std::uint32_t blocks = 0;
    int sampleRate = 0;
    int channels = 0;
    /// Beyond full scale it has what was recorded, and no trace of its coding.
    bool isFloat = false;
    FileVersion version;
    /// As its tags call it. Only the check of a file finds that out.
    std::u16string album;
};

/// A recorder whose discs are files. Tests give it any medium and any trouble.
struct SimulatedUnit {
    std::u16string model = u"Disc Image Recorder";
    /// Where its discs are kept.
    std::u16string folder;
    /// What it writes; everything unless told otherwise.
    std::uint32_t writes = 0xFFFFFFFF;
    /// Whether it finds a fitting disc by itself instead of asking for one.
    bool changesDiscs = false;
    /// For tests of what only real drives have.
    bool passesForReal = false;
};

struct SimulatedDisc {
    Medium medium = Medium::cdR;
    int layers = 1;
    /// Blocks; 0 for the usual size.
    std::uint32_t capacity = 0;
    /// An image to put in instead of a blank disc.
    std::u16string image;
    /// Until returnDisc().
    bool isBorrowed = false;
    /// Asked once the image is open, which may take its time. Without it, it is.
    std::function<bool()> isStillWanted;
};

struct SimulatedFaults {
    /// Blocks that can be written or read before that fails; negative for no such trouble.
    std::int64_t writeErrorAfter = -1;
    std::int64_t readErrorAfter = -1;
    /// The disc is taken out after so many blocks.
    std::int64_t discGoneAfter = -1;
    /// Nothing more is written or read after so many, until the job is cancelled or the faults are
    /// changed.
    std::int64_t stallsAfter = -1;
    std::int64_t readStallsAfter = -1;
    /// One that passes for a real unit has all blocks, and does not get done with closing its disc
    /// until the faults are changed.
    bool closesForEver = false;
    /// Hundredths of single speed; 0 for as fast as the computer.
    int speed = 0;
    /// Status calls that answer "becoming ready" first.
    int slowStarts = 0;
    /// Another program holds the unit.
    bool heldByOther = false;
    /// Another unit writes, and this one has to wait until it has ended.
    bool otherWrites = false;
    /// The disc passes for one whose recording was stopped.
    bool discIncomplete = false;
    /// Whoever looks at an image in this folder waits until the faults are changed.
    std::u16string sleepingFolder;
};

}  // namespace tovan::recorder
