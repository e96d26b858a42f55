/*
 * Sets the engine's scan for pictures and music against `find`, both over the same home folder and
 * with the same seven endings.
 */
#include <cstdlib>

#include "bench/comparison.h"
#include "bench/home_folder.h"
#include "engine/tasks/found_files.h"
#include "outside/recorder/qv_library.h"
#include "platform/system/paths.h"

namespace tovan::bench {
namespace {

using namespace engine;

void scan(Laps& laps) {
    const std::u16string folder = fromHostPath(home());
    // A fixed point in time, so that the expected count does not change as the years go by.
    constexpr FILETIME kTenYearsAgo = 130'000'000'000'000'000;
    // Started once, outside the laps, and stopped only when the last list is gone.
    qv(library::start, 4, 0);
    while (laps.next()) {
        FileScan scan({{u"Photos", {u".jpg", u".jpeg", u".tif", u".gif"}},
                       {u"Music", {u".mp3", u".wav", u".ogg"}}},
                      kTenYearsAgo);
        scan.search({folder});
        FileList files;
        addFound(scan, SFT_FoldersByCategory, files);
        // A scan that overlooks files would seem fast, so the exact count is part of the
        // measurement.
        require(files.GetCatalogCounts().files == 76'000, "not all was found");
    }
    qv(library::stop);
}

void find(Laps& laps) {
    const std::string command =
        "find " + home() +
        " -type f \\( -iname '*.jpg' -o -iname '*.jpeg' -o -iname '*.tif' -o -iname '*.gif'"
        " -o -iname '*.mp3' -o -iname '*.wav' -o -iname '*.ogg' \\) -newermt 2015-01-01 > "
        "/dev/null";
    while (laps.next()) {
        // A status other than 0 fails the row, so a broken command cannot pass for a fast one.
        require(std::system(command.c_str()) == 0, "no find");
    }
}

const Row categories{"scan 200,000 files by category and date", Contest{scan, find, "find", 1.5}};

}  // namespace
}  // namespace tovan::bench
