/*
 * Writes a map of names and contents to a new zip archive through minizip, one entry after another
 * in the order of the names.
 */
#include "platform/testing/zip_writer.h"

#include <minizip/zip.h>

namespace tovan {

void writeZip(const std::filesystem::path& path, const std::map<std::string, std::string>& files) {
    const zipFile zip = zipOpen(path.c_str(), APPEND_STATUS_CREATE);
    for (const auto& [name, content] : files) {
        // Method 0 stores the bytes unchanged; others are deflated at level 6.
        const int method = name.ends_with(".png") ? 0 : Z_DEFLATED;
        zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, method, 6);
        zipWriteInFileInZip(zip, content.data(), static_cast<unsigned>(content.size()));
        zipCloseFileInZip(zip);
    }
    zipClose(zip, nullptr);
}

}  // namespace tovan
