#pragma once

#include <optional>

#include "launcher/foundation/seconds.h"
#include "platform/shell/drag_drop.h"

/// What the launcher's windows put into data that is dragged, and read there: texts and times.
/// The data object is the platform's CDataObjectImpl.
namespace tovan::launcher {

/// Drops when the last mouse button is let go.
class CDropSourceImpl : public ComObject<IDropSource> {
  public:
    HRESULT QueryContinueDrag(bool escapePressed, DWORD keys) override;
    HRESULT GiveFeedback(DWORD effect) override;
};

/// Narrow text.
FORMATETC GetTextFormatEtc();
GlobalMemory CreateTextHGlobal(std::u16string_view text);
std::u16string ReadTextHGlobal(const GlobalMemory& block);

/// A time with its tolerance, and the way in which its source shows it.
FORMATETC GetTimecodeFormatEtc();
GlobalMemory CreateTimecodeHGlobal(const Seconds& time, int mode);
struct DraggedTime {
    Seconds time;
    int mode;
};
/// Nothing when the block is too short.
std::optional<DraggedTime> ReadTimecodeHGlobal(const GlobalMemory& block);

/// Whether there is a time, or a text that may be one.
bool DataObjectHasTimecode(IDataObject& data, bool timecodeOnly);
/// Text is read in the mode; throws a BR_X when it means no time.
std::optional<Seconds> ReadTimecodeFromDataObject(IDataObject& data, int mode, bool timecodeOnly);

}  // namespace tovan::launcher
