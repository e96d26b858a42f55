#pragma once

#include <set>

#include "engine/interfaces/quillet_lib.h"
#include "plugins/framework/awaited_files.h"
#include "plugins/framework/file_account.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

/// What the Explain buttons bring back with CT_Explain.
enum ExplainCode : LONG { kExplainRecording = 1, kExplainFiles = 2, kExplainSpace = 3 };

/// Keeps account of every file that a run does not save, or not as it is. Whether there is anything
/// to save at all, it decides for all destinations, and it has the words for that.
class ProblemFiles {
  public:
    ProblemFiles(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task)
        : host_(host), task_(task), awaited_(host) {}

    /// For a new run.
    void clear();
    /// The project was found anew, and all that is in it is going to be checked anew. After a copy
    /// `hasBegun`, what was left out then and is not in there any more is still to be told.
    void lookAgain(bool hasBegun);
    /// For a new project.
    void forgetAgreed() { agreed_.clear(); }
    /// Its disk may be back before anybody has answered.
    void await(const std::u16string& path, plugin::AwaitedFiles::Place place) {
        awaited_.add(path, place);
    }
    /// The user will be asked about it, unless they have agreed to do without it, in this run or in
    /// an earlier one.
    void add(const std::u16string& path, std::u16string reason);
    /// The same for a folder of which the disc that is continued has something, and keeps it.
    void addRecorded(const std::u16string& path, std::u16string reason);
    void forgetUnasked();
    /// From here on nobody is asked: what is left out is told in the end.
    void stopAsking() { mayAsk_ = false; }
    /// Whether the run shall go on without those that were added; true when there are none. Where
    /// nothing else is left to save, it does not, and nobody is asked.
    bool ask();
    /// Whether some of what they were asked about is back. Then there is no answer, and the run
    /// looks at its files anew.
    bool isOutdated() const { return isOutdated_; }
    /// That, once.
    bool takeOutdated() { return std::exchange(isOutdated_, false); }
    /// Whether the user would not go on without some.
    bool isDeclined() const { return isDeclined_; }
    /// Those that were added are in the backup all the same, but have changed meanwhile.
    void distrust();
    void leaveOut(const std::u16string& path, std::u16string reason);
    /// The same for one whose place has another copy, which its user would rather keep.
    void keepCopy(const std::u16string& path, std::u16string reason);
    /// The disc that is continued keeps its earlier copy.
    void leaveAsItIs(const std::u16string& path, std::u16string reason) {
        asRecorded_.try_emplace(path, std::move(reason));
    }

    bool isAny() const { return count() > 0; }
    /// Whether its user wants it so, whatever is not saved.
    bool areKept() const;
    LONG count() const { return static_cast<LONG>(account_.count() + asRecorded_.size()); }
    /// Empty for none.
    std::u16string account() const;

    /// Whether files were found, and none of them is saved.
    bool isAll() const { return isAny() && bestCopy(account_) == Copy::none; }
    /// Whether one folder, which was left out, is the reason for all.
    bool areAllIn(const std::u16string& folder) const;
    /// Why a run that has nothing to save ends.
    plugin::Failure nothingToSave() const;

  private:
    using Copy = plugin::FileAccount::Copy;

    /// What the project gets by that account.
    Copy bestCopy(const plugin::FileAccount& account) const;
    /// Where the files of the project come from.
    std::vector<std::u16string> chosenFiles() const;
    struct Question {
        int one;
        int several;
    };
    /// Whether the user goes on without these, or has agreed to that before.
    bool mayDoWithout(plugin::FileAccount::Files files, const Question& question);
    std::u16string textOfRecorded() const;
    plugin::PluginHost wordsOfDisc() const;

    const plugin::TaskHost& host_;
    const ComPtr<Quillet::DataDiscTaskQv>& task_;
    plugin::FileAccount::Files unasked_;
    plugin::FileAccount::Files unaskedRecorded_;
    plugin::FileAccount account_;
    plugin::FileAccount::Files asRecorded_;
    std::set<std::u16string> kept_;
    /// With the reasons that were given.
    plugin::FileAccount::Files agreed_;
    plugin::AwaitedFiles awaited_;
    bool mayAsk_ = true;
    bool isOutdated_ = false;
    bool isDeclined_ = false;
};

enum class FileTarget {
    folder,
    disc,
    /// Without Joliet names.
    strictIsoDisc,
};
/// Every reason has one.
std::u16string FileErrorText(const plugin::PluginHost& host, FileErrorType reason,
                             FileTarget target);

}  // namespace tovan::ferrow
