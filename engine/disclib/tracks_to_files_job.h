#pragma once

#include <functional>
#include <optional>

#include "engine/disclib/disc_jobs.h"

namespace tovan::engine {

/// Saves tracks of a disc as files, one after the other. One that cannot be read costs none of the
/// others, and fails the job only in the end.
class TracksToFilesJob : public Job {
  public:
    struct Track {
        /// What the client calls it.
        LONG id = 0;
        /// On the disc, from 1.
        int number = 0;
        std::uint32_t blocks = 0;
        recorder::TrackFile file;
    };
    /// Who is told, out of Poll().
    struct Client {
        std::function<void(LONG id)> begun;
        /// Its file is there, at that path. A failure ends the job.
        std::function<HRESULT(LONG id, const std::u16string& path)> saved;
    };

    TracksToFilesJob(std::shared_ptr<Drive> source, std::vector<Track> tracks, Client client);

    HRESULT Start(Operation operation) override;
    HRESULT Poll() override;
    void Cancel() override;

  private:
    HRESULT startNext();
    void follow();
    /// What becomes of a track whose job has come to that end. A failure ends all.
    HRESULT settle(HRESULT result);

    const std::shared_ptr<Drive> source_;
    const std::vector<Track> tracks_;
    const Client client_;
    std::size_t current_ = 0;
    std::uint32_t blocksBefore_ = 0;
    bool isNew_ = false;
    bool isCancelled_ = false;
    /// Of the first track that could not be read.
    std::optional<JobError> unreadable_;
    DWORD started_ = 0;
    Pace pace_;
    std::unique_ptr<Job> job_;
};

}  // namespace tovan::engine
