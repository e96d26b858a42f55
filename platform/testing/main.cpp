#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>

#include "platform/testing/temporary_folder.h"

namespace {

/// A home of its own for every run: no test sees the user's settings, or those of another test.
class TemporaryHome {
  public:
    TemporaryHome() {
        std::string pattern = std::filesystem::temp_directory_path() / "suite-test-XXXXXX";
        folder_ = mkdtemp(pattern.data());
        setenv("HOME", folder_.c_str(), 1);
        for (const char* name : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME",
                                 "XDG_RUNTIME_DIR", "SUITE_MACHINE_FOLDER", "TMPDIR"}) {
            const auto folder = folder_ / name;
            std::filesystem::create_directory(folder);
            std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
            setenv(name, folder.c_str(), 1);
        }
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
    }
    ~TemporaryHome() { tovan::removeTree(folder_); }

  private:
    std::filesystem::path folder_;
};

}  // namespace

// Weak, since the benchmarks link this library and have a main() of their own.
[[gnu::weak]] int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    TemporaryHome home;
    return RUN_ALL_TESTS();
}
