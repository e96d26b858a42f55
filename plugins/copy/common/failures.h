#pragma once

#include <span>

#include "plugins/copy/common/engine_objects.h"

/// What the copy tasks say when the engine does not start or gives up.
namespace tovan::caddeck {

// What CT_Explain is asked about
inline constexpr LONG kExplainUnusableDisc = 1;
inline constexpr LONG kExplainProtectedDisc = 2;

inline constexpr ErrorFlagType kWithDetails = EFT_ShowCancel | EFT_ShowAdvanced;

/// For the texts that tell what has become of the original: says that it is unchanged, where that
/// is certain.
std::u16string keptOriginal(const plugin::PluginHost& host, bool isKept);

/// For an original that the drive or the engine cannot take.
std::optional<Failure> originalFailure(const TaskHost& host, HRESULT code, const Drive& source,
                                       IUnknown* task, bool isKept = true);
/// For a recorder that writes no discs of the original's kind.
std::optional<Failure> recorderFailure(const TaskHost& host, HRESULT code);
/// For an error while `task` reads a disc of `imageKB` into an image.
Failure readingFailure(const TaskHost& host, HRESULT code, const Drive& source, IUnknown* task,
                       LONG imageKB, ErrorFlagType buttons, bool isKept = true);
/// For an original that `task` cannot read, although it should.
std::u16string unreadableOriginal(const TaskHost& host, const Drive& source, IUnknown* task,
                                  bool isKept = true);
/// What a recording that has failed leaves in its drive.
std::u16string whatIsLeft(const TaskHost& host, const Drive& recorder, DiscFate fate);

/// The kind of Blu-ray disc that a start with this result has asked for; none for other results.
NeedMediaType bluRayKindNeeded(HRESULT code);
Failure bluRayFailure(const TaskHost& host, NeedMediaType kind, const Drive& drive);

Failure ReportBusyDrive(const TaskHost& host, const Drive& drive);

}  // namespace tovan::caddeck
