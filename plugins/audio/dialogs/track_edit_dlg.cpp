#include "plugins/audio/dialogs/track_edit_dlg.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/controls/up_down.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"
#include "plugins/audio/resource_ids.h"

namespace tovan::brantor {
namespace {

/// Nothing where the tracks differ.
template <class Value>
std::optional<Value> common(std::span<const TrackProperties> tracks,
                            Value TrackProperties::*property) {
    const Value& first = tracks.front().*property;
    const bool same = std::ranges::count(tracks, first, property) == std::ssize(tracks);
    return same ? std::optional(first) : std::nullopt;
}

}  // namespace

const MessageMap& TrackEditDlg::SharedField::messages() const {
    static const MessageMap map{on<WM_LBUTTONDOWN>(&SharedField::OnLButtonDown),
                                on<WM_KEYDOWN>(&SharedField::OnKeyDown),
                                on<WM_KILLFOCUS>(&SharedField::OnKillFocus)};
    return map;
}

Answer TrackEditDlg::SharedField::OnLButtonDown() {
    if (GetWindowText(hwnd()) == placeholder_) {
        SetWindowText(hwnd(), u"");
        isClickedEmpty_ = true;
    }
    return passOn();
}

Answer TrackEditDlg::SharedField::OnKeyDown(int key) {
    if (key == VK_DELETE || key == VK_BACK) isClickedEmpty_ = false;
    return passOn();
}

Answer TrackEditDlg::SharedField::OnKillFocus() {
    const bool isUntouched = std::exchange(isClickedEmpty_, false) && GetWindowText(hwnd()).empty();
    if (isUntouched) SetWindowText(hwnd(), placeholder_);
    return passOn();
}

std::u16string TrackEditDlg::SharedField::text() const {
    const std::u16string text = GetWindowText(hwnd());
    return isClickedEmpty_ && text.empty() ? placeholder_ : std::u16string(trim(text));
}

TrackEditDlg::TrackEditDlg(const plugin::TaskHost& host, std::vector<TrackProperties> tracks,
                           bool doubleByteCdText)
    : EditPage(host, dialog::kTrackEdit, doubleByteCdText),
      tracks_(std::move(tracks)),
      multipleValues_(host.skinText(u"audioTask.trackEdit.multipleValues.estr")) {}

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

    if (isOne) {
        SetDlgItemText(hwnd(), kName, tracks_.front().name);
        SetDlgItemText(hwnd(), kIsrc, tracks_.front().isrc);
    }
    SetDlgItemText(hwnd(), kPerformer,
                   common(tracks_, &TrackProperties::performer).value_or(multipleValues_));
    SetDlgItemText(hwnd(), kComposer,
                   common(tracks_, &TrackProperties::composer).value_or(multipleValues_));

    const UpDown arrows(item(kPregapArrows));
    const auto pregap = common(tracks_, &TrackProperties::pregap);
    arrows.setBuddy(item(kPregap));
    arrows.setRange(0, TrackProperties::kLongestPregap);
    arrows.setPos(pregap.value_or(TrackProperties::kFirstPregap));
    if (!pregap) SetDlgItemText(hwnd(), kPregap, multipleValues_);

    performer_.subclass(item(kPerformer));
    composer_.subclass(item(kComposer));
    pregap_.subclass(item(kPregap));
}

bool TrackEditDlg::mayApply() {
    if (!isValidIsrc(field(kIsrc)))
        return refuse(kIsrc, u"audioTask.trackEdit.message.invalidISRC.estr");
    return mayKeepLetters({kName, kPerformer, kComposer});
}

std::vector<TrackProperties> TrackEditDlg::tracks() const {
    std::vector<TrackProperties> tracks;
    for (const TrackProperties& each : tracks_) tracks.push_back(edited(each));
    return tracks;
}

TrackProperties TrackEditDlg::edited(TrackProperties track) const {
    if (tracks_.size() == 1) {
        track.name = field(kName);
        if (isValidIsrc(field(kIsrc))) track.isrc = toUpper(field(kIsrc));
    }
    if (performer_.text() != multipleValues_) track.performer = performer_.text();
    if (composer_.text() != multipleValues_) track.composer = composer_.text();
    if (const auto seconds = parseNumber(pregap_.text())) {
        track.pregap = track.row == 0 ? TrackProperties::kFirstPregap
                                      : std::clamp(*seconds, 0, TrackProperties::kLongestPregap);
    }
    return track;
}

}  // namespace tovan::brantor
