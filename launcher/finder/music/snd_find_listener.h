#pragma once

#include <string>

#include "platform/base/types.h"

namespace tovan::launcher {

struct FindProgress {
    /// From 0 to 100.
    int value = 0;
    /// Only a scan fills these two.
    int files = 0;
    int secondsLeft = 0;
    /// The listener's answer.
    bool cancel = false;
};

struct FoundFileInfo {
    std::u16string path;
    /// In CD frames; 0 when the listener is to find it out.
    LONG frames = 0;
    /// The listener's answer.
    bool accepted = false;
};

struct ScanCounts {
    int mp3Files = 0;
    int withFullTags = 0;
};

/// Hears what the finder's workers do. All calls come on the user-interface thread.
class SndFindListener {
  public:
    virtual void OnCacheLoaded() {}
    virtual void OnScanStarted() {}
    virtual void OnScanFinished(const ScanCounts&, bool /*anythingShown*/) {}
    /// After its end: there was nothing to search.
    virtual void OnScanFoldersMissing() {}
    /// For a file that does not tell its length: is it music all the same?
    virtual void OnFileFound(FoundFileInfo&) {}
    virtual void OnProgress(FindProgress&) {}
    virtual bool QueryStop() { return false; }
    /// Single files came or went.
    virtual void OnFilesChanged() {}
    virtual void OnPlaylistRefreshStarted() {}
    virtual void OnPlaylistRefreshFinished() {}

  protected:
    ~SndFindListener() = default;
};

}  // namespace tovan::launcher
