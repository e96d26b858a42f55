#pragma once

#include "plugins/copy/common/read_originals.h"
#include "plugins/copy/settings.h"

namespace tovan::caddeck {

/// What the owner of a recording adds to the complete pane.
struct Afterword {
    CompleteFlagType buttons = CFT_ShowDone;
    /// May be missing, or give nothing.
    std::function<std::u16string()> remark;
};

/// What a kind of recording does and says.
struct RecordingScript {
    /// Tells the engine's task what the original is, and starts it.
    std::function<HRESULT(StartDiscTaskType)> start;
    /// Asked once the recording is under way: whether the disc can be compared afterwards.
    std::function<bool()> canVerify;
    /// The discs are in; false calls the recording off. May be missing.
    std::function<bool()> acceptsDiscs;
    /// What only this kind has to say. Not asked about verifying and erasing.
    std::function<std::optional<Failure>(HRESULT code, bool atStart)> failure;
    Afterword afterword;
    /// Once for every start(), when the drives are free and the user has been told.
    std::function<void(Outcome)> ended;
    /// Of a copy, which must not erase them unasked.
    ReadOriginals* originals = nullptr;
};

/// Makes one disc: records it, and verifies it.
class Recording {
  public:
    Recording(const TaskHost& host, IUnknown* task, RecordingScript script);

    /// `source` is a second drive that the recording needs.
    void start(const Drive& recorder, const Drive& source = nullptr);
    bool isRunning() const { return phase_ != Phase::idle; }
    const Drive& recorder() const { return recorder_; }
    /// The user has given up the disc for which the last start asked.
    void forgetBluRayKind() { bluRayKind_ = {}; }
    /// Whether it is certain that the recording has not erased an original.
    bool keepsOriginal() const { return !script_.originals || !script_.originals->mayBeErased(); }
    /// Asks for the disc; false when the user gives up.
    bool OnInsertMedia(IUnknown& drive, NeedMediaType needed);

  private:
    enum class Phase { idle, writing, verifying };

    bool askForDisc(IUnknown& drive, NeedMediaType needed) const;
    void write();
    void verify();

    plugin::RunScript writingScript();
    bool acceptsDiscs();
    void OnPreEnd(LONG result);
    plugin::PluginHost texts() const;
    plugin::ProgressText describeStep(const plugin::Progress& progress) const;
    plugin::Completion completion(bool isVerified) const;
    std::optional<Failure> failure(HRESULT code, bool atStart);

    /// What follows the present phase when it ends with that result.
    Phase after(HRESULT result) const;
    void OnPhaseEnd(Outcome outcome);
    void endVerifying(Outcome outcome) const;

    const TaskHost& host_;
    const RecordingScript script_;
    Run writing_;
    EventSink<Ostrel::IDiscTaskQvEvents2> preEndEvents_;

    Drive recorder_;
    Drive source_;
    Phase phase_ = Phase::idle;
    Phase next_ = Phase::idle;
    /// Since another disc was in than the one that had been asked for.
    bool isBegunAnew_ = false;
    bool willVerify_ = false;
    /// Since it was recorded.
    bool isDiscGone_ = false;
    /// Such a disc checks its blocks as they are written.
    bool isBdRe_ = false;
    NeedMediaType bluRayKind_{};
};

/// Whether discs with this content are verified. Drives do not read sound back bit for bit.
constexpr bool isVerifiable(MediaLogicalType content) {
    return content != MLT_Audio;
}

/// Whether the product copies Blu-ray discs only to their own kind.
inline bool ReadBDAVOnly(const TaskHost& host) {
    return host.product(u"PhysicalCopyBDAVOnly") == u"1";
}

/// For the engine's tasks that record an image or copy a disc.
template <class Task>
void applyBluRayOptions(const TaskHost& host, const ComPtr<Task>& task) {
    task->put_RestrictBDAVCopy(ReadBDAVOnly(host));
    task->put_AllowBDREVerify(host.product(u"AllowBDREVerify") == u"1");
    if (host.product(u"ToggleFWWithVerify") != u"1") return;
    task.template query<Ostrel::IRecordDiscTaskQv2>()->put_EnableBDFastWrite(
        host.get(setting::verifyData(host)));
}

/// From the lead-in to the lead-out, until the last block is counted.
bool isRecording(const plugin::Progress& progress);
/// The amount, and the speeds while blocks are written.
std::u16string progressDetails(const TaskHost& host, const plugin::Progress& progress);

}  // namespace tovan::caddeck
