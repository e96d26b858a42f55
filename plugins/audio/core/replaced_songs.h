#pragma once

#include "plugins/audio/core/adding/track_adding.h"
#include "plugins/framework/passing_question.h"

namespace tovan::brantor {

/// Songs of which a disc could have another file than the one that was added: somebody has edited
/// them, another file has their name, or only a copy is left. Only their user knows which one is
/// meant, so they are asked, and no song is exchanged for another without that. A question may be
/// open for long: its answer is carried out only if another look finds the same files, and else it
/// is asked about those that are there.
class ReplacedSongs {
  public:
    /// Hears which songs the disc does without.
    using Record = std::function<void(const ChosenSongs& leftOut)>;

    /// `changed` hears when files have been chosen anew, which a project keeps.
    ReplacedSongs(const plugin::TaskHost& host, TrackList& list, TrackAdding& adding,
                  std::function<void()> changed)
        : host_(host), list_(list), adding_(adding), changed_(std::move(changed)) {}

    /// Takes what is at their places now, in all rows.
    void use(const FoundSongs& songs);
    /// The list has become another project's, and no question about the last one matters any more.
    void beginProject() { ++project_; }
    /// For a project that was opened. Returns at once.
    void offer() { offer(0); }
    /// Before a recording, with a look at all files. `record` is not called when the user would
    /// rather not record.
    void settle(Record record) { settle(std::move(record), {}); }

  private:
    struct Question;
    static const Question kQuestions[];

    void offer(std::size_t question);
    void settle(Record record, FoundSongs leftOut);
    /// The same for whole folders: a disc has the one that is where its user has chosen it, but
    /// that may be another one by now.
    void settleFolders(const std::function<void()>& goOn);
    /// Puts the right files in their places.
    using Choice = void (TrackList::*)(const FoundSongs&);
    /// None for an answer that leaves all as it is.
    static Choice choiceBy(const Question& question, int answer);
    /// For the answer to a question about these songs, if that would still be about the same.
    void carryOut(Choice choice, const FoundSongs& songs,
                  const std::function<FoundSongs()>& present, const std::function<void()>& goOn);
    /// For the next question. Its user may put it off, and open another project meanwhile.
    plugin::PassingQuestion askWhile(const std::function<bool()>& isTrue) const;
    /// After a question that has gone by itself, unless its user has begun with something else.
    void askAnew(unsigned project, const std::function<void()>& ask) const;
    /// With its title, since recorders give many files the same names, and with the one that it
    /// gets if its user takes what has its place.
    std::u16string nameOf(const ChosenSong& song) const;
    /// With the last button, which is that of Enter, all stays as it is.
    int ask(const Question& question, const FoundSongs& songs, LONG buttons,
            const std::u16string& second) const;

    const plugin::TaskHost& host_;
    TrackList& list_;
    TrackAdding& adding_;
    const std::function<void()> changed_;
    /// Another one for each. It may get another file.
    unsigned project_ = 0;
};

}  // namespace tovan::brantor
