#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "codec/audio.h"
#include "outside/recorder/track_file.h"
#include "outside/recorder/values.h"
#include "platform/system/disk_look.h"

/// The recording library "qv.dll". Its entries have numbers for names. Here each has both, with its
/// function and what it does, so that neither side can get the arguments wrong:
///
///     template <class Type>
///     Type* bind(HMODULE module, Entry<Type> of) { return entry<Type>(module, of.number); }
///     bind(module, library::erase)(job, unit, disc, true);
///
/// Paths on the computer are the suite's own ("C:\Music\a.flac"), paths on a disc begin with a
/// backslash. Calls may come from any thread. Answers are written to the last parameters, and only
/// when the call succeeds. Nothing is thrown across this border.
namespace tovan::recorder {

// Handles: numbers that mean nothing outside the library. None is 0.
enum class Unit : std::int32_t { none = 0 };
enum class Job : std::int32_t { none = 0 };
enum class Catalog : std::int32_t { none = 0 };
enum class Find : std::int32_t { none = 0 };
enum class Reader : std::int32_t { none = 0 };
enum class AudioCheck : std::int32_t { none = 0 };

enum class JobRequest : int { status = 0, cancel = 1 };

struct CatalogEntry {
    std::u16string name;
    /// Empty for a folder that was made on the disc, and for what an earlier session recorded.
    std::u16string source;
    bool folder = false;
    /// Recorded by an earlier session.
    bool onDisc = false;
    /// Where its content lies on that disc: tells it from any other of the same name and date.
    std::uint32_t block = 0;
    /// FILE_ATTRIBUTE_... bits.
    std::uint32_t attributes = 0;
    std::uint64_t size = 0;
    /// 100-nanosecond steps since 1601, UTC.
    std::uint64_t lastWrite = 0;
};

/// A file of the host that has been written to since it was added.
struct ChangedSource {
    /// On the disc.
    std::u16string path;
    std::uint64_t size = 0;
    std::uint64_t lastWrite = 0;
};

/// The number of an entry, and the function behind it.
template <class Type>
struct Entry {
    using Function = Type;
    int number;
};

namespace library {

// --- The library itself ---

/// Starts the library, or counts one more user of it. Any mode will do.
inline constexpr Entry<ToolkitResult(int mode, int reserved)> start{3010};
/// The last user's call cancels what still runs and lets go of all units.
inline constexpr Entry<ToolkitResult()> stop{3011};
/// Writes to stderr what the units report. Level 0 ends it.
inline constexpr Entry<ToolkitResult(int level, int, int)> trace{3001};
/// How units are reached: 86, by commands of their own, without a driver between.
inline constexpr Entry<int(int query, int size)> driverType{3000};
/// Whether simulated units are among the units: 1, as it is from the start, or 0.
inline constexpr Entry<ToolkitResult(int shown)> showSimulated{11};

// --- Units ---

/// Looks for units that came or went, and answers how many there are. None is known before. One
/// that does not tell soon what it is comes in by a later call.
inline constexpr Entry<int()> unitCount{3012};
/// The same for those who poll: only new units that have answered by now come in.
inline constexpr Entry<Result()> findNewUnits{3013};
/// The unit at a place of the list, from 0. It keeps its handle, also while it is unplugged.
inline constexpr Entry<Result(int index, Unit& unit)> openUnit{3020};
inline constexpr Entry<Result(Unit unit)> closeUnit{3021};
inline constexpr Entry<Result(Unit unit, UnitIdentity& identity)> identity{3022};
/// The unit with a drive letter; none when there is none, or when it was unplugged.
inline constexpr Entry<Unit(char16_t letter)> unitOfLetter{40};
/// From 'D' on; 0 for no unit.
inline constexpr Entry<char16_t(Unit unit)> letter{110};
inline constexpr Entry<Result(Unit unit, std::u16string& key)> unitKey{80};
inline constexpr Entry<Result(Unit unit, std::u16string& name)> unitName{739};
/// WriteAbility bits.
inline constexpr Entry<std::uint32_t(Unit unit)> writeAbilities{590};
/// UnitFeature bits.
inline constexpr Entry<std::uint32_t(Unit unit)> features{610};
inline constexpr Entry<Result(Unit unit, std::vector<Medium>& media)> readableMedia{130};
inline constexpr Entry<Result(Unit unit, std::vector<Medium>& media)> writableMedia{140};
/// The size of the unit's own memory in KB; 0 when it does not tell.
inline constexpr Entry<int(Unit unit)> bufferSize{390};
/// How many layers the unit writes on media of a kind: 0, 1 or 2.
inline constexpr Entry<int(Unit unit, Medium medium)> writableLayers{620};
inline constexpr Entry<bool(Unit unit)> readsDvd{343};

inline constexpr Entry<UnitStatus(Unit unit)> status{160};
inline constexpr Entry<TrayState(Unit unit)> trayState{155};
/// MoveDisc, with kWaitForTray or without. A disc is unmounted before it is ejected. Linux cannot
/// mount what was just recorded on a real disc until that has been ejected and loaded again.
inline constexpr Entry<Result(Unit unit, std::uint32_t move)> moveDisc{170};
/// Keeps the disc in, or lets it go.
inline constexpr Entry<Result(Unit unit, bool locked)> lockTray{150};
/// Keeps other programs off the unit until it was released as often as it was reserved. `busy`
/// when another program has it, `noPermission` when this user may not.
inline constexpr Entry<Result(Unit unit, bool reserved)> reserve{290};

// --- The disc in a unit ---

/// Reads what there is to know about the disc; `notReady` without one.
inline constexpr Entry<Result(Unit unit, Disc& disc)> readDisc{190};
/// The speed at which the unit writes now, in whole multiples of single speed.
inline constexpr Entry<Result(Unit unit, int& speed)> currentSpeed{340};
/// Whether the disc can be written again and again without being erased.
inline constexpr Entry<bool(Unit unit)> overwritable{341};
/// The fastest speed for the disc in this unit, in hundredths.
inline constexpr Entry<Result(Unit unit, int& speed)> mediumSpeed{342};
/// The speeds at which the unit writes the disc in it, from the fastest on, in hundredths.
inline constexpr Entry<Result(Unit unit, std::vector<int>& speeds)> writeSpeeds{270};
/// The same for any disc of a kind, as far as the unit tells without one.
inline constexpr Entry<Result(Unit unit, Medium medium, std::vector<int>& speeds)> speedsFor{280};
/// The same for a copy from disc to disc; `notPossible` when the target cannot take it.
inline constexpr Entry<Result(Unit source, Unit target, std::vector<int>& speeds)> copySpeeds{400};
// Parts of what readDisc tells, for callers that need no more.
inline constexpr Entry<Result(Unit unit, int& layers)> layers{371};
inline constexpr Entry<Result(Unit unit, int& sessions)> sessions{372};
inline constexpr Entry<Result(Unit unit, std::uint32_t& blocks)> freeBlocks{373};
inline constexpr Entry<Result(Unit unit, FileSystems& files)> fileSystems{540};
inline constexpr Entry<Result(Unit unit, std::u16string& manufacturer)> manufacturer{700};
inline constexpr Entry<Result(Unit unit, DiscState& state)> discState{3050};
inline constexpr Entry<Result(Unit unit, std::uint32_t& block)> nextWritable{3051};
inline constexpr Entry<Result(Unit unit, std::uint32_t& block)> lastSessionStart{3054};
/// Texts of a track, from 1, or with 0 of the disc; then the Japanese ones.
inline constexpr Entry<Result(Unit unit, int track, CdText& text)> cdText{500};
inline constexpr Entry<Result(Unit unit, int track, CdText& text)> cdTextJapanese{511};

inline constexpr Entry<Result(Unit unit, Reader& reader)> openReader{230};
/// Reads data, 2048 bytes a block; the size of `into` tells how many.
inline constexpr Entry<Result(Reader reader, std::uint32_t block, std::span<std::byte> into)>
    readBlocks{240};
/// Reads the sound of an audio CD as it is to be heard, without pre-emphasis: whole blocks of
/// kSamplesPerCdFrame samples. `invalid` unless all of them lie in one audio track or its pregap.
inline constexpr Entry<Result(Reader reader, std::uint32_t block, std::span<StereoSample> into)>
    readSound{241};
inline constexpr Entry<Result(Reader reader)> closeReader{250};

// --- Jobs: one thing at a time, on a thread of its own. What starts one returns at once ---

inline constexpr Entry<Result(Job& job)> openJob{50};
/// Cancels what the job still does, waits for that, and forgets it.
inline constexpr Entry<Result(Job job)> closeJob{60};
/// `running`, `done`, `cancelled` or why it failed; as often as one likes.
inline constexpr Entry<Result(Job job, JobRequest request, JobState& state)> jobState{260};
/// Files of the host that others wrote to, or removed, before they were recorded to their end. The
/// disc has what could be had of them, which is not to be relied on.
inline constexpr Entry<Result(Job job, std::vector<std::u16string>& paths)> changedFiles{261};

// --- Data: a catalog is what shall be on a disc ---

inline constexpr Entry<Result(Catalog& catalog)> openCatalog{1000};
inline constexpr Entry<Result(Catalog catalog)> closeCatalog{1080};
/// Makes a folder, with those above it as needed. `exists` when there is something of that name.
inline constexpr Entry<Result(Catalog catalog, std::u16string_view path, std::uint32_t attributes,
                              std::uint64_t lastWrite)>
    addFolder{1021};
/// Gives a file of the computer a place on the disc, with the folders above it as needed. `exists`
/// when there is something of that name. What it holds is read when it is recorded.
inline constexpr Entry<Result(Catalog catalog, std::u16string_view path,
                              std::u16string_view source)>
    addFile{1033};
/// The same for a file that its caller has just looked at. The source is the host's own path.
inline constexpr Entry<Result(Catalog catalog, std::u16string_view path, std::string_view source,
                              std::uint64_t size, std::uint64_t lastWrite)>
    addKnownFile{1034};
/// The same for a folder, with FILE_ATTRIBUTE_DIRECTORY, of which nothing else is added; or for a
/// symbolic link, with FILE_ATTRIBUTE_REPARSE_POINT, which is recorded as a Rock Ridge link. A file
/// may have kMadeForDisc.
inline constexpr Entry<Result(Catalog catalog, std::u16string_view path, std::string_view source,
                              std::uint32_t attributes, std::uint64_t size,
                              std::uint64_t lastWrite)>
    addKnownEntry{1035};
/// The same in the place of what has the name. What an earlier session recorded there comes back
/// when the new entry is removed, renamed or cannot be read.
inline constexpr Entry<Result(Catalog catalog, std::u16string_view path, std::string_view source,
                              std::uint32_t attributes, std::uint64_t size,
                              std::uint64_t lastWrite)>
    replaceByKnownEntry{1037};
/// The disk (st_dev) of a folder of the host, from which files are about to be added. Else it is
/// looked up, so that a recording notices when another disk lies there.
inline constexpr Entry<Result(Catalog catalog, std::string_view folder, std::uint64_t disk)>
    noteSourceDisk{1036};
/// Makes the disc start a computer. 0 sectors stand for the whole image.
inline constexpr Entry<Result(Catalog catalog, BootMedia media, std::u16string_view image,
                              int loadSegment, int sectors)>
    setBootImage{1031};
/// Whether a disc can hold an entry of that name: `done`, `nameTooLong` or `nameInvalid`.
inline constexpr Entry<Result(std::u16string_view name)> checkName{1090};
/// Entries in the order of their names: "\Music\*" finds all of a folder, "\Music\a.flac" one.
/// `notFound` when there is none, and after the last. Only what was found has to be closed.
inline constexpr Entry<Result(Catalog catalog, std::u16string_view pattern, Find& find,
                              CatalogEntry& entry)>
    findFirst{1121};
inline constexpr Entry<Result(Find find, CatalogEntry& entry)> findNext{1131};
inline constexpr Entry<Result(Find find)> findClose{1140};
inline constexpr Entry<Result(Catalog catalog, std::u16string_view path,
                              std::u16string_view newName)>
    rename{1161};
/// A folder goes with all that is in it.
inline constexpr Entry<Result(Catalog catalog, std::u16string_view path)> remove{1171};
inline constexpr Entry<Result(Catalog catalog, CatalogCounts& counts)> counts{1190};
/// Files that a recording is known to do without, as their disk is out. They stay in the catalog,
/// but take no room there until they are added anew. Each call replaces the one before.
inline constexpr Entry<Result(Catalog catalog, const std::set<std::u16string>& paths)> doWithout{
    1192};
/// Asks the host about every file, and names in the order of their paths those that cannot be read,
/// and all links. `changed` gets those that have been written to since they were added; the catalog
/// keeps what it knows of them. `goesOn` hears now and then how many are done; false makes it
/// `cancelled`.
inline constexpr Entry<Result(
    Catalog catalog, const DiskLooks& looks, const std::function<bool(std::uint32_t done)>& goesOn,
    std::vector<std::u16string>& doubtful, std::vector<ChangedSource>& changed)>
    checkFiles{1201};
/// Spreads the files over discs with so many blocks each, filled one after the other in the order
/// of the paths, and makes a catalog for each. What no such disc can hold is left out and told.
inline constexpr Entry<Result(Catalog catalog, std::uint32_t blocks, std::vector<Catalog>& discs,
                              std::vector<std::u16string>& tooLarge)>
    spread{1200};
/// Ties an empty catalog to the session of a disc that holds a track, from 1, or with 0 to the
/// newest. Then importSession fills it with all that this session shows. Recorded to the same disc
/// the catalog becomes a further session, and what the disc holds already takes no room again.
inline constexpr Entry<Result(Catalog catalog, Unit unit, int track)> continueSession{1150};
inline constexpr Entry<Result(Catalog catalog)> importSession{480};
/// The blocks that a recording of the catalog takes, exactly. `later` while that is worked out.
inline constexpr Entry<Result(Catalog catalog, const DataOptions& data, std::uint32_t& blocks)>
    blocksNeeded{1191};

// The same for callers with UTF-8 text.
inline constexpr Entry<Result(Catalog catalog, std::string_view path, std::uint32_t attributes,
                              std::uint64_t lastWrite)>
    addFolderUtf8{1020};
inline constexpr Entry<Result(Catalog catalog, std::string_view path, std::string_view source)>
    addFileUtf8{1032};
inline constexpr Entry<Result(Catalog catalog, std::string_view pattern, Find& find,
                              CatalogEntry& entry)>
    findFirstUtf8{1120};
inline constexpr Entry<Result(Find find, CatalogEntry& entry)> findNextUtf8{1130};
inline constexpr Entry<Result(Catalog catalog, std::string_view path, std::string_view newName)>
    renameUtf8{1160};
inline constexpr Entry<Result(Catalog catalog, std::string_view path)> removeUtf8{1170};

/// Records the catalog. Without one, closes the disc as it is: no session follows, or, where any
/// block can be written again, no file is added one by one any more.
inline constexpr Entry<Result(Job job, Unit unit, Catalog catalog, const DataOptions& data,
                              const WriteOptions& options)>
    record{420};
/// Makes the disc blank: only its table of contents, or block by block. Any other than the one that
/// was read as `meant` is left alone, with `discGone`.
inline constexpr Entry<Result(Job job, Unit unit, const Disc& meant, bool quick)> erase{430};
/// Names the image that writeImage makes of a catalog.
inline constexpr Entry<Result(Job job, std::u16string_view path, ImageType type, Medium medium)>
    nameImage{460};
inline constexpr Entry<Result(Job job, Catalog catalog, const DataOptions& data)> writeImage{470};

// --- Copies and images ---

/// What an image holds, as if it were a disc.
inline constexpr Entry<Result(std::u16string_view path, Disc& disc)> imageDisc{180};
inline constexpr Entry<Result(std::u16string_view path, int& layers)> imageLayers{181};
/// Why an image is refused; `notFound` when it is not.
inline constexpr Entry<Result(std::u16string_view path, UnusableFile& file)> unusableFile{182};
/// A track of an image, from 0.
inline constexpr Entry<Result(std::u16string_view path, int index, Track& track)> imageTrack{200};
/// Whether a file can be recorded as it is, block by block, though it is no image.
inline constexpr Entry<Result(std::u16string_view path, PlainImage& image)> plainImage{730};
/// The source is read while the target is written.
inline constexpr Entry<Result(Job job, Unit source, Unit target, const WriteOptions& options)>
    copyDisc{221};
inline constexpr Entry<Result(Job job, std::u16string_view path, Unit unit,
                              const WriteOptions& options)>
    recordImage{220};
inline constexpr Entry<Result(Job job, std::u16string_view path, Unit unit,
                              const WriteOptions& options)>
    recordPlainImage{300};
inline constexpr Entry<Result(Job job, Unit unit, std::u16string_view path, ImageType type)>
    saveImage{210};
/// Saves the only track of a data disc, so that any program can open it.
inline constexpr Entry<Result(Job job, Unit unit, std::u16string_view path)> saveData{450};

// --- Sound ---

/// Length and form of a file, or why it cannot become a track.
inline constexpr Entry<Result(std::u16string_view path, AudioFile& file)> audioFile{2000};
/// Decodes a whole file to see that it can be, on a thread of its own.
inline constexpr Entry<Result(std::u16string_view path, AudioCheck& check)> openAudioCheck{2100};
inline constexpr Entry<Result(AudioCheck check)> closeAudioCheck{2120};
/// 0 to 100.
inline constexpr Entry<int(AudioCheck check)> audioCheckPercent{2210};
/// Whether its disk keeps it waiting.
inline constexpr Entry<bool(AudioCheck check)> audioCheckWaits{2211};
/// `running`, `done` or what is wrong with the file.
inline constexpr Entry<Result(AudioCheck check)> audioCheckResult{2220};
/// What a check that is done found: the exact length, and how loud the file gets.
inline constexpr Entry<Result(AudioCheck check, AudioFile& file, AudioPeaks& peaks)> audioPeaks{
    2200};

/// An audio disc: begin it, add each track and then its texts, and record it.
inline constexpr Entry<Result(Job job, const AudioDisc& disc)> beginAudioDisc{560};
inline constexpr Entry<Result(Job job, const AudioTrack& track)> addAudioTrack{320};
inline constexpr Entry<Result(Job job, const CdText& text)> setTrackText{321};
inline constexpr Entry<Result(Job job, const CdText& text)> setTrackTextJapanese{521};
/// What becomes of the texts of such a disc.
inline constexpr Entry<ChangedTexts(const Disc& disc)> changedCdTexts{512};
inline constexpr Entry<Result(Job job, Unit unit, const WriteOptions& options)> recordAudioDisc{
    330};
/// Saves a track, from 1, as a file: without loss, as WAV, or as chosen.
inline constexpr Entry<Result(Job job, Unit unit, int track, std::u16string_view path)> saveTrack{
    440};
/// `length` is what the caller has been told of the track: one that is not that long any more fails
/// as unreadable, and with `imageChanged` if somebody has written to its image since the unit was
/// reserved. JobState::path tells in the end where the file is.
inline constexpr Entry<Result(Job job, Unit unit, int track, std::uint32_t length,
                              const TrackFile& file)>
    saveTrackCoded{441};

// --- Simulated units ---

/// Adds one, which is there until the library stops.
inline constexpr Entry<Result(const SimulatedUnit& simulated, Unit& unit)> addSimulatedUnit{9000};
/// Puts a disc in, in place of the one that is there.
inline constexpr Entry<Result(Unit unit, const SimulatedDisc& disc)> insertDisc{9001};
/// Takes a borrowed image out, and waits for no disk. Any other disc stays in.
inline constexpr Entry<Result(Unit unit)> returnDisc{9005};
inline constexpr Entry<Result(Unit unit, const SimulatedFaults& faults)> setFaults{9002};
/// The image of the disc, also while the tray is open; empty for a blank one.
inline constexpr Entry<Result(Unit unit, std::u16string& path)> imagePath{9004};
/// Asks a unit that changes its discs for a blank one of these kinds with room for so many blocks,
/// or else for its largest.
/// `notPossible` when a person has to be asked instead.
inline constexpr Entry<Result(Unit unit, std::span<const Medium> media, std::uint32_t blocks)>
    changeDisc{9003};

}  // namespace library

}  // namespace tovan::recorder
