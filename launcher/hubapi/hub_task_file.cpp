/*
 * Answers a plug-in's questions about a job file in the old format, item by item. Load() comes
 * first, and the other methods read from the file object that it fills. Text questions build a
 * small table from item to text and let pick() take the one wanted. A null pointer gives
 * E_POINTER, but an item or index that isn't there counts as success and leaves the caller's value
 * untouched, so callers should set it beforehand.
 */
#include "launcher/hubapi/hub_task_file.h"

#include <map>

#include "launcher/core/task_objects/out_value.h"

namespace tovan::launcher {
namespace {

// Used for an entry that has no track details: its texts are empty, and -1 sets its pre-gap apart
// from a real one of 0.
const LegacyTrackDetails kNoDetails{.preGap = -1};

std::u16string withoutWildcards(std::u16string path) {
    constexpr std::u16string_view kWildcards = u"*.*";
    // Each search starts at the front again, so a pattern that only forms when the text around a
    // removed one closes up goes too: "**.*.*" becomes "*.*" and then nothing.
    for (std::size_t place; (place = path.find(kWildcards)) != path.npos;) {
        path.erase(place, kWildcards.size());
    }
    return path;
}

/// Leaves the value as it is for an item that isn't there.
template <class Item>
void pick(const std::map<Item, std::u16string_view>& texts, Item item, BSTR& value) {
    if (const auto found = texts.find(item); found != texts.end()) value = found->second;
}

}  // namespace

HRESULT HubTaskFile::Load(std::u16string_view path) {
    return resultOf([&] { file_.Load(path); });
}

HRESULT HubTaskFile::GetIndexItem(LONG index, IndexItemStringType item, BSTR* value) {
    if (!value) return E_POINTER;
    const LegacyJobItem* paths = file_.GetItemStrings(index);
    if (!paths) return S_OK;
    const LegacyTrackDetails* details = file_.GetItemDetails(index);
    const LegacyTrackDetails& track = details ? *details : kNoDetails;
    return resultOf([&] {
        // The table holds views, and the path without wildcards is a temporary string. It lasts
        // until the end of this statement, so the table has to be built within the call and not
        // kept in a variable.
        pick({{IIST_SourceFilePath, paths->source},
              {IIST_MediaFilePath, withoutWildcards(paths->destination)},
              {IIST_TrackTitle, track.texts.title},
              {IIST_TrackComposer, track.texts.composer},
              {IIST_TrackPerformer, track.texts.performer},
              {IIST_TrackISRC, track.isrc},
              {IIST_TrackTitleJPN, track.japaneseTexts.title},
              {IIST_TrackComposerJPN, track.japaneseTexts.composer},
              {IIST_TrackPerformerJPN, track.japaneseTexts.performer}},
             item, *value);
    });
}

HRESULT HubTaskFile::GetIndexItemLong(LONG index, IndexItemLongType item, LONG* value) {
    if (!value) return E_POINTER;
    // Any other item, or an index without an entry, leaves the value alone. An entry without
    // details does set it, to -1.
    if (item != IILT_TrackPreGap || !file_.GetItemStrings(index)) return S_OK;
    const LegacyTrackDetails* details = file_.GetItemDetails(index);
    return give(value, (details ? *details : kNoDetails).preGap);
}

HRESULT HubTaskFile::get_IndexItemCount(LONG* count) {
    return give(count, file_.GetIndexItemCount());
}

HRESULT HubTaskFile::GetItem(ItemStringType item, BSTR* value) {
    if (!value) return E_POINTER;
    return resultOf([&] {
        const LegacyJob& job = file_.job();
        // Only a job with tracks has CD-Text and a UPC that mean anything.
        const bool hasTracks = file_.HasTrackDetails();
        // Without tracks the disc texts are empty rather than absent, so asking for the title
        // clears the caller's value. The volume label and the bootable path are given either way.
        const auto [texts, japanese] =
            hasTracks ? file_.GetDiscTexts() : LegacyTaskFile::DiscTexts();
        // Two items share the bootable path. The UPC is a temporary copy that, like the table,
        // lasts until pick() is done.
        pick({{IST_VolumeLabel, job.volumeLabel},
              {IST_BootablePath, job.bootablePath},
              {IST_ImagePath, job.bootablePath},
              {IST_DiscTitle, texts.title},
              {IST_DiscComposer, texts.composer},
              {IST_DiscPerformer, texts.performer},
              {IST_DiscTitleJPN, japanese.title},
              {IST_DiscComposerJPN, japanese.composer},
              {IST_DiscPerformerJPN, japanese.performer},
              {IST_DiscUPC, hasTracks ? job.discUpc : std::u16string()}},
             item, *value);
    });
}

HRESULT HubTaskFile::GetItemLong(ItemLongType item, LONG* value) {
    if (!value) return E_POINTER;
    // Only this one item has a number; the others succeed and change nothing.
    return item == ILT_DiscBootable ? give(value, file_.job().bootable) : S_OK;
}

HRESULT HubTaskFile::get_JobType(JobFileType* type) {
    return give(type, file_.jobType());
}

}  // namespace tovan::launcher
