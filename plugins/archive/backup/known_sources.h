#pragma once

#include <functional>
#include <optional>

#include "plugins/archive/backup/backup_end.h"
#include "plugins/archive/recorder/copy_owners.h"

namespace tovan::ferrow {

/// Those that have copies in a destination, each with the path by which it is known there. What a
/// folder held before it was emptied and filled again is a source of its own, and stands before
/// what it holds now.
using KnownSources = std::vector<BackupEnd>;

/// What has the path of an earlier source may be another one, where any disk can be in its place
/// and nothing tells which.
enum class PathProves { itsSource, nothing };

/// Takes out of `known` the one that is this source, and whose copies it may therefore replace.
/// Nothing when all of them are somebody else's.
///
/// Only the same place on the same disk is the same source, and a folder of the system at the same
/// path, if that proves it. Whatever else has come to its path, such as a stick of the same name,
/// has to hold what the copies hold, whoever has agreed to use it: they may be all that is left of
/// another. `isAlike` decides about the content of both, as isSameSource() does. `former` are the
/// places of this source for its backup so far.
std::optional<BackupEnd> takeOwn(
    KnownSources& known, const BackupEnd& source, const DiskPlaces& former, PathProves path,
    const std::function<bool(const BackupEnd& known, SourcePlace place)>& isAlike);

/// Whether that source was in the very place of this one.
bool hadPlaceOf(const KnownSources& all, const BackupEnd& known, const BackupEnd& source,
                const DiskPlaces& former);
/// That of a folder which no disk takes along.
DiskPlace fixedPlaceOf(const BackupEnd& source);

/// Whether that source was at the path of this one on another disk.
bool isNamesake(const BackupEnd& known, const BackupEnd& source);

/// One that has no copies yet, with a path that none of the others has.
BackupEnd apartFrom(const KnownSources& others, BackupEnd source);
/// The same for who may have some.
BackupEnd asKnown(const KnownSources& known, const BackupEnd& source);

}  // namespace tovan::ferrow
