/*
 * Gives a test a new folder under the system's temporary one, and runs commands for it. The object
 * owns the folder, so it must outlive the use of its paths.
 */
#pragma once

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

namespace tovan::recorder {

/// A folder that is gone after the test.
class TestFolder {
  public:
    TestFolder() {
        std::string name = std::filesystem::temp_directory_path() / "recorder-test-XXXXXX";
        // `mkdtemp` writes the chosen name over the X's, so it needs a buffer that can be changed.
        path_ = mkdtemp(name.data());
    }
    // A copy would remove the folder while the other object still uses it.
    TestFolder(const TestFolder&) = delete;
    ~TestFolder() {
        // With an error code, `remove_all` reports failures of the system without throwing from
        // the destructor.
        std::error_code ignored;
        std::filesystem::remove_all(path_, ignored);
    }

    std::filesystem::path operator/(const std::string& name) const { return path_ / name; }
    const std::filesystem::path& path() const { return path_; }

    std::filesystem::path write(const std::string& name, const std::string& content) const {
        const std::filesystem::path file = path_ / name;
        std::filesystem::create_directories(file.parent_path());
        // The temporary stream closes at the end of this statement, before the caller gets the
        // path.
        std::ofstream(file, std::ios::binary) << content;
        return file;
    }

  private:
    std::filesystem::path path_;
};

/// What a program prints.
inline std::string outputOf(const std::string& command) {
    std::string output;
    FILE* const pipe = popen((command + " 2>&1").c_str(), "r");
    char buffer[4096];
    for (std::size_t count; (count = std::fread(buffer, 1, sizeof buffer, pipe)) > 0;)
        output.append(buffer, count);
    pclose(pipe);
    return output;
}

}  // namespace tovan::recorder
