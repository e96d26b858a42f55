/*
 * Decides which blank disc can take a copy of an original, and refuses an unfit drive or disc
 * before a job is made. For a write, neededMedia stores the original and checks the recorder
 * against it. makeJob then measures the disc in the drive against that stored original and leaves
 * the job itself to the derived class. A verification alone keeps the original that the last write
 * stored, so neededMedia must have run for a write before CheckDisc means anything.
 */
#include "engine/tasks/copy_task.h"

#include <algorithm>

#include "engine/disclib/disc_kinds.h"

namespace tovan::engine {
namespace {

using recorder::Disc;
using recorder::Family;
using recorder::Medium;

/// The kind of disc that takes a copy. Layers matter, for there is a reason why somebody used two;
/// plus and minus don't.
NeedMediaType mediaFor(const Disc& original) {
    // Asked before the family, so that content which can go anywhere isn't tied to the kind of
    // disc it came on.
    if (fitsAnyMedium(original)) return NMT_DISC;
    switch (original.family()) {
        case Family::cd:
            return NMT_CD;
        case Family::dvd:
            if (hasTwoLayers(original)) return NMT_DVD | NMT_DVD9;
            // One layer is asked for only if the medium is known; otherwise nothing shows how many
            // the original had.
            return original.mediumUnknown ? NMT_DVD : NMT_DVD | NMT_SINGLELAYER;
        case Family::bluRay:
            return Build::NMT_BD;
        case Family::hdDvd:
            return NMT_HD;
        case Family::none:
            break;
    }
    throw task_error::unknownContent;
}

/// Throws when the drive writes no discs of the kind.
void checkRecorder(const Drive& drive, const Disc& original) {
    const bool writesAny =
        std::ranges::any_of(recorder::kMediumTraits, [&](const recorder::MediumTraits& each) {
            Disc blank;
            blank.medium = each.medium;
            blank.layers = original.layers;
            // For an original of two layers, a medium without such a variant drops out here, even
            // if the drive writes it with one.
            const bool hasLayers = !hasTwoLayers(original) || each.blocksOfTwoLayers > 0;
            return each.writable && hasLayers && each.family == original.family() &&
                   drive.SupportsMedia(blank);
        });
    if (writesAny) return;
    switch (original.family()) {
        case Family::dvd:
            throw hasTwoLayers(original) && drive.IsDVDRecorder() ? task_error::writesNoTwoLayers
                                                                  : task_error::writesNoDvd;
        case Family::bluRay:
            throw task_error::writesNoBluRay;
        case Family::hdDvd:
            throw task_error::writesNoHdDvd;
        default:
            throw task_error::writesNoCd;
    }
}

}  // namespace

template <class Interface, class... Events>
HRESULT CopyTask<Interface, Events...>::put_RestrictBDAVCopy(VARIANT_BOOL restrict) {
    keepsBluRayKind_ = restrict;
    return S_OK;
}
template <class Interface, class... Events>
HRESULT CopyTask<Interface, Events...>::put_AllowBDREVerify(VARIANT_BOOL allow) {
    return this->DiscTask::put_AllowBDREVerify(allow);
}

template <class Interface, class... Events>
HRESULT CopyTask<Interface, Events...>::get_CanVerify(VARIANT_BOOL* can) {
    if (!this->hasDrive()) return task_error::noDrive;
    const auto target = this->drive().unit().state().disc;
    *can = !target || this->IsVerifyAllowed(*target);
    return S_OK;
}

template <class Interface, class... Events>
MediaRequirement CopyTask<Interface, Events...>::neededMedia(StartDiscTaskType what) {
    if (!this->hasDrive()) throw task_error::noDrive;
    // Returns before the source is asked for, since that may be empty or unplugged by now.
    if (what == SDTT_VerifyDataOnly) return {NMT_DISC | NMT_NONBLANK};
    original_ = original();
    if (original_.tracks.empty()) throw task_error::blankSource;
    if (original_.copyProtected) throw task_error::protectedDisc;
    const NeedMediaType media = mediaFor(original_);
    checkRecorder(this->drive().unit(), original_);
    return {media | NMT_BLANK, original_.used(), original_.used()};
}

template <class Interface, class... Events>
std::unique_ptr<Job> CopyTask<Interface, Events...>::makeJob(StartDiscTaskType phase) {
    // A disc to be verified already holds the copy, so its free room says nothing.
    if (phase != SDTT_VerifyDataOnly) CheckDisc(this->disc());
    return makeCopyJob(this->writeSettings(RMT_DiscAtOnce | RMT_CloseDisc));
}

template <class Interface, class... Events>
void CopyTask<Interface, Events...>::CheckDisc(const Disc& target) const {
    if (original_.used() > target.free) throw task_error::doesNotFit;
    const bool mayDiffer = !keepsBluRayKind_ || original_.mediumUnknown;
    if (mayDiffer || original_.family() != Family::bluRay) return;
    // A BD-RE original passes with a BD-RE only, any other Blu-ray original with anything but a
    // BD-RE.
    const bool wasRewritable = original_.medium == Medium::bdRe;
    if (wasRewritable != (target.medium == Medium::bdRe)) {
        throw wasRewritable ? task_error::needsBdRe : task_error::needsBdR;
    }
}

// The bodies are in this file, so a further interface needs a line here and its extern twin in the
// header.
template class CopyTask<ImageMedium<Build::RecordImageTaskQv>>;
template class CopyTask<Build::DirectDiscCopyTaskQv, Build::IDirectDiscCopyTaskQvEvents>;

}  // namespace tovan::engine
