#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/interfaces/engine_types.h"
#include "platform/base/time.h"
#include "platform/com/object.h"

namespace tovan {

/// What its user has done to something that a loaded disc has.
struct DiscEdit {
    std::u16string path;
    /// Empty for what was removed.
    std::u16string newName{};
    /// What that was, in the engine's own words: it is done to nothing else that has the name.
    std::u16string what{};
};

/// A file as somebody has found it in the background, for who must not wait for its disk.
struct FoundFile {
    /// The host's own, which tells upper case from lower. Empty when nobody has looked.
    std::string path;
    std::uint64_t size = 0;
    FILETIME lastWrite = 0;
    /// That of the folder in which it lies (st_dev).
    std::uint64_t disk = 0;
};

/// What a file container can do with the disks of its files, for clients of the suite.
struct IFileSourcesQv : IUnknown {
    using Wait = std::function<void(const std::function<bool()>& hasAnswered)>;
    /// What the client does while a disk takes its time or a folder holds much. When it returns
    /// before the answer is there, nothing is added, and the result is E_ABORT. Without it,
    /// messages are dispatched.
    virtual HRESULT WaitBy(Wait wait) = 0;

    struct NotAdded {
        std::u16string source;
        /// Nothing for what cannot have the name of something else that is there.
        std::optional<FileErrorType> reason{};
    };
    /// What the last AddFiles could not add, or what the last scan has found again after its user
    /// had taken it out. All else is there, but for what the client has declined, and for what the
    /// recording will ask about in a folder.
    virtual HRESULT GetNotAdded(std::vector<NotAdded>* files) = 0;

    struct Place {
        /// Empty for a folder.
        std::u16string source;
        std::u16string mediaPath;
        /// What the engine knows of it, in its own words: in which versions the project has known a
        /// file, so that discs that have one of them get the newest in its place; and of a folder
        /// its date, whether scans have made it, and which of the computer it follows.
        std::u16string notes{};
    };
    /// What its user has put together, in the order in which it can be made again, and with what
    /// was left out: all but what only a loaded disc has.
    virtual HRESULT GetProject(std::vector<Place>* places) = 0;
    /// The project of an earlier container. Unlike in AddFiles, a link to a folder stays one. What
    /// is gone stays in the project as it was, and is told when it is recorded. A folder is what it
    /// holds by now. 0xE0002701 when some of it has never been there.
    virtual HRESULT PutBack(const std::vector<Place>& places) = 0;
    /// An empty container for whose disks the client waits in the same way. There a project is put
    /// back beside the one that it replaces.
    virtual HRESULT MakeAnother(ComPtr<IFileSourcesQv>* container) = 0;
    /// Has all that the other one holds in place of its own, without waiting for any disk.
    virtual HRESULT TakeOver(IFileSourcesQv& other) = 0;
    /// Where the project itself is saved. It tells of all that was taken out, so it comes to no
    /// disc with its folder, but only if its user adds it by itself.
    virtual HRESULT NoteProjectFile(std::u16string_view file) = 0;
    /// The rest of the project, one after the other. It is done again when that disc is loaded
    /// next, whatever else was recorded there in between.
    virtual HRESULT GetDiscEdits(std::vector<DiscEdit>* edits) = 0;
    virtual HRESULT PutBackDiscEdits(const std::vector<DiscEdit>& edits) = 0;
    /// Whether something was recorded on a disc that is not loaded now. Once it is removed, its
    /// user is asked whether that keeps it (GetLeftOnDisc). Of a folder, whether anything in it
    /// was.
    virtual bool IsOnDiscs(std::u16string_view mediaPath) = 0;
    /// What was not done again to the loaded disc, since something else has the name by now.
    virtual HRESULT GetOutdatedEdits(std::vector<DiscEdit>* edits) = 0;
    enum class SleepingDisks { awaited, left };
    /// What has taken the place of a folder that was added.
    struct OtherFolder {
        std::u16string path;
        bool isOnOtherDisk = false;
    };
    using MayUse = std::function<bool(const OtherFolder& folder)>;
    /// Files may have changed since they were added, and folders that were added may hold others:
    /// the project goes on with all as it is now. E_ABORT when a disk has not answered; then that
    /// is left to the next recording.
    ///
    /// A folder is followed under a new name. Where another one has taken its place, `mayUse` is
    /// asked whether the project goes on with that. Else the folder stays as it was known.
    virtual HRESULT Renew(SleepingDisks sleeping, const MayUse& mayUse = {}) = 0;
    /// Files of the project that would replace those which a loaded disc has under their names.
    /// They may be later versions or other ones, such as the photos of another memory card: only
    /// their user can tell. What is not answered for stays on the disc as well.
    virtual HRESULT GetDoubtful(std::vector<std::u16string>* mediaPaths) = 0;
    enum class Doubtful { replace, keepBoth };
    virtual HRESULT Settle(const std::vector<std::u16string>& mediaPaths, Doubtful how) = 0;
    /// Files of the project that the loaded disc has got from it, and that somebody has removed or
    /// renamed there since. They are recorded again unless they are removed from the project, too.
    virtual HRESULT GetRemovedFromDisc(std::vector<std::u16string>* mediaPaths) = 0;
    virtual HRESULT RemoveToo(const std::vector<std::u16string>& mediaPaths) = 0;
    /// Files that were removed from the project while the loaded disc was away, and that this still
    /// has. It keeps what is not settled.
    virtual HRESULT GetLeftOnDisc(std::vector<std::u16string>* mediaPaths) = 0;
    enum class LeftOnDisc { keep, remove };
    virtual HRESULT Settle(const std::vector<std::u16string>& mediaPaths, LeftOnDisc how) = 0;
    struct DiscFile {
        std::u16string mediaPath;
        /// In the engine's own words. The project may have another file of that name.
        std::u16string version{};
    };
    /// Files that only the loaded disc has, or that only the one had which was loaded last: no part
    /// of the project, so another disc does not get them.
    virtual HRESULT GetOnlyOnDisc(std::vector<DiscFile>* files) = 0;
    virtual HRESULT PutBackOnlyOnDisc(const std::vector<DiscFile>& files) = 0;
    /// Whether recordings have put files of the project on a disc that did not have them before,
    /// since this was last asked. A project that was saved earlier does not know that.
    virtual HRESULT TakeNewOnDisc(VARIANT_BOOL* hasNew) = 0;
    /// The same as Renew for one file, of which the client has found out that itself. No disk is
    /// asked.
    virtual HRESULT NoteChange(std::u16string_view mediaPath, std::uint64_t size,
                               FILETIME lastWrite) = 0;
    /// The same as AddFile for a file that the client has found itself. No disk is asked, so this
    /// is the way for thousands of them.
    virtual HRESULT AddFoundFile(std::u16string_view mediaPath, const FoundFile& file) = 0;
};
template <>
inline constexpr GUID idOf<IFileSourcesQv> = "{3D9F1B60-7A4C-4E25-8F0B-96C2E15D7A84}"_guid;

}  // namespace tovan
