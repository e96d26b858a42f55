#pragma once

#include <map>
#include <string>
#include <string_view>

namespace tovan::launcher {

/// The names of ID3v1's genre numbers, from an INI file in UTF-8 with a section for each language.
class GenreTable {
  public:
    /// A file that cannot be read leaves no table.
    void SetGenreTable(std::u16string_view path);
    void SetGenreSection(std::u16string_view name);
    bool exists() const { return !sections_.empty(); }
    bool hasSection(std::u16string_view name) const;

    /// Empty when there is none.
    std::u16string_view LookupGenreName(int number) const;

  private:
    std::map<std::u16string, std::map<int, std::u16string>> sections_;
    std::u16string section_;
};

}  // namespace tovan::launcher
