/*
 * Asks for the disc to be written, and chooses the question by what the recorder can write and
 * what lies in it now.
 */
#include "plugins/copy/common/prompts.h"

#include "plugins/copy/resource_ids.h"

namespace tovan::caddeck {
namespace {

bool isOtherKindOfTwoLayers(NeedMediaType needed, MediaPhysicalType inserted) {
    const bool twoLayers = needed & NMT_DVD9;
    // The wrong kind is the one in the drive: a DVD+R DL where two layers on DVD- are needed. A
    // DVD-R DL is also wrong where a single layer is needed.
    if (inserted == MPT_DVDPR9) return twoLayers && (needed & NMT_DVDMinus);
    return inserted == MPT_DVDR9 &&
           ((twoLayers && (needed & NMT_DVDPlus)) || (needed & NMT_SINGLELAYER));
}

/// Empty where the launcher's own question will do.
std::u16string question(const TaskHost& host, const Drive& recorder, NeedMediaType needed) {
    // This comes first, since no other disc would help a recorder that cannot write two layers.
    if ((needed & NMT_DVD9) && !isSet(recorder, &Ostrel::IDriveQv::get_DVD9Recorder)) {
        return host.ownText(text::kNeedsTwoLayerRecorder);
    }
    return isOtherKindOfTwoLayers(needed, mediumIn(recorder))
               ? host.hubText(hub_text::kInsertOtherKind)
               : u"";
}

}  // namespace

bool askForDisc(const TaskHost& host, IUnknown& drive, const Drive& recorder,
                NeedMediaType needed) {
    return plugin::promptForDisc(host, drive, {}, needed, {question(host, recorder, needed)});
}

}  // namespace tovan::caddeck
