/*
 * Turns stored settings into the engine's record modes and file systems. ApplyDiscSettings()
 * writes them to the task, so it has to run again before a recording if changes made since the
 * last call are to count.
 */
#include "plugins/archive/data_disc/data_disc_format.h"

#include "plugins/archive/data_disc/data_settings.h"
#include "plugins/archive/recorder/disc_settings.h"

namespace tovan::ferrow {
namespace {

constexpr RecordModeType kLeftOpen = RMT_TrackAtOnce | RMT_OpenDisc;

// By the values of their settings
constexpr RecordModeType kCdRecordTypes[] = {kLeftOpen, RMT_TrackAtOnce | RMT_CloseDisc,
                                             kClosedAtOnce};
constexpr RecordModeType kCdRecordModes[] = {RMT_Mode1, RMT_Mode2XA};
constexpr FileSystemTypeQv kCdFileSystems[] = {kIsoAndJoliet, kIsoAndJoliet | FST_UDF102,
                                               FST_ISO9660L3};

/// No bits for a setting that has no meaning.
template <class Bits, LONG count>
Bits pick(const Bits (&choices)[count], LONG setting) {
    // Both ends are checked: kCdRecordModes takes 0 and 1, and a stored 2 or -1 gives no bits.
    return setting >= 0 && setting < count ? choices[setting] : Bits{};
}

}  // namespace

bool IsCloseDvd(const plugin::PluginHost& host) {
    // A stored choice wins; only without one does the product's DVDCompatible decide.
    return host.stored(setting::kCloseDVD).value_or(host.product(u"DVDCompatible") == u"1");
}

void ApplyDiscSettings(const plugin::PluginHost& host, Quillet::DataDiscTaskQv& task) {
    task.put_ReportFileName({});
    task.put_EnableSpreading(false);

    applyUdfFormats(task, IsCloseDvd(host) ? kClosedAtOnce : kLeftOpen);
    if (host.product(u"ToggleFWWithVerify") == u"1") {
        task.put_EnableBDFastWrite(host.get(setting::dataVerify(host)));
    }

    task.put_RecordModeCD(pick(kCdRecordTypes, host.get(setting::kRecordType)) |
                          pick(kCdRecordModes, host.get(setting::kRecordMode)));
    // Without bits the task keeps the file systems it has, while the record mode above is put even
    // when it is empty.
    if (const FileSystemTypeQv systems = pick(kCdFileSystems, host.get(setting::kFileSystem))) {
        task.put_FileSystemCD(systems);
    }
}

}  // namespace tovan::ferrow
