/*
 * Shows the texts, code and gap of one or several tracks and hands back edited copies.
 * OnInitDialog fills in what the tracks agree on and leaves the rest empty with a cue, mayApply
 * checks what was typed, and tracks reads the fields for each track. The tracks given at the start
 * stay unchanged, so agreeOn has the same answer throughout, and a field that was left empty can
 * be told from one that was emptied.
 */
#include "plugins/audio/dialogs/track_edit_dlg.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/controls/edit.h"
#include "platform/controls/up_down.h"
#include "platform/window/input.h"
#include "plugins/audio/resource_ids.h"

namespace tovan::brantor {
namespace {

constexpr std::pair<int, std::u16string TrackProperties::*> kSharedTexts[] = {
    {TrackEditDlg::kPerformer, &TrackProperties::performer},
    {TrackEditDlg::kComposer, &TrackProperties::composer}};

}  // namespace

TrackEditDlg::TrackEditDlg(const plugin::TaskHost& host, std::vector<TrackProperties> tracks,
                           bool doubleByteCdText)
    : EditPage(host, dialog::kTrackEdit, doubleByteCdText), tracks_(std::move(tracks)) {}

const MessageMap& TrackEditDlg::messages() const {
    static const MessageMap map{on<WM_INITDIALOG>(&TrackEditDlg::OnInitDialog)};
    return map;
}

void TrackEditDlg::OnInitDialog() {
    const auto item = [&](int id) { return GetDlgItem(hwnd(), id); };
    const bool isOne = tracks_.size() == 1;
    const bool hasPregap = !tracks_.empty() && tracks_.back().row != 0;
    for (const int id : {kName, kIsrc}) EnableWindow(item(id), isOne);
    for (const int id : {kPerformer, kComposer}) EnableWindow(item(id), !tracks_.empty());
    for (const int id : {kPregap, kPregapArrows}) EnableWindow(item(id), hasPregap);
    if (tracks_.empty()) return;

    const TrackProperties& first = tracks_.front();
    if (isOne) {
        SetDlgItemText(hwnd(), kName, first.name);
        SetDlgItemText(hwnd(), kIsrc, first.isrc);
    }
    const UpDown arrows(item(kPregapArrows));
    arrows.setBuddy(item(kPregap));
    arrows.setRange(0, TrackProperties::kLongestPregap);
    // The arrows get a position even where the gaps differ. This has to come before leaveOpen,
    // since up-down arrows may write their position into the buddy field.
    arrows.setPos(agreeOn(&TrackProperties::pregap) ? first.pregap : TrackProperties::kFirstPregap);

    const auto leaveOpen = [&](int id) {
        SetDlgItemText(hwnd(), id, u"");
        Edit(item(id)).setCue(skinText(u"audioTask.trackEdit.multipleValues.estr"));
    };
    if (!agreeOn(&TrackProperties::pregap)) leaveOpen(kPregap);
    for (const auto& [id, text] : kSharedTexts) {
        agreeOn(text) ? SetDlgItemText(hwnd(), id, first.*text) : leaveOpen(id);
    }
}

template <class Value>
bool TrackEditDlg::agreeOn(Value TrackProperties::*property) const {
    // Takes the first track as the measure, so the list must not be empty; each caller makes sure
    // of that first.
    return std::ranges::count(tracks_, tracks_.front().*property, property) == std::ssize(tracks_);
}

bool TrackEditDlg::mayApply() {
    const bool isPregapLeft =
        tracks_.empty() || (!agreeOn(&TrackProperties::pregap) && field(kPregap).empty());
    if (!isPregapLeft && !typedPregap())
        return refuse(kPregap, u"audioTask.trackEdit.message.invalidGap.estr");
    if (!isValidIsrc(code(kIsrc)))
        return refuse(kIsrc, u"audioTask.trackEdit.message.invalidISRC.estr");
    return mayKeepLetters({kName, kPerformer, kComposer});
}

std::optional<int> TrackEditDlg::typedPregap() const {
    const auto seconds = parseNumber(field(kPregap));
    const bool isValid = seconds && *seconds >= 0 && *seconds <= TrackProperties::kLongestPregap;
    return isValid ? seconds : std::nullopt;
}

std::vector<TrackProperties> TrackEditDlg::tracks() const {
    std::vector<TrackProperties> tracks;
    for (const TrackProperties& each : tracks_) tracks.push_back(edited(each));
    return tracks;
}

TrackProperties TrackEditDlg::edited(TrackProperties track) const {
    if (tracks_.size() == 1) {
        track.name = field(kName);
        if (isValidIsrc(code(kIsrc))) track.isrc = toUpper(code(kIsrc));
    }
    for (const auto& [id, text] : kSharedTexts) {
        // If two tracks both had the performer A and the field was emptied, both lose it. If they
        // had A and B and the field is still empty, each keeps its own.
        if (agreeOn(text) || !field(id).empty()) track.*text = field(id);
    }
    // A gap that cannot be read falls back to the track's own, and row 0 is passed over.
    if (track.row != 0) track.pregap = typedPregap().value_or(track.pregap);
    return track;
}

}  // namespace tovan::brantor
