#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <utility>

#include "platform/system/paths.h"

namespace tovan {

/// Also what a test has made read-only or closed.
void removeTree(const std::filesystem::path& top);

/// A folder for one test, with what the test puts there from outside.
class TemporaryFolder {
  public:
    TemporaryFolder() {
        std::string pattern = std::filesystem::temp_directory_path() / "test-XXXXXX";
        host_ = mkdtemp(pattern.data());
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    ~TemporaryFolder() { removeTree(host_); }

    const std::filesystem::path& host() const { return host_; }
    /// The suite's path of something in the folder.
    std::u16string path(std::u16string_view name) const {
        return fromHostPath(host_.native()).append(u"\\").append(name);
    }

    /// Returns the host's path of the file.
    std::filesystem::path write(const std::string& name, const std::string& content = "") const {
        const std::filesystem::path file = host_ / name;
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file, std::ios::binary) << content;
        return file;
    }
    std::string read(const std::string& name) const {
        std::ostringstream content;
        content << std::ifstream(host_ / name, std::ios::binary).rdbuf();
        return std::move(content).str();
    }

  private:
    std::filesystem::path host_;
};

}  // namespace tovan
