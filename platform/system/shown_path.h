#pragma once

#include <string>
#include <string_view>

/// Paths as people know them from their desktop. Every path that a window shows or takes from the
/// keyboard passes through here.
namespace tovan {

/// "~/Music" for "C:\home\ann\Music", "/srv/a.iso" for "C:\srv\a.iso". A file on a disc that was
/// taken out keeps the name that it had; what never had a place on the host, such as an address,
/// stays as it is. Windows call this while they paint, so no disk is asked.
std::u16string shownPath(std::u16string_view path);
/// Only its last part. A name can hold what a path of the suite cannot, such as "a: b?.flac".
std::u16string shownName(std::u16string_view path);
/// The way back, for what somebody has typed. Whatever begins with neither "/" nor "~" stays.
std::u16string pathFromShown(std::u16string_view shown);

}  // namespace tovan
