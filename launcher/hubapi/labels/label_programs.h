/*
 * Declares by hand the COM interfaces through which the labelers drive two outside programs. A
 * call finds its method by position alone, so the order and number of the virtual members is a
 * binary contract: adding, removing or moving one sends later calls to the wrong method. The
 * companion program takes a whole label through one object, from Begin to Show. Oskel's takes a
 * separate label object, filled first and then handed to the application's Open.
 */
#pragma once

#include "platform/com/bstr.h"
#include "platform/com/dispatch.h"

/// The automation interfaces of two outside label programs, as far as the launcher calls them. The
/// number of an unused member is its place in the vtable.
namespace tovan {

// --- The suite's companion program ---

inline constexpr GUID kZemboLabelProgram = "{9A6BC1E6-1FA5-4163-8009-74164B1E35CC}"_guid;

// IUnknown has three methods and IDispatch adds four, which take places 0 to 6. Begin is therefore
// at 7, SetField at 10 and, after five fillers, Show at 16.
struct IZemboLabel : IDispatch {
    // Passed to Begin before anything is filled in; it settles whether the label is for data or
    // for audio.
    enum Mode : LONG { kData = 0, kAudio = 1 };
    // These numbers go to the program as they are, so the gaps between them must stay and a new
    // field needs the program's own number.
    enum Field : LONG { kTitle = 0, kCounts = 7, kArtist = 8, kDescription = 12 };

    virtual HRESULT Begin(Mode mode) = 0;
    // Takes the length as a number of seconds, where Oskel's label wants it as formatted text.
    // There is no track number either, so tracks are added in the order of the list.
    virtual HRESULT AddTrack(std::u16string_view title, LONG seconds) = 0;
    virtual HRESULT AddLine(LONG level, std::u16string_view text) = 0;
    virtual HRESULT SetField(Field field, std::u16string_view text) = 0;
    // A filler only keeps the place of a method that is not called here. Calls go through the
    // table of the program's own object, so the body does not matter, but the declaration must
    // stay.
    virtual HRESULT unused11() { return E_NOTIMPL; }
    virtual HRESULT unused12() { return E_NOTIMPL; }
    virtual HRESULT unused13() { return E_NOTIMPL; }
    virtual HRESULT unused14() { return E_NOTIMPL; }
    virtual HRESULT unused15() { return E_NOTIMPL; }
    virtual HRESULT Show() = 0;
};
// The interface's own identifier, distinct from the class identifier that names the program to
// create. Both are needed to get an object.
template <>
inline constexpr GUID idOf<IZemboLabel> = "{565EB052-C0CE-480A-A398-D458773365FE}"_guid;

// --- Oskel's program ---

inline constexpr GUID kOskelApplication = "{2F870565-6828-41B9-A7B1-6490A89FD098}"_guid;
// Data and audio labels are classes of their own, created beside the application object and not
// obtained from it.
inline constexpr GUID kOskelDataLabel = "{C855075A-BBBF-47D4-82B6-043D8BFB2A80}"_guid;
inline constexpr GUID kOskelAudioLabel = "{754EFC61-FE48-4A29-8506-A627EDC47E30}"_guid;

// Three methods in use lie far apart: Launch at 10, Open at 17 and put_Client at 28. The long run
// of fillers before put_Client is what puts it there.
struct IOskelApplication : IDispatch {
    virtual HRESULT unused7() { return E_NOTIMPL; }
    virtual HRESULT unused8() { return E_NOTIMPL; }
    virtual HRESULT unused9() { return E_NOTIMPL; }
    virtual HRESULT Launch() = 0;
    virtual HRESULT unused11() { return E_NOTIMPL; }
    /// Empty when the program cannot be used.
    virtual HRESULT get_Version(BSTR* version) = 0;
    virtual HRESULT unused13() { return E_NOTIMPL; }
    virtual HRESULT unused14() { return E_NOTIMPL; }
    virtual HRESULT unused15() { return E_NOTIMPL; }
    virtual HRESULT unused16() { return E_NOTIMPL; }
    // Takes either kind of label, as both derive from IUnknown through IDispatch.
    virtual HRESULT Open(IUnknown* label) = 0;
    virtual HRESULT unused18() { return E_NOTIMPL; }
    virtual HRESULT unused19() { return E_NOTIMPL; }
    virtual HRESULT unused20() { return E_NOTIMPL; }
    virtual HRESULT unused21() { return E_NOTIMPL; }
    virtual HRESULT unused22() { return E_NOTIMPL; }
    virtual HRESULT unused23() { return E_NOTIMPL; }
    virtual HRESULT unused24() { return E_NOTIMPL; }
    virtual HRESULT unused25() { return E_NOTIMPL; }
    virtual HRESULT unused26() { return E_NOTIMPL; }
    virtual HRESULT unused27() { return E_NOTIMPL; }
    virtual HRESULT put_Client(std::u16string_view identifier) = 0;
};
template <>
inline constexpr GUID idOf<IOskelApplication> = "{9B514DAB-39D5-48C5-BF74-93408763BD15}"_guid;

// Properties lie in the program's order, not in the order in which they are filled: the
// description is at 9, the title at 11, the size at 13 and the lines at 19.
struct IOskelDataLabel : IDispatch {
    virtual HRESULT unused7() { return E_NOTIMPL; }
    virtual HRESULT unused8() { return E_NOTIMPL; }
    virtual HRESULT put_Description(std::u16string_view text) = 0;
    virtual HRESULT unused10() { return E_NOTIMPL; }
    virtual HRESULT put_Title(std::u16string_view text) = 0;
    virtual HRESULT unused12() { return E_NOTIMPL; }
    virtual HRESULT put_Size(std::u16string_view text) = 0;
    virtual HRESULT unused14() { return E_NOTIMPL; }
    virtual HRESULT unused15() { return E_NOTIMPL; }
    virtual HRESULT unused16() { return E_NOTIMPL; }
    virtual HRESULT unused17() { return E_NOTIMPL; }
    virtual HRESULT unused18() { return E_NOTIMPL; }
    /// Counted from 1.
    virtual HRESULT put_Line(LONG line, std::u16string_view text) = 0;
};
template <>
inline constexpr GUID idOf<IOskelDataLabel> = "{C54E1E16-2472-45F4-B010-351FFC7A895B}"_guid;

// What concerns the whole disc comes first, with the artist at 11, the duration at 15 and the
// title at 17. The methods for single tracks follow at 19, 21 and 23, each taking the track's
// number.
struct IOskelAudioLabel : IDispatch {
    virtual HRESULT unused7() { return E_NOTIMPL; }
    virtual HRESULT unused8() { return E_NOTIMPL; }
    virtual HRESULT unused9() { return E_NOTIMPL; }
    virtual HRESULT unused10() { return E_NOTIMPL; }
    virtual HRESULT put_Artist(std::u16string_view text) = 0;
    virtual HRESULT unused12() { return E_NOTIMPL; }
    virtual HRESULT unused13() { return E_NOTIMPL; }
    virtual HRESULT unused14() { return E_NOTIMPL; }
    virtual HRESULT put_Duration(std::u16string_view text) = 0;
    virtual HRESULT unused16() { return E_NOTIMPL; }
    virtual HRESULT put_Title(std::u16string_view text) = 0;
    virtual HRESULT unused18() { return E_NOTIMPL; }
    // Tracks are counted from 1.
    virtual HRESULT put_TrackArtist(LONG track, std::u16string_view text) = 0;
    virtual HRESULT unused20() { return E_NOTIMPL; }
    virtual HRESULT put_TrackDuration(LONG track, std::u16string_view text) = 0;
    virtual HRESULT unused22() { return E_NOTIMPL; }
    virtual HRESULT put_TrackTitle(LONG track, std::u16string_view text) = 0;
};
template <>
inline constexpr GUID idOf<IOskelAudioLabel> = "{99316D4E-76DB-4C78-8AF8-11C3EED48940}"_guid;

}  // namespace tovan
