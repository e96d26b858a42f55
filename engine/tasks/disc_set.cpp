/*
 * Spreads files over discs and steps through the resulting set. plan() fills discs_, begin()
 * copies one entry into current_ with its own hold on the files, and end() files the recorded disc
 * and empties current_. Queries about the present disc read current_, not discs_, so clear() does
 * not disturb them.
 */
#include "engine/tasks/disc_set.h"

#include "platform/base/format.h"
#include "platform/base/time.h"
#include "platform/window/message_loop.h"

namespace tovan::engine {

void DiscSet::plan(std::shared_ptr<FileList> files, std::uint32_t blocks,
                   FileCheckJob::Client client, FileCheckJob::Listing::Make list,
                   const std::stop_token& stop) {
    FileCheckJob::Lists discs;
    // Keeps the lists here and passes an empty one on to the client's own callback, which was
    // copied before being replaced.
    client.ended = [&discs, ended = client.ended](FileCheckJob::Lists found) {
        discs = std::move(found);
        return ended({});
    };
    std::string listing;
    FileCheckJob check(std::move(files), blocks, std::move(client),
                       {std::move(list), [&](std::string text) { listing = std::move(text); }});
    check.Start(Operation::write);
    HRESULT checked = kJobRunning;
    while ((checked = check.Poll()) == kJobRunning) {
        constexpr DWORD kPollInterval = 10;
        // The loop goes on after Cancel() until the job has ended, because its callbacks write to
        // locals of this function.
        if (stop.stop_requested() || !MessageLoop::pump(kPollInterval)) check.Cancel();
    }
    if (FAILED(checked)) throw checked == kJobCancelled ? task_error::noMedia : checked;
    // Both throws come before the members are assigned, so a failed plan leaves the previous set
    // as it was.
    if (!allowsSeveral_ && discs.size() > 1) throw task_error::doesNotFit;
    discs_ = std::move(discs);
    checkedAt_ = GetTickCount();
    listingOfFirst_ = std::move(listing);
}

bool DiscSet::begin(LONG disc) {
    if (disc < 0 || disc >= size()) return false;
    current_ = {disc, size(), discs_[static_cast<std::size_t>(disc)]};
    if (disc == 0) current_->listing = std::exchange(listingOfFirst_, {});
    return true;
}

void DiscSet::clear() {
    discs_.clear();
    recorded_.clear();
}

void DiscSet::end(const std::optional<recorder::Disc>& recorded) {
    // What was only pretended has left no trace.
    if (current_ && recorded && !recorded->blank()) recorded_.push_back(*recorded);
    current_.reset();
}

bool DiscSet::isFreshlyChecked() const {
    // Less than anybody takes to answer a question.
    constexpr DWORD kMoment = 2000;
    // Unsigned subtraction survives the wrap of the tick count: from 0xFFFFFF00 to 0x00000100
    // gives 512 ms.
    return current_ && GetTickCount() - checkedAt_ < kMoment;
}

std::u16string DiscSet::titleSuffix(std::u16string_view word) const {
    if (!current_ || current_->count < 2) return {};
    return u" - " + std::u16string(word) + format(u" %d/%d", current_->index + 1, current_->count);
}

}  // namespace tovan::engine
