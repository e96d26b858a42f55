/*
 * Measures the music finder with a large collection: scanning, loading from the cache, starting,
 * sorting, grouping, adding a song and the memory a scan takes. The song files are made once, and
 * the works share one cache file, so each first brings that file into the state it needs: removed,
 * present or put aside. They differ in what they keep off the clock, be it the start of a
 * launcher, its end or the preparation of the list.
 */
#include <taglib/fileref.h>
#include <taglib/tag.h>

#include <thread>

#include "bench/comparison.h"
#include "launcher/finder/snd_find.h"
#include "launcher/foundation/places.h"
#include "launcher/panes/quick_find/task_quick_find.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/song_files.h"
#include "platform/window/paint.h"

namespace tovan::bench {
namespace {

using namespace launcher;
using namespace std::chrono_literals;
namespace fs = std::filesystem;

constexpr int kSongs = 50'000;

/// Ten songs to an album and five albums to an artist; made by the first row that needs them.
const TemporaryFolder& music() {
    static const TemporaryFolder folder;
    [[maybe_unused]] static const bool isMade = [] {
        const std::string sound = mp3Frames(0.2);
        for (int i = 0; i < kSongs; ++i) {
            // 7919 shares no factor with 50,000, so each title number comes up once, but out of
            // order: songs 0, 1 and 7 get 0, 7919 and 5433. The 1,000 artists spread evenly over
            // eight genres, which makes 6,250 songs in each.
            const SongTags tags{"Song number " + std::to_string(i * 7919 % kSongs),
                                "The artist " + std::to_string(i / 50),
                                "Their album " + std::to_string(i / 10),
                                "Genre " + std::to_string(i / 50 % 8)};
            folder.write(tags.artist + '/' + tags.album + '/' + tags.title + ".mp3",
                         id3v2(tags) + sound);
        }
        return true;
    }();
    return folder;
}

fs::path cacheFile() {
    return toHostPath(GetAppDataFolder() + u"\\sndfind.dat");
}

struct Finder {
    enum class Cache { none, kept };
    explicit Finder(Cache cache)
        : launcher({.beforeStart = [cache] {
              // Before the start, so that the launcher finds no cache to load. It is no error if
              // there is none to remove.
              if (cache == Cache::none) fs::remove(cacheFile());
          }}) {}

    void waitForList() {
        while (list.IsBusy()) {
            launcher.desktop.passTime(5);
            // Real time must pass too, not just the desktop's. A measured wait is therefore only
            // exact to about 5 ms.
            std::this_thread::sleep_for(5ms);
        }
        // A list that is idle but incomplete would otherwise pass for a fast one.
        require(list.innerList().view().itemCount() == kSongs, "songs are missing");
    }
    void scan() {
        pane.setScanEntireSystem(false);
        pane.SetScanPath(music().path(u""));
        pane.ShowSettings();
        waitForList();
    }

    // Must come first: the pane and the list below are references into the running launcher, and
    // are looked up once it stands.
    RunningLauncher launcher;
    TaskQuickFind& pane = dynamic_cast<TaskQuickFind&>(*findQuickFindPane());
    CAudioListCtrl& list = pane.finder().list();
};

void makeCache() {
    // The temporary launcher is gone at the end of this statement, before a caller starts its own.
    if (!fs::exists(cacheFile())) Finder(Finder::Cache::none).scan();
}

/// Times only `work`, each time in a launcher of its own.
void inNewLauncher(Laps& laps, Finder::Cache cache, void (Finder::*work)()) {
    // Makes the files now, or the first scan would be charged for writing them.
    music();
    std::optional<Finder> finder;
    while (laps.next()) {
        // This also destroys the launcher of the lap before, so neither its end nor the new start
        // is timed.
        laps.aside([&] { finder.emplace(cache); });
        (*finder.*work)();
    }
}

void firstScan(Laps& laps) {
    inNewLauncher(laps, Finder::Cache::none, &Finder::scan);
}

// The least a scan can do with TagLib: walk the same folders, open each file and fetch the four
// texts that the songs were given.
void bareTagLib(Laps& laps) {
    const fs::path top = music().host();
    while (laps.next()) {
        for (const auto& entry : fs::recursive_directory_iterator(top)) {
            if (!entry.is_regular_file()) continue;
            const TagLib::FileRef file(entry.path().c_str());
            const TagLib::Tag& tag = *file.tag();
            const std::array texts{tag.title(), tag.artist(), tag.album(), tag.genre()};
        }
    }
}

/// From the moment at which the main frame stands.
void cachedList(Laps& laps) {
    makeCache();
    inNewLauncher(laps, Finder::Cache::kept, &Finder::waitForList);
}

// Times the making of the launcher. It leaves the cache file as it is, so the callers decide by
// that file what is compared.
void start(Laps& laps) {
    std::optional<Finder> finder;
    while (laps.next()) {
        finder.emplace(Finder::Cache::kept);
        // Left to the next emplace, the end of this launcher would fall into the timed part.
        laps.aside([&] { finder.reset(); });
    }
}

void startWithCache(Laps& laps) {
    makeCache();
    start(laps);
}

/// The cache is only put aside: a new scan before each run would leave the heap in another state.
void startWithoutCache(Laps& laps) {
    makeCache();
    const fs::path aside = cacheFile() += ".aside";
    fs::rename(cacheFile(), aside);
    start(laps);
    // Replaces any cache that the launchers have written meanwhile, so later rows find the one
    // from before.
    fs::rename(aside, cacheFile());
}

/// Times only `work` and its paint, with all songs listed.
template <class Prepare, class Work>
void inFullList(Laps& laps, Prepare prepare, Work work) {
    makeCache();
    Finder finder(Finder::Cache::kept);
    finder.waitForList();
    while (laps.next()) {
        laps.aside([&] {
            prepare(finder.list);
            // Paints what the preparation has changed; otherwise the timed paint would have to do
            // it as well.
            UpdateWindow(finder.list.innerList().view());
        });
        work(finder.list);
        UpdateWindow(finder.list.innerList().view());
    }
}

void changeLocation(Laps& laps) {
    inFullList(
        laps,
        [](CAudioListCtrl& list) {
            list.SetLocationInternal(Location::allFiles);
            list.Refilter();
        },
        [](CAudioListCtrl& list) { list.SetLocationInternal(Location::albums); });
}

template <FileColumn column>
void sortColumn(Laps& laps) {
    // Sorting by size first puts the rows in another order, so that each timed sort has real work
    // to do.
    inFullList(
        laps, [](CAudioListCtrl& list) { list.innerList().SortByColumn(FileColumn::size); },
        [](CAudioListCtrl& list) { list.innerList().SortByColumn(column); });
}

void openGroup(Laps& laps) {
    inFullList(
        laps,
        [](CAudioListCtrl& list) {
            // Leaves the list as closed genres, so that what is timed is the opening of the first.
            list.SetLocationInternal(Location::genres);
            list.CollapseRow(0);
        },
        [](CAudioListCtrl& list) { list.ExpandRow(0); });
}

/// The window waits for as long as this takes.
void addSong(Laps& laps) {
    makeCache();
    Finder finder(Finder::Cache::kept);
    finder.waitForList();
    MusicLibrary& library = finder.list.library();
    // A copy, as adding a file may change the container that it comes from.
    const std::u16string song = library.cache().files().begin()->second->path;
    while (laps.next()) {
        // Waits off the clock for the saving that the lap before has begun, so that no lap pays
        // for another's.
        laps.aside([&] { library.finishSaving(); });
        library.AddFile(song);
    }
}

void memory(Laps& laps) {
    music();
    while (laps.next()) {
        Finder finder(Finder::Cache::none);
        // The frame paints itself for the first time.
        finder.launcher.desktop.passTime(1000);
        // Declared after the finder, so it is destroyed first and reads the peak while the
        // launcher still stands. The memory of the launcher itself is already in the reading it
        // starts from.
        const PeakMemory peak(laps);
        finder.scan();
    }
}

const Row memoryRow{"finder: memory for 50,000 songs", MemoryLimit{memory, 40}};
const Row scanRow{"finder: first scan of 50,000 songs",
                  Contest{firstScan, bareTagLib, "TagLib", 1.0}};
const Row listRow{"finder: list from the cache",
                  Contest{cachedList, firstScan, "the first scan", 0.5}};
const Row frameRow{"finder: main frame with those songs cached",
                   Contest{startWithCache, startWithoutCache, "without them", 1.0}};
const Row locationRow{"finder: change to 5,000 albums", Limit{changeLocation, 100ms}};
const Row nameRow{"finder: sort 50,000 songs by name", Limit{sortColumn<FileColumn::name>, 100ms}};
const Row pathRow{"finder: sort 50,000 songs by path", Limit{sortColumn<FileColumn::path>, 100ms}};
const Row addRow{"finder: add a song to 50,000, and save them", Limit{addSong, 10ms}};
const Row groupRow{"finder: open a genre of 6,250 songs", Limit{openGroup, 100ms}};

}  // namespace
}  // namespace tovan::bench
