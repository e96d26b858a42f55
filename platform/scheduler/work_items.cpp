/*
 * Keeps each work item in a file named after it and works out when it runs next. encode() and
 * decode() both go through forEachField(), so they agree on the order of the fields. An item has
 * two times: `due`, its next run, and `planned`, the moment at which that was worked out.
 * nextRun() uses `due` as stored if isBoundToMoment() holds, and otherwise calculates it again
 * from `planned`, in the present time zone.
 */
#include "platform/scheduler/work_items.h"

#include "platform/base/byte_reader.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/shell/special_folders.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"

namespace tovan {
namespace {

constexpr std::u16string_view kExtension = u".job";
/// "Job1"
constexpr DWORD kMagic = 0x31626F4A;

/// What follows the magic word in a file. Numbers are little-endian; a text or an array is a 32-bit
/// count and its elements.
template <class Item, class Visit>
void forEachField(Item& item, Visit visit) {
    // The order is the file format, and a field moved or put in between would make decode()
    // misread what is already stored. `name` is absent, as load() takes it from its argument.
    auto& t = item.trigger;
    const auto all = [&](auto&... fields) { (visit(fields), ...); };
    all(item.application, item.parameters, item.creator, item.comment, item.flags, item.data,
        item.due, item.planned);
    all(t.type, t.begin, t.end, t.hasEnd, t.startHour, t.startMinute, t.minutesInterval,
        t.minutesDuration, t.interval, t.daysOfWeek, t.daysOfMonth, t.whichWeek, t.months);
}

std::vector<std::byte> encode(const WorkItem& item) {
    std::vector<std::byte> content;
    const auto append = [&](auto elements) {
        const auto bytes = std::as_bytes(elements);
        for (const std::byte byte : bytes) content.push_back(byte);
    };
    append(std::span(&kMagic, 1));
    forEachField(item, [&]<class Field>(const Field& field) {
        if constexpr (std::ranges::range<Field>) {
            const auto count = static_cast<DWORD>(field.size());
            append(std::span(&count, 1));
            append(std::span(field));
        } else {
            append(std::span(&field, 1));
        }
    });
    return content;
}

std::optional<WorkItem> decode(std::span<const std::byte> content) {
    ByteReader reader(content);
    if (reader.read<DWORD>() != kMagic) return std::nullopt;
    WorkItem item;
    forEachField(item, [&]<class Field>(Field& field) {
        if constexpr (std::ranges::range<Field>) {
            // `reader` is tested for each element, so a damaged count of billions stops where the
            // data ends.
            for (DWORD left = reader.read<DWORD>(); left > 0 && reader; --left) {
                field.push_back(reader.read<typename Field::value_type>());
            }
        } else if constexpr (std::same_as<Field, bool>) {
            // A damaged file may hold bytes other than 0 and 1, which a bool must not.
            field = reader.read<BYTE>() != 0;
        } else {
            field = reader.read<Field>();
        }
    });
    // Data that ended too early shows here, as does a trigger type or date that can't be planned.
    if (!reader || !isValid(item.trigger)) return std::nullopt;
    return item;
}

/// The first moment after `now` that is whole steps away from `run`.
FILETIME nextInStep(FILETIME run, FILETIME step, FILETIME now) {
    // Both branches give a moment strictly after `now`. With a step of 40, a run at 90 and `now`
    // at 10 give 90 - 79 / 40 * 40 = 50; a run at 100 and `now` at 180 give 100 + (80 / 40 + 1) *
    // 40 = 220.
    return run > now ? run - (run - now - 1) / step * step : run + ((now - run) / step + 1) * step;
}

}  // namespace

void WorkItem::planAfter(FILETIME now) {
    const FILETIME step = steadyStep(trigger);
    // A `due` of 0 is no moment to count steps from. isBoundToMoment() still needs the old
    // `planned`, which is why that is set last.
    const bool hasBegun = due != 0 && (due <= now || isBoundToMoment());
    due =
        step != 0 && hasBegun ? nextInStep(due, step, now) : nextRunTime(trigger, now).value_or(0);
    planned = now;
}

FILETIME WorkItem::nextRun() const {
    return isBoundToMoment() ? due : nextRunTime(trigger, planned).value_or(0);
}

bool WorkItem::isBoundToMoment() const {
    // A `due` that isn't later than `planned` is a run still owed, or 0 for none. One within a
    // steady step goes on from the last run, whatever the time zone. Other times belong to a time
    // of day and move with the zone.
    return due <= planned || due - planned <= steadyStep(trigger);
}

WorkItems::WorkItems() : folder_(joinPath(SHGetFolderPath(CSIDL_APPDATA), u"Tovan\\Tasks")) {}

bool WorkItems::prepare() const {
    const auto have = [](std::u16string_view folder) {
        return CreateDirectory(folder) || GetLastError() == ERROR_ALREADY_EXISTS;
    };
    // The parent has to exist before the folder in it can be created.
    return have(parentFolder(folder_)) && have(folder_);
}

std::vector<std::u16string> WorkItems::names() const {
    std::vector<std::u16string> names;
    for (const FileEntry& entry : FindFiles(pathOf(u"*"))) {
        // What a save writes beside its target is hidden.
        if (!(entry.attributes & (FILE_ATTRIBUTE_DIRECTORY | FILE_ATTRIBUTE_HIDDEN))) {
            names.push_back(withExtension(entry.name, {}));
        }
    }
    return names;
}

std::optional<WorkItem> WorkItems::load(std::u16string_view name) const {
    const auto content = readFile(pathOf(name));
    std::optional<WorkItem> item = content ? decode(*content) : std::nullopt;
    if (item) item->name = name;
    return item;
}

bool WorkItems::save(const WorkItem& item) const {
    return prepare() && replaceFile(pathOf(item.name), encode(item));
}

bool WorkItems::replace(std::u16string_view oldName, const WorkItem& item) const {
    // If the renaming fails, the item is still there, with its new content under the old name.
    return replaceFile(pathOf(oldName), encode(item)) &&
           (oldName == item.name || MoveFile(pathOf(oldName), pathOf(item.name)));
}

bool WorkItems::remove(std::u16string_view name) const {
    return DeleteFile(pathOf(name));
}

std::vector<std::u16string> WorkItems::setAsideDamaged() const {
    std::vector<std::u16string> lost;
    for (const std::u16string& name : names()) {
        const auto content = readFile(pathOf(name));
        if (content && decode(*content)) continue;
        lost.push_back(name);
        // The original is deleted only once its copy is written. An item that can't be read is
        // listed as lost but stays in place. The copy doesn't end in .job, so names() passes it
        // over.
        if (content && replaceFile(joinPath(folder_, name + u".damaged"), *content)) {
            DeleteFile(pathOf(name));
        }
    }
    return lost;
}

std::u16string WorkItems::pathOf(std::u16string_view name) const {
    // With `*` as the name this is the search pattern of names().
    return joinPath(folder_, name).append(kExtension);
}

}  // namespace tovan
