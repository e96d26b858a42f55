#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "outside/recorder/base/closer.h"
#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/trace.h"
#include "outside/recorder/data/spread.h"
#include "outside/recorder/drives/simulated_drive.h"
#include "outside/recorder/jobs/data_project.h"
#include "outside/recorder/jobs/recorder.h"
#include "outside/recorder/jobs/work.h"
#include "outside/recorder/library.h"
#include "outside/recorder/sound/audio_project.h"
#include "platform/system/pending_answer.h"
#include "platform/system/volumes.h"

/// What stands behind the library's handles.
namespace tovan::recorder {

/// Objects by their handles. Who uses one keeps it, even when its handle is closed meanwhile.
template <class Handle, class Object>
class Handles {
  public:
    Handle add(std::shared_ptr<Object> object) {
        std::scoped_lock lock(changing_);
        const auto handle = static_cast<Handle>(++last_);
        objects_.emplace(handle, std::move(object));
        return handle;
    }
    /// Throws `invalid` for a handle without an object.
    std::shared_ptr<Object> get(Handle handle) const {
        std::scoped_lock lock(changing_);
        const auto found = objects_.find(handle);
        if (found == objects_.end()) throw Failure(Result::invalid);
        return found->second;
    }
    void remove(Handle handle) {
        std::shared_ptr<Object> last;
        std::scoped_lock lock(changing_);
        const auto found = objects_.find(handle);
        if (found == objects_.end()) throw Failure(Result::invalid);
        last = std::move(found->second);
        objects_.erase(found);
    }
    void clear() {
        std::map<Handle, std::shared_ptr<Object>> last;
        std::scoped_lock lock(changing_);
        last.swap(objects_);
    }

  private:
    mutable std::mutex changing_;
    std::map<Handle, std::shared_ptr<Object>> objects_;
    std::int32_t last_ = 0;
};

struct JobObject {
    std::mutex changing;
    /// For an image of a catalog.
    std::string imagePath;
    ImageType imageType = ImageType::iso;
    Medium imageMedium = Medium::none;
    AudioProject sound;
    bool asksFirst = false;
    Work work;
};

struct CatalogObject {
    const std::shared_ptr<DataProject> project = std::make_shared<DataProject>();

    /// Of that state of the files; used only together with the tree.
    CatalogCounts counts;
    std::optional<std::uint64_t> countedRevision;
    DiscPaths without;

    /// How many blocks it needs, for which options and state of the files.
    std::mutex measuring;
    DataOptions measuredOptions;
    std::uint64_t measuredRevision = 0;
    std::shared_ptr<const std::uint32_t> blocks;
    Work measurement;
};

/// Reads a file that is to become a track.
struct AudioCheckObject {
    struct Found {
        AudioFile file;
        AudioPeaks peaks;
    };

    const std::shared_ptr<Found> found = std::make_shared<Found>();
    Work work;
};

/// Checks that nobody wants any more, until they have noticed it.
class ClosedChecks {
  public:
    void add(std::shared_ptr<AudioCheckObject> check) {
        check->work.cancel();
        std::scoped_lock lock(changing_);
        std::erase_if(checks_, [](const auto& each) { return each->work.hasEnded(); });
        checks_.push_back(std::move(check));
    }

  private:
    std::mutex changing_;
    std::vector<std::shared_ptr<AudioCheckObject>> checks_;
};

struct FindObject {
    std::shared_ptr<CatalogObject> catalog;
    std::string folder;
    std::string last;
    /// What the suite calls the folders that the files come from.
    std::unordered_map<std::string, std::u16string> sourcePaths;
    /// Asked for one entry, and found it.
    bool over = false;
};

/// All units, real ones first, and in the order of their letters. One that is unplugged keeps its
/// handle, and has it when it comes back.
class Units {
  public:
    /// Waits a moment for new ones to tell what they are. Who takes longer is listed later.
    int scan();
    /// Lists new ones that have told what they are, and waits for none.
    void findNew();
    void showSimulated(bool shown) { simulatedShown_ = shown; }
    Unit add(std::shared_ptr<SimulatedDrive> drive);
    void clear();

    Unit at(int index) const;
    Unit ofLetter(char16_t letter) const;
    char16_t letterOf(Unit unit) const;
    /// These throw `notReady` for a unit that is unplugged.
    std::shared_ptr<Recorder> recorder(Unit unit) const;
    UnitState stateOf(Unit unit) const;
    std::shared_ptr<Drive> drive(Unit unit) const { return recorder(unit)->drive(); }
    std::shared_ptr<SimulatedDrive> simulated(Unit unit) const;

  private:
    struct Entry {
        Unit unit;
        char16_t letter;
        /// Of the host; empty for a simulated one.
        std::string device;
        /// Another one each time that a real unit is plugged in.
        std::shared_ptr<Recorder> recorder;
        bool isThere = false;
        std::uint64_t connection = 0;
    };

    const Entry& entry(Unit unit) const;
    Unit insert(Entry entry);
    void findGone(const std::vector<Volume>& known);
    void askNew(const std::vector<Volume>& known);
    void listNew(const std::vector<Volume>& known);
    void addOwnRecorder();

    /// Lets go of all of them.
    const std::shared_ptr<Closer> closer_ = std::make_shared<Closer>();
    mutable std::mutex changing_;
    std::vector<Entry> entries_;
    /// By their devices: units that have yet to tell what they are.
    std::map<std::string, PendingAnswer<std::shared_ptr<Drive>>> new_;
    std::int32_t last_ = 0;
    std::uint64_t lastConnection_ = 0;
    bool simulatedShown_ = true;
    bool ownRecorderAdded_ = false;
};

struct State {
    Units units;
    Handles<Reader, OpenDisc> readers;
    Handles<Job, JobObject> jobs;
    Handles<Catalog, CatalogObject> catalogs;
    Handles<Find, FindObject> finds;
    Handles<AudioCheck, AudioCheckObject> audioChecks;
    /// Who closes one waits for none of them.
    ClosedChecks closedChecks;
};

/// Throws `invalid` before the library is started and after it is stopped. Who asks keeps it: a
/// disk or a drive may hold an entry until long after that.
std::shared_ptr<State> state();

/// Runs what an entry does. What it throws becomes the answer.
template <class Function>
Result answer(Function function) noexcept {
    try {
        if constexpr (std::is_void_v<decltype(function())>) {
            function();
            return Result::done;
        } else {
            return function();
        }
    } catch (const Failure& failure) {
        return failure.result;
    } catch (const std::exception& error) {
        traceTrouble("entry", error.what());
        return Result::fileFailed;
    } catch (...) {
        return Result::fileFailed;
    }
}

/// The same for entries that answer with a value: `otherwise` when something is thrown.
template <class Function, class Value>
Value valueOr(Value otherwise, Function function) noexcept {
    try {
        return function();
    } catch (...) {
        return otherwise;
    }
}

/// Starts what a job is to do; `busy` while it does something else. `read` is the unit whose disc
/// it only reads; one whose disc it changes looks after itself.
Result start(Job job, Work::Task task, std::shared_ptr<Recorder> read = nullptr);
/// Records what `make` gives, or only compares the disc with what was recorded before.
Result recordFrom(Job job, Unit unit, const WriteOptions& options,
                  std::function<Recording(Progress&)> make,
                  std::shared_ptr<Recorder> read = nullptr);

}  // namespace tovan::recorder
