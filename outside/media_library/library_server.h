#pragma once

#include <array>

#include "platform/com/variant.h"

/// The door of the media-library server, which catalogues the user's media. It is another maker's
/// and does not come with the suite; of its interfaces only the members that we call stand here.
namespace tovan::ternic {

inline constexpr GUID kLanguageClass = "{E8A238C8-E304-4F37-B41E-84F0EFDB5FCE}"_guid;
inline constexpr GUID kServerClass = "{F8FE3967-D4E1-47B7-B89E-CB3426199E34}"_guid;
inline constexpr GUID kLocatorClass = "{1781527F-E99D-4A46-8C0A-24A9AA76F6B5}"_guid;
inline constexpr GUID kFactoryClass = "{5EFBB572-1CBD-47DA-8BBA-5BAB9CADD108}"_guid;
inline constexpr GUID kOptionsClass = "{27E92871-A123-4131-BF96-41D838CD90DD}"_guid;

enum MediaKind : LONG { kAudio = 2, kUnlisted = 9, kOtherAudio = 22 };
/// The kind of the root item that holds the categories of projects.
inline constexpr LONG kProjects = 3;
/// The item that holds all media.
inline constexpr LONG kAllMedia = -3;
inline constexpr LONG kNoId = -1;

struct ILanguage : IUnknown {
    /// A decimal LCID.
    virtual HRESULT setLanguage(std::u16string_view lcid) = 0;
};

/// The connection text is that of the server, followed by that of the locator.
struct IServer : IUnknown {
    virtual HRESULT shutDown() = 0;
    virtual HRESULT getText(BSTR* text) = 0;
};

struct ILocator : IUnknown {
    virtual HRESULT getText(BSTR* text) = 0;
};

struct IFactory : IUnknown {
    /// Gives an IQuery, which has a connection point for IRyxTernicEvents.
    virtual HRESULT open(std::u16string_view connection, ComPtr<IUnknown>* query) = 0;
    virtual HRESULT close(std::u16string_view connection) = 0;
};

struct IOptions : IUnknown {
    /// `owner` is a window.
    virtual HRESULT showDialog(LPARAM owner) = 0;
};

struct IQuery : IUnknown {
    virtual HRESULT getRoot(LONG kind, LONG* id) = 0;
    /// An IMedia.
    virtual HRESULT getMedia(LONG id, ComPtr<IUnknown>* media) = 0;
    /// An IItem.
    virtual HRESULT getItem(LONG id, ComPtr<IUnknown>* item) = 0;
};

/// Paths have a prefix that ends in "file::".
struct IMedia : IUnknown {
    virtual HRESULT getKind(LONG* kind) = 0;
    virtual HRESULT getPath(BSTR* path) = 0;
};

struct IIds : IUnknown {
    /// S_OK while there are more.
    virtual HRESULT next(LONG* id) = 0;
};

struct IItem : IUnknown {
    /// The first is empty when nothing was found; the next three are arrays of the same length.
    enum Column { kFound, kIds, kKinds, kPaths };
    using Columns = std::array<VARIANT, 13>;

    virtual HRESULT getName(BSTR* name) = 0;
    // Each gives an IIds.
    virtual HRESULT getItems(ComPtr<IUnknown>* ids) = 0;
    virtual HRESULT getMedia(ComPtr<IUnknown>* ids) = 0;
    /// `kinds` reads "2,9,22".
    virtual HRESULT list(std::u16string_view kinds, LONG mode, LONG flags, Columns* columns) = 0;
};

struct IRyxTernicEvents : IUnknown {
    /// A catalogued file is new or has changed. May come on any thread.
    virtual HRESULT OnMediaNotify(LONG mediaId) = 0;
};

}  // namespace tovan::ternic

namespace tovan {

template <>
inline constexpr GUID idOf<ternic::ILanguage> = "{6DCB6FBD-8E91-44C4-B402-356581B7F407}"_guid;
template <>
inline constexpr GUID idOf<ternic::IServer> = "{E22A60E7-D569-4755-918E-D7FE6CBE5259}"_guid;
template <>
inline constexpr GUID idOf<ternic::ILocator> = "{7275B548-4F29-4B61-9849-4A94FF6491B6}"_guid;
template <>
inline constexpr GUID idOf<ternic::IFactory> = "{24B565B8-D79C-4B0F-A6D7-87A3289285DF}"_guid;
template <>
inline constexpr GUID idOf<ternic::IOptions> = "{0F2398A8-1BBC-4E8A-897F-DCB7CAC392B4}"_guid;
template <>
inline constexpr GUID idOf<ternic::IQuery> = "{A4E90528-E42F-4620-8CD6-1404D86E2CFD}"_guid;
template <>
inline constexpr GUID idOf<ternic::IMedia> = "{EE5D3C60-1694-4BB9-BD9C-9DD31095D5D0}"_guid;
template <>
inline constexpr GUID idOf<ternic::IIds> = "{24FDF618-6025-4860-8A8E-D39F17FB98FC}"_guid;
template <>
inline constexpr GUID idOf<ternic::IItem> = "{F50D6890-667B-4803-BBFD-5A966C8F2AE9}"_guid;
template <>
inline constexpr GUID idOf<ternic::IRyxTernicEvents> =
    "{0B53C2EC-253D-480D-9504-3553DEF821DD}"_guid;

}  // namespace tovan
