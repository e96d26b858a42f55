#include "plugins/copy/common/prompts.h"

#include "plugins/copy/resource_ids.h"

namespace tovan::caddeck {
namespace {

bool isOtherKindOfTwoLayers(NeedMediaType needed, MediaPhysicalType inserted) {
    const bool twoLayers = needed & NMT_DVD9;
    if (inserted == MPT_DVDPR9) return twoLayers && (needed & NMT_DVDMinus);
    return inserted == MPT_DVDR9 &&
           ((twoLayers && (needed & NMT_DVDPlus)) || (needed & NMT_SINGLELAYER));
}

/// Empty where the launcher's own question will do.
std::u16string question(const TaskHost& host, const Drive& recorder, NeedMediaType needed) {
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

bool mayReadOriginal(const TaskHost& host, const Drive& source) {
    const bool isAtRisk = isSet(discIn(source), &Ostrel::IDiscQv::get_DVD9) &&
                          (mediumIn(source) & MPT_DVDR9) &&
                          !isSet(source, &Ostrel::IDriveQv::get_DVDMinus9Recorder);
    if (!isAtRisk) return true;
    if (host.product(u"DisableDLCopyFromNonDLBurner") == u"1") {
        host.messageBox(host.ownText(text::kRefusesTwoLayers), MB_OK | MB_ICONWARNING);
        return false;
    }
    return host.messageBox(host.ownText(text::kAskReadTwoLayers), MB_YESNO | MB_ICONWARNING,
                           host.verbs(hub_text::kVerbGoOn)) == IDYES;
}

}  // namespace tovan::caddeck
