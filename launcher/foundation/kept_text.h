#pragma once

#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>

/// Small texts that the launcher keeps for itself from one start to the next, in UTF-16.
namespace tovan::launcher {

/// Nothing when there is none, or it cannot be read.
std::optional<std::u16string> readKeptText(std::u16string_view path);
[[nodiscard]] bool keepText(std::u16string_view path, std::u16string_view text);

/// Keeps a text that changes, at once and on a thread of its own: no window waits for the disk.
class TextKeeper {
  public:
    explicit TextKeeper(std::u16string path);
    /// What was kept last is on the disk then.
    ~TextKeeper() = default;

    /// What was there when this was made.
    const std::u16string& before() const { return before_; }
    /// In place of what is there; an empty text removes the file.
    void keep(std::u16string text);
    /// Returns once the newest text is on the disk, or cannot be kept.
    void finish();

  private:
    void write(const std::stop_token& stop);

    const std::u16string path_;
    const std::u16string before_;
    std::mutex changing_;
    std::condition_variable_any changed_;
    std::u16string newest_;
    /// That is the newest one, as far as the thread has come.
    bool isKept_ = true;
    bool isWriting_ = false;
    /// Begun when it is first needed.
    std::jthread thread_;
};

}  // namespace tovan::launcher
