#pragma once

#include <functional>

#include "engine/disclib/job.h"

namespace tovan::engine {

/// What that result of a job says of the song at work.
FileErrorType songTrouble(HRESULT jobResult);

/// Decodes the files that shall become tracks to their end before a disc is begun: one that breaks
/// off would spoil it.
class AudioCheckJob : public Job {
  public:
    struct Found {
        recorder::AudioFile file;
        recorder::AudioPeaks peaks;
    };

    /// Who is told what goes on. All are called out of Poll(); those that answer can cancel by a
    /// true one. Files are counted from 0.
    struct Client {
        std::function<void()> begun;
        std::function<bool(int percent, int secondsLeft)> progress;
        std::function<void(std::size_t file, const Found& found)> good;
        std::function<bool(std::size_t file, FileErrorType reason)> bad;
        std::function<bool()> ended;
        /// Instead of the end.
        std::function<void()> cancelled;
    };

    AudioCheckJob(std::vector<std::u16string> files, Client client);
    ~AudioCheckJob() override;

    HRESULT Start(Operation operation) override;
    HRESULT Poll() override;
    void Cancel() override { cancelled_ = true; }

  private:
    struct Check {
        std::size_t file;
        recorder::AudioCheck handle;
    };

    void startMore();
    /// False once the client has cancelled.
    bool takeResults();
    bool tellProgress();

    const std::vector<std::u16string> files_;
    const Client client_;
    std::vector<Check> running_;
    std::size_t next_ = 0;
    bool begun_ = false;
    bool cancelled_ = false;
    DWORD started_ = 0;
};

}  // namespace tovan::engine
