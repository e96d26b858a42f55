#pragma once

#include <functional>
#include <optional>

#include "plugins/archive/backup/backup_end.h"

namespace tovan::ferrow {

/// Those that have copies in a destination, each with the path by which it is known there.
using KnownSources = std::vector<BackupEnd>;

/// What has the path of an earlier source may be another one, where any disk can be in its place
/// and nothing tells which.
enum class PathProves { itsSource, nothing };

/// Takes out of `known` the one that is this source, and whose copies it may therefore replace.
/// Nothing when all of them are somebody else's.
///
/// Only the same place on the same disk is the same source, and a folder of the system at the same
/// path, if that proves it. Whatever else has come to its path, such as a stick of the same name,
/// has to hold what the copies hold (`isAlike`), whoever has agreed to use it: they may be all that
/// is left of another. `former` are the places of this source for its backup so far.
std::optional<BackupEnd> takeOwn(KnownSources& known, const BackupEnd& source,
                                 const DiskPlaces& former, PathProves path,
                                 const std::function<bool(const BackupEnd& known)>& isAlike);

/// Whether that source was at the path of this one on another disk.
bool isNamesake(const BackupEnd& known, const BackupEnd& source);

/// One that has no copies yet, with a path that none of the others has.
BackupEnd apartFrom(const KnownSources& others, BackupEnd source);
/// The same for who may have some.
BackupEnd asKnown(const KnownSources& known, const BackupEnd& source);

}  // namespace tovan::ferrow
