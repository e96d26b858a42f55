/*
 * Holds data in several formats for drag and drop and the clipboard, and packs lists of file paths
 * into memory blocks and back. SetData() appends entries to one list, which GetData(),
 * QueryGetData() and EnumFormatEtc() search or copy from the front. makeDataObject() fills such an
 * object from files or text, and OleGetClipboard() does so with the desktop's clipboard. filesIn()
 * goes the other way, from an object to its paths.
 */
#include "platform/shell/data_object.h"

#include <algorithm>
#include <cstring>

#include "platform/base/code_page.h"
#include "platform/window/desktop.h"
#include "platform/window/messages.h"

namespace tovan {

namespace {

// Walks a list of its own, so later changes to the data object do not show. position_ never passes
// the end of the list, which keeps the subtractions in Next() and Skip() from wrapping.
class CEnumImpl final : public ComObject<IEnumFORMATETC> {
  public:
    explicit CEnumImpl(std::vector<FORMATETC> formats, std::size_t position = 0)
        : formats_(std::move(formats)), position_(position) {}

    HRESULT Next(std::span<FORMATETC> formats, DWORD* fetched) override {
        // Without `fetched` the caller could not learn how many came, unless there is room for
        // just one.
        if (!fetched && formats.size() != 1) return E_POINTER;
        if (fetched) *fetched = 0;
        if (formats.empty()) return E_INVALIDARG;
        // With three formats, position 2 and room for two, one is copied, the position becomes 3
        // and the result is S_FALSE.
        const std::size_t count = std::min(formats.size(), formats_.size() - position_);
        std::copy_n(formats_.begin() + static_cast<std::ptrdiff_t>(position_), count,
                    formats.begin());
        position_ += count;
        if (fetched) *fetched = static_cast<DWORD>(count);
        return count == formats.size() ? S_OK : S_FALSE;
    }
    HRESULT Skip(DWORD count) override {
        if (count > formats_.size() - position_) return S_FALSE;
        position_ += count;
        return S_OK;
    }
    HRESULT Reset() override {
        position_ = 0;
        return S_OK;
    }
    HRESULT Clone(ComPtr<IEnumFORMATETC>* copy) override {
        if (!copy) return E_POINTER;
        // The copy starts at the current position, not at the beginning.
        return resultOf([&] { *copy = makeObject<CEnumImpl>(formats_, position_); });
    }

  private:
    const std::vector<FORMATETC> formats_;
    std::size_t position_;
};

/// What a block of files begins with.
struct FileDropHeader {
    DWORD offset = sizeof(FileDropHeader);
    POINT point;
    std::int32_t outsideClient = 0;
    std::int32_t wide = 1;
};

GlobalMemory blockOf(std::span<const std::byte> bytes) {
    GlobalMemory block = GlobalMemory::allocate(bytes.size());
    std::ranges::copy(bytes, block.bytes().begin());
    return block;
}

// Gives the copy its own memory block and its own pixels. The other members are plain copies, so
// both media refer to the same stream.
STGMEDIUM duplicate(const STGMEDIUM& medium) {
    STGMEDIUM copy = medium;
    copy.hGlobal = OleDuplicateData(medium.hGlobal);
    if (const Bitmap& picture = medium.hBitmap) {
        copy.hBitmap = Bitmap::create(picture.size(), picture.scale());
        if (!copy.hBitmap) throw std::bad_alloc();
        std::ranges::copy(picture.pixels(), copy.hBitmap.pixels().begin());
    }
    return copy;
}

}  // namespace

UINT RegisterClipboardFormat(std::u16string_view name) {
    return RegisterWindowMessage(name);
}

GlobalMemory OleDuplicateData(const GlobalMemory& data) {
    return data ? blockOf(data.bytes()) : GlobalMemory();
}

HRESULT CDataObjectImpl::GetData(const FORMATETC& format, STGMEDIUM* medium) {
    if (!medium) return E_INVALIDARG;
    *medium = {};
    // The media need only share one bit, while aspect and format must be equal. The search runs
    // from the front, so the earliest matching entry wins.
    const auto found = std::ranges::find_if(stored_, [&](const Stored& each) {
        return (each.format.tymed & format.tymed) != 0 && each.format.dwAspect == format.dwAspect &&
               each.format.cfFormat == format.cfFormat;
    });
    if (found == stored_.end()) return DV_E_FORMATETC;
    return resultOf([&] { *medium = duplicate(found->medium); });
}

HRESULT CDataObjectImpl::QueryGetData(const FORMATETC& format) {
    if (!(format.dwAspect & DVASPECT_CONTENT)) return DV_E_DVASPECT;
    // Each entry that does not fit overwrites the reason, so the last one decides; an object
    // without entries reports DV_E_TYMED.
    HRESULT reason = DV_E_TYMED;
    for (const Stored& each : stored_) {
        const bool sameMedium = (each.format.tymed & format.tymed) != 0;
        if (sameMedium && each.format.cfFormat == format.cfFormat) return S_OK;
        reason = sameMedium ? DV_E_CLIPFORMAT : DV_E_TYMED;
    }
    return reason;
}

HRESULT CDataObjectImpl::GetCanonicalFormatEtc(const FORMATETC&, FORMATETC* canonical) {
    return canonical ? DATA_S_SAMEFORMATETC : E_INVALIDARG;
}

HRESULT CDataObjectImpl::SetData(const FORMATETC& format, const STGMEDIUM& medium, bool release) {
    // With `release` the medium is stored as it is, without duplicating its block or picture.
    return resultOf([&] { stored_.push_back({format, release ? medium : duplicate(medium)}); });
}

HRESULT CDataObjectImpl::EnumFormatEtc(DATADIR direction, ComPtr<IEnumFORMATETC>* formats) {
    if (!formats) return E_POINTER;
    *formats = nullptr;
    if (direction != DATADIR_GET) return E_NOTIMPL;
    return resultOf([&] {
        std::vector<FORMATETC> all;
        for (const Stored& each : stored_) all.push_back(each.format);
        *formats = makeObject<CEnumImpl>(std::move(all));
    });
}

// Reads names up to the first empty one, which marks the end of the list. A last name without its
// zero is dropped.
std::vector<std::u16string> DragQueryFiles(const GlobalMemory& drop) {
    const std::span bytes = drop.bytes();
    FileDropHeader header;
    if (bytes.size() < sizeof header) return {};
    std::memcpy(&header, bytes.data(), sizeof header);
    // The offset comes from the block itself and must lie within it before subspan() may use it.
    // Lists of narrow characters give no paths.
    if (header.offset > bytes.size() || !header.wide) return {};
    const std::span names = bytes.subspan(header.offset);
    // The names are copied out, as they may start at an address unfit for char16_t; an odd last
    // byte is left off.
    std::u16string text(names.size() / sizeof(char16_t), u'\0');
    std::memcpy(text.data(), names.data(), text.size() * sizeof(char16_t));
    std::vector<std::u16string> paths;
    std::size_t at = 0;
    // For `C:\a`, zero, `C:\b`, zero, zero, the ends found are 4, 9 and 10; the last equals `at`,
    // and the loop stops.
    for (std::size_t end; (end = text.find(u'\0', at)) != text.npos && end > at; at = end + 1) {
        paths.push_back(text.substr(at, end - at));
    }
    return paths;
}

GlobalMemory makeFileDrop(std::span<const std::u16string> paths) {
    std::u16string text;
    for (const std::u16string& path : paths) text.append(path).push_back(u'\0');
    // This second zero is the empty name that ends the list. One path of four characters thus
    // takes six units, or 12 bytes, behind the header.
    text.push_back(u'\0');
    const FileDropHeader header;
    const GlobalMemory block =
        GlobalMemory::allocate(sizeof header + text.size() * sizeof(char16_t));
    std::memcpy(block.bytes().data(), &header, sizeof header);
    std::memcpy(block.bytes().data() + sizeof header, text.data(), text.size() * sizeof(char16_t));
    return block;
}

std::vector<std::u16string> filesIn(IDataObject& data) {
    STGMEDIUM medium;
    // The defaults of FORMATETC ask for the content in a memory block, which is how
    // makeDataObject() stores it.
    const HRESULT result = data.GetData({.cfFormat = CF_HDROP}, &medium);
    return SUCCEEDED(result) ? DragQueryFiles(medium.hGlobal) : std::vector<std::u16string>();
}

ComPtr<IDataObject> makeDataObject(std::u16string_view text,
                                   std::span<const std::u16string> files) {
    const auto data = makeObject<CDataObjectImpl>();
    const auto add = [&](UINT format, const GlobalMemory& block) {
        // Each block is made just for this object, so it is handed over instead of being
        // duplicated.
        CheckError(data->SetData({.cfFormat = format}, {TYMED_HGLOBAL, block}, true));
    };
    // Files win over text; with neither, the object is returned without formats.
    if (!files.empty()) {
        add(CF_HDROP, makeFileDrop(files));
    } else if (!text.empty()) {
        const std::string narrow = toAnsi(text);
        // One byte more than the length takes the closing zero along: "abc" gives a block of 4
        // bytes.
        add(CF_TEXT, blockOf(std::as_bytes(std::span(narrow.c_str(), narrow.size() + 1))));
    }
    return data;
}

HRESULT OleGetClipboard(ComPtr<IDataObject>* data) {
    if (!data) return E_INVALIDARG;
    return resultOf(
        [&] { *data = makeDataObject(desktop().clipboardText(), desktop().clipboardFiles()); });
}

}  // namespace tovan
