/*
 * Declares the track object that clients fill in and tasks read, and the helper that splits a text
 * into its three out parameters. The object holds its own track data and file path; the overridden
 * methods give clients access to them, while tasks read them directly through data() and file().
 */
#pragma once

#include "engine/builds.h"
#include "outside/recorder/disc.h"
#include "platform/com/object.h"

namespace tovan::engine {

/// Hands out the three parts of a text.
HRESULT giveText(const recorder::CdText& text, BSTR* title, BSTR* performer, BSTR* composer);

/// A track of a disc, or one to be recorded from a file.
class TrackQv : public ComObject<Build::TrackQv> {
  public:
    // What a track has before anything is known of it: audio, with a pregap of 150 frames, which
    // is two seconds at 75 frames a second. AudioTaskQv::MakeTrack starts from it too and sets
    // only the length.
    static inline const recorder::Track kOfNoDisc{.audio = true, .pregap = 150};

    TrackQv() : data_(kOfNoDisc) {}
    explicit TrackQv(recorder::Track data, std::u16string file = {})
        : data_(std::move(data)), file_(std::move(file)) {}

    HRESULT get_TrackType(TrackType* type) override;
    HRESULT get_Pregap(LONG* frames) override;
    HRESULT put_Pregap(LONG frames) override;
    HRESULT get_Start(LONG* frame) override;
    HRESULT get_Length(LONG* frames) override;
    HRESULT get_ISRC(BSTR* isrc) override;
    HRESULT put_ISRC(std::u16string_view isrc) override;
    HRESULT get_FilePath(BSTR* path) override;
    HRESULT put_FilePath(std::u16string_view path) override;
    HRESULT GetWMPInfo(BSTR* title, BSTR* artist, BSTR* album, BSTR* genre, LONG* year) override;
    HRESULT GetCDText(BSTR* title, BSTR* performer, BSTR* composer) override;
    HRESULT SetCDText(std::u16string_view title, std::u16string_view performer,
                      std::u16string_view composer) override;
    HRESULT GetCDTextJPN(BSTR* title, BSTR* performer, BSTR* composer) override;
    HRESULT SetCDTextJPN(std::u16string_view title, std::u16string_view performer,
                         std::u16string_view composer) override;
    HRESULT get_Session(LONG* session) override;

    // Only Ostrel's clients see these.
    HRESULT get_title(BSTR* title);
    HRESULT get_artist(BSTR* artist);
    HRESULT GetLookupInfo(BSTR* title, BSTR* artist, BSTR* genre, BSTR* year);

    // For the tasks.
    const recorder::Track& data() const { return data_; }
    // Empty for a track made without a file. Like data(), it gives a reference, which lasts no
    // longer than the track and shows what the setters change later.
    const std::u16string& file() const { return file_; }

  private:
    recorder::Track data_;
    std::u16string file_;
};

}  // namespace tovan::engine
