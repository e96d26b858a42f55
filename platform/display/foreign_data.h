#pragma once

#include <string>
#include <vector>

class QMimeData;

namespace tovan::display {

/// What another program hands over by a drag or the clipboard: text, or a text/uri-list (RFC 2483)
/// with file URIs (RFC 8089).
struct ForeignData {
    /// Waits for the other program.
    static ForeignData read(const QMimeData& data);

    /// Only when there are no files.
    std::u16string text;
    std::vector<std::string> hostPaths;
    /// The addresses that are no files of this machine, as people read them.
    std::vector<std::u16string> others;
};

}  // namespace tovan::display
