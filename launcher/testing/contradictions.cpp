/*
 * Looks for statements on the screen that cannot all be true, or that no user should read. A Sight
 * first collects the words, lists and gauges of the visible windows; then each rule in a table
 * goes over it and returns the texts that break it, none if all is well. The rules also ask the
 * windows, the current task and the suite for their present state, so the suite must be running
 * and the windows must still exist while they work.
 */
#include "launcher/testing/contradictions.h"

#include <algorithm>
#include <map>
#include <optional>
#include <regex>
#include <set>

#include "engine/interfaces/simulated_drive.h"
#include "launcher/core/config/config.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubcontrols/bit_budget.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/string_ids.h"
#include "launcher/testing/program_texts.h"
#include "platform/base/text.h"
#include "platform/controls/list_view.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"
#include "platform/system/volumes.h"
#include "platform/window/window.h"
#include "platform/window/window_list.h"

namespace tovan::launcher {
namespace {

using Findings = std::vector<std::string>;

/// What the program says in a window, without the lists and fields of what its user has.
struct Text {
    HWND window;
    // In UTF-8, without the mark of the accelerator, and not empty.
    std::string words;
    bool isButton = false;
};

/// What is before the user, and what the program is doing.
struct Sight {
    // The fields below have their initial values before this body runs, so the search only has to
    // fill the vectors.
    Sight() {
        // The titles of frames stand in their labels as well.
        for (const HWND window : topLevelWindows()) {
            if (IsWindowVisible(window)) lookInto(window);
        }
    }

    // The label has to match as a whole, and a button that is shown but disabled doesn't count.
    bool offers(std::string_view button) const {
        return std::ranges::any_of(texts, [&](const Text& text) {
            return text.isButton && text.words == button && IsWindowEnabled(text.window);
        });
    }

    std::vector<Text> texts;
    std::vector<ListView> lists;
    // Not owned: each belongs to its window and is good only as long as that.
    std::vector<const BitBudget*> gauges;
    TaskMgr& tasks = *GetSuite().GetTaskMgr();
    /// None on the pages of the launcher itself.
    const HubTaskUI* const task = tasks.GetCurrentTaskUI();

  private:
    // A hidden window is left out together with all that is inside it.
    void lookInto(HWND window) {
        for (HWND child = GetFirstChild(window); child; child = GetNextSibling(child)) {
            if (IsWindowVisible(child)) look(child);
        }
    }
    // Sorts one window by its class. Only buttons and labels give their words, so the contents of
    // edit fields and lists stay out.
    void look(HWND window) {
        const std::u16string kind = toLower(GetClassName(window));
        if (kind == u"syslistview32") lists.emplace_back(window);
        if (const auto* const gauge = CWindowImpl::of<BitBudget>(window)) gauges.push_back(gauge);
        const bool isButton = kind == u"button" || kind == u"tovanpushbutton";
        // Sentences name a button as the user sees it, so "&Cancel" has to become "Cancel" before
        // the two are compared.
        std::string words = toUtf8(StripMenuAccelerator(GetWindowText(window)));
        if (!words.empty() && (isButton || kind == u"static" || kind == u"tovanstatictext"))
            texts.push_back({window, std::move(words), isButton});
        // Goes on inside whatever the kind, as labels and buttons can lie in panes at any depth.
        lookInto(window);
    }
};

template <class Condition>
Findings textsOf(const Sight& sight, const Condition& holds) {
    Findings found;
    for (const Text& text : sight.texts) {
        if (holds(text)) found.push_back(text.words);
    }
    return found;
}

template <class Condition>
Findings textsThat(const Sight& sight, const Condition& holds) {
    return textsOf(sight, [&](const Text& text) { return holds(text.words); });
}

Findings textsLike(const Sight& sight, const std::regex& pattern) {
    return textsThat(sight, [&](const auto& words) { return std::regex_search(words, pattern); });
}

/// Files and folders, as results name them, in its first group.
const std::regex& anyPath() {
    // The shortest match that is followed by the end of a sentence, a line or the text. In "Saved
    // as /a/x.iso. Done" the first dot has no space behind it, so the path goes on to "/a/x.iso"
    // and leaves out the full stop.
    static const std::regex kPath("(?:^|\\s)(~?/[^\n]*?)(?=\\. |\\.?\n|\\.?$)");
    return kPath;
}

Findings unfinishedTexts(const Sight& sight) {
    // Finds placeholders that nobody filled in, quotes and brackets around nothing, and
    // punctuation that collided when texts were joined. "Working.. " with two dots is found,
    // "Working... " with three is not.
    static const std::regex kUnfinished(
        R"(%\d|%[sdun]\b|“”|„“|\(\)|[^.]\.\.\s|[,;:!?]\.(\s|$)|,,|\s,)");
    return textsLike(sight, kUnfinished);
}

Findings onesOfMany(const Sight& sight) {
    // The character before the 1 must not belong to a longer number, so "21 files" and "0:1
    // minutes" pass. One word may stand between, as in "1 audio tracks".
    static const std::regex kOneOfMany(
        "(^|[^0-9.,:])1 (\\w+ )?(tracks|files|folders|discs|images|items|schedules|tasks|copies|"
        "minutes|hours|days|seconds|Dateien|Einträge|Discs|Ordnern|Minuten|Stunden|Tage|Sekunden)"
        "\\b");
    return textsLike(sight, kOneOfMany);
}

/// Above a list that has only one row.
Findings manyAboveOne(const Sight& sight) {
    static const std::regex kSeveral("^(These|Diese (Dateien|Ordner|Elemente|Einträge))\\b");
    // Only a list in the same dialog counts, since one elsewhere says nothing about this sentence.
    return textsOf(sight, [&](const Text& text) {
        const HWND box = GetTopLevelWindow(text.window);
        return GetClassName(box) == u"#32770" && std::regex_search(text.words, kSeveral) &&
               std::ranges::any_of(sight.lists, [&](const ListView& list) {
                   return GetTopLevelWindow(list) == box && list.itemCount() == 1;
               });
    });
}

Findings englishTexts(const Sight& sight) {
    const std::u16string language = GetSuite().GetConfig()->GetBuildLang();
    // The English texts are the measure here, so an English program has nothing to be compared
    // with.
    if (language == u"ENU") return {};
    static const TellingWords english(ProgramTexts(u"ENU").all(), ProgramTexts(language).all());
    // A folder keeps the name that it once got in another language.
    return textsThat(sight, [&](const std::string& words) {
        return !english.findIn(fromUtf8(std::regex_replace(words, anyPath(), ""))).empty();
    });
}

/// Nobody has a recorder then, not even one that is unplugged.
bool hasOnlyImages() {
    const auto engine = GetSuite().GetEngine();
    const auto drives = drivePaths(engine);
    // One drive exactly. This also rules out an empty list, on which front() below would be
    // undefined.
    if (drives.size() != 1) return false;
    for (char16_t letter = u'A'; letter <= u'Z'; ++letter) {
        // Drives that are unplugged still keep a letter, so each of the 26 is asked for.
        if (unpluggedUnit(std::u16string{letter, u':'})) return false;
    }
    const auto drive = findDrive(*engine, drives.front()).query<ISimulatedDriveQv>();
    return isSet(drive, &ISimulatedDriveQv::get_Simulated);
}

// Kept for each language, so that its texts are loaded only once. The reference stays good when
// other languages are added, because a std::map doesn't move its elements.
const TellingWords& wordsOfRealDiscs(const std::u16string& language) {
    static std::map<std::u16string, TellingWords> known;
    const auto found = known.find(language);
    if (found != known.end()) return found->second;
    const ProgramTexts texts(language);
    return known.emplace(language, TellingWords(texts.ofRealDiscs, texts.others)).first->second;
}

/// Without a recorder, discs are image files.
Findings textsOfRealDiscs(const Sight& sight) {
    if (!hasOnlyImages()) return {};
    // These phrases are for the main windows alone. A text in a dialog is found only by the words
    // that tell of real discs.
    static const std::regex kDrives(
        "(in|into|the|this|your|other) (drive|tray)\\b|on the disc\\b|[Ii]nsert\\b|[Bb]lank "
        "disc\\b|"
        "(im|ins|das|dieses|andere) Laufwerk\\b|auf der Disc\\b|\\beinlegen\\b|[Ll]eere Disc\\b");
    const TellingWords& telling = wordsOfRealDiscs(GetSuite().GetConfig()->GetBuildLang());
    Findings found;
    for (const Text& text : sight.texts) {
        // Options and other dialogs are also for recorders to come.
        const bool isOfDialog = GetClassName(GetTopLevelWindow(text.window)) == u"#32770";
        if ((!isOfDialog && std::regex_search(text.words, kDrives)) ||
            !telling.findIn(fromUtf8(text.words)).empty())
            found.push_back(text.words);
    }
    return found;
}

Findings repeatedSentences(const Sight& sight) {
    // Lines are compared within one top-level window, so two windows may say the same.
    std::set<std::pair<HWND, std::u16string>> seen;
    Findings found;
    for (const Text& text : sight.texts) {
        // Those with a picture have their tip for a name.
        if (text.isButton) continue;
        const std::u16string words = fromUtf8(text.words);
        for (const std::u16string_view line : split(words, u"\r\n")) {
            // Fewer than four spaces means at most four words, such as a title or a file's name,
            // which may well appear twice. Empty lines pass for the same reason.
            const bool isName = std::ranges::count(line, u' ') < 4;
            const bool isNew = seen.emplace(GetTopLevelWindow(text.window), line).second;
            if (!isName && !isNew) found.push_back(toUtf8(line));
        }
    }
    return found;
}

Findings deadInvitations(const Sight& sight) {
    // The name is in quotes of either language or is a bare word with a capital. The lookahead
    // leaves out keys such as F5 or Esc, which are no buttons.
    static const std::regex kInvitation(
        "(?:\\b[Pp]ress|[Dd]rücken Sie) "
        "(?:“([^”]+)”|„([^“]+)“|(?!F\\d|Esc|Enter|Ctrl)([A-Z]\\w+))");
    return textsThat(sight, [&](const std::string& words) {
        std::smatch named;
        if (!std::regex_search(words, named, kInvitation)) return false;
        // Just one of the three groups has matched and the others are empty, so joining them gives
        // the name.
        return !sight.offers(named[1].str() + named[2].str() + named[3].str());
    });
}

/// The question before a project goes must be about the one that the title names.
Findings otherProjects(const Sight& sight) {
    const std::u16string question = LoadResString(text::kAskSaveProject);
    const std::size_t insert = question.find(u"%1");
    const std::u16string_view before = std::u16string_view(question).substr(0, insert);
    const std::u16string_view behind = std::u16string_view(question).substr(insert + 2);
    const std::u16string title = GetWindowText(GetSuite().GetMainWindow());
    return textsThat(sight, [&](const std::string& words) {
        const std::u16string shown = fromUtf8(words);
        // The words around the placeholder tell whether this is the question at all; what lies
        // between them is the name that it shows.
        if (!shown.starts_with(before) || !shown.ends_with(behind)) return false;
        const std::u16string name =
            shown.substr(before.size(), shown.size() - before.size() - behind.size());
        // Only the part behind the last slash is compared, "b" for "/a/b". Without a slash, rfind
        // gives npos, and adding 1 wraps to 0, so the whole name is kept.
        return title.find(name.substr(name.rfind(u'/') + 1)) == title.npos;
    });
}

/// What one place denies, another must not promise.
Findings brokenPromises(const Sight& sight) {
    // Each pair has the denial first, then the promise that must not be on the screen with it,
    // even in another window. The second promise has to be the whole text, as "Ready" also begins
    // harmless sentences.
    static const std::pair<std::regex, std::regex> kDenials[] = {
        {std::regex("\\d.* (too much|zu viel)"), std::regex("ready to record|bereit zum Brennen")},
        {std::regex("disc image .+ is not there any more|because its disk was disconnected|"
                    "Disc-Abbild .+ ist nicht mehr da|weil der Datenträger getrennt wurde"),
         std::regex("^(Ready|Bereit)$")}};
    Findings found;
    for (const auto& [denial, promise] : kDenials) {
        // The promise is what gets reported, because the denial is taken for the truth.
        if (!textsLike(sight, denial).empty())
            std::ranges::move(textsLike(sight, promise), std::back_inserter(found));
    }
    return found;
}

Findings silentRefusals(const Sight& sight) {
    const HWND button = GetDlgItem(GetFirstChild(GetSuite().GetMainWindow()), command::kAction);
    // A missing button counts as not visible, so nothing is refused then.
    const bool isRefused = IsWindowVisible(button) && !IsWindowEnabled(button);
    // Without a task there is no status that could explain, so a disabled button on such a page is
    // reported too.
    const bool isTold = sight.task && !sight.task->GetString(TPST_ActionStatus).empty();
    return isRefused && !isTold ? Findings{toUtf8(GetWindowText(button))} : Findings();
}

/// There can be more: what lies in the folder of another row counts with that.
Findings missingRows(const Sight& sight) {
    static const std::regex kReady("^(\\d+) .*(ready to record|bereit zum Brennen)");
    if (sight.lists.empty()) return {};
    return textsThat(sight, [&](const std::string& words) {
        std::smatch ready;
        // One list with enough rows will do. For "12 files ready to record", lists of 3 and 12
        // rows pass, while 3 and 11 are reported.
        return std::regex_search(words, ready, kReady) &&
               std::ranges::none_of(sight.lists, [&](const ListView& list) {
                   return list.itemCount() >= std::stoi(ready[1]);
               });
    });
}

/// Nobody knows how long a run will take that stands still, and none is left of one that is over.
Findings timesAtRest(const Sight& sight) {
    static const std::regex kTimeLeft("(^|\n)((\\d+:)+\\d\\d left|Noch (\\d+:)+\\d\\d)");
    // A run that waits for an answer stands still, although its pane is shown.
    const bool isMoving = sight.task && sight.task->progressPane().isShown() &&
                          !sight.task->progressPane().awaitsAnswer();
    return isMoving ? Findings() : textsLike(sight, kTimeLeft);
}

Findings silentQuestions(const Sight& sight) {
    if (!sight.task || !sight.tasks.news().asks(sight.task->Get()->guid)) return {};
    const HubProgressPane& run = sight.task->progressPane();
    // The news know of a question while the pane still shows the run as going on. The step that it
    // displays is reported.
    return run.isShown() && !run.awaitsAnswer() ? Findings{toUtf8(run.step())} : Findings();
}

/// Beside Cancel, it would read as what that does.
Findings plansBesideCancel(const Sight& sight) {
    if (!sight.task || !sight.task->progressPane().coversTask()) return {};
    const std::string plan = toUtf8(sight.task->GetString(TPST_ActionStatus));
    // An empty plan matches nothing, because empty texts are never collected.
    return textsThat(sight, [&](const auto& words) { return words == plan; });
}

Findings roomOnFullDiscs(const Sight& sight) {
    // Skips zeros and colons and then needs another digit, so "0:00 free" is no room but "0:05
    // free" is. The room may come first or after a comma, as in "700 MB used, 12 MB free".
    static const std::regex kRoom("(^|, )[0:]*[1-9][^,]* (free|frei)");
    const bool isFull = std::ranges::any_of(
        sight.gauges, [](const BitBudget* gauge) { return gauge->percent() >= 100; });
    return isFull ? textsLike(sight, kRoom) : Findings();
}

/// Only what was made takes room.
Findings roomOfMissingImages(const Sight& sight) {
    // A label of this form stands for an image that was still to be made; after a failure it
    // doesn't exist, so nothing can be used in it.
    static const std::regex kNewImage("^(New .+ image|Neues .+-Abbild)$");
    static const std::regex kRoom("\\d.* (used|belegt), ");
    const bool hasFailed = sight.task && sight.task->outcome() == Outcome::failed;
    return hasFailed && !textsLike(sight, kNewImage).empty() ? textsLike(sight, kRoom) : Findings();
}

/// What its user does with a result later is their affair.
bool hasJustEnded(const Sight& sight) {
    // In milliseconds, as GetTickCount() counts them.
    constexpr DWORD kMoment = 1'000;
    return std::ranges::any_of(sight.tasks.news().items(), [&](const TaskNews::Item& item) {
        // Uses the task without a test, so callers must have made sure that there is one.
        return item.task == sight.task->Get()->guid && item.kind == TaskNews::Kind::result &&
               GetTickCount() - item.since < kMoment;
    });
}

Findings lostResults(const Sight& sight) {
    const bool isComplete = sight.task && sight.task->outcome() == Outcome::complete;
    if (!isComplete || !hasJustEnded(sight)) return {};
    // Kept in a variable of its own, because the iterators below point into it.
    const std::string text = toUtf8(sight.task->completePane().GetString(complete_prop::kText));
    Findings found;
    for (std::sregex_iterator path(text.begin(), text.end(), anyPath()), end; path != end; ++path) {
        const std::string shown = (*path)[1];
        if (!GetFileAttributes(pathFromShown(fromUtf8(shown)))) found.push_back(shown);
    }
    return found;
}

Findings emptyResults(const Sight& sight) {
    const auto outcome = sight.task ? sight.task->outcome() : std::nullopt;
    if (!outcome) return {};
    // An outcome other than failure has its text on the pane for complete tasks.
    const std::u16string text = outcome == Outcome::failed
                                    ? sight.task->errorPane().GetString(error_prop::kText)
                                    : sight.task->completePane().GetString(complete_prop::kText);
    // There are no words to quote, so a fixed one stands in for them.
    return text.empty() ? Findings{"a result"} : Findings();
}

Findings questionsWithoutChoice(const Sight& sight) {
    Findings found;
    for (const Text& question : sight.texts) {
        const HWND box = GetTopLevelWindow(question.window);
        if (GetClassName(box) != u"#32770" || !question.words.ends_with('?')) continue;
        // Buttons without a label were never collected and don't count as a choice.
        const auto choices = std::ranges::count_if(sight.texts, [&](const Text& text) {
            return text.isButton && GetTopLevelWindow(text.window) == box;
        });
        if (choices < 2) found.push_back(question.words);
    }
    return found;
}

// The name goes in front of each text that the function returns, so it should read well before a
// colon.
struct Rule {
    const char* name;
    Findings (*broken)(const Sight&);
};
// Findings are reported in this order. A new rule needs its function and a row here.
constexpr Rule kRules[] = {
    {"not finished", unfinishedTexts},
    {"one of many", onesOfMany},
    {"speaks of several", manyAboveOne},
    {"in English", englishTexts},
    {"of a disc, but there are only images", textsOfRealDiscs},
    {"said twice", repeatedSentences},
    {"names a button that nobody can press", deadInvitations},
    {"not the project of the title", otherProjects},
    {"promised and denied", brokenPromises},
    {"refused without a word", silentRefusals},
    {"counts more than there is", missingRows},
    {"time left of nothing", timesAtRest},
    {"goes on beside its question", silentQuestions},
    {"would come after Cancel", plansBesideCancel},
    {"room beside a full ring", roomOnFullDiscs},
    {"takes room, but was not made", roomOfMissingImages},
    {"not there", lostResults},
    {"says nothing", emptyResults},
    {"no choice", questionsWithoutChoice},
};

}  // namespace

std::vector<std::string> contradictions() {
    // Taken once, so that all rules judge the same texts.
    const Sight sight;
    Findings all;
    for (const Rule& rule : kRules) {
        for (const std::string& each : rule.broken(sight))
            all.push_back(std::string(rule.name) + ": " + each);
    }
    return all;
}

}  // namespace tovan::launcher
