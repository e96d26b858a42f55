#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <thread>

namespace tovan::launcher {

/// A text file that begins anew and is written on a thread of its own, since its disk may sleep.
/// While the disk is awake, what was given is in the file when a call returns, for whoever looks
/// for the cause of a crash. What cannot be written is lost without a word.
class LogWriter {
  public:
    explicit LogWriter(std::u16string path);
    LogWriter(const LogWriter&) = delete;
    LogWriter& operator=(const LogWriter&) = delete;
    /// Leaves the rest to a disk that does not answer.
    ~LogWriter();

    void write(std::u16string_view text);

  private:
    struct Work;

    void await();

    const std::shared_ptr<Work> work_;
    std::jthread thread_;
};

}  // namespace tovan::launcher
