#include "launcher/dialogs/options/advanced_opt_dlg.h"

#include "engine/interfaces/simulated_drive.h"
#include "launcher/core/config/config.h"
#include "launcher/core/engine_values.h"
#include "launcher/dialogs/control_helpers.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/controls/edit.h"

namespace tovan::launcher {
namespace {

using Drive = Ostrel::IDriveQv4;
using Disc = Ostrel::IDiscQv3;

enum AdvancedControl {
    kSuppressAutoPlay = 109,
    kOverburn = 110,
    kAmount = 111,
    kAmountText = 112,
    kCache = 113,
    kDrives = 119,
    kDisc = 173,
    kTestNote = 174,
    kTest = 176,
    kTestStatus = 177,
    kCacheLabel = 180,
    kNoSpeedsNote = 181,
    kSpeedFrame = 182,
    kAdvancedFrame = 183,
    kDrivesLabel = 184,
};

struct SpeedList {
    DisplayMediaSpeedsType kind;
    int list;
    int label;
};
constexpr SpeedList kSpeedLists[] = {
    {DST_CD, 115, 135}, {DST_DVD, 117, 116}, {DST_BD, 172, 171}, {DST_HD, 179, 178}};

constexpr LONG kBelowRows = 14;
constexpr int kCacheSizes[] = {32, 64, 128, 256, 512, 1024, 2048};
constexpr int kBytesPerCacheUnit = 38400;
constexpr int kMostOverburnSectors = 10000;
constexpr int kKilobytesPerSector = 2;
constexpr int kSectorsPerSecond = 75;

/// Its discs are images, which are made as fast as the hard disk allows, and without its buffer.
bool isSimulated(const ComPtr<Ostrel::IDriveQv>& drive) {
    return isSet(drive.query<ISimulatedDriveQv>(), &ISimulatedDriveQv::get_Simulated);
}

bool hasSpeedsFor(const ComPtr<Ostrel::IDriveQv>& recorder, DisplayMediaSpeedsType kind) {
    if (isSimulated(recorder)) return false;
    const auto drive = recorder.query<Drive>();
    if (kind == DST_DVD) return isSet(drive, &Drive::get_DVDRecorder);
    if (kind == DST_HD) return isSet(drive, &Drive::get_HDRecorder);
    const bool bluRay = isSet(drive, &Drive::get_BDRecorder);
    if (kind == DST_BD) return bluRay;
    return drive && (isSet(drive, &Drive::get_CDRecorder) || !bluRay);
}

std::u16string idOfDrive(const ComPtr<Ostrel::IDriveQv>& drive) {
    return valueOf(drive, &Ostrel::IDriveQv::get_StringID).str();
}

/// "16.0x DVD-R (its maker)"; empty without a disc that tells its speed.
std::u16string describeDisc(const ComPtr<Ostrel::IDriveQv>& drive, std::u16string_view language) {
    if (isSimulated(drive)) return {};
    ComPtr<Ostrel::IDiscQv> read;
    if (drive) drive->get_Disc(DIT_Normal, &read);
    const auto disc = read.query<Disc>();
    const LONG speed = valueOf(disc, &Disc::get_MediumSpeed);
    if (!isSet(disc, &Disc::get_Valid) || speed == 0) return {};

    BSTR kind;
    disc->GetDescription(language, &kind);
    const std::u16string maker = valueOf(disc, &Disc::get_Manufacturer).str();
    const std::u16string fastest = isSet(disc, &Disc::get_DVD)
                                       ? speedText(DST_DVD, speed)
                                       : speedText(DST_CD, (speed + 5) / 100);
    return fastest + u' ' + kind.str() + (maker.empty() ? u"" : u" (" + maker + u')');
}

void addItem(ComboBox box, std::u16string_view text, LPARAM data) {
    box.setItemData(box.addString(text), data);
}

void selectByData(ComboBox box, LPARAM data) {
    for (int item = 0; item < box.count(); ++item) {
        if (box.itemData(item) == data) box.select(item);
    }
}

}  // namespace

AdvancedOptDlg::AdvancedOptDlg(Config& config, ComPtr<Ostrel::IEngineQv> engine)
    : OptionPage(languageLibrary(), dialog::kAdvancedOptions),
      config_(config),
      engine_(std::move(engine)),
      speeds_(config),
      trial_(std::bind_front(&AdvancedOptDlg::showTestStatus, this)),
      events_(this, onEvent(Events::OnNewMedia, &AdvancedOptDlg::OnMediaChange),
              onEvent(Events::OnNoMedia, &AdvancedOptDlg::OnMediaChange),
              onEvent(Events::OnDeviceChange, &AdvancedOptDlg::OnDrivesChange),
              onEvent(Events::OnRescannedForDrives, &AdvancedOptDlg::OnDrivesChange)) {}

const MessageMap& AdvancedOptDlg::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&AdvancedOptDlg::OnInitDialog),
        onCommand(kOverburn, &AdvancedOptDlg::OnOverburnChange),
        onCommand(kAmount, EN_CHANGE, &AdvancedOptDlg::OnOverburnChange),
        onCommand(kDrives, CBN_SELCHANGE, &AdvancedOptDlg::OnDriveChange),
        onCommand(kTest, &AdvancedOptDlg::OnTest),
        on<WM_COMMAND>(&AdvancedOptDlg::OnSpeedChange),
    };
    return map;
}

void AdvancedOptDlg::OnInitDialog() {
    discFormat_ = GetDlgItemText(hwnd(), kDisc);
    statusFormat_ = GetDlgItemText(hwnd(), kTestStatus);
    testVerb_ = GetDlgItemText(hwnd(), kTest);
    for (const int frame : {kSpeedFrame, kAdvancedFrame})
        frameHeights_[frame] = controlPlace(hwnd(), frame).height();
    frameGap_ = controlPlace(hwnd(), kAdvancedFrame).top - controlPlace(hwnd(), kSpeedFrame).bottom;
    amount_.subclass(GetDlgItem(hwnd(), kAmount));
    amount_.SetRange(1, kMostOverburnSectors);
    for (const int size : kCacheSizes) {
        addItem(comboBox(kCache), FormatByteSize(size * kBytesPerCacheUnit / 1024, 1), size);
    }
    showCommon(config_.GetEnableOverburn(), config_.GetOverburnAmount(),
               config_.GetDisableAutorun(), config_.GetRecordMemCache());
    OnDrivesChange();
    CheckError(events_.advise(engine_.get()));
}

void AdvancedOptDlg::OnFinalMessage(HWND) {
    events_.unadvise();
}

void AdvancedOptDlg::restoreDefaults() {
    showCommon(setting::kEnableOverburn.fallback, setting::kOverburnAmount.fallback,
               setting::kDisableAutorun.fallback, setting::kRecordMemCache.fallback);
    speeds_.resetToFastest();
    showSpeeds();
}

void AdvancedOptDlg::close(bool save) {
    if (!save) return;
    const bool suppressAutoPlay = IsDlgButtonChecked(hwnd(), kSuppressAutoPlay);
    const bool overburn = IsDlgButtonChecked(hwnd(), kOverburn);
    config_.SetDisableAutorun(suppressAutoPlay);
    config_.SetEnableOverburn(overburn);
    config_.SetOverburnAmount(amount_.GetValue());
    if (const auto size = comboBox(kCache).itemData(comboBox(kCache).selected())) {
        config_.SetRecordMemCache(static_cast<int>(*size));
    }
    speeds_.store();
    engine_->put_EnableCancelAutoPlay(suppressAutoPlay);
    engine_->put_OverburnCD(overburn ? amount_.GetValue() : 0);
}

// For all drives

void AdvancedOptDlg::showCommon(bool overburn, int amount, bool suppressAutoPlay, int cache) {
    CheckDlgButton(hwnd(), kOverburn, overburn);
    CheckDlgButton(hwnd(), kSuppressAutoPlay, suppressAutoPlay);
    amount_.SetValue(amount);
    selectByData(comboBox(kCache), cache);
    OnOverburnChange();
}

void AdvancedOptDlg::OnOverburnChange() {
    enableControls(hwnd(), {kAmount, kAmountText}, IsDlgButtonChecked(hwnd(), kOverburn));
    const int sectors = amount_.GetValue();
    SetDlgItemText(hwnd(), kAmountText,
                   FormatByteSize(sectors * kKilobytesPerSector) + u" / " +
                       FormatDuration(sectors / kSectorsPerSecond));
}

// For the selected drive

ComPtr<Ostrel::IDriveQv> AdvancedOptDlg::selectedDrive() const {
    const int item = comboBox(kDrives).selected();
    return item >= 0 && item < std::ssize(recorders_) ? recorders_[item] : nullptr;
}

void AdvancedOptDlg::OnDrivesChange() {
    fillDrives();
    OnDriveChange();
}

void AdvancedOptDlg::fillDrives() {
    const ComboBox list = comboBox(kDrives);
    const auto before = selectedDrive();
    list.resetContent();
    recorders_.clear();
    int selected = 0;
    for (LONG index = 0; index < valueOf(engine_, &Ostrel::IEngineQv::get_DriveCount); ++index) {
        const auto drive = findDrive(*engine_, index);
        if (!isSet(drive, &Ostrel::IDriveQv::get_Recorder)) continue;
        BSTR name;
        drive->GetDescription(config_.GetBuildLang(), &name);
        const int item = list.addString(name);
        if (drive == before) selected = item;
        recorders_.push_back(drive);
        // So that the defaults are restored for drives that were never selected, too.
        for (const SpeedList& each : kSpeedLists) {
            if (hasSpeedsFor(drive, each.kind)) speeds_.get(idOfDrive(drive), each.kind);
        }
    }
    if (recorders_.empty()) list.addString(LoadResString(text::kNoRecorder));
    showControls(hwnd(), {kCache, kCacheLabel}, !std::ranges::all_of(recorders_, isSimulated));
    list.select(selected);
}

void AdvancedOptDlg::OnDriveChange() {
    showSpeeds();
    showDisc();
    const auto drive = selectedDrive();
    const bool onlyImages = std::ranges::all_of(recorders_, isSimulated);
    showControls(hwnd(), {kSpeedFrame, kDrivesLabel, kDrives}, !onlyImages);
    showControls(hwnd(), {kNoSpeedsNote}, isSimulated(drive) && !onlyImages);
    showControls(hwnd(), {kTest, kTestNote, kTestStatus},
                 !isSimulated(drive) && isSet(drive.query<Drive>(), &Drive::get_CanMediaTest));
    if (!trial_.isRunning()) SetDlgItemText(hwnd(), kTestStatus, {});
    fitFrames();
}

void AdvancedOptDlg::fitFrames() {
    // For an image recorder, most rows are hidden.
    const auto fit = [this](int frame, int lastRow, bool isSmall) {
        RECT place = controlPlace(hwnd(), frame);
        place.bottom = isSmall ? controlPlace(hwnd(), lastRow).bottom + kBelowRows
                               : place.top + frameHeights_.at(frame);
        placeControl(hwnd(), frame, place);
        return place.bottom;
    };
    const bool onlyImages = std::ranges::all_of(recorders_, isSimulated);
    const LONG end = fit(kSpeedFrame, kNoSpeedsNote, isSimulated(selectedDrive()));
    const LONG below = onlyImages ? controlPlace(hwnd(), kSpeedFrame).top : end + frameGap_;
    const LONG shift = below - controlPlace(hwnd(), kAdvancedFrame).top;
    for (const int id : {kAdvancedFrame, kOverburn, kAmount, kAmountText, kCacheLabel, kCache})
        SetWindowPos(GetDlgItem(hwnd(), id), {}, controlPlace(hwnd(), id).movedBy({0, shift}),
                     SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    fit(kAdvancedFrame, kOverburn, onlyImages);
}

void AdvancedOptDlg::OnMediaChange(Ostrel::IDriveQv* drive) {
    if (!isSameObject(ComPtr(drive), selectedDrive())) return;
    showSpeeds();
    showDisc();
}

void AdvancedOptDlg::showSpeeds() {
    const auto drive = selectedDrive();
    for (const auto& [kind, id, label] : kSpeedLists) {
        const ComboBox list = comboBox(id);
        list.resetContent();
        const bool applies = hasSpeedsFor(drive, kind);
        showControls(hwnd(), {id, label}, applies);
        if (!applies) continue;

        SAFEARRAY offered;
        drive->get_DisplayMediaSpeeds(kind, &offered);
        addItem(list, LoadResString(text::kFastestSpeed), 0);
        for (const LONG speed : offered.elements<LONG>())
            addItem(list, speedText(kind, speed), speed);
        selectByData(list,
                     offeredSpeed(offered.elements<LONG>(), speeds_.get(idOfDrive(drive), kind)));
    }
}

Answer AdvancedOptDlg::OnSpeedChange(int id, int code) {
    const auto* const changed = std::ranges::find(kSpeedLists, id, &SpeedList::list);
    if (code != CBN_SELCHANGE || changed == std::end(kSpeedLists)) return passOn();
    const LPARAM speed = comboBox(id).itemData(comboBox(id).selected()).value_or(0);
    speeds_.set(idOfDrive(selectedDrive()), changed->kind, static_cast<LONG>(speed));
    return 0;
}

void AdvancedOptDlg::showDisc() {
    const std::u16string disc = describeDisc(selectedDrive(), config_.GetBuildLang());
    SetDlgItemText(hwnd(), kDisc, FormatMessage(discFormat_, {disc}));
    showControls(hwnd(), {kDisc}, !disc.empty());
}

void AdvancedOptDlg::OnTest() {
    trial_.isRunning() ? trial_.stop() : trial_.start(selectedDrive());
}

void AdvancedOptDlg::showTestStatus(const std::u16string& status, bool running) {
    SetDlgItemText(hwnd(), kTestStatus, FormatMessage(statusFormat_, {status}));
    SetDlgItemText(hwnd(), kTest, running ? LoadResString(hub_text::kVerbStop) : testVerb_);
    // The button belongs to the drive that is tested.
    enableControls(hwnd(), {kDrives}, !running);
}

}  // namespace tovan::launcher
