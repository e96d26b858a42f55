/*
 * Plants a false or impossible sentence in a running audio CD page and checks that
 * contradictions() reports it. The fixture starts the page in a chosen language, and expectFound()
 * swaps the sentence into a label, looks for the report and puts the old text back. The suite
 * stays up for the whole of a test, so each case has to leave the page as it found it, or the next
 * one would start with a fault already showing.
 */
#include "launcher/testing/contradictions.h"

#include <gmock/gmock.h>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "platform/base/text.h"
#include "plugins/audio/brantor_lib.h"
#include "plugins/testing/plugin_scene.h"

namespace tovan {
namespace {

using launcher::contradictions;
using testing::Contains;
using testing::IsEmpty;
using testing::StartsWith;

class Contradictions : public plugin::PluginScene {
  protected:
    explicit Contradictions(std::u16string language = u"ENU")
        : PluginScene({.plugin = kBrantor,
                       .task = brantor::kAudioCDTaskClass,
                       .language = std::move(language)}) {}

    // The fault is only the beginning of the report, so the rest of its wording may change freely.
    // The empty report at the end proves two things: the sentence alone caused the fault, and the
    // page is clean for the next case.
    void expectFound(std::u16string_view said, const std::string& fault) {
        const HWND label = control(u"actionType.stxt");
        const std::u16string truth = GetWindowText(label);
        SetWindowText(label, said);
        EXPECT_THAT(contradictions(), Contains(StartsWith(fault))) << toUtf8(said);
        SetWindowText(label, truth);
        EXPECT_THAT(contradictions(), IsEmpty());
    }
};

TEST_F(Contradictions, AreFoundInWhatIsSaid) {
    for (const auto& [said, fault] : std::initializer_list<std::pair<const char16_t*, const char*>>{
             {u"Saved in %1", "not finished"},
             {u"“” was left out", "not finished"},
             {u"It was not found..\nTry again", "not finished"},
             {u"1 tracks", "one of many"},
             {u"Your disc is ready", "of a disc"},
             {u"What is in the drive", "of a disc"},
             {u"Drop music, folders or playlists here", "said twice"},
             {u"3 tracks ready to record", "counts more"},
             {u"Press “Search” to begin", "names a button"},
             {u"0:12 left", "time left"}}) {
        expectFound(said, fault);
    }
}

TEST_F(Contradictions, AreFoundBetweenPromisesAndWhatDeniesThem) {
    for (const auto& [denied, promised] :
         {std::pair(u"4:08 too much", u"1 track ready to record"),
          std::pair(u"The disc image ~/a.iso is not there any more.", u"Ready"),
          std::pair(u"“a.iso” could not be read, because its disk was disconnected.", u"Ready")}) {
        // The denial stays when expectFound() puts the other label back. Its empty report
        // therefore also shows that a denial alone is no contradiction, only the pair is.
        SetWindowText(control(u"mediaStatus.stxt"), denied);
        expectFound(promised, "promised and denied");
    }
}

TEST_F(Contradictions, AreFoundBetweenWhatIsSaidAndWhatIs) {
    launcher::HubCompletePane& result = ui().completePane();
    result.put_Text(u"Your disc image is ready.\nSaved as ~/nowhere/Mix.iso");
    // The pane is shown for the check and hidden again after it. The fault lies in the path, since
    // no such file was made.
    result.Show(true);
    EXPECT_THAT(contradictions(), Contains(StartsWith("not there")));
    result.Show(false);
}

struct ContradictionsInGerman : Contradictions {
    ContradictionsInGerman() : Contradictions(u"DEU") {}
};

TEST_F(ContradictionsInGerman, AreFoundInEnglish) {
    expectFound(u"Choose a folder for the files", "in English");
}

}  // namespace
}  // namespace tovan
