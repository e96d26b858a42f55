/*
 * Measures recording, verifying, ripping and copying against command-line programs that do like
 * work on the same data, and the peak of memory for large jobs. The data is made once, by the
 * first row that asks for it, in one temporary folder that all rows share. A Recorder starts the
 * library with one simulated unit, a disc and a job; work is then given to the job, and finish()
 * waits for its end. Rows ask for their data before the first lap, so that making it is not
 * measured.
 */
#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <random>
#include <thread>

#include "bench/comparison.h"
#include "codec/audio.h"
#include "engine/tasks/folder_copy.h"
#include "engine/tasks/found_files.h"
#include "outside/recorder/qv_library.h"
#include "platform/shell/earlier_copies.h"
#include "platform/system/paths.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::bench {
namespace {

using namespace recorder;
namespace fs = std::filesystem;

// 200 folders of 100 files make the 20,000 files that the names of the rows speak of, so a change
// here must reach those names too.
constexpr int kFolders = 200;
constexpr int kFilesInEach = 100;
constexpr int kSongs = 12;

// Waits for the command to end. Any status but 0 fails the row, with the command as the message.
void run(const std::string& command) {
    require(std::system(command.c_str()) == 0, command.c_str());
}

/// Where all that is made here stands, until the program ends.
fs::path at(const std::string& name) {
    // Only the path is put together here; whoever asks for it makes the file or folder.
    static const TemporaryFolder folder;
    return folder.host() / name;
}

/// The folder with the files, made by the first row that needs it.
fs::path files() {
    // If the making throws, the static stays unset, and the next call starts over with the same
    // seed.
    static const fs::path made = [] {
        // A fixed seed gives the same noise in every run, so that runs can be compared.
        std::minstd_rand random(1);
        std::string noise(4 << 20, '\0');
        for (char& each : noise) each = static_cast<char>(random() >> 8);
        for (int folder = 0; folder < kFolders; ++folder) {
            const fs::path inside = at("files") / std::to_string(folder);
            fs::create_directories(inside);
            // Each file is a slice of the noise: it starts below 1,000,000 and is shorter than
            // 420,000 bytes, so it ends before 1,420,000, well inside the 4,194,304 there are.
            // With about 210,000 bytes on average, 20,000 files come to some 4.2 GB.
            for (int file = 0; file < kFilesInEach; ++file)
                std::ofstream(inside / std::to_string(file), std::ios::binary)
                    .write(noise.data() + random() % 1'000'000, random() % 420'000);
        }
        return at("files");
    }();
    return made;
}

const std::vector<std::string>& songs() {
    static const std::vector<std::string> made = [] {
        std::vector<std::string> files;
        for (int i = 0; i < kSongs; ++i) {
            files.push_back(at("song" + std::to_string(i) + ".flac"));
            // The number of the song is the seed, so the songs differ. Twelve of 240 s make 48
            // minutes, which fits on one audio CD.
            run("ffmpeg -v error -f lavfi -i anoisesrc=d=240:c=pink:a=0.4:seed=" +
                std::to_string(i) + " -ar 44100 -ac 2 " + files.back());
        }
        return files;
    }();
    return made;
}

/// A simulated recorder with a blank disc.
class Recorder {
  public:
    // Empties the folder of the discs, which all recorders share, so only one recorder may live at
    // a time. The unit has to be there before a disc can go into it.
    explicit Recorder(Medium medium) {
        const fs::path folder = at("discs");
        fs::remove_all(folder);
        fs::create_directories(folder);
        qv(library::start, 4, 0);
        qv(library::addSimulatedUnit, SimulatedUnit{.folder = fromHostPath(folder.native())}, unit);
        qv(library::insertDisc, unit, SimulatedDisc{.medium = medium});
        qv(library::openJob, job);
    }
    ~Recorder() { qv(library::stop); }

    // Looks at the job every millisecond until it no longer runs. Whatever ends it other than
    // `done` fails the row.
    void finish() const {
        JobState now;
        Result result = Result::running;
        while ((result = qv(library::jobState, job, JobRequest::status, now)) == Result::running)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        require(result == Result::done, "the recording failed");
    }

    void recordFiles() const {
        Catalog catalog{};
        qv(library::openCatalog, catalog);
        const std::string root = files();
        for (const fs::directory_entry& folder : fs::directory_iterator(root)) {
            // Folder 7 with file 42 becomes \7\42 on the disc, and the source is the path of the
            // folder with \42 after it.
            const std::u16string place = u"\\" + fromHostName(folder.path().filename().native());
            const std::u16string source = fromHostPath(folder.path().native());
            for (const fs::directory_entry& file : fs::directory_iterator(folder)) {
                const std::u16string name = u"\\" + fromHostName(file.path().filename().native());
                qv(library::addFile, catalog, place + name, source + name);
            }
        }
        // The label also names the image, discs/Files.iso, that readDisc looks for.
        qv(library::record, job, unit, catalog, DataOptions{.label = u"Files"}, WriteOptions());
        finish();
        // The catalog stays open until the recording has ended.
        qv(library::closeCatalog, catalog);
    }

    Unit unit{};
    Job job{};
};

void recordFiles(Laps& laps) {
    // Makes the files now, or the first lap would include it.
    files();
    while (laps.next()) {
        // The constructor of Recorder would delete the former disc too, but within the lap. The
        // last disc is left in place, where readDisc can use it.
        laps.aside([] { fs::remove_all(at("discs")); });
        Recorder(Medium::bdR).recordFiles();
    }
}

void makeImage(Laps& laps) {
    const std::string image = at("rival.iso");
    files();
    while (laps.next()) {
        run("xorriso -as mkisofs -quiet -R -J -o " + image + " " + files().native() +
            " 2>/dev/null");
        // Each lap writes a new image, and deleting the old one is not measured.
        laps.aside([&] { fs::remove(image); });
    }
}

void verifyDisc(Laps& laps) {
    const Recorder recorder(Medium::bdR);
    recorder.recordFiles();
    while (laps.next()) {
        // With no catalog and the verify flag, the job has nothing to write and checks the disc
        // recorded above, which is why one recorder lives through all laps.
        qv(library::record, recorder.job, recorder.unit, Catalog::none, DataOptions(),
           WriteOptions{.flags = kVerify});
        recorder.finish();
    }
}

void readDisc(Laps& laps) {
    const std::string image = at("discs/Files.iso");
    // Another recorder may have cleared the disc away, or this row may run alone. The image
    // outlives the temporary recorder, whose destructor only stops the library.
    if (!fs::exists(image)) Recorder(Medium::bdR).recordFiles();
    while (laps.next()) run("cat " + image + " > /dev/null");
}

// Registers the codecs through the modules' own entry points. Rows do this before their first lap,
// and again if several of them run.
void installCodecs() {
    for (const char16_t* module : {u"Pelagor.dll", u"AudioCodecs.dll"})
        entry<int()>(LoadLibrary(module), "DllRegisterServer")();
}

// Records one normalised audio CD from start to end: checks the songs for their peaks, adds them
// as tracks in order, then records. The library is started and stopped each time, by the recorder.
void recordSongsOnce() {
    const std::vector<std::string>& files = songs();
    const Recorder recorder(Medium::cdR);
    AudioCheck checks[kSongs]{};
    // All checks are opened before the first is waited for, so that they can run side by side.
    for (int i = 0; i < kSongs; ++i) qv(library::openAudioCheck, fromHostPath(files[i]), checks[i]);
    qv(library::beginAudioDisc, recorder.job, AudioDisc());
    for (int i = 0; i < kSongs; ++i) {
        while (qv(library::audioCheckResult, checks[i]) == Result::running)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        AudioFile file;
        AudioPeaks peaks;
        qv(library::audioPeaks, checks[i], file, peaks);
        qv(library::closeAudioCheck, checks[i]);
        // The volume lifts the highest peak to 1: a peak of 0.5 gives a volume of 2. The songs are
        // noise, so no peak is 0.
        qv(library::addAudioTrack, recorder.job,
           AudioTrack{.path = fromHostPath(files[i]), .volume = {1 / peaks.plain}});
    }
    qv(library::recordAudioDisc, recorder.job, recorder.unit, WriteOptions());
    recorder.finish();
}

void recordSongs(Laps& laps) {
    installCodecs();
    songs();
    while (laps.next()) recordSongsOnce();
}

/// What a recording leaves behind adds up.
void recordDiscsInARow(Laps& laps) {
    installCodecs();
    songs();
    while (laps.next()) {
        // Lives for the whole lap and so spans all eight discs, not one of them.
        const PeakMemory peak(laps);
        constexpr int kDiscs = 8;
        for (int disc = 0; disc < kDiscs; ++disc) recordSongsOnce();
    }
}

// The rival decodes all twelve songs in one command and joins them into one WAV file, which -y
// lets each lap overwrite.
void decodeSongs(Laps& laps) {
    std::string command = "ffmpeg -v error -y";
    for (const std::string& song : songs()) command += " -i " + song;
    command += " -filter_complex concat=n=" + std::to_string(kSongs) + ":v=0:a=1 " +
               at("rival.wav").native();
    while (laps.next()) run(command);
}

// Does the whole way of a copy, as rsync does: finds the files, plans their places and copies
// them. `earlier` goes into both the plan and the copy.
void saveFiles() {
    qv(library::start, 4, 0);
    {
        engine::FileScan scan({{u"All", {u".*"}}}, 0);
        scan.search({fromHostPath(files().native())});
        engine::FileList list;
        engine::addFound(scan, SFT_CopyStructureFromSource, list);
        fs::create_directories(at("copy"));
        auto places = engine::placesIn(fromHostPath(at("copy").native()), list, u"");
        EarlierCopies earlier(at("copy"));
        planCopy(places, &earlier);
        // Any question cancels the copy, and that fails the row. So a second copy must get past
        // the unchanged files without asking about them.
        const CopyDecisions decisions{
            .existing = [](const auto&) { return CopyDecisions::Existing::cancel; },
            .failed = [](const auto&, DWORD) { return CopyDecisions::Failure::cancel; }};
        require(copyTo(places, decisions, &earlier), "the copy failed");
    }
    // Comes after the block, so that the scan and the list are gone before the library stops.
    qv(library::stop);
}

void rsyncFiles() {
    // The slash after the source makes rsync copy what is in the folder, not the folder itself. -a
    // keeps the times, by which a second run knows unchanged files.
    run("rsync -a " + files().native() + "/ " + at("copy").native());
}

template <auto copy>
void toNewFolder(Laps& laps) {
    // `copy` is a template argument because a row takes a function of Laps alone. The target is
    // deleted after each lap, so each copy starts without one.
    files();
    while (laps.next()) {
        copy();
        laps.aside([] { fs::remove_all(at("copy")); });
    }
}

template <auto copy>
void onceMore(Laps& laps) {
    // This copy is not measured; it fills the folder, so that the laps meet only files that are
    // there already.
    copy();
    while (laps.next()) copy();
}

constexpr int kSecondsOfTrack = 60;

/// An audio CD of noise, as a cue sheet with its file.
fs::path audioImage() {
    // Twelve tracks of 60 s make 720 s of raw sound in one file. Track 3 has i = 2 and starts at
    // 02:00:00, in minutes, seconds and frames.
    static const fs::path made = [] {
        run("ffmpeg -v error -f lavfi -i anoisesrc=c=pink:a=0.4:d=" +
            std::to_string(kSongs * kSecondsOfTrack) + " -ar 44100 -ac 2 -f s16le " +
            at("cd.bin").native());
        std::ofstream sheet(at("cd.cue"));
        sheet << "FILE \"cd.bin\" BINARY\n" << std::setfill('0');
        for (int i = 0; i < kSongs; ++i) {
            // The fill character stays set, but a width holds for one value only and has to be
            // given each time.
            sheet << "TRACK " << std::setw(2) << i + 1 << " AUDIO\nINDEX 01 " << std::setw(2)
                  << i * kSecondsOfTrack / 60 << ":00:00\n";
        }
        return at("cd.cue");
    }();
    return made;
}

void ripTracks(Laps& laps) {
    installCodecs();
    const Recorder recorder(Medium::cdR);
    // Takes the place of the blank disc that the constructor has inserted.
    qv(library::insertDisc, recorder.unit,
       SimulatedDisc{.image = fromHostPath(audioImage().native())});
    while (laps.next()) {
        for (int track = 1; track <= kSongs; ++track) {
            // All tracks go to the same file name, so each must be finished before the next one
            // starts.
            qv(library::saveTrackCoded, recorder.job, recorder.unit, track,
               kSecondsOfTrack * kCdFramesPerSecond,
               TrackFile{
                   fromHostPath(at("track.mp3").native()), true, {ENCODER_MP3, QUALITY_GOOD}, {}});
            recorder.finish();
        }
    }
}

void encodeTracks(Laps& laps) {
    // audioImage() returns a copy of the path, so changing the ending here does not touch the
    // shared one.
    const std::string sound = audioImage().replace_extension(".bin");
    while (laps.next()) {
        for (int i = 0; i < kSongs; ++i) {
            // -ss and -t stand before -i and so cut the input: track 3 is read from 120 s on, for
            // 60 s.
            run("ffmpeg -v error -y -f s16le -ar 44100 -ac 2 -ss " +
                std::to_string(i * kSecondsOfTrack) + " -t " + std::to_string(kSecondsOfTrack) +
                " -i " + sound + " -b:a 192k " + at("rival.mp3").native());
        }
    }
}

void recordManyFiles(Laps& laps) {
    // 5,000 folders of 100 files make 500,000. They are empty, as the row is about their number
    // and not their size.
    static const fs::path many = [] {
        for (int folder = 0; folder < 5'000; ++folder) {
            const fs::path inside = at("many") / ("album " + std::to_string(folder));
            fs::create_directories(inside);
            for (int file = 0; file < kFilesInEach; ++file)
                std::ofstream(inside / ("picture " + std::to_string(file) + ".jpg"));
        }
        return at("many");
    }();
    while (laps.next()) {
        const PeakMemory peak(laps);
        const Recorder recorder(Medium::bdR);
        // Declared after the recorder and so destroyed before it, while the library still runs.
        engine::FileList list;
        {
            // The scan has a block of its own, so that it is gone before the recording starts; the
            // list alone is needed then.
            engine::FileScan scan({{u"All", {u".*"}}}, 0);
            scan.search({fromHostPath(many.native())});
            engine::addFound(scan, SFT_CopyStructureFromSource, list);
        }
        qv(library::record, recorder.job, recorder.unit, list.catalog(), DataOptions(),
           WriteOptions());
        recorder.finish();
    }
}

const Row manyFiles{"memory for 500,000 files, at the peak", MemoryLimit{recordManyFiles, 400}};
const Row newFolder{"copy 20,000 files, 4 GB, to a folder",
                    Contest{toNewFolder<saveFiles>, toNewFolder<rsyncFiles>, "rsync -a", 1.0}};
// The last number is the most that ours may take for each second of the rival: 15 s are allowed if
// rsync takes 10. "Those files" here and "that disc" below refer to the row above each.
const Row sameFolder{"copy those files again, unchanged",
                     Contest{onceMore<saveFiles>, onceMore<rsyncFiles>, "rsync -a", 1.5}};
const Row tracks{"save 12 tracks of a CD image as MP3",
                 Contest{ripTracks, encodeTracks, "ffmpeg", 1.0}};
const Row dataDisc{"record 20,000 files, 4 GB, to a simulated disc",
                   Contest{recordFiles, makeImage, "xorriso", 1.0}};
const Row verification{"verify that disc", Contest{verifyDisc, readDisc, "cat", 1.1}};
const Row discsInARow{"memory for 8 audio CDs, one after the other",
                      MemoryLimit{recordDiscsInARow, 150}};
const Row audioDisc{"record 12 FLAC tracks to an audio CD, normalised",
                    Contest{recordSongs, decodeSongs, "ffmpeg", 1.2}};

}  // namespace
}  // namespace tovan::bench
