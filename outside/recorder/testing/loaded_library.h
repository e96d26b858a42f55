#pragma once

#include <dlfcn.h>

#include <stdexcept>
#include <string>
#include <thread>

#include "outside/recorder/library.h"

namespace tovan::recorder {

/// The recording library as its users meet it: loaded, started, and called by numbers.
class LoadedLibrary {
  public:
    LoadedLibrary() : module_(dlopen(RECORDER_MODULE, RTLD_NOW)) {
        if (!module_) throw std::runtime_error(dlerror());
        (*this)(library::start)(4, 0);
    }
    LoadedLibrary(const LoadedLibrary&) = delete;
    ~LoadedLibrary() {
        (*this)(library::stop)();
        dlclose(module_);
    }

    template <class Function>
    Function* operator()(const Entry<Function>& entry) const {
        void* const found = dlsym(module_, ("ordinal" + std::to_string(entry.number)).c_str());
        if (!found) throw std::runtime_error("no entry " + std::to_string(entry.number));
        return reinterpret_cast<Function*>(found);
    }

    /// Waits for the job's end and answers how it ended.
    Result finish(Job job) const {
        JobState state;
        Result result = Result::running;
        while ((result = (*this)(library::jobState)(job, JobRequest::status, state)) ==
               Result::running)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return result;
    }

  private:
    void* module_;
};

}  // namespace tovan::recorder
