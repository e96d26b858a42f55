/*
 * Fills a disc's label into one of two outside label programs over COM and has that program show
 * it. CreateDiscLabeler picks the program; its caller then fills the shared label_ and calls a
 * launch method, which creates the program's objects anew. A failing step throws its HRESULT, so
 * the steps after it are skipped, and launch() turns the failure into a log line. The call that
 * opens the window comes last, so a label that could not be filled completely is not shown.
 */
#include "launcher/hubapi/labels/disc_labeler.h"

#include "launcher/core/config/config.h"
#include "launcher/core/services.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/labels/label_programs.h"
#include "platform/base/path_text.h"
#include "platform/com/activation.h"

namespace tovan::launcher {
namespace {

template <class Interface>
ComPtr<Interface> create(const GUID& classId) {
    ComPtr<Interface> object;
    CheckError(CoCreateInstance(classId, &object));
    return object;
}

// Failures end here: work either throws an HRESULT or returns one, and both arrive in result.
// E_FAIL, for instance, is logged as 0x80004005. As launch returns nothing, its caller cannot tell
// that the label was not shown.
template <class Work>
void launch(Work work) {
    if (const HRESULT result = resultOf(work); FAILED(result)) {
        LogMessage(u"The label program failed: 0x%08X", result);
    }
}

class ZemboLabeler final : public DiscLabeler {
  public:
    // Looks only for the program's file, so asking does not start the program. Without a
    // configured folder the answer is no before the disk is looked at.
    bool IsInstalled() const override {
        const std::u16string folder = currentConfig()->GetLabelerInstallPath();
        return !folder.empty() && FileExists(joinPath(folder, u"Quorvel9.exe"));
    }

    void Launch() const override {
        launch([] { create<IZemboLabel>(kZemboLabelProgram); });
    }

    void LaunchData() const override {
        launch([&] {
            constexpr LONG kTopLevel = 1;
            const auto program = StartLabelProgram(IZemboLabel::kData);
            CheckError(program->SetField(IZemboLabel::kTitle, label_.title));
            CheckError(program->SetField(IZemboLabel::kDescription, label_.description));
            // This test also guards counts(), which takes a file count for granted.
            if (!label_.fileCount.empty())
                CheckError(program->SetField(IZemboLabel::kCounts, counts()));
            // The size goes in ahead of the track titles, at the same level, and so heads the
            // list.
            CheckError(program->AddLine(kTopLevel, FormatByteSize(label_.kilobytes)));
            for (const Track& track : label_.tracks)
                CheckError(program->AddLine(kTopLevel, track.title));
            CheckError(program->Show());
        });
    }

    void LaunchAudio() const override {
        launch([&] {
            const auto program = StartLabelProgram(IZemboLabel::kAudio);
            CheckError(program->SetField(IZemboLabel::kTitle, label_.title));
            CheckError(program->SetField(IZemboLabel::kArtist, label_.artist));
            for (const Track& track : label_.tracks)
                CheckError(program->AddTrack(track.title, track.seconds));
            CheckError(program->Show());
        });
    }

  private:
    static ComPtr<IZemboLabel> StartLabelProgram(IZemboLabel::Mode mode) {
        const auto program = create<IZemboLabel>(kZemboLabelProgram);
        CheckError(program->Begin(mode));
        return program;
    }

    // Joins both counts, folders first: "3 folders" and "12 files" give "3 folders, 12 files".
    // Without folders the file count stands alone, with no comma.
    std::u16string counts() const {
        if (label_.folderCount.empty()) return label_.fileCount;
        return format(u"%s, %s", label_.folderCount, label_.fileCount);
    }
};

class OskelLabeler final : public DiscLabeler {
  public:
    // Goes through the whole of start(), so the program really is started, and one that starts but
    // reports no version counts as missing.
    bool IsInstalled() const override {
        return SUCCEEDED(resultOf([] { start(); }));
    }

    void Launch() const override {
        launch([] { return start()->Launch(); });
    }

    void LaunchData() const override {
        launch([&] {
            const auto program = start();
            const auto data = create<IOskelDataLabel>(kOskelDataLabel);
            CheckError(data->put_Title(label_.title));
            CheckError(data->put_Description(label_.description));
            CheckError(data->put_Size(FormatByteSize(label_.kilobytes)));
            LONG line = 1;
            if (!label_.folderCount.empty()) CheckError(data->put_Line(line, label_.folderCount));
            if (!label_.fileCount.empty()) CheckError(data->put_Line(++line, label_.fileCount));
            for (const Track& track : label_.tracks)
                CheckError(data->put_Line(++line, track.title));
            CheckError(program->Open(data.get()));
        });
    }

    void LaunchAudio() const override {
        launch([&] {
            const auto program = start();
            const auto audio = create<IOskelAudioLabel>(kOskelAudioLabel);
            CheckError(audio->put_Title(label_.title));
            CheckError(audio->put_Artist(label_.artist));
            // The total is unsigned in Label, while a track's seconds are an int; the cast brings
            // both to the same type.
            CheckError(audio->put_Duration(FormatDuration(static_cast<int>(label_.seconds))));
            for (LONG number = 0; const Track& track : label_.tracks) {
                // Raises the number for the whole pass, from 0 to 1 for the first track. The two
                // calls below reuse it and so must stay after this one.
                CheckError(audio->put_TrackArtist(++number, track.artist));
                CheckError(audio->put_TrackTitle(number, track.title));
                CheckError(audio->put_TrackDuration(number, FormatDuration(track.seconds)));
            }
            CheckError(program->Open(audio.get()));
        });
    }

  private:
    static ComPtr<IOskelApplication> start() {
        const auto program = create<IOskelApplication>(kOskelApplication);
        CheckError(program->put_Client(u"Zembo.Mavelin"));
        BSTR version;
        CheckError(program->get_Version(&version));
        // An object that could be created is not enough. The throw makes IsInstalled answer false
        // and ends a launch before any label is made.
        if (version.empty()) throw E_FAIL;
        return program;
    }
};

}  // namespace

ref_ptr<DiscLabeler> CreateDiscLabeler() {
    const auto oskel = std::make_shared<OskelLabeler>();
    const auto companion = std::make_shared<ZemboLabeler>();
    // Asking Oskel's program starts it, so that comes last.
    if (companion->IsInstalled() &&
        (currentConfig()->GetLabelerPriority() || !oskel->IsInstalled())) {
        return companion;
    }
    return oskel;
}

}  // namespace tovan::launcher
