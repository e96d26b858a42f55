#pragma once

#include <functional>

#include "engine/disclib/disc_jobs.h"

namespace tovan::engine {

/// Saves tracks of a disc as files, one after the other.
class TracksToFilesJob : public Job {
  public:
    struct Track {
        /// What the client calls it.
        LONG id = 0;
        /// On the disc, from 1.
        int number = 0;
        std::uint32_t blocks = 0;
        EncoderChoice choice;
        AudioTags tags;
    };
    /// Who is asked and told. All but the first question come out of Poll().
    struct Client {
        /// Where a track goes, now that its turn has come.
        std::function<std::u16string(LONG id)> path;
        std::function<void(LONG id)> begun;
        std::function<void(LONG id)> saved;
    };

    TracksToFilesJob(std::shared_ptr<Drive> source, std::vector<Track> tracks, Client client);

    HRESULT Start(Operation operation) override;
    HRESULT Poll() override;
    void Cancel() override;

  private:
    HRESULT startNext();
    void follow();

    const std::shared_ptr<Drive> source_;
    const std::vector<Track> tracks_;
    const Client client_;
    std::size_t current_ = 0;
    std::uint32_t blocksBefore_ = 0;
    bool isNew_ = false;
    bool cancelled_ = false;
    DWORD started_ = 0;
    std::unique_ptr<Job> job_;
};

}  // namespace tovan::engine
