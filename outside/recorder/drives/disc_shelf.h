#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/images/image_file.h"
#include "outside/recorder/images/new_image.h"

namespace tovan::recorder {

/// A disc that is an image, or blank and not there yet.
struct ShelfDisc {
    Disc disc;
    std::filesystem::path path;
    std::shared_ptr<ImageFile> image;
    /// Brought by somebody: it is read, never changed.
    bool foreign = false;
    /// Set when the image that should be in is gone; the disc is a blank one then.
    std::optional<Failure> lost;
};

/// The discs of a simulated recorder: images in a folder, an .iso for data, a .cue with its .bin
/// where there is sound. Any program opens them.
///
/// What the images cannot tell, such as the medium and whether it can take more, lies in notes in a
/// folder of their own. An image without a note is a pressed disc. What a cue sheet tells, its note
/// never does: the texts and tracks there may have been corrected. All of that is read anew when it
/// is asked for, because several processes may use the same shelf.
///
/// Which image is in the recorder, no file tells: each program begins with a blank disc, however
/// the last one has ended. So it waits for no disk on which somebody had an image then, and a task
/// that needs its own again remembers it, and puts it in.
class DiscShelf {
  public:
    DiscShelf(const std::filesystem::path& folder, const std::filesystem::path& notes);

    const std::filesystem::path& folder() const { return folder_; }
    const std::filesystem::path& notes() const { return notes_; }

    /// The disc that is in the recorder. Throws why its image cannot be opened.
    ShelfDisc current() const;
    /// The changeStamp() of all that current() reads.
    std::uint64_t stamp() const;
    void insertBlank(Medium medium, int layers, std::uint32_t capacity);
    /// Any file will do, but only an image is a disc. One that is borrowed, takeOutBorrowed() takes
    /// out.
    void insertImage(const std::filesystem::path& image, bool isBorrowed = false);
    /// Then a blank disc is in. False when what is in there is there to stay.
    bool takeOutBorrowed();
    /// Of the current disc, without a look at it; empty for a blank one.
    std::filesystem::path imagePath() const;

    /// Adds to the current disc. What was on it stays as it was until all is written, and what
    /// somebody has put in meanwhile stays in.
    void record(const ShelfDisc& current, Recording& recording, const WriteOptions& options,
                const std::function<bool()>& isStillIn, Progress& progress);
    /// Makes the current disc blank, and its image vanish.
    void erase(const ShelfDisc& current);
    /// One to which files are added one by one only takes no more of them.
    void close(const ShelfDisc& current);
    /// Gives the image of the current disc a name that warns of it: "Photos (damaged).iso".
    void markDamaged();
    /// Whether that was done to an image with this disc.
    bool isMarkedDamaged(const std::filesystem::path& image, const Disc& disc) const;

  private:
    DiskLook look() const;
    void endAdding(const ShelfDisc& current) const;
    std::filesystem::path place(NewImage& image, const Recording& recording, bool raw,
                                Progress& progress) const;
    std::string loaded() const;
    void insert(const std::string& name, bool isBorrowed = false);
    void note(const std::string& name, const Disc& disc) const;
    std::optional<Disc> noted(const std::string& name) const;
    /// Nothing when another image with this disc has taken the place of the one that was noted.
    std::optional<Disc> noteOf(const std::filesystem::path& image, const Disc& disc) const;

    const std::filesystem::path folder_;
    const std::filesystem::path notes_;
    mutable std::mutex changing_;
    /// A name in the folder, or the path of another image.
    std::string loaded_;
    bool isBorrowed_ = false;
};

/// As it is bought; a capacity of 0 is the usual one.
Disc blankDisc(Medium medium, int layers, std::uint32_t capacity);

}  // namespace tovan::recorder
