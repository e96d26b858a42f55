#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/com/object.h"

namespace tovan {

/// What a file container knows of the folders that scans have made in it, for clients of the suite.
struct IScanFoldersQv : IUnknown {
    /// Not so when there was one of that name already, or when somebody else has changed it since.
    virtual bool IsMadeByScans(std::u16string_view mediaPath) = 0;
    /// Such a folder goes as soon as a scan has found something else for it, and no earlier.
    virtual void ReplaceByNextScan(std::u16string_view mediaPath) = 0;
    /// Asked by each scan once it knows what it has found, before any of that is here. False
    /// cancels it. Without it all is added.
    virtual void AskBeforeAdding(std::function<bool()> mayAdd) = 0;
    /// The folder that scans are going to search had another path before. What they find there gets
    /// the places on the disc that it got then, and a copy goes on from those of that path.
    virtual void KnowAs(std::u16string_view folder, std::u16string_view before) = 0;
    /// The categories of which the last scan has passed over files for their age.
    virtual std::vector<std::u16string> GetCategoriesWithOlderFiles() = 0;
};
template <>
inline constexpr GUID idOf<IScanFoldersQv> = "{A5C0E7D2-1B86-4F39-9D54-2E7F60B8C913}"_guid;

}  // namespace tovan
