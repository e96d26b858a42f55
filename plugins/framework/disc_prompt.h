#pragma once

#include <functional>

#include "plugins/framework/run_texts.h"

namespace tovan::plugin {

inline constexpr auto kAnyMedium = static_cast<MediaPhysicalType>(~0u);

/// What a plug-in says when it asks for a disc. Without any text the launcher words the question.
struct DiscPrompt {
    /// Takes the place of the whole question.
    std::u16string text;
    /// With it, whoever needs no CD hears which media the drive records; it stands for a list of
    /// none.
    std::u16string noWritableMedia;
    /// A line below that list.
    std::u16string advice;
};

/// Which discs of the kinds that will do the drive takes, or why it doesn't take the blank one that
/// is in. Of a drive that takes none of those, the others tell why.
std::u16string DescribeWritableMedia(const PluginHost& host, const DriveFacts& drive,
                                     std::u16string_view noWritableMedia,
                                     MediaPhysicalType suitable = kAnyMedium);

/// Why the disc that is in will not do, with an empty line after it, for a question of the
/// plug-in's own; promptForDisc() says it by itself.
std::u16string objectionTo(const PluginHost& host, MediaPhysicalType disc, bool isBlank,
                           NeedMediaType needed);

/// Asks for a fitting disc, and offers to erase one that would fit then. False when the user gives
/// up. `drive` is the engine's object of which the facts are.
bool promptForDisc(const TaskHost& host, IUnknown& drive, const DriveFacts& facts,
                   NeedMediaType needed, const DiscPrompt& prompt);

/// Whether promptForDisc() would offer to erase the disc that is in the drive.
bool erasingWouldDo(const TaskHost& host, IUnknown& drive, NeedMediaType needed);

/// Asks whether the disc in the drive may be erased, and has that done: at once, or by the
/// recording right before its first block. False when the disc stays as it was, or is of no more
/// use; the user knows why. The note stands before the question.
bool offerErase(const TaskHost& host, IUnknown& drive, std::u16string_view note = {});

/// Whether the user really gives up what is under way.
bool confirmsAbandoning(const TaskHost& host);
/// Asks until the user agrees; false when they have confirmed that they give up.
bool insist(const TaskHost& host, const std::function<bool()>& question);

}  // namespace tovan::plugin
