/*
 * Offers path helpers under the framework's own names by passing each call on to the functions for
 * path texts and free names.
 */
#include "plugins/framework/file_names.h"

#include "platform/base/path_text.h"
#include "platform/system/free_names.h"

namespace tovan::plugin {

std::u16string RemoveFileExtension(std::u16string_view path) {
    return withExtension(path, u"");
}

std::u16string GetFileExtension(std::u16string_view path) {
    // Removes the dot: .flac becomes flac, and an empty extension stays empty.
    return typeExtension(path).erase(0, 1);
}

std::u16string GetFileNameFromPath(std::u16string_view path) {
    return fileName(path);
}

std::u16string GetParentFolder(std::u16string_view path) {
    return parentFolder(path);
}

std::u16string CombinePath(std::u16string_view folder, std::u16string_view name) {
    return joinPath(folder, name);
}

void AddBackslash(std::u16string& path) {
    path = joinPath(path, u"");
}

std::u16string RemoveInvalidFileNameChars(std::u16string_view name) {
    // Invalid characters go first, so that a name is shortened only by what remains.
    return fittingName(validFileName(name));
}

}  // namespace tovan::plugin
