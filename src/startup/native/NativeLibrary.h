#pragma once

#include <atomic>
#include <cstdint>
#include <span>
#include <string>
#include <utility>

namespace morvane {

// Loads the native core library and looks up its functions.
class NativeLibrary {
public:
    // Sets the library's path; call this before any of its functions. The default is libBrindle.so beside
    // libmorvane.so.
    static void SetPath(std::string path);
    static void* Find(const char* function); // Throws std::runtime_error if the library or function is missing.
};

// A library function declared in brindle/Brindle.h, bound at its first call. If it is missing, the call throws and the
// next call tries again.
//
//     IMPORT(Brindle_FileExist)
//     if (Brindle_FileExist("mapping.txt", 1)) ...
template<class Function> class Import;
template<class Result, class... Args> class Import<Result(Args...)> {
public:
    constexpr explicit Import(const char* name) : name(name) {}

    Result operator()(Args... args) {
        auto* found = function.load();
        if (!found) function = found = reinterpret_cast<Result (*)(Args...)>(NativeLibrary::Find(name));
        return found(args...);
    }

private:
    const char* name;
    std::atomic<Result (*)(Args...)> function = nullptr;
};

#define IMPORT(function) inline static constinit Import<decltype(::function)> function{#function};

// Checks that a range lies within a buffer, which the library itself cannot do.
inline bool HasPart(std::span<const uint8_t> buffer, int offset, int length) {
    return offset >= 0 && length >= 0 && static_cast<size_t>(offset) + static_cast<size_t>(length) <= buffer.size();
}

}
