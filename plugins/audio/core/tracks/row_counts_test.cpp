/*
 * Checks the sentence that readyText() makes of the counts from countRows(). A case is a list of
 * hand-made rows with the English text expected for it. Both functions run together, so a failure
 * may come from the counting as well as from the wording.
 */
#include "plugins/audio/core/tracks/row_counts.h"

#include "plugins/audio/brantor_lib.h"
#include "plugins/testing/plugin_scene.h"

namespace tovan::brantor {
namespace {

using enum SongState;

struct RowCountsText : plugin::PluginScene {
    RowCountsText() : PluginScene({.plugin = kBrantor, .task = kConvertTaskClass}) {}
};

Track song(SongState state, std::u16string silentDisk = {}) {
    return {.path = u"C:\\a.mp3", .state = state, .silentDisk = std::move(silentDisk)};
}

// `hasSongs` is set by hand, apart from `missing`, so a folder can lack files and still be ready,
// or have nothing left to play.
Track folder(bool hasSongs, std::initializer_list<SongState> missing) {
    Track row{.path = u"C:\\Live", .isFolder = true, .hasSongs = hasSongs};
    for (const SongState state : missing)
        row.missing.push_back({.place = u"b.mp3", .state = state});
    return row;
}

TEST_F(RowCountsText, CountsEachRowOnceWhateverIsWrongInsideOfIt) {
    // In the seventh case the song and the first folder make 2 ready, 1 of them incomplete; the
    // folder without songs and the gone song make 2 not found. Where the reasons differ, as with
    // `gone` and `unplayable`, one wider word covers both.
    const std::pair<std::vector<Track>, std::string> cases[] = {
        {{song(there)}, "1 item ready to record"},
        {{song(there), folder(true, {})}, "2 items ready to record"},
        {{folder(true, {gone})}, "1 ready to record (incomplete)"},
        {{folder(true, {gone}), folder(true, {gone})}, "2 ready to record (incomplete)"},
        {{song(there), folder(true, {gone, gone})}, "2 ready to record (1 incomplete)"},
        {{folder(true, {takenOut}), song(gone)}, "1 ready to record (incomplete), 1 not found"},
        {{song(there), folder(true, {gone}), folder(false, {gone}), song(gone)},
         "2 ready to record (1 incomplete), 2 not found"},
        {{song(there), song(gone), song(unplayable)}, "1 ready to record, 2 not usable"},
        {{song(forbidden), song(unreadable)}, "0 ready to record, 2 not readable"},
        {{folder(false, {takenOut})}, "0 ready to record, 1 empty"},
        {{song(gone, u"C:\\Nas")}, "0 ready to record, 1 not usable"},
        // It is in the folder.
        {{folder(true, {}), song(merged)}, "1 item ready to record"},
    };
    DiscKind jukebox{};
    jukebox.skinName = u"jukeboxCDTask";
    const plugin::TaskHost host = taskHost(kConvertWindow);
    for (const auto& [rows, text] : cases)
        EXPECT_EQ(toUtf8(readyText(countRows(rows), host, jukebox)), text);
}

}  // namespace
}  // namespace tovan::brantor
