#pragma once

#include "plugins/audio/core/tracks/compilation.h"

/// The audio tasks' questions for files. They start where the user has been last, and give nothing
/// when they are cancelled.
namespace tovan::brantor {

std::vector<std::u16string> chooseMusic(const plugin::TaskHost& host, const DiscKind& kind,
                                        TypeMask accepted);
std::u16string chooseMusicFolder(const plugin::TaskHost& host, const DiscKind& kind);
/// Has asked before it names a file that exists.
std::u16string choosePlaylistToWrite(const plugin::TaskHost& host);
/// Once it has been written.
void rememberPlaylistFolder(const plugin::TaskHost& host, std::u16string_view playlist);

}  // namespace tovan::brantor
