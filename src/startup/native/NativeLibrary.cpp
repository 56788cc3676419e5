/*
 * Loads the native library at the first lookup and finds functions in it by name, with a lock so
 * that threads can bind functions at once.
 */
#include "startup/native/NativeLibrary.h"

#include <dlfcn.h>
#include <mutex>
#include <stdexcept>

namespace morvane {

static std::string& LibraryPath() {
    static std::string path = [] {
        Dl_info self;
        dladdr(reinterpret_cast<void*>(&NativeLibrary::Find), &self);
        std::string own = self.dli_fname;
        // "/a/libmorvane.so" gives "/a/libBrindle.so". Without a slash, npos + 1 wraps to 0 and
        // the bare name remains.
        return own.substr(0, own.rfind('/') + 1) + "libBrindle.so";
    }();
    return path;
}

void NativeLibrary::SetPath(std::string path) { LibraryPath() = std::move(path); }

void* NativeLibrary::Find(const char* function) {
    static std::mutex lock;
    std::lock_guard guard(lock);

    // Never closed, because the system and the library hold pointers to each other's functions.
    static void* library = nullptr;
    // A failed load leaves this null, so the next lookup tries again.
    if (!library) library = dlopen(LibraryPath().c_str(), RTLD_NOW | RTLD_LOCAL);
    void* found = library ? dlsym(library, function) : nullptr;
    if (!found) throw std::runtime_error(dlerror());
    return found;
}

}
