#include "plugins/archive/data_disc/project_file.h"

#include <algorithm>
#include <cstring>
#include <ranges>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/file_sources.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/files.h"

namespace tovan::ferrow {
namespace {

using File = Quillet::IFileInfoQv;
using Container = Quillet::IFileContainerQv;

constexpr std::u16string_view kFirstLine = u"Data disc project 1";

std::vector<ComPtr<File>> filesIn(Container& files, std::u16string_view folder) {
    std::vector<ComPtr<File>> found;
    ComPtr<File> file;
    LONG search = 0;
    if (FAILED(files.FindFirstFile(folder, &file, &search))) return found;
    do {
        found.push_back(file);
    } while (SUCCEEDED(files.FindNextFile(search, &file)));
    files.FindClose(search);
    return found;
}

struct Fields {
    std::u16string_view kind;
    std::u16string_view first;
    std::u16string_view second;
};

Fields fieldsOf(std::u16string_view line) {
    const auto next = [&] {
        const std::u16string_view field = line.substr(0, line.find(u'\t'));
        line.remove_prefix(std::min(field.size() + 1, line.size()));
        return field;
    };
    return {.kind = next(), .first = next(), .second = next()};
}

}  // namespace

void ProjectFile::takeFrom(Container& files, std::u16string_view folder) {
    for (const ComPtr<File>& file : filesIn(files, folder)) {
        const FileAttributeType attributes = valueOf(file, &File::get_Attributes);
        const std::u16string path = valueOf(file, &File::get_MediaPath).str();
        const bool isFolder = attributes & FAT_Directory;
        if (!(attributes & FAT_OnDisc))
            entries.push_back({path, isFolder ? u"" : valueOf(file, &File::get_SourcePath).str()});
        if (isFolder) takeFrom(files, path);
    }
}

HRESULT ProjectFile::putInto(Container& files) const {
    HRESULT folders = S_OK;
    std::vector<IFileSourcesQv::Place> places;
    for (const auto& [path, source] : entries) {
        if (!source.empty()) {
            places.push_back({source, path});
        } else if (const HRESULT made = files.AddFolder(path, FAT_Directory, 0, 0); FAILED(made)) {
            folders = made;
        }
    }
    const auto sources = ComPtr(&files).query<IFileSourcesQv>();
    const HRESULT result = sources ? sources->PutBack(places) : E_NOINTERFACE;
    return FAILED(result) ? result : folders;
}

std::optional<ProjectFile> ProjectFile::load(std::u16string_view path) {
    const auto content = readFile(path);
    if (!content) return std::nullopt;
    std::u16string text(content->size() / sizeof(char16_t), u'\0');
    std::memcpy(text.data(), content->data(), text.size() * sizeof(char16_t));

    const std::vector<std::u16string_view> lines = split(text, u"\n");
    if (lines.empty() || lines.front() != kFirstLine) return std::nullopt;
    ProjectFile project;
    for (const std::u16string_view line : lines | std::views::drop(1)) {
        const auto [kind, first, second] = fieldsOf(line);
        if (kind == u"label") project.label = first;
        if (kind == u"entry")
            project.entries.push_back({std::u16string(first), std::u16string(second)});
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
                         std::u16string_view other) {
        text.append(u"\n").append(kind).append(u"\t").append(one).append(u"\t").append(other);
    };
    add(u"label", label, {});
    if (!bootImage.empty()) add(u"boot", format(u"%d", int{bootType}), bootImage);
    for (const auto& [mediaPath, source] : entries) add(u"entry", mediaPath, source);
    return replaceFile(path, std::as_bytes(std::span(text)));
}

}  // namespace tovan::ferrow
