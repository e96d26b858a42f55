#include "plugins/archive/data_disc/data_disc_format.h"

#include "plugins/archive/data_disc/data_settings.h"

namespace tovan::ferrow {
namespace {

constexpr RecordModeType kLeftOpen = RMT_TrackAtOnce | RMT_OpenDisc;
constexpr RecordModeType kClosed = RMT_DiscAtOnce | RMT_CloseDisc;
constexpr FileSystemTypeQv kLongNames = FST_ISO9660L2Relaxed | FST_Joliet;

// By the values of their settings
constexpr RecordModeType kCdRecordTypes[] = {kLeftOpen, RMT_TrackAtOnce | RMT_CloseDisc, kClosed};
constexpr RecordModeType kCdRecordModes[] = {RMT_Mode1, RMT_Mode2XA};
constexpr FileSystemTypeQv kCdFileSystems[] = {kLongNames, kLongNames | FST_UDF102, FST_ISO9660L3};

/// No bits for a setting that has no meaning.
template <class Bits, LONG count>
Bits pick(const Bits (&choices)[count], LONG setting) {
    return setting >= 0 && setting < count ? choices[setting] : Bits{};
}

}  // namespace

bool IsCloseDvd(const plugin::PluginHost& host) {
    return host.stored(setting::kCloseDVD).value_or(host.product(u"DVDCompatible") == u"1");
}

void ApplyDiscSettings(const plugin::PluginHost& host, Quillet::DataDiscTaskQv& task) {
    task.put_ReportFileName({});
    task.put_EnableSpreading(false);

    const RecordModeType mode = IsCloseDvd(host) ? kClosed : kLeftOpen;
    task.put_FileSystemDVD(kLongNames | FST_UDF102);
    task.put_RecordModeDVD(mode);
    task.put_FileSystemBD(kLongNames | FST_UDF260);
    task.put_RecordModeBD(mode);
    task.put_FileSystemHD(kLongNames | FST_UDF250);
    task.put_RecordModeHD(mode);
    if (host.product(u"ToggleFWWithVerify") == u"1") {
        task.put_EnableBDFastWrite(host.get(setting::kDataVerify));
    }

    task.put_RecordModeCD(pick(kCdRecordTypes, host.get(setting::kRecordType)) |
                          pick(kCdRecordModes, host.get(setting::kRecordMode)));
    if (const FileSystemTypeQv systems = pick(kCdFileSystems, host.get(setting::kFileSystem))) {
        task.put_FileSystemCD(systems);
    }
}

}  // namespace tovan::ferrow
