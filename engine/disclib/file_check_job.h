#pragma once

#include <atomic>
#include <functional>
#include <future>
#include <mutex>
#include <unordered_map>

#include "engine/disclib/file_list.h"
#include "engine/disclib/job.h"

namespace tovan::engine {

/// Looks whether all files of a list can still be read before a disc is begun, and spreads them
/// over several discs if need be. What has a problem is left out.
class FileCheckJob : public Job {
  public:
    using Lists = std::vector<std::shared_ptr<FileList>>;

    struct Problem {
        FileErrorType reason{};
        std::u16string mediaPath;
        recorder::CatalogEntry file;
    };

    /// Who is told what goes on. All are called out of poll(); those that answer can cancel by a
    /// true one.
    struct Client {
        std::function<void()> begun;
        std::function<bool(int percent)> progress;
        std::function<bool(const Problem& problem)> problem;
        /// Gets what is to be recorded, disc by disc.
        std::function<bool(Lists discs)> ended;
    };

    /// With a size in blocks the discs get lists of their own. Without it all goes on one, and its
    /// list is the given one unless something is left out.
    FileCheckJob(std::shared_ptr<FileList> files, std::optional<std::uint32_t> blocksOfDisc,
                 Client client);
    ~FileCheckJob() override;

    HRESULT start(Operation operation) override;
    HRESULT poll() override;
    void cancel() override { cancelled_ = true; }

  private:
    void run();
    void look(const std::u16string& folder, std::uint32_t total);
    std::optional<FileErrorType> problemOf(const std::u16string& source);
    void report(Problem problem);
    bool tellNews();

    const std::shared_ptr<FileList> files_;
    const std::optional<std::uint32_t> blocksOfDisc_;
    const Client client_;
    bool begun_ = false;
    int toldPercent_ = 0;

    // Of the working thread, until it is done.
    std::vector<std::u16string> unreadable_;
    std::uint32_t looked_ = 0;
    /// What the host calls the folders that the files come from.
    std::unordered_map<std::u16string, std::string> hostFolders_;
    Lists discs_;

    std::atomic<int> percent_ = 0;
    std::atomic<bool> cancelled_ = false;
    std::mutex changing_;
    std::vector<Problem> news_;
    std::future<HRESULT> work_;
};

}  // namespace tovan::engine
