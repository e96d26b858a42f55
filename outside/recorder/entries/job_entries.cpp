/*
 * Starts the long work on discs and images, and lets callers follow, cancel or hold back that work
 * through a Job handle. An entry looks up what it needs and packs it into a task, which start
 * hands to the job's Work to run there; what records from a source goes through recordFrom first,
 * which either verifies or makes a Recording and writes it. Settings such as askFirst and
 * nameImage are kept in the JobObject and copied when the work starts, so they have to be made
 * before it. The mutex named changing guards these settings.
 */
#include "outside/recorder/entries/exports.h"
#include "outside/recorder/entries/state.h"
#include "outside/recorder/images/image_file.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/jobs/copy.h"
#include "outside/recorder/jobs/save.h"
#include "platform/base/path_text.h"
#include "platform/system/paths.h"

/// What writes and reads whole discs, each on the thread of its job.

namespace tovan::recorder {

namespace {

// Either flag is enough. With one set, recordFrom only verifies and writes nothing.
bool verifies(const WriteOptions& options) {
    return options.flags & (kVerify | kVerifyData);
}

}  // namespace

// Returns as soon as the work is started, or busy if Work refuses it. The recorder in read, if
// there is one, is the unit to look at when the task fails.
Result start(Job job, Work::Task task, std::shared_ptr<Recorder> read) {
    const std::shared_ptr<JobObject> object = state()->jobs.get(job);
    std::scoped_lock lock(object->changing);
    // asksFirst is copied under the lock, so a later change does not reach this run. The captured
    // pointer keeps the recorder alive until the run is over.
    auto run = [asksFirst = object->asksFirst, read = std::move(read),
                task = std::move(task)](Progress& progress) {
        // Stands outside the try, so if this throws, the task has not begun and no unit is looked
        // at.
        if (asksFirst) progress.askFirst();
        try {
            const Progress::Attempt attempt(progress);
            task(progress);
        } catch (...) {
            // Who is told of it must find out whether the unit is gone.
            if (read && !progress.cancelled()) read->look();
            // Thrown on after the look, so that the failure still reaches Work.
            throw;
        }
    };
    return object->work.start(std::move(run)) ? Result::done : Result::busy;
}

// The function make runs within the job, not in the call, so slow or failing preparation belongs
// to the job. When verifying, make and read are ignored, and the unit itself is looked at after a
// failure.
Result recordFrom(Job job, Unit unit, const WriteOptions& options,
                  std::function<Recording(Progress&)> make, std::shared_ptr<Recorder> read) {
    const std::shared_ptr<Recorder> recorder = state()->units.recorder(unit);
    if (verifies(options))
        return start(
            job, [=](Progress& progress) { recorder->verify(progress); }, recorder);
    // Capturing by value copies options, although it is a reference here; the caller's object may
    // be gone when the job runs.
    const auto record = [=](Progress& progress) {
        recorder->record(make(progress), options, progress);
    };
    return start(job, record, std::move(read));
}

namespace {

std::shared_ptr<ImageFile> openImage(std::u16string_view path,
                                     ImageFile::Unknown unknown = ImageFile::Unknown::refused) {
    return std::make_shared<ImageFile>(findHostPath(path), unknown);
}

/// What a disc without a title is called after. A temporary file has no name that anybody knows.
std::u16string nameOf(std::u16string_view image) {
    // So "live.iso" gives "live" and "x.tmp" gives an empty name.
    return hasExtension(image, u"tmp") ? u"" : withExtension(fileName(image), u"");
}

// The image is opened in the call, so a file that cannot be opened fails at once, while its check
// is left to the job. The name is worked out early too, since path is only a view and may not last
// until the job runs.
Result recordFromImage(Job job, std::u16string_view path, ImageFile::Unknown unknown, Unit unit,
                       const WriteOptions& options) {
    return answer([&] {
        const std::shared_ptr<ImageFile> image = openImage(path, unknown);
        const std::shared_ptr<Drive> target = state()->units.drive(unit);
        const std::filesystem::path file = findHostPath(path);
        return recordFrom(job, unit, options, [=, name = nameOf(path)](Progress& progress) {
            image->check(progress);
            Recording recording = copyOf(image);
            // Adds the target's mark to damage the recording already has; a plain assignment would
            // lose that.
            recording.damaged |= target->isMarkedDamaged(file, image->disc());
            if (recording.title.empty()) recording.title = name;
            return recording;
        });
    });
}

}  // namespace

Result entries::openJob(Job& job) {
    return answer([&] { job = state()->jobs.add(std::make_shared<JobObject>()); });
}

Result entries::closeJob(Job job) {
    return answer([&] { state()->jobs.remove(job); });
}

// The Result is that of the job's work, so a failure here may come from the job and not from this
// call.
Result entries::jobState(Job job, JobRequest request, JobState& jobState) {
    return answer([&] {
        const std::shared_ptr<JobObject> object = state()->jobs.get(job);
        std::scoped_lock lock(object->changing);
        if (request == JobRequest::cancel) object->work.cancel();
        // First how it ended, so that what is told with an end is complete.
        const Result result = object->work.result();
        jobState = object->work.state();
        return result;
    });
}

// Must come before the work starts, because start copies the setting.
Result entries::askFirst(Job job) {
    return answer([&] {
        const std::shared_ptr<JobObject> object = state()->jobs.get(job);
        std::scoped_lock lock(object->changing);
        object->asksFirst = true;
    });
}

// Work that is not asking gives done without calling mayChange. Otherwise true lets it go on, and
// false puts it off and gives later. The lock is not held, so jobState can answer while mayChange
// takes its time.
Result entries::goAhead(Job job, const std::function<bool()>& mayChange) {
    return answer([&] {
        const std::shared_ptr<JobObject> object = state()->jobs.get(job);
        if (!object->work.asks()) return Result::done;
        const bool may = mayChange();
        may ? object->work.goAhead() : object->work.putOff();
        return may ? Result::done : Result::later;
    });
}

Result entries::changedFiles(Job job, std::vector<std::u16string>& paths) {
    return answer([&] {
        const std::shared_ptr<JobObject> object = state()->jobs.get(job);
        std::scoped_lock lock(object->changing);
        // Appends to paths without emptying it first.
        for (const std::string& path : object->work.changedFiles())
            paths.push_back(fromHostPath(path));
    });
}

Result entries::record(Job job, Unit unit, Catalog catalog, const DataOptions& data,
                       const WriteOptions& options) {
    return answer([&] {
        const std::shared_ptr<Recorder> recorder = state()->units.recorder(unit);
        // Without a catalog there is nothing to write, so the job only closes the disc.
        if (catalog == Catalog::none && !verifies(options))
            return start(job, [=](Progress& progress) { recorder->close(progress); });
        // To verify, the catalog itself is not needed any more.
        const auto project = verifies(options) ? nullptr : state()->catalogs.get(catalog)->project;
        // With verifying options project is null, but then recordFrom does not call this function.
        return recordFrom(job, unit, options, [=](Progress& progress) {
            return project->recordingFor(*recorder->drive(), data, progress, options);
        });
    });
}

Result entries::erase(Job job, Unit unit, const Disc& meant, bool quick) {
    return answer([&] {
        const std::shared_ptr<Recorder> recorder = state()->units.recorder(unit);
        return start(job, [=](Progress& progress) { recorder->erase(meant, quick, progress); });
    });
}

// Only keeps the settings; writeImage uses them and refuses with invalid if no path was set.
Result entries::nameImage(Job job, std::u16string_view path, ImageType type, Medium medium) {
    return answer([&] {
        const std::shared_ptr<JobObject> object = state()->jobs.get(job);
        std::scoped_lock lock(object->changing);
        object->imagePath = findHostPath(path);
        object->imageType = type;
        object->imageMedium = medium;
    });
}

Result entries::writeImage(Job job, Catalog catalog, const DataOptions& data) {
    return answer([&] {
        const std::shared_ptr<JobObject> object = state()->jobs.get(job);
        const std::shared_ptr<DataProject> files = state()->catalogs.get(catalog)->project;
        if (object->imagePath.empty()) throw Failure(Result::invalid, "the image has no name");
        return start(job, [=, path = object->imagePath, type = object->imageType,
                           medium = object->imageMedium](Progress& progress) {
            Recording recording = files->recordingForImage(data, progress);
            // The total must be read before the recording is moved away below.
            Disc disc = smallestDiscFor(recording.total());
            // A named medium replaces only the kind of disc; the rest stays as smallestDiscFor
            // chose it.
            if (medium != Medium::none) {
                disc.medium = medium;
                disc.mediumUnknown = false;
            }
            saveImage(std::move(recording), disc, path, type, progress);
        });
    });
}

Result entries::imageDisc(std::u16string_view path, Disc& disc) {
    return answer([&] { disc = openImage(path)->disc(); });
}

Result entries::imageLayers(std::u16string_view path, int& layers) {
    return answer([&] { layers = openImage(path)->disc().layers; });
}

// The answer is turned round: done means that the image failed to open and file tells why,
// notFound that it opened. If the failure names no file, the given path is told instead.
Result entries::unusableFile(std::u16string_view path, UnusableFile& file) {
    return answer([&] {
        try {
            openImage(path);
        } catch (const Failure& failure) {
            const std::string& part = failure.file.native();
            file = {part.empty() ? std::u16string(path) : fromHostPath(part), failure.result};
            return Result::done;
        }
        return Result::notFound;
    });
}

// The index counts from 0, unlike the track number of cdText: with two tracks, 0 and 1 are valid
// and 2 is notFound.
Result entries::imageTrack(std::u16string_view path, int index, Track& track) {
    return answer([&] {
        const Disc disc = openImage(path)->disc();
        if (index < 0 || index >= static_cast<int>(disc.tracks.size()))
            throw Failure(Result::notFound);
        track = disc.tracks[static_cast<std::size_t>(index)];
    });
}

// A size that is no multiple of a data block gives damagedImage before the image is opened. An
// empty file passes this check.
Result entries::plainImage(std::u16string_view path, PlainImage& image) {
    return answer([&] {
        const std::string file = findHostPath(path);
        if (std::filesystem::file_size(file) % kDataBlock != 0) throw Failure(Result::damagedImage);
        image.blocks = ImageFile(file, ImageFile::Unknown::taken).disc().used();
    });
}

Result entries::copyDisc(Job job, Unit source, Unit target, const WriteOptions& options) {
    return answer([&] {
        const std::shared_ptr<Recorder> from = state()->units.recorder(source);
        if (source == target) throw Failure(Result::invalid);
        // Only for a real target is the source checked before anything is written.
        const bool wastesDiscs = !(state()->units.drive(target)->features() & kSimulated);
        const auto copy = [=](Progress& progress) {
            const auto disc = std::make_shared<OpenDisc>(from->drive(), &progress);
            if (wastesDiscs) disc->check(progress);
            return copyOf(disc);
        };
        // The source is passed as read, so that a failed copy looks at the source unit.
        return recordFrom(job, target, options, copy, from);
    });
}

Result entries::recordImage(Job job, std::u16string_view path, Unit unit,
                            const WriteOptions& options) {
    return recordFromImage(job, path, ImageFile::Unknown::refused, unit, options);
}

Result entries::recordPlainImage(Job job, std::u16string_view path, Unit unit,
                                 const WriteOptions& options) {
    return recordFromImage(job, path, ImageFile::Unknown::taken, unit, options);
}

Result entries::saveImage(Job job, Unit unit, std::u16string_view path, ImageType type) {
    return answer([&] {
        const std::shared_ptr<Recorder> from = state()->units.recorder(unit);
        // The path is copied for the job, and is resolved there, so a missing folder fails the job
        // and not this call.
        const auto save = [=, to = std::u16string(path)](Progress& progress) {
            const DiskLook folder(toHostPath(parentFolder(to)));
            saveDisc(from->drive(), findHostPath(to), type, progress);
        };
        return start(job, save, from);
    });
}

Result entries::saveData(Job job, Unit unit, std::u16string_view path) {
    return saveImage(job, unit, path, ImageType::iso);
}

}  // namespace tovan::recorder
