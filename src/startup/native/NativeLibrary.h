#pragma once

#include <atomic>
#include <cstdint>
#include <span>
#include <string>
#include <utility>

namespace morvane {

// Where the functions of the native core library come from.
class NativeLibrary {
public:
    // The library's file, to be set before its first function is called. By default libBrindle.so in the folder of this
    // system's own library.
    static void SetPath(std::string path);
    static void* Find(const char* function); // throws std::runtime_error if the library or function is missing
};

// A function of the library, declared in brindle/Brindle.h and looked up at its first call. One that is missing throws,
// and is looked up again by the next call.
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

// The library takes a buffer's part on trust.
inline bool HasPart(std::span<const uint8_t> buffer, int offset, int length) {
    return offset >= 0 && length >= 0 && static_cast<size_t>(offset) + static_cast<size_t>(length) <= buffer.size();
}

}
