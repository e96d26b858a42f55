#pragma once

#include "platform/testing/temporary_folder.h"

namespace tovan::bench {

inline constexpr int kFolders = 2'000;
inline constexpr int kFilesInEach = 100;
/// Photos and music are what people look for; half of all is something else.
inline constexpr const char* kExtensions[] = {".jpg", ".txt", ".mp3", ".cpp",
                                              ".png", ".JPG", ".o",   ".h"};

/// A home folder with 200,000 empty files, made by the first row that needs it.
inline std::string home() {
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

}  // namespace tovan::bench
