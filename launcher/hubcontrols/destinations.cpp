/*
 * Builds the rows of a destination box in two steps. findDestinationSources() asks the engine for
 * its drives and the system for its disks, and remembers a chosen drive the engine does not
 * account for. listDestinations() then filters these sources, puts them in order and gives each
 * row its number: the engine's index for a drive, a negative one for the rest.
 */
#include "launcher/hubcontrols/destinations.h"

#include <algorithm>

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/drive_box_messages.h"
#include "launcher/hubapi/interfaces/forbidden_drive.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

using OpticalDrive = DestinationSources::OpticalDrive;

// Only what stands before the first star counts: "AB*CD" excludes whatever begins with "AB", and a
// lone "*" excludes every drive. Without a star the whole description must match.
bool isExcluded(std::u16string_view description, std::u16string_view pattern) {
    if (pattern.empty()) return false;
    const std::size_t star = pattern.find(u'*');
    return star == pattern.npos ? equalIgnoringCase(description, pattern)
                                : startsWithIgnoringCase(description, pattern.substr(0, star));
}

bool passes(const OpticalDrive& drive, const DestinationFilter& filter) {
    return filter.opticalDrives && (drive.recorder || !filter.recorderOnly) &&
           (drive.dvdRecorder || !filter.dvdOnly) &&
           !isExcluded(drive.fullDescription, filter.deviceExcludes);
}

// A type without a text, such as that of a CD drive or a letter not in use, is left out of the
// list.
std::optional<int> textOf(DriveType type) {
    if (type == DRIVE_FIXED) return text::kFixedDrive;
    if (type == DRIVE_REMOVABLE || type == DRIVE_REMOTE) return text::kNetworkDrive;
    return std::nullopt;
}

std::vector<OpticalDrive> engineDrives() {
    const Suite* suite = findSuite();
    const auto engine = suite ? suite->GetEngine() : nullptr;
    LONG count = 0;
    // No suite, no engine or a failed count all give an empty list, which is not told apart from a
    // machine without drives.
    if (!engine || FAILED(engine->get_DriveCount(&count))) return {};
    const std::u16string language = suite->GetConfig()->GetBuildLang();

    std::vector<OpticalDrive> drives;
    for (LONG index = 0; index < count; ++index) {
        ComPtr<Ostrel::IDriveQv> drive;
        BSTR path, description, fullDescription;
        // Preset because the results of the getters below are not checked: a flag that was not
        // written counts as no.
        VARIANT_BOOL recorder = VARIANT_FALSE;
        VARIANT_BOOL dvdRecorder = VARIANT_FALSE;
        // A drive that fails is skipped, but the index still moves on. If the second of three
        // fails, the rows carry 0 and 2, which remain valid for the engine.
        if (FAILED(engine->get_Drive(index, &drive)) || FAILED(drive->get_Path(&path))) continue;
        // The engine looks for drives only when it has nothing else to do.
        if (unpluggedUnit(path)) continue;
        drive->GetDescription(language, &description);
        drive->get_FullDescription(&fullDescription);
        drive->get_Recorder(&recorder);
        drive->get_DVDRecorder(&dvdRecorder);
        drives.push_back({.row = {description.str(), path.str(), index},
                          .fullDescription = fullDescription.str(),
                          .recorder = recorder != VARIANT_FALSE,
                          .dvdRecorder = dvdRecorder != VARIANT_FALSE});
    }
    return drives;
}

}  // namespace

std::vector<Destination> listDestinations(const DestinationSources& sources,
                                          const DestinationFilter& filter) {
    std::vector<Destination> rows;
    // Rows added through add() get -3, -4 and so on, clear of the two reserved numbers and of the
    // engine's indexes.
    int next = Destination::kFirstOther;
    const auto add = [&](std::u16string text, std::u16string path) {
        rows.push_back({std::move(text), std::move(path), next--});
    };

    for (const Destination& own : sources.before) add(own.text, own.path);
    for (const OpticalDrive& drive : sources.drives) {
        if (passes(drive, filter)) rows.push_back(drive.row);
    }
    // Reads sources.chosen without a check, so it may be called only where that is set; the
    // condition below tests it first.
    const auto isChosen = [&](const Destination& row) { return row.path == sources.chosen->path; };
    // Compared with the rows that passed the filter, not with all drives, so a chosen drive the
    // filter took out comes back here.
    if (sources.chosen && std::ranges::none_of(rows, isChosen))
        add(sources.chosen->text, sources.chosen->path);
    for (const auto [letter, type] : sources.disks) {
        const auto id = textOf(type);
        if (!id || !filter.hardDrives) continue;
        const std::u16string root{letter, u':', u'\\'};
        add(FormatMessage(LoadResString(*id), {shownPath(root)}), root);
    }
    for (const Destination& own : sources.after) add(own.text, own.path);
    if (filter.browse) {
        add(StripMenuAccelerator(LoadResString(text::kButtonBrowse)) + u"...",
            drive_box::kBrowsePath);
    }
    // Keeps the default data and an empty path, which mark it as the placeholder.
    if (rows.empty()) rows.push_back({.text = LoadResString(text::kNoRecorder)});
    return rows;
}

DestinationSources findDestinationSources(const DestinationFilter& filter,
                                          std::u16string_view chosen) {
    DestinationSources sources;
    // Without optical drives the engine is not asked, and no chosen drive is remembered.
    if (filter.opticalDrives) {
        sources.drives = engineDrives();
        // A drive at the chosen path that is not a recorder and is forbidden does not count as
        // known, so the choice is kept as a row of its own.
        const auto isKnown = [&](const OpticalDrive& drive) {
            return equalIgnoringCase(drive.row.path, chosen) &&
                   (drive.recorder || !isDriveForbidden(chosen));
        };
        const auto unit = unitOf(chosen);
        if (unit && std::ranges::none_of(sources.drives, isKnown))
            sources.chosen = {
                .text = unit->isConnected
                            ? unit->name
                            : FormatMessage(LoadResString(text::kUnpluggedDrive), {unit->name}),
                .path = std::u16string(chosen)};
    }
    // The filter is part of the loop's condition, so without hard drives no letter is queried.
    // Otherwise all from C to Z are noted, used or not, and listDestinations() sorts them out by
    // type.
    for (char16_t letter = u'C'; filter.hardDrives && letter <= u'Z'; ++letter) {
        sources.disks.push_back({letter, GetDriveType(std::u16string{letter, u':', u'\\'})});
    }
    return sources;
}

}  // namespace tovan::launcher
