#pragma once

#include <functional>
#include <string>

#include "platform/base/types.h"

namespace tovan::launcher {

struct FindProgress {
    /// From 0 to 100.
    int value = 0;
    // Only a scan fills these.
    int files = 0;
    int secondsLeft = 0;
    /// The folder whose disk has not answered yet, once all else is found.
    std::u16string waitsFor;
    /// The listener's answer.
    bool cancel = false;
};

struct FoundFileInfo {
    std::u16string path;
    /// In CD frames; 0 when it is to be found out.
    LONG frames = 0;
    /// The answer.
    bool accepted = false;
};

/// Tells whether a file that does not say its length is music all the same. It may have to be read
/// whole, so the workers ask, perhaps when the listener has gone: all that is needed for the answer
/// is held by value.
using FileJudge = std::function<void(FoundFileInfo&)>;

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
    /// Without one no such file is taken.
    virtual FileJudge fileJudge() { return {}; }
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
