#pragma once

#include "engine/interfaces/member_groups.h"

/// Tasks that copy discs, go between discs and images, and look after discs.
namespace tovan {

/// Erases, ends or tests the disc in the task's drive.
template <class Engine>
struct DiscToolMembers : IDispatch {
    virtual HRESULT put_TaskType(ToolTaskType type) = 0;

    static constexpr auto table() {
        return members(Engine::library,
                       property<nullptr, &DiscToolMembers::put_TaskType>(1, u"TaskType"));
    }
};

template <class Base>
struct MediaTest : Base {
    using Older = Base;
    /// What the last test found.
    virtual HRESULT get_MediaTestResult(MediaTestResult* result) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&MediaTest::get_MediaTestResult>(2, u"MediaTestResult"));
    }
};

/// Asks for a disc, and does nothing else.
template <class Engine>
struct InsertMediaMembers : IDispatch {
    virtual HRESULT InsertMedia(typename Engine::IDriveQv* drive, NeedMediaType media) = 0;

    static constexpr auto table() {
        return members(Engine::library,
                       method<&InsertMediaMembers::InsertMedia>(1, u"InsertMedia"));
    }
};

/// Records an image file. What it tells of the image needs no drive.
template <class Engine>
struct RecordImageMembers : IDispatch {
    virtual HRESULT put_ImageFilePath(std::u16string_view path) = 0;
    virtual HRESULT get_ImageFilePath(BSTR* path) = 0;
    virtual HRESULT get_ImageType(FileImageType* type) = 0;
    virtual HRESULT get_ImageDVD(VARIANT_BOOL* dvd) = 0;
    virtual HRESULT get_UsedKB(LONG* kilobytes) = 0;
    virtual HRESULT get_ImageLogicalType(MediaLogicalType* type) = 0;
    virtual HRESULT get_Finalized(VARIANT_BOOL* finalized) = 0;
    /// Needs a disc with two layers.
    virtual HRESULT get_ImageDVD9(VARIANT_BOOL* dvd9) = 0;

    static constexpr auto table() {
        return members(Engine::library,
                       property<&RecordImageMembers::get_ImageFilePath,
                                &RecordImageMembers::put_ImageFilePath>(1, u"ImageFilePath"),
                       property<&RecordImageMembers::get_ImageType>(2, u"ImageType"),
                       property<&RecordImageMembers::get_ImageDVD>(3, u"ImageDVD"),
                       property<&RecordImageMembers::get_UsedKB>(4, u"UsedKB"),
                       property<&RecordImageMembers::get_ImageLogicalType>(5, u"ImageLogicalType"),
                       property<&RecordImageMembers::get_Finalized>(6, u"Finalized"),
                       property<&RecordImageMembers::get_ImageDVD9>(7, u"ImageDVD9"));
    }
};

/// Of the tasks that copy a disc or record an image.
template <class Base>
struct VerifiableCopy : Base {
    using Older = Base;
    /// Whether the copy can be compared with its source afterwards.
    virtual HRESULT get_CanVerify(VARIANT_BOOL* can) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<&VerifiableCopy::get_CanVerify>(20, u"CanVerify"));
    }
};

template <class Base>
struct ImageFormats : Base {
    using Older = Base;
    /// Whether CUE sheets are images too.
    virtual HRESULT put_EnableExtendedImageFormats(VARIANT_BOOL enable) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<nullptr, &ImageFormats::put_EnableExtendedImageFormats>(
                           21, u"EnableExtendedImageFormats"));
    }
};

template <class Base>
struct BluRayCopyRule : Base {
    using Older = Base;
    /// Whether Blu-ray discs are copied only to discs of their own kind.
    virtual HRESULT put_RestrictBDAVCopy(VARIANT_BOOL restrict) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<nullptr, &BluRayCopyRule::put_RestrictBDAVCopy>(
                                            22, u"RestrictBDAVCopy"));
    }
};

/// Saves a disc as an image file.
template <class Engine>
struct CreateImageMembers : IDispatch {
    virtual HRESULT get_ImageFilePath(BSTR* path) = 0;
    virtual HRESULT put_ImageFilePath(std::u16string_view path) = 0;
    virtual HRESULT put_ImageType(FileImageType type) = 0;
    /// What the disc takes as an image.
    virtual HRESULT get_UsedKB(LONG* kilobytes) = 0;
    /// What was missing on the computer when the start failed for want of room.
    virtual HRESULT get_NeededKB(LONG* kilobytes) = 0;
    /// Lets the task find a place for the image.
    virtual HRESULT put_GenerateImagePath(VARIANT_BOOL generate) = 0;

    static constexpr auto table() {
        return members(
            Engine::library,
            property<&CreateImageMembers::get_ImageFilePath,
                     &CreateImageMembers::put_ImageFilePath>(1, u"ImageFilePath"),
            property<nullptr, &CreateImageMembers::put_ImageType>(2, u"ImageType"),
            property<&CreateImageMembers::get_UsedKB>(3, u"UsedKB"),
            property<&CreateImageMembers::get_NeededKB>(4, u"NeededKB"),
            property<nullptr, &CreateImageMembers::put_GenerateImagePath>(5, u"GenerateImagePath"));
    }
};

/// Copies from one drive to another, the task's.
template <class Engine>
struct DiscCopyMembers : IDispatch {
    virtual HRESULT get_SourceDrive(ComPtr<typename Engine::IDriveQv>* drive) = 0;
    virtual HRESULT put_SourceDrive(typename Engine::IDriveQv* drive) = 0;
    /// Whether it was the source that failed.
    virtual HRESULT get_ReaderError(VARIANT_BOOL* error) = 0;

    static constexpr auto table() {
        return members(
            Engine::library,
            property<&DiscCopyMembers::get_SourceDrive, &DiscCopyMembers::put_SourceDrive>(
                1, u"SourceDrive"),
            property<&DiscCopyMembers::get_ReaderError>(2, u"ReaderError"));
    }
};

/// There are none, and sinks may connect all the same.
template <class Engine>
struct DiscCopyEvents : EventInterface<DiscCopyEvents<Engine>> {};

/// Copies a CD block by block, errors and all.
template <class Engine>
struct RawCopyMembers : IDispatch {
    virtual HRESULT put_SourceDrive(typename Engine::IDriveQv* drive) = 0;
    /// Whether the task's drive can write such blocks.
    virtual HRESULT get_DestCanWriteRAW(VARIANT_BOOL* can) = 0;

    static constexpr auto table() {
        return members(Engine::library,
                       property<nullptr, &RawCopyMembers::put_SourceDrive>(1, u"SourceDrive"),
                       property<&RawCopyMembers::get_DestCanWriteRAW>(2, u"DestCanWriteRAW"));
    }
};

}  // namespace tovan
