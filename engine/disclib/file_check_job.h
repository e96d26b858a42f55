#pragma once

#include <functional>
#include <stop_token>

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
        /// Gets what is to be recorded, disc by disc: nothing where a loaded disc has it all.
        std::function<bool(Lists discs)> ended;
    };

    /// For discs that carry a text about their own files, which takes long to make and needs room.
    struct Listing {
        /// Called on another thread, while the files are checked. What it gives after a request to
        /// stop is not used.
        using Make = std::function<std::string(const FileList& files, const std::stop_token& stop)>;
        Make make;
        /// Gets the text of the first disc before the client hears of the end.
        std::function<void(std::string text)> take;
        /// The text about all of the given list, where an earlier check has made it.
        std::string known;
    };

    /// With a size in blocks the discs get lists of their own. Without it all goes on one, and its
    /// list is the given one unless something is left out. Files that were `checkedBefore` are not
    /// looked at again.
    FileCheckJob(std::shared_ptr<FileList> files, std::optional<std::uint32_t> blocksOfDisc,
                 Client client, Listing listing = {}, bool checkedBefore = false);

    HRESULT Start(Operation operation) override;
    HRESULT Poll() override;
    void Cancel() override;

  private:
    class Check;

    bool tellNews();

    const std::shared_ptr<FileList> files_;
    const Client client_;
    const std::function<void(std::string text)> takeText_;
    const std::shared_ptr<Check> check_;
    bool begun_ = false;
    bool cancelled_ = false;
    int percent_ = 0;
    int toldPercent_ = 0;
    DWORD toldAt_ = 0;
    /// What the client hears at the next poll.
    std::vector<Problem> news_;
    std::optional<BackgroundWork> work_;
};

}  // namespace tovan::engine
