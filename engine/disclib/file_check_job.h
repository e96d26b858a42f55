#pragma once

#include <functional>
#include <unordered_map>

#include "engine/disclib/file_list.h"
#include "engine/disclib/job.h"
#include "platform/window/background_work.h"

namespace tovan::engine {

/// Checks whether all files of a list can still be read before a disc is begun, and spreads them
/// over several discs if need be. What has a problem is left out, and told like all that the list
/// has left out before.
class FileCheckJob : public Job {
  public:
    using Lists = std::vector<std::shared_ptr<FileList>>;

    using Problem = FileProblem;

    /// Who is told what goes on. All are called out of Poll(); those that answer can cancel by a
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

    HRESULT Start(Operation operation) override;
    HRESULT Poll() override;
    void Cancel() override;

  private:
    using Owner = BackgroundWork::Owner;

    // On the working thread
    void run(Owner& owner);
    void scan(Owner& owner, const std::u16string& folder, std::uint32_t total);
    std::optional<FileErrorType> problemOf(const recorder::CatalogEntry& entry);
    void report(Owner& owner, Problem problem);

    bool tellNews();

    const std::shared_ptr<FileList> files_;
    const std::optional<std::uint32_t> blocksOfDisc_;
    const Client client_;
    bool begun_ = false;
    bool cancelled_ = false;
    int percent_ = 0;
    int toldPercent_ = 0;
    /// What the client hears at the next poll.
    std::vector<Problem> news_;

    // Of the working thread, until it is done.
    std::vector<std::u16string> unreadable_;
    std::uint32_t scanned_ = 0;
    /// What the host calls the folders that the files come from.
    std::unordered_map<std::u16string, std::string> hostFolders_;
    Lists discs_;

    std::optional<BackgroundWork> work_;
};

}  // namespace tovan::engine
