#pragma once

#include "plugins/audio/core/tracks/song_state.h"
#include "plugins/framework/awaited_files.h"
#include "plugins/framework/file_account.h"
#include "plugins/framework/run_texts.h"

namespace tovan::brantor {

/// The songs that a disc lacks: some were out of reach when the project was opened, some the check
/// of the files refuses, others change or vanish while they are recorded. Each counts once, however
/// often the disc should hold it.
class LeftOutSongs {
  public:
    explicit LeftOutSongs(const plugin::TaskHost& host) : host_(host), awaited_(host) {}

    /// `known`: without those the user wants to record anyway.
    void begin(const std::vector<std::u16string>& known);
    /// For another look at the files of the same recording. What its user has answered still holds.
    void beginAgain();
    /// The same for one more of them. It is still to be added.
    void addKnown(const std::u16string& path) { known_.push_back(path); }
    /// The check has ended. What is added from here on has its place on the disc already, and what
    /// stands there is no good copy.
    void beginRecording() { isRecording_ = true; }
    void add(std::u16string_view path, FileErrorType reason);
    /// A link to a folder, in the words in which it is told when the folder around it is added.
    void addLinkedFolder(std::u16string_view path);
    /// What the project holds and the list lacks.
    void addMissing(const MissingSong& song);
    bool empty() const { return account_.count() == 0; }
    /// Whether the user wants these on the disc all the same, if there are any. They are asked
    /// about each once.
    bool mayBeDamaged(const std::vector<std::u16string>& songs);

    /// At the end of the check: whether the user goes on without what has been found. Nothing when
    /// some of it is back, so that all is to be looked at again.
    std::optional<bool> ask();
    /// There is nothing else to record, which the title says. Nothing begins after that by itself.
    void tell(std::u16string_view title) const;
    /// Whether some is back that they do without. Nothing when they have given up meanwhile.
    std::optional<bool> isAnyBack() { return awaited_.isAnyBack(); }
    /// Whether any of these answers was yes since the songs were looked at.
    bool wasAnyBack() const { return awaited_.wasAnyBack(); }

    /// For the end of a recording.
    std::u16string account() const;
    /// The songs that are on the disc as damaged as they were; empty for none.
    std::u16string damaged() const;
    struct Lost {
        std::u16string name;
        std::u16string why;
    };
    /// The one that was being recorded when that failed; without a name when it was no song's
    /// fault.
    const Lost& lost() const { return lost_; }

  private:
    plugin::FileAccount::Files found() const;

    const plugin::TaskHost& host_;
    std::vector<std::u16string> known_;
    plugin::FileAccount account_;
    plugin::AwaitedFiles awaited_;
    plugin::FileAccount::Files damaged_;
    bool isRecording_ = false;
    Lost lost_;
};

}  // namespace tovan::brantor
