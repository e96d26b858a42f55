#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "bench/comparison.h"
#include "engine/tasks/found_files.h"
#include "outside/recorder/qv_library.h"
#include "platform/system/paths.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::bench {
namespace {

using namespace engine;

constexpr int kFolders = 2'000;
constexpr int kFilesInEach = 100;
/// Photos and music are what people look for; half of all is something else.
constexpr const char* kExtensions[] = {".jpg", ".txt", ".mp3", ".cpp", ".png", ".JPG", ".o", ".h"};

/// A home folder, made by the first row that needs it.
std::string home() {
    static const TemporaryFolder folder;
    static const bool isMade = [] {
        for (int i = 0; i < kFolders; ++i) {
            const std::filesystem::path inside =
                folder.host() / std::to_string(i % 40) / ("album " + std::to_string(i));
            std::filesystem::create_directories(inside);
            for (int file = 0; file < kFilesInEach; ++file) {
                const char* const extension = kExtensions[file % std::size(kExtensions)];
                std::ofstream(inside / ("file " + std::to_string(file) + extension));
            }
        }
        return true;
    }();
    return isMade ? folder.host().native() : "";
}

void scan(benchmark::State& state) {
    const std::u16string folder = fromHostPath(home());
    constexpr FILETIME kTenYearsAgo = 130'000'000'000'000'000;
    qv(library::start, 4, 0);
    for (auto _ : state) {
        FileScan scan({{u"Photos", {u".jpg", u".jpeg", u".tif", u".gif"}},
                       {u"Music", {u".mp3", u".wav", u".ogg"}}},
                      kTenYearsAgo);
        scan.search({folder});
        FileList files;
        addFound(scan, SFT_FoldersByCategory, files);
        if (files.GetCatalogCounts().files != 76'000) state.SkipWithError("not all was found");
    }
    qv(library::stop);
}

void find(benchmark::State& state) {
    const std::string command =
        "find " + home() +
        " -type f \\( -iname '*.jpg' -o -iname '*.jpeg' -o -iname '*.tif' -o -iname '*.gif'"
        " -o -iname '*.mp3' -o -iname '*.wav' -o -iname '*.ogg' \\) -newermt 2015-01-01 > "
        "/dev/null";
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0) state.SkipWithError("no find");
    }
}

const Row categories{"scan 200,000 files by category and date", Contest{scan, find, 1.5}};

}  // namespace
}  // namespace tovan::bench
