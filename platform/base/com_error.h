#pragma once

#include <exception>
#include <new>
#include <string>
#include <type_traits>
#include <utility>

#include "platform/base/debug.h"
#include "platform/base/hresult.h"

namespace tovan {

/// A failed call of a component. It is no std::exception, so that a handler of those never takes it
/// for one of its own.
class _com_error {
  public:
    explicit _com_error(HRESULT error, std::u16string description = {})
        : error_(error), description_(std::move(description)) {}

    HRESULT Error() const { return error_; }
    /// What the component itself said; often nothing.
    const std::u16string& Description() const { return description_; }

  private:
    HRESULT error_;
    std::u16string description_;
};

/// The base of errors that keep their reason when they leave a component; see resultOf().
class ResultError {
  public:
    virtual ~ResultError() = default;
    virtual HRESULT result() const noexcept = 0;
};

/// Passes a success on and throws a failure as a _com_error.
inline HRESULT CheckError(HRESULT result) {
    if (FAILED(result)) throw _com_error(result);
    return result;
}

/// What `work` returns, or the failure that it threw: errors leave a component in no other form.
template <class Work>
HRESULT resultOf(Work&& work) noexcept {
    try {
        if constexpr (std::is_void_v<std::invoke_result_t<Work>>) {
            work();
            return S_OK;
        } else {
            return work();
        }
    } catch (HRESULT failure) {
        return FAILED(failure) ? failure : E_FAIL;
    } catch (const _com_error& error) {
        return error.Error();
    } catch (const ResultError& error) {
        return FAILED(error.result()) ? error.result() : E_FAIL;
    } catch (const std::bad_alloc&) {
        return E_OUTOFMEMORY;
    } catch (const std::exception& error) {
        reportTrouble(error.what());
        return E_FAIL;
    } catch (...) {
        return E_FAIL;
    }
}

/// What a failure means, in one line; empty when nobody knows.
std::u16string AMGetErrorText(HRESULT error);

}  // namespace tovan
