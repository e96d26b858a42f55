/*
 * Implements a track as plain data: the recorder's description of it and the path of its file.
 * Getters copy from these two members into the caller's out parameters, and setters replace parts
 * of them; no disc or task hears of a change. Setting the path is the one change with a side
 * effect, as it measures the file and sets the length too.
 */
#include "engine/objects/track_qv.h"

#include "outside/recorder/qv_library.h"
#include "platform/base/text.h"

namespace tovan::engine {

HRESULT giveText(const recorder::CdText& text, BSTR* title, BSTR* performer, BSTR* composer) {
    *title = text.title;
    *performer = text.performer;
    *composer = text.composer;
    return S_OK;
}

HRESULT TrackQv::get_TrackType(TrackType* type) {
    *type = data_.audio ? TT_Audio : TT_Data;
    return S_OK;
}

HRESULT TrackQv::get_Pregap(LONG* frames) {
    *frames = static_cast<LONG>(data_.pregap);
    return S_OK;
}
// A negative count is refused before the cast, which would turn -1 into 4294967295 frames. 0 is
// allowed, and the audio task takes it to mean that the track goes on from the one before.
HRESULT TrackQv::put_Pregap(LONG frames) {
    if (frames < 0) return E_INVALIDARG;
    data_.pregap = static_cast<std::uint32_t>(frames);
    return S_OK;
}

HRESULT TrackQv::get_Start(LONG* frame) {
    *frame = static_cast<LONG>(data_.start);
    return S_OK;
}
HRESULT TrackQv::get_Length(LONG* frames) {
    *frames = static_cast<LONG>(data_.length);
    return S_OK;
}

HRESULT TrackQv::get_ISRC(BSTR* isrc) {
    *isrc = fromUtf8(data_.isrc);
    return S_OK;
}
HRESULT TrackQv::put_ISRC(std::u16string_view isrc) {
    data_.isrc = toUtf8(isrc);
    return S_OK;
}

HRESULT TrackQv::get_FilePath(BSTR* path) {
    *path = file_;
    return S_OK;
}
// Succeeds even if the file can't be used: the path is kept and the length becomes 0. The audio
// task then looks at the file itself when the track is added, and refuses it there.
HRESULT TrackQv::put_FilePath(std::u16string_view path) {
    file_ = path;
    recorder::AudioFile file;
    const bool known = qv(library::audioFile, path, file) == recorder::Result::done;
    data_.length = known ? file.blocks : 0;
    return S_OK;
}

// Nothing is looked up: the four texts become null, and the year stays as the caller had it.
HRESULT TrackQv::GetWMPInfo(BSTR* title, BSTR* artist, BSTR* album, BSTR* genre, LONG*) {
    for (BSTR* text : {title, artist, album, genre}) *text = nullptr;
    return S_OK;
}

HRESULT TrackQv::GetCDText(BSTR* title, BSTR* performer, BSTR* composer) {
    return giveText(data_.text, title, performer, composer);
}
HRESULT TrackQv::SetCDText(std::u16string_view title, std::u16string_view performer,
                           std::u16string_view composer) {
    data_.text = {std::u16string(title), std::u16string(performer), std::u16string(composer)};
    return S_OK;
}
HRESULT TrackQv::GetCDTextJPN(BSTR* title, BSTR* performer, BSTR* composer) {
    return giveText(data_.japanese, title, performer, composer);
}
HRESULT TrackQv::SetCDTextJPN(std::u16string_view title, std::u16string_view performer,
                              std::u16string_view composer) {
    data_.japanese = {std::u16string(title), std::u16string(performer), std::u16string(composer)};
    return S_OK;
}

HRESULT TrackQv::get_Session(LONG* session) {
    *session = data_.session;
    return S_OK;
}

// The text is chosen by shownText, so it need not be the title that GetCDText gives.
HRESULT TrackQv::get_title(BSTR* title) {
    *title = recorder::shownText(data_).title;
    return S_OK;
}
HRESULT TrackQv::get_artist(BSTR* artist) {
    *artist = recorder::shownText(data_).performer;
    return S_OK;
}
HRESULT TrackQv::GetLookupInfo(BSTR* title, BSTR* artist, BSTR* genre, BSTR* year) {
    for (BSTR* text : {title, artist, genre, year}) *text = nullptr;
    return S_OK;
}

}  // namespace tovan::engine
