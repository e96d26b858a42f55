/*
 * Packs texts and times into global memory blocks for drag and drop, and reads them back. A time
 * travels in a registered format of its own with a fixed layout, a text as CF_TEXT. Readers try
 * the time first and fall back to the text, which is then parsed in the caller's mode.
 */
#include "launcher/skin/drag_data.h"

#include <algorithm>
#include <cstring>

#include "platform/base/code_page.h"
#include "platform/window/message_values.h"

namespace tovan::launcher {
namespace {

/// As it lies in the block, also for other programs.
struct TimecodeBlock {
    std::uint64_t unused = 0;
    double seconds = 0;
    double tolerance = 0;
    std::int32_t mode = 0;
    // Named so that it is set to zero; padding added by the compiler would carry stray bytes into
    // the block.
    std::int32_t padding = 0;
};
static_assert(sizeof(TimecodeBlock) == 32);

GlobalMemory blockIn(IDataObject& data, const FORMATETC& format) {
    STGMEDIUM medium;
    return data.GetData(format, &medium) == S_OK ? medium.hGlobal : GlobalMemory();
}

}  // namespace

// Escape wins over a button let go at the same moment. With both buttons down, releasing one
// doesn't drop yet.
HRESULT CDropSourceImpl::QueryContinueDrag(bool escapePressed, DWORD keys) {
    if (escapePressed) return DRAGDROP_S_CANCEL;
    return keys & (MK_LBUTTON | MK_RBUTTON) ? S_OK : DRAGDROP_S_DROP;
}

HRESULT CDropSourceImpl::GiveFeedback(DWORD) {
    return DRAGDROP_S_USEDEFAULTCURSORS;
}

FORMATETC GetTextFormatEtc() {
    return {.cfFormat = CF_TEXT};
}

GlobalMemory CreateTextHGlobal(std::u16string_view text) {
    const std::string narrow = toAnsi(text);
    // One byte more for the closing zero of CF_TEXT. The copy below doesn't write it, so it has to
    // come from the allocation.
    GlobalMemory block = GlobalMemory::allocate(narrow.size() + 1);
    std::memcpy(block.bytes().data(), narrow.data(), narrow.size());
    return block;
}

std::u16string ReadTextHGlobal(const GlobalMemory& block) {
    const auto bytes = block.bytes();
    // Without a closing zero the text ends with the block, so nothing beyond it is read.
    const auto end = std::ranges::find(bytes, std::byte());
    return fromAnsi({reinterpret_cast<const char*>(bytes.data()),
                     static_cast<std::size_t>(end - bytes.begin())});
}

FORMATETC GetTimecodeFormatEtc() {
    static const UINT format = RegisterClipboardFormat(u"Tovan Timecode");
    return {.cfFormat = format};
}

GlobalMemory CreateTimecodeHGlobal(const Seconds& time, int mode) {
    const TimecodeBlock content{
        .seconds = time.GetSeconds(), .tolerance = time.tolerance(), .mode = mode};
    GlobalMemory block = GlobalMemory::allocate(sizeof content);
    std::memcpy(block.bytes().data(), &content, sizeof content);
    return block;
}

std::optional<DraggedTime> ReadTimecodeHGlobal(const GlobalMemory& block) {
    TimecodeBlock content;
    if (block.bytes().size() < sizeof content) return std::nullopt;
    std::memcpy(&content, block.bytes().data(), sizeof content);
    return DraggedTime{Seconds(content.seconds, content.tolerance), content.mode};
}

// Asks only for the formats and reads nothing, so a text that is no time counts here and fails
// later in ReadTimecodeFromDataObject().
bool DataObjectHasTimecode(IDataObject& data, bool timecodeOnly) {
    return data.QueryGetData(GetTimecodeFormatEtc()) == S_OK ||
           (!timecodeOnly && data.QueryGetData(GetTextFormatEtc()) == S_OK);
}

std::optional<Seconds> ReadTimecodeFromDataObject(IDataObject& data, int mode, bool timecodeOnly) {
    // The mode matters only for texts. A time block that is too short counts as missing, and the
    // text gets its turn.
    if (const auto dragged = ReadTimecodeHGlobal(blockIn(data, GetTimecodeFormatEtc()))) {
        return dragged->time;
    }
    const GlobalMemory text = timecodeOnly ? GlobalMemory() : blockIn(data, GetTextFormatEtc());
    if (!text) return std::nullopt;
    return Seconds(ReadTextHGlobal(text), mode);
}

}  // namespace tovan::launcher
