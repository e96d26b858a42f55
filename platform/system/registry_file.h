#pragma once

#include <sys/types.h>

#include <filesystem>
#include <mutex>
#include <optional>
#include <type_traits>

#include "platform/system/database.h"

namespace tovan {

/// One of the files behind the registry. A damaged one is set aside and a fresh one begun; whoever
/// still has the old one open then changes over. Where there is no file and none can be made,
/// everything reads as absent and writing fails.
class RegistryFile {
  public:
    explicit RegistryFile(std::filesystem::path path) : path_(std::move(path)) {}

    /// Lets `work` use the database and returns its answer. When the database fails, the answer is
    /// empty and GetLastError() tells why. `work` runs again when the file was replaced meanwhile.
    template <class Work>
    std::invoke_result_t<Work, Database&> use(Work work) {
        std::scoped_lock lock(mutex_);
        for (int attempt = 1;; ++attempt) {
            try {
                if (!database_) open();
                auto answer = work(*database_);
                if (isCurrent() || attempt == kAttempts) return answer;
                database_.reset();
            } catch (const DatabaseError& error) {
                if (attempt == kAttempts || !recover(error)) {
                    report(error);
                    return {};
                }
            }
        }
    }

    /// Lets go of the file until its next use.
    void close();

  private:
    static constexpr int kAttempts = 4;

    void open();
    bool isCurrent() const;
    /// Begins anew when the file is damaged; false for any other failure.
    bool recover(const DatabaseError& error);
    void begin();
    static void report(const DatabaseError& error);

    std::filesystem::path path_;
    std::mutex mutex_;
    std::optional<Database> database_;
    /// Tells the file that was opened from others that get its name; 0 for none.
    ino_t identity_ = 0;
};

/// Lets go of all files of the registry until they are used again.
void closeRegistryFiles();

}  // namespace tovan
