/*
 * Stands between the file view and the engine's container, turning its file objects into entries
 * and its results into plain yes or no. Until bind has been called, reading gives nothing and
 * changing fails. A Binding holds the container together with the event connection, through which
 * the container asks what to do about a name that is taken. IFileSourcesQv is optional: without it
 * no path counts as recorded, and adding can't tell which files were left out.
 */
#include "launcher/file_view/file_container.h"

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/file_sources.h"
#include "launcher/core/disk_wait.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "platform/com/event_sink.h"

namespace tovan::launcher::file_view {
namespace {

using File = Ostrel::IFileInfoQv;
using Container = Ostrel::IFileContainerQv;
using Events = Ostrel::IFileContainerQvEvents;

void waitForFiles(const std::function<bool()>& hasAnswered) {
    DiskWaitBox box = diskWaitBox();
    // A large folder takes its time on any disk.
    box.text = LoadResString(hub_text::kReachingFiles) + u'.';
    box.showUntil(hasAnswered);
}

// The halves come as signed numbers and go through DWORD first, or a low half with its top bit set
// would fill the upper 32 bits with ones. High 1 and low -1 give 0x1FFFFFFFF.
std::uint64_t joined(LONG high, LONG low) {
    return std::uint64_t{static_cast<DWORD>(high)} << 32 | static_cast<DWORD>(low);
}

Entry entryOf(const ComPtr<File>& file) {
    const FileAttributeType attributes = valueOf(file, &File::get_Attributes);
    return {
        .kind = attributes & FAT_Directory ? Entry::Kind::folder : Entry::Kind::file,
        .name = valueOf(file, &File::get_Name).str(),
        .mediaPath = valueOf(file, &File::get_MediaPath).str(),
        .sourcePath = valueOf(file, &File::get_SourcePath).str(),
        .size = joined(valueOf(file, &File::get_FileSizeHi), valueOf(file, &File::get_FileSizeLo)),
        .lastWrite =
            joined(valueOf(file, &File::get_WriteTimeHi), valueOf(file, &File::get_WriteTimeLo)),
        .onDisc = (attributes & FAT_OnDisc) != 0};
}

}  // namespace

// Members go in reverse order of declaration, so events_ is destroyed before the callback and the
// container that its handler depends on. Keep it last.
class FileContainer::Binding {
  public:
    Binding(IUnknown& bound, OnReplace onReplace)
        : container(ComPtr<IUnknown>(&bound).query<Container>()), onReplace_(std::move(onReplace)) {
        // Leaves the constructor before anything is connected if the object is no file container.
        if (!container) throw E_INVALIDARG;
        CheckError(events_.advise(container.get()));
        if (const auto files = container.query<IFileSourcesQv>()) files->WaitBy(waitForFiles);
    }

    const ComPtr<Container> container;

  private:
    void ask(File* existing, std::u16string_view source, VARIANT_BOOL several, LONG* answer) {
        *answer = onReplace_(entryOf(existing), source, several);
    }

    const OnReplace onReplace_;
    EventSink<Events> events_{this, onEvent(Events::OnReplace, &Binding::ask)};
};

FileContainer::FileContainer(OnReplace onReplace) : onReplace_(std::move(onReplace)) {}

FileContainer::~FileContainer() = default;

void FileContainer::bind(IUnknown& container) {
    // The new binding is complete before it takes the old one's place, so if its constructor
    // throws, the old one stays.
    binding_ = std::make_shared<Binding>(container, onReplace_);
}

std::vector<Entry> FileContainer::entriesOf(std::u16string_view folder) const {
    ComPtr<File> file;
    LONG search = 0;
    // FindFirstFile already delivers the first file, hence the loop that tests at its end. If it
    // fails, no search is open and there is nothing to close.
    if (!binding_ || FAILED(binding_->container->FindFirstFile(folder, &file, &search))) return {};
    std::vector<Entry> entries;
    do {
        entries.push_back(entryOf(file));
    } while (SUCCEEDED(binding_->container->FindNextFile(search, &file)));
    binding_->container->FindClose(search);
    return entries;
}

std::optional<Entry> FileContainer::find(std::u16string_view mediaPath) const {
    ComPtr<File> file;
    if (!binding_ || FAILED(binding_->container->GetFileInfo(mediaPath, &file))) return {};
    return entryOf(file);
}

bool FileContainer::empty() const {
    LONG files = 0;
    LONG folders = 0;
    LONG kilobytes = 0;
    // The counts start at 0, so a project without a container counts as empty.
    if (binding_) binding_->container->GetCounts(&files, &folders, &kilobytes);
    return files == 0 && folders == 0;
}

// Asks about the path and not the entry shown there: a new file that covers a recorded one is not
// onDisc itself, yet its path is on a disc.
bool FileContainer::isOnDiscs(std::u16string_view mediaPath) const {
    const auto files = binding_ ? binding_->container.query<IFileSourcesQv>() : nullptr;
    return files && files->IsOnDiscs(mediaPath);
}

bool FileContainer::add(std::u16string_view folder, std::span<const std::u16string> sources) {
    // Held for the whole call, so that a bind that happens during a long wait can't destroy the
    // container before it is asked what was left out.
    const std::shared_ptr<Binding> kept = binding_;
    const HRESULT added = kept ? kept->container->AddFiles(folder, sources) : E_FAIL;
    // Who did not want to wait needs no telling.
    if (FAILED(added)) return added == E_ABORT;
    // Success of AddFiles does not mean that every source went in, so those left out are asked for
    // separately, and one of them is enough for false.
    std::vector<IFileSourcesQv::NotAdded> lacking;
    if (const auto files = kept->container.query<IFileSourcesQv>()) files->GetNotAdded(&lacking);
    return lacking.empty();
}

bool FileContainer::addFolder(std::u16string_view mediaPath) {
    // The time is one 64-bit number and is passed as low and high halves, the reverse of what
    // joined does when reading.
    const FILETIME now = GetSystemTimeAsFileTime();
    return binding_ &&
           SUCCEEDED(binding_->container->AddFolder(
               mediaPath, FAT_Directory, static_cast<LONG>(now), static_cast<LONG>(now >> 32)));
}

bool FileContainer::rename(std::u16string_view mediaPath, std::u16string_view name) {
    return binding_ && SUCCEEDED(binding_->container->RenameFile(mediaPath, name));
}

bool FileContainer::remove(std::u16string_view mediaPath) {
    return binding_ && SUCCEEDED(binding_->container->RemoveFile(mediaPath));
}

void FileContainer::clear() {
    if (binding_) binding_->container->RemoveAllFiles();
}

}  // namespace tovan::launcher::file_view
