#pragma once

#include "platform/com/object.h"
#include "platform/system/processes.h"
#include "plugins/copy/caddeck_lib.h"

namespace tovan {
namespace caddeck {

/// What a copy script can do. Failures leave what was to come out as it is.
struct ICaddeckApp : IDispatch {
    virtual HRESULT get_SourceIsDVDMovie(VARIANT* isMovie) = 0;
    virtual HRESULT get_SourcePath(VARIANT* path) = 0;
    virtual HRESULT put_SourcePath(const VARIANT& path) = 0;
    virtual HRESULT LaunchProgram(std::u16string_view bstrEXE, std::u16string_view bstrCommandLine,
                                  VARIANT* hProgram) = 0;
    virtual HRESULT GetAssociatedProgram(std::u16string_view bstrExtension, VARIANT* bstrEXE) = 0;
    /// With `bWaitAll`, any process of the same program file counts.
    virtual HRESULT get_IsProgramRunning(const VARIANT& hProgram, const VARIANT& bWaitAll,
                                         VARIANT* bRunning) = 0;
};

inline constexpr GUID kCaddeckAppClass = "{1A01B198-9D9D-4E9B-9B5C-209C5BA711C2}"_guid;
inline constexpr std::u16string_view kCaddeckAppName = u"CaddeckApp";

}  // namespace caddeck

template <>
inline constexpr GUID idOf<caddeck::ICaddeckApp> = "{07D51B71-D7A4-4184-A1A1-EF43AA759411}"_guid;
template <>
inline constexpr auto membersOf<caddeck::ICaddeckApp> =
    members(caddeck::kCaddeckLib,
            property<&caddeck::ICaddeckApp::get_SourceIsDVDMovie>(1, u"SourceIsDVDMovie"),
            property<&caddeck::ICaddeckApp::get_SourcePath, &caddeck::ICaddeckApp::put_SourcePath>(
                2, u"SourcePath"),
            method<&caddeck::ICaddeckApp::LaunchProgram>(3, u"LaunchProgram"),
            method<&caddeck::ICaddeckApp::GetAssociatedProgram>(4, u"GetAssociatedProgram"),
            property<&caddeck::ICaddeckApp::get_IsProgramRunning>(5, u"IsProgramRunning"));

namespace caddeck {

class CaddeckApp final : public ComObject<ICaddeckApp> {
  public:
    HRESULT get_SourceIsDVDMovie(VARIANT* isMovie) override;
    HRESULT get_SourcePath(VARIANT* path) override;
    HRESULT put_SourcePath(const VARIANT& path) override;
    HRESULT LaunchProgram(std::u16string_view bstrEXE, std::u16string_view bstrCommandLine,
                          VARIANT* hProgram) override;
    HRESULT GetAssociatedProgram(std::u16string_view bstrExtension, VARIANT* bstrEXE) override;
    HRESULT get_IsProgramRunning(const VARIANT& hProgram, const VARIANT& bWaitAll,
                                 VARIANT* bRunning) override;

    std::u16string sourcePath() const { return sourcePath_.str(); }

  private:
    struct Launched {
        std::u16string program;
        Process process;
    };

    BSTR sourcePath_;
    /// A script's handles count through these, again and again.
    std::array<Launched, 19> slots_;
    std::size_t nextSlot_ = 0;
};

}  // namespace caddeck
}  // namespace tovan
