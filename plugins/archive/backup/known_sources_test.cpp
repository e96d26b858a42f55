/*
 * Plays through which earlier copies a source may replace and under which path it is copied
 * otherwise. Each row gives the known sources, the one at hand and its former places; takeOwn()
 * then either takes an entry out or leaves the list to apartFrom(). No files are read: a small
 * rule stands for the comparison of contents.
 */
#include "plugins/archive/backup/known_sources.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"

namespace tovan::ferrow {
namespace {

TEST(KnownSources, GiveWayOnlyToTheirOwnSource) {
    // The verdicts of isAlike: `alike` is accepted in any place, `different` only in the source's
    // own, as for files that have changed, and `refilled` in none.
    enum Content { alike, different, refilled };
    /// Where all copies are somebody else's, who is there is asked, and nobody else may write.
    enum Copies { own, others };
    constexpr auto nothing = PathProves::nothing;
    // The first two share a path on different disks, the first and the last share a disk. Neither
    // alone makes them the same place.
    const DiskPlaces first{{"E", "/Photos"}}, second{{"F", "/Photos"}}, music{{"E", "/Music"}};
    const BackupEnd stick{u"A", first}, other{u"A", second}, otherApart{u"A (F)", second};
    const BackupEnd folder{u"A", {}}, folderApart{u"A (2)", {}};
    // What a refilled source is known as. The folder has its fixed place noted here, by which it
    // is found although its path is now "A (2)".
    const BackupEnd stickAnew{u"A (E)", first}, folderAnew{u"A (2)", {fixedPlaceOf(folder)}};
    // In "and filled once more", the search from the end meets "A (E)" first, but its content is
    // refused, and so is that of "A". Both stay, their paths are taken, and the new copies go to
    // "A (E 3)". In "it was on this disk then", the known folder notes no disk, but the former
    // place is the present one, so it counts as the source itself even with different content.
    const struct {
        const char* when;
        KnownSources known;
        BackupEnd source;
        DiskPlaces former;
        Content content;
        Copies copies;
        std::u16string copiedAs;
        PathProves path = PathProves::itsSource;
    } cases[] = {
        {"the same place on its disk", {stick}, stick, {}, different, own, u"A"},
        {"mounted elsewhere", {stick}, {u"B", first}, {}, different, own, u"A"},
        {"another place on its disk", {stick}, {u"A", music}, {}, different, others, u"A (E)"},
        {"a folder of the system", {folder}, folder, {}, different, own, u"A"},
        {"another folder", {folder}, {u"B", {}}, {}, alike, others, u"B"},
        {"one with a number in its name", {folderApart}, folder, {}, different, others, u"A"},
        {"and both", {folderApart, folder}, folder, {}, different, own, u"A"},
        {"another disk", {stick}, other, {}, different, others, u"A (F)"},
        {"its user agrees to that", {stick}, other, first, different, others, u"A (F)"},
        {"it is a copy of the first", {stick}, other, first, alike, own, u"A"},
        {"and elsewhere", {stick}, {u"B", second}, first, alike, own, u"A"},
        {"nobody has put it there", {stick}, {u"B", second}, {}, alike, others, u"B"},
        {"both have copies", {stick, otherApart}, other, first, alike, own, u"A (F)"},
        {"of an unknown disk", {folder}, stick, {}, different, others, u"A (E)"},
        {"of an unknown disk with its content", {folder}, stick, {}, alike, own, u"A"},
        {"it was on this disk then", {folder}, stick, first, different, own, u"A"},
        {"a folder in place of a disk", {stick}, folder, first, different, others, u"A (2)"},
        {"once more", {stick, folderApart}, folder, {}, different, own, u"A (2)"},
        {"a card without an id", {folder}, folder, {}, different, others, u"A (2)", nothing},
        {"with its content", {folder}, folder, {}, alike, own, u"A", nothing},
        {"a third", {folder, folderApart}, folder, {}, different, others, u"A (3)", nothing},
        {"the second again", {folderApart}, folder, {}, alike, own, u"A (2)", nothing},
        {"emptied and filled again", {stick}, stick, {}, refilled, others, u"A (E)"},
        {"and changed since", {stick, stickAnew}, stick, {}, different, own, u"A (E)"},
        {"and filled once more", {stick, stickAnew}, stick, {}, refilled, others, u"A (E 3)"},
        {"a folder that was", {folder}, folder, {}, refilled, others, u"A (2)"},
        {"and has changed since", {folder, folderAnew}, folder, {}, different, own, u"A (2)"},
        {"and was once more", {folder, folderAnew}, folder, {}, refilled, others, u"A (3)"},
    };
    for (const auto& [when, known, source, former, content, copies, copiedAs, path] : cases) {
        // takeOwn() changes the list it gets, and the row is still needed for its size.
        KnownSources rest = known;
        const auto isAlike = [content](const BackupEnd&, SourcePlace place) {
            return content == alike || (content == different && place == SourcePlace::itself);
        };
        const auto found = takeOwn(rest, source, former, path, isAlike);
        EXPECT_EQ(found ? own : others, copies) << when;
        // Exactly the entry that was found may be gone, and none if nothing was.
        EXPECT_EQ(rest.size(), known.size() - (found ? 1 : 0)) << when;
        // Without a find, `rest` is still the whole list, so the new path avoids all of its
        // entries.
        EXPECT_EQ(toUtf8(found ? found->path : apartFrom(rest, source).path), toUtf8(copiedAs))
            << when;
    }
}

}  // namespace
}  // namespace tovan::ferrow
