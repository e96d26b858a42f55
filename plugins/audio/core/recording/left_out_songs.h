#pragma once

#include "plugins/framework/file_list_dialog.h"
#include "plugins/framework/run_texts.h"

namespace tovan::brantor {

/// The songs that a disc lacks: some were out of reach when the project was opened, some the check
/// of the files refuses, others change or vanish while they are recorded. Each counts once, however
/// often the disc should hold it.
class LeftOutSongs {
  public:
    explicit LeftOutSongs(const plugin::TaskHost& host) : host_(host) {}

    void clear();
    void add(std::u16string_view path, FileErrorType reason);
    /// A link to a folder, in the words in which it is told when the folder around it is added.
    void addLinkedFolder(std::u16string_view path);
    /// What the project holds and the list lacks.
    void addMissing(std::u16string_view path);
    bool empty() const { return songs_.empty(); }

    /// At the end of the check: whether the user goes on without them.
    bool ask();
    /// The same when there is nothing else to record, which the title says.
    void tell(std::u16string_view title);

    /// For the end of a recording: how many there are, and the first one's name.
    std::u16string summary() const;
    /// The one that was being recorded when that failed; empty when it was no song's fault.
    std::u16string lost() const;
    /// Whether some have changed that neither the question nor the summary has named.
    bool hasNews() const { return std::ssize(songs_) > std::max<std::ptrdiff_t>(asked_, 1); }
    void showNews() const;

  private:
    using Songs = std::vector<plugin::FileListDialog::File>;

    void add(std::u16string_view path, std::u16string reason);
    Songs changed() const { return {songs_.begin() + asked_, songs_.end()}; }

    const plugin::TaskHost& host_;
    Songs songs_;
    /// How many of them the check has refused.
    std::ptrdiff_t asked_ = 0;
};

}  // namespace tovan::brantor
