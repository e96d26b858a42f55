#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/global_memory.h"
#include "platform/com/object.h"
#include "platform/com/stream.h"
#include "platform/drawing/bitmap.h"

/// Data on its way from one place to another, by drag and drop or over the clipboard, in all the
/// formats that its source can give.
namespace tovan {

// What the data is. Programs agree on further formats by name, see RegisterClipboardFormat().
/// Text in the process's code page, with a zero behind it.
inline constexpr UINT CF_TEXT = 1;
/// Files and folders; see DragQueryFiles().
inline constexpr UINT CF_HDROP = 15;

/// The same number for the same name in every process of the user.
UINT RegisterClipboardFormat(std::u16string_view name);

/// How data is handed over. Nothing here makes storages or metafiles.
enum TYMED : DWORD {
    TYMED_NULL = 0,
    TYMED_HGLOBAL = 1,
    TYMED_FILE = 2,
    TYMED_ISTREAM = 4,
    TYMED_ISTORAGE = 8,
    TYMED_GDI = 16,
    TYMED_MFPICT = 32,
    TYMED_ENHMF = 64,
};

/// The data itself, not a symbol or a small picture of it.
inline constexpr DWORD DVASPECT_CONTENT = 1;

struct FORMATETC {
    UINT cfFormat = 0;
    DWORD dwAspect = DVASPECT_CONTENT;
    /// The whole of it.
    LONG lindex = -1;
    /// One or more of TYMED.
    DWORD tymed = TYMED_HGLOBAL;

    friend bool operator==(const FORMATETC&, const FORMATETC&) = default;
};

struct STGMEDIUM {
    DWORD tymed = TYMED_NULL;
    // The one that `tymed` names
    GlobalMemory hGlobal;
    std::u16string lpszFileName;
    ComPtr<IStream> pstm;
    Bitmap hBitmap;
    /// Whom the data belongs to, if not to the receiver.
    ComPtr<IUnknown> pUnkForRelease;
};

/// A block of its own with the same bytes; none for none.
GlobalMemory OleDuplicateData(const GlobalMemory& data);

inline constexpr HRESULT DATA_S_SAMEFORMATETC = makeResult(0x00040130);
inline constexpr HRESULT DV_E_FORMATETC = makeResult(0x80040064);
inline constexpr HRESULT DV_E_TYMED = makeResult(0x80040069);
inline constexpr HRESULT DV_E_CLIPFORMAT = makeResult(0x8004006A);
inline constexpr HRESULT DV_E_DVASPECT = makeResult(0x8004006B);

enum DATADIR : DWORD { DATADIR_GET = 1, DATADIR_SET = 2 };

struct IEnumFORMATETC : IUnknown {
    /// S_FALSE when there are fewer formats left than room for them. `fetched` may be null where
    /// there is room for one.
    virtual HRESULT Next(std::span<FORMATETC> formats, DWORD* fetched) = 0;
    /// S_FALSE, and nothing is skipped, when there are fewer left.
    virtual HRESULT Skip(DWORD count) = 0;
    virtual HRESULT Reset() = 0;
    virtual HRESULT Clone(ComPtr<IEnumFORMATETC>* copy) = 0;
};
template <>
inline constexpr GUID idOf<IEnumFORMATETC> = "{00000103-0000-0000-C000-000000000046}"_guid;

struct IDataObject : IUnknown {
    virtual HRESULT GetData(const FORMATETC& format, STGMEDIUM* medium) = 0;
    /// Whether the object has the format; the failure tells what does not fit.
    virtual HRESULT QueryGetData(const FORMATETC& format) = 0;
    virtual HRESULT GetCanonicalFormatEtc(const FORMATETC& format, FORMATETC* canonical) = 0;
    /// With `release` the object keeps the caller's data, else a copy; a stream is shared.
    virtual HRESULT SetData(const FORMATETC& format, const STGMEDIUM& medium, bool release) = 0;
    virtual HRESULT EnumFormatEtc(DATADIR direction, ComPtr<IEnumFORMATETC>* formats) = 0;
    /// Into a medium of the caller's.
    virtual HRESULT GetDataHere(const FORMATETC& format, STGMEDIUM* medium) = 0;
    // Notice of changes in the data
    virtual HRESULT DAdvise(const FORMATETC& format, IUnknown* sink, DWORD* connection) = 0;
    virtual HRESULT DUnadvise(DWORD connection) = 0;
    virtual HRESULT EnumDAdvise(ComPtr<IUnknown>* connections) = 0;
};
template <>
inline constexpr GUID idOf<IDataObject> = "{0000010E-0000-0000-C000-000000000046}"_guid;

/// Data that is put together by SetData(). Of two sets in one format the first counts.
class CDataObjectImpl : public ComObject<IDataObject> {
  public:
    HRESULT GetData(const FORMATETC& format, STGMEDIUM* medium) override;
    HRESULT QueryGetData(const FORMATETC& format) override;
    HRESULT GetCanonicalFormatEtc(const FORMATETC& format, FORMATETC* canonical) override;
    HRESULT SetData(const FORMATETC& format, const STGMEDIUM& medium, bool release) override;
    HRESULT EnumFormatEtc(DATADIR direction, ComPtr<IEnumFORMATETC>* formats) override;
    HRESULT GetDataHere(const FORMATETC&, STGMEDIUM*) override { return E_NOTIMPL; }
    HRESULT DAdvise(const FORMATETC&, IUnknown*, DWORD*) override {
        return OLE_E_ADVISENOTSUPPORTED;
    }
    HRESULT DUnadvise(DWORD) override { return E_NOTIMPL; }
    HRESULT EnumDAdvise(ComPtr<IUnknown>*) override { return OLE_E_ADVISENOTSUPPORTED; }

  private:
    struct Stored {
        FORMATETC format;
        STGMEDIUM medium;
    };
    std::vector<Stored> stored_;
};

/// The paths in a block of the format CF_HDROP, in order; none when it is damaged.
std::vector<std::u16string> DragQueryFiles(const GlobalMemory& drop);
/// Such a block.
GlobalMemory makeFileDrop(std::span<const std::u16string> paths);
/// The files and folders that an object carries.
std::vector<std::u16string> filesIn(IDataObject& data);

/// What other programs hand over: files, or text. Files often come with their names as text, which
/// nobody means.
ComPtr<IDataObject> makeDataObject(std::u16string_view text, std::span<const std::u16string> files);

/// What was copied last. It may be read only, and is empty when it is nothing we know.
HRESULT OleGetClipboard(ComPtr<IDataObject>* data);

}  // namespace tovan
