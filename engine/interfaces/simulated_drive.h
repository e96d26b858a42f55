#pragma once

#include <stop_token>

#include "engine/interfaces/member_groups.h"
#include "engine/interfaces/refused_image.h"

namespace tovan {

/// A hand for the simulated recorder, whose discs are image files. All drives of both engines
/// answer to it.
struct ISimulatedDriveQv : IUnknown {
    virtual HRESULT get_Simulated(VARIANT_BOOL* simulated) = 0;
    /// The image of the disc that is in, or that lies on the open tray. Empty for a blank disc and
    /// for a real drive.
    virtual HRESULT get_ImagePath(BSTR* path) = 0;
    /// Puts an image in, in place of the disc that is there, and closes the tray. 0xE0002341 for
    /// one that cannot be used, of which `unusable` tells why, 0xE0002003 while a job works on the
    /// disc, 0xE0002103 for a real drive. Messages are dispatched while the image's disk takes its
    /// time; 0xE000202A when it does not answer, and E_ABORT when nobody waited for it: then the
    /// drive keeps what is in.
    virtual HRESULT InsertImage(std::u16string_view path, UnusableFile* unusable) = 0;
    /// The same for a task that only reads the image: it is in the drive as long as that has the
    /// drive, and never longer than the program runs.
    virtual HRESULT BorrowImage(std::u16string_view path, UnusableFile* unusable) = 0;
    /// Takes a borrowed image out, also from an open tray, and waits for no disk. What was put in
    /// or recorded otherwise stays.
    virtual HRESULT ReturnImage() = 0;
    /// Whether either is still under way, and how to end it.
    virtual HRESULT get_Inserting(VARIANT_BOOL* inserting) = 0;
    virtual HRESULT StopInserting() = 0;
    /// What an image holds, whatever is in the drive, which stays as it is: `disc` is an IDiscQv.
    /// Fails, and dispatches messages, like InsertImage().
    virtual HRESULT ReadImage(std::u16string_view path, const std::stop_token& stop,
                              ComPtr<IUnknown>* disc, UnusableFile* unusable) = 0;
};
template <>
inline constexpr GUID idOf<ISimulatedDriveQv> = "{9D41C7E8-52B6-4F03-8E6A-71B0D9F2A53C}"_guid;

}  // namespace tovan
