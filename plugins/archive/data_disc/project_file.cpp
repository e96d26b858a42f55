/*
 * Saves a data project as UTF-16 text and reads it back. takeFrom collects the content from the
 * engine's container, save writes it line by line, load parses those lines, and putInto hands the
 * content to a container again. load and save have to agree on kinds and field order. disc has to
 * be filled before takeFrom, which looks at disc.continued.
 */
#include "plugins/archive/data_disc/project_file.h"

#include <algorithm>
#include <cstring>
#include <ranges>

#include "engine/interfaces/engine_values.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/files.h"

namespace tovan::ferrow {
namespace {

constexpr std::u16string_view kFirstLine = u"Data disc project 1";

struct Fields {
    std::u16string_view kind;
    std::u16string_view first;
    std::u16string_view second;
    std::u16string_view third;
};

// The fields are views into the line and live no longer than its text. For "label", a tab and
// "Trip", kind is label, first is Trip, and second and third are empty, because min keeps the
// removed prefix within the line.
Fields fieldsOf(std::u16string_view line) {
    const auto next = [&] {
        const std::u16string_view field = line.substr(0, line.find(u'\t'));
        line.remove_prefix(std::min(field.size() + 1, line.size()));
        return field;
    };
    // Braced initializers are evaluated from left to right, so each call takes the next field.
    return {.kind = next(), .first = next(), .second = next(), .third = next()};
}

}  // namespace

void ProjectFile::takeFrom(Quillet::IFileContainerQv& files) {
    const auto project = ComPtr(&files).query<IFileSourcesQv>();
    CheckError(project->GetProject(&places));
    CheckError(project->GetDiscEdits(&discEdits));
    if (!disc.continued.empty()) CheckError(project->GetOnlyOnDisc(&onlyOnDisc));
}

HRESULT ProjectFile::putInto(IFileSourcesQv& files) const {
    CheckError(files.PutBackDiscEdits(discEdits));
    CheckError(files.PutBackOnlyOnDisc(onlyOnDisc));
    return files.PutBack(places);
}

std::optional<ProjectFile> ProjectFile::load(std::u16string_view path) {
    const auto content = readFile(path);
    if (!content) return std::nullopt;
    // The division drops an odd last byte: 41 bytes give 20 units. Copying avoids reading the
    // bytes as char16_t where they may not be aligned.
    std::u16string text(content->size() / sizeof(char16_t), u'\0');
    std::memcpy(text.data(), content->data(), text.size() * sizeof(char16_t));

    const std::vector<std::u16string_view> lines = split(text, u"\n");
    if (lines.empty() || lines.front() != kFirstLine) return std::nullopt;
    ProjectFile project;
    for (const std::u16string_view line : lines | std::views::drop(1)) {
        const auto [kind, first, second, third] = fieldsOf(line);
        if (kind == u"label") {
            project.label = first;
            project.disc.label = second;
        }
        if (kind == u"disc") project.disc.image = first;
        if (kind == u"continued") project.disc.continued = first;
        if (kind == u"loaded") project.disc.isLoaded = true;
        if (kind == u"disconly")
            project.onlyOnDisc.push_back({std::u16string(first), std::u16string(second)});
        if (kind == u"edit")
            project.discEdits.push_back(
                {std::u16string(first), std::u16string(second), std::u16string(third)});
        // The file has the media path before the source and Place has them the other way round,
        // hence second before first.
        if (kind == u"entry")
            project.places.push_back(
                {std::u16string(second), std::u16string(first), std::u16string(third)});
        if (kind == u"boot") {
            project.bootType = static_cast<BootImageType>(parseNumber(first).value_or(BIT_None));
            project.bootImage = second;
        }
    }
    return project;
}

bool ProjectFile::save(std::u16string_view path) const {
    std::u16string text(kFirstLine);
    const auto add = [&](std::u16string_view kind, std::u16string_view one,
                         std::u16string_view other, std::u16string_view last = {}) {
        // The break comes before each line, so the text ends without one and load gets no empty
        // last line.
        text.append(u"\n").append(kind).append(u"\t").append(one).append(u"\t").append(other);
        if (!last.empty()) text.append(u"\t").append(last);
    };
    add(u"label", label, disc.label);
    if (!disc.image.empty()) add(u"disc", disc.image, {});
    // The boot type is saved along with an image; without one, load leaves it at BIT_None.
    if (!bootImage.empty()) add(u"boot", format(u"%d", int{bootType}), bootImage);
    for (const auto& [source, mediaPath, notes] : places) add(u"entry", mediaPath, source, notes);
    for (const auto& [path, newName, what] : discEdits) add(u"edit", path, newName, what);
    if (!disc.continued.empty()) add(u"continued", disc.continued, {});
    if (disc.isLoaded) add(u"loaded", {}, {});
    for (const auto& [mediaPath, version] : onlyOnDisc) add(u"disconly", mediaPath, version);
    return replaceFile(path, std::as_bytes(std::span(text)));
}

}  // namespace tovan::ferrow
