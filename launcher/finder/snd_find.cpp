#include "launcher/finder/snd_find.h"

#include <algorithm>

#include "engine/interfaces/simulated_drive.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/suite.h"
#include "launcher/finder/audio_mm_list_ctrl.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/shell/data_object.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<SndFind> sndFindFactory(u"sndFind");

constexpr int kLocationBox = 10002;
/// To itself, once the box has done with the user's choice.
constexpr UINT kLocationChosen = WM_USER + 11;

constexpr int kBoxTop = 4;
constexpr int kBoxMargin = 4;
constexpr int kBoxOpenHeight = 280;
constexpr int kListTop = 42;
constexpr int kTipMargin = 8;

ref_ptr<CAudioListCtrl> makeList(SndFindListener& owner) {
    if (theMediaManager) return std::make_shared<CAudioMMListCtrl>(owner);
    return std::make_shared<CAudioListCtrl>(owner);
}

bool isSimulated(std::u16string_view drivePath) {
    const auto drive = findDrive(*GetSuite().GetEngine(), drivePath);
    return isSet(drive.query<ISimulatedDriveQv>(), &ISimulatedDriveQv::get_Simulated);
}

}  // namespace

SndFind::~SndFind() {
    DestroyWindow(hwnd());
}

const MessageMap& SndFind::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&SndFind::OnCreate),
            on<WM_DESTROY>(&SndFind::OnDestroy),
            on<WM_SIZE>(&SndFind::OnSize),
            on<WM_SETFOCUS>(&SndFind::OnSetFocus),
            on<WM_SETFONT>(&SndFind::OnSetFont),

            onCommand(kLocationBox, CBN_SELCHANGE, &SndFind::OnBoxChanged),
            onCommand(kLocationBox, CBN_SELENDOK, &SndFind::OnBoxChosen),
            onCommand(kLocationBox, CBN_CLOSEUP, &SndFind::OnBoxClosed),
            onMessage(kLocationChosen, &SndFind::OnLocationChosen),

            onMessage(kFileActivated, &SndFind::OnFileActivated),
            onMessage(kFilesDragged, &SndFind::OnFilesDragged),
            onMessage(kFileMenuChosen, &SndFind::OnMenuChosen),
            onMessage(kFileSelectionChanged, &SndFind::OnSelectionChanged),
            onMessage(kDriveViewChanged, &SndFind::OnDriveViewChanged),
            reflectNotifications(),
        },
        XMLWindowImpl::messages());
    return map;
}

WNDCLASSEX& SndFind::windowClass() const {
    static WNDCLASSEX kind{.className = u"SndFind", .cursor = Cursor(SystemCursor::arrow)};
    return kind;
}

// Its parts

void SndFind::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLWindowImpl::ReadAttributes(attributes);
    if (const auto font = GetSkin()->findFont(attributes.GetString(u"font"))) {
        font_ = font->GetHFont();
    }
}

LRESULT SndFind::OnCreate() {
    list_ = makeList(*this);
    const LRESULT result = XMLWindowImpl::OnCreate();
    ModifyStyleEx(hwnd(), 0, WS_EX_CONTROLPARENT);
    createLocationBox();
    CreateList();
    tip_.Create(hwnd());
    if (bkgndColor_) tip_.setGround(*bkgndColor_);
    if (font_) OnSetFont(font_);
    layOut();
    return result;
}

void SndFind::createLocationBox() {
    box_ = ComboBox(CreateWindowEx({.className = u"COMBOBOX",
                                    .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | CBS_DROPDOWNLIST,
                                    .parent = hwnd(),
                                    .id = kLocationBox}));
    const std::u16string tip = LoadResString(text::kTipFinderLocation);
    GetToolTipWindow().addTool(TOOLINFO::of(box_, tip, hwnd()));
}

void SndFind::CreateList() {
    if (!list_->CreateListWindows(hwnd(), {})) return;
    list_->SetDragFormat(RegisterClipboardFormat(u"_SndFindDragItemFormat_"));
    if (bkgndColor_) {
        list_->view().setBkColor(*bkgndColor_);
        list_->innerList().view().setBkColor(*bkgndColor_);
    }

    // Where the skin has no icon, the desktop's stands.
    using enum FileListItem::Kind;
    static constexpr std::pair<FileListItem::Kind, std::u16string_view> kIcons[] = {
        {closedGroup, u"closedIcon"},
        {closedUnknownGroup, u"closedIcon"},
        {openGroup, u"openIcon"},
        {openUnknownGroup, u"openIcon"},
        {file, u"fileIcon"}};
    const XMLAttributeParser attributes(GetXMLNode());
    for (const auto& [kind, attribute] : kIcons) {
        const std::u16string name = attributes.GetString(attribute);
        const auto bitmap = name.empty() ? nullptr : GetSkin()->findBitmap(name);
        if (bitmap) list_->SetStateIcon(kind, Icon(bitmap->picture()));
    }
}

Answer SndFind::OnDestroy() {
    owner_ = nullptr;
    ShowWindow(tip_, Show::hide);
    return passOn();
}

LRESULT SndFind::OnSize() {
    const LRESULT result = XMLWindowImpl::OnSize();
    layOut();
    return result;
}

void SndFind::layOut() {
    const RECT client = GetClientRect(hwnd());
    MoveWindow(box_, {kBoxMargin, kBoxTop, client.right - kBoxMargin, kBoxOpenHeight});
    MoveWindow(*list_, {0, kListTop, client.right, std::max<LONG>(client.bottom, kListTop)});
    // Below what the list itself says.
    const ListView shown = list_->shownList().view();
    const auto row = shown.itemRect(0, LVIR_BOUNDS);
    const LONG rows = list_->showsNothing() && row ? row->height() : 0;
    const LONG top = kListTop + shown.header().wantedHeight() + rows + kTipMargin;
    tip_.place({kTipMargin, top}, client.right - 2 * kTipMargin);
}

void SndFind::OnSetFocus() {
    SetFocus(isKeyDown(VK_SHIFT) ? list_->shownList().hwnd() : box_.hwnd());
}

void SndFind::OnSetFont(const Font& font) {
    font_ = font;
    tip_.setFont(font_);
    for (const HWND window : {box_.hwnd(), list_->hwnd(), list_->innerList().hwnd()}) {
        SendMessage(window, WM_SETFONT, font_.handle().wparam(), true);
    }
}

// Loading and scanning

bool SndFind::LoadCache(const CachePaths& paths) {
    const bool loads = list_->LoadCache(paths);
    EnableWindow(box_, !loads);
    return loads;
}

void SndFind::stopLoading() {
    if (!list_->IsCacheLoading()) return;
    list_->library().stopLoading();
    list_->Refilter();
    OnCacheLoaded();
}

void SndFind::SetScanFolders(bool allFixedDrives, std::u16string_view folder) {
    MusicLibrary& library = list_->library();
    if (!library.ClearScanFolders()) return;
    library.AddScanFolder(allFixedDrives ? kFixedDrives : folder, kMusicPatterns);
}

void SndFind::OnCacheLoaded() {
    EnableWindow(box_, true);
    if (owner_) owner_->OnCacheLoaded();
    refreshStatusText();
}

void SndFind::OnScanStarted() {
    HideStatusText();
    if (owner_) owner_->OnScanStarted();
}

void SndFind::OnScanFinished(const ScanCounts& counts, bool anythingShown) {
    refreshStatusText();
    if (owner_) owner_->OnScanFinished(counts, anythingShown);
}

void SndFind::OnScanFoldersMissing() {
    if (owner_) owner_->OnScanFoldersMissing();
}

void SndFind::OnFilesChanged() {
    refreshStatusText();
    if (owner_) owner_->OnFilesChanged();
}

FileJudge SndFind::fileJudge() {
    return owner_ ? owner_->fileJudge() : [](FoundFileInfo& file) { file.accepted = true; };
}

void SndFind::OnProgress(FindProgress& progress) {
    if (owner_) owner_->OnProgress(progress);
}

void SndFind::OnPlaylistRefreshStarted() {
    HideStatusText();
    if (owner_) owner_->OnPlaylistRefreshStarted();
}

void SndFind::OnPlaylistRefreshFinished() {
    refreshStatusText();
    if (owner_) owner_->OnPlaylistRefreshFinished();
}

// The location

void SndFind::SetLocation(Location location) {
    list_->SetLocationInternal(location);
    selectLocationInBox();
    refreshStatusText();
    if (list_->IsCacheLoading()) return;
    notify(SFN_LOCATIONCHANGED);
    notify(SFN_SELECTIONCHANGED, {.counts = list_->GetSelectionCounts()});
}

bool SndFind::offersDrive(std::u16string_view path) {
    const auto drive = findDrive(*GetSuite().GetEngine(), path);
    return drive && (!isSimulated(path) || hasAudio(discIn(drive)));
}

void SndFind::FillLocationCombo() {
    box_.resetContent();
    const auto add = [&](Location location, std::u16string_view name) {
        box_.setItemData(box_.addString(name), static_cast<LPARAM>(location));
    };
    add(Location::allFiles, LoadResString(text::kLocationAllFiles));
    add(Location::artists, LoadResString(text::kLocationArtists));
    add(Location::albums, LoadResString(text::kLocationAlbums));
    if (list_->genres().exists()) add(Location::genres, LoadResString(text::kLocationGenres));
    add(Location::playlists, LoadResString(text::kLocationPlaylists));
    if (list_->showsDrives()) {
        for (const std::u16string& path : drivePaths(GetSuite().GetEngine())) {
            if (path.empty()) continue;
            if (offersDrive(path)) {
                add(CAudioListCtrl::LocationFromDrive(path[0]),
                    FormatMessage(LoadResString(text::kLocationDrive),
                                  {u"(" + driveName(GetSuite().GetEngine(), path) + u")"}));
            }
            if (isSimulated(path)) addImageChoice(path[0]);
            if (!list_->GetDriveLetter()) list_->setDriveLetter(path[0]);
        }
    }
    selectLocationInBox();
}

/// Nobody can put another disc into such a drive by hand. Its row has the drive's code, negated.
void SndFind::addImageChoice(char16_t letter) {
    const int row = box_.addString(LoadResString(hub_text::kChooseDiscImage) + u"…");
    box_.setItemData(row, -static_cast<LPARAM>(CAudioListCtrl::LocationFromDrive(letter)));
}

void SndFind::selectLocationInBox() {
    const Location location = GetLocation() == Location::drive
                                  ? CAudioListCtrl::LocationFromDrive(list_->GetDriveLetter())
                                  : GetLocation();
    for (int item = 0; item < box_.count(); ++item) {
        if (box_.itemData(item) == static_cast<LPARAM>(location)) box_.select(item);
    }
}

void SndFind::OnBoxChanged() {
    // The arrow keys only open it: passing an empty drive on the way would open its tray.
    if (!choicePending_) box_.showDropDown();
}

void SndFind::OnBoxChosen() {
    choicePending_ = true;
    PostMessage(hwnd(), kLocationChosen);
}

void SndFind::OnBoxClosed() {
    if (!choicePending_) selectLocationInBox();
}

void SndFind::OnLocationChosen() {
    choicePending_ = false;
    const LPARAM code = box_.itemData(box_.selected()).value_or(0);
    if (code > 0) SetLocation(static_cast<Location>(code));
    if (code >= 0) return;
    selectLocationInBox();
    notify(SFN_IMAGEWANTED,
           {.letter = CAudioListCtrl::DriveFromLocation(static_cast<Location>(-code))});
}

// The status

void SndFind::SetStatusText(std::u16string_view text, COLORREF color, Status which) {
    statusTexts_[which] = {std::u16string(text), color};
}

SndFind::Status SndFind::currentStatus() const {
    if (list_->IsCacheLoading()) return Status::loading;
    if (GetLocation() == Location::drive) return Status::emptyDrive;
    // A playlist may have outlasted its songs.
    if (!list_->knowsSongs()) return Status::noMusic;
    return GetLocation() == Location::playlists ? Status::noPlaylists : Status::allHidden;
}

void SndFind::UpdateStatusText(bool show) {
    const auto& [text, color] = statusTexts_[currentStatus()];
    tip_.SetText(text);
    tip_.setTextColor(color);
    layOut();
    ShowWindow(tip_, show ? Show::show : Show::hide);
}

void SndFind::refreshStatusText() {
    UpdateStatusText(list_->showsNothing() || list_->IsCacheLoading());
}

// From the list to the parent

template <class Record>
void SndFind::notify(NotifyCode<Record> code, Record record) {
    const auto id = static_cast<WPARAM>(GetDlgCtrlID(hwnd()));
    static_cast<NMHDR&>(record) = {hwnd(), id, code};
    SendMessage(GetParent(hwnd()), WM_NOTIFY, id,
                reinterpret_cast<LPARAM>(static_cast<NMHDR*>(&record)));
}

void SndFind::OnFileActivated(const MSG& message) {
    notify(SFN_ACTIVATED, {.path = *reinterpret_cast<const std::u16string*>(message.wparam)});
}

void SndFind::OnMenuChosen(const MSG& message) {
    notify(SFN_MENUCHOSEN, {.item = static_cast<FileMenuItem>(message.wparam)});
}

void SndFind::OnSelectionChanged(const MSG& message) {
    notify(SFN_SELECTIONCHANGED,
           {.counts = {static_cast<int>(message.wparam), static_cast<int>(message.lparam)}});
}

void SndFind::OnDriveViewChanged(const MSG& message) {
    notify(message.lparam ? SFN_DRIVEENTERED : SFN_DRIVELEFT,
           {.letter = static_cast<char16_t>(message.wparam)});
}

}  // namespace tovan::launcher
