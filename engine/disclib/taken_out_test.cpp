#include "engine/disclib/taken_out.h"

#include <gtest/gtest.h>

namespace tovan::engine {
namespace {

/// As on FAT, which tells files apart by nothing else.
TreeEntry withoutIdentity(std::uint64_t size) {
    constexpr FILETIME kTime = 133'000'000'000'000'000;
    return {.kind = TreeEntry::Kind::file,
            .size = size,
            .lastWrite = kTime,
            .identity = identityOfCopies(size, kTime)};
}

TEST(TakenOutFiles, AreKnownWhateverTheirDiskTells) {
    TreeEntry letter = withoutIdentity(100);
    letter.identity = 1;
    TreeEntry copy = withoutIdentity(100);
    copy.identity = 2;
    TreeEntry other = withoutIdentity(200);
    other.identity = 3;

    TakenOut gone;
    gone.add(letter.identity);
    gone.add(withoutIdentity(100).identity);
    gone.add(withoutIdentity(0).identity);
    gone.add(withoutIdentity(300).identity);
    gone.add(withoutIdentity(400).identity);
    Belongings files{TakenOut(gone.notes())};
    files.keep(other.identity, u"other");
    files.keep(withoutIdentity(400).identity, u"twin");

    using enum Belongings::Standing;
    const struct {
        TreeEntry entry;
        Belongings::Standing standing;
    } kCases[] = {
        {letter, takenOut},
        {copy, takenOut},
        {other, kept},
        {withoutIdentity(0), unknown},
        {withoutIdentity(100), takenOut},
        {withoutIdentity(300), takenOut},
        {withoutIdentity(400), takenOut},
        {withoutIdentity(500), unknown},
    };
    for (const auto& [entry, standing] : kCases)
        EXPECT_EQ(files.of(entry), standing) << entry.size << ' ' << entry.identity;
}

}  // namespace
}  // namespace tovan::engine
