#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

/// The names in a cue sheet, as programs of other systems write them.
namespace tovan::recorder {

/// The regular file that a sheet in `folder` means, found by its nameKey(). Those folders of a path
/// do not count that exist only where the sheet was made. Never a file outside the folder: a sheet
/// from a stranger must not put private files on a disc.
std::optional<std::filesystem::path> findCueFile(const std::filesystem::path& folder,
                                                 std::u16string_view name);
/// The same for sound. If it is not there, but was converted since, as many rippers do it with
/// their WAV files, that is the file of this name in another format.
std::optional<std::filesystem::path> findCueSound(const std::filesystem::path& folder,
                                                  std::u16string_view name);
/// Where one that is not there belongs, so that it is found once it is back.
std::filesystem::path placeOfCueFile(const std::filesystem::path& folder, std::u16string_view name);

}  // namespace tovan::recorder
