// Linked into every example: one that cannot go on, as on a full disk, ends with the reason instead of an abort.
#include "engine/base/Log.h"

#include <cstdio>
#include <cstdlib>
#include <exception>

static const std::terminate_handler abortProgram = std::set_terminate([] {
    try {
        if (std::current_exception()) throw;
    } catch (const std::exception& error) {
        engine::log::Error(error.what());
        std::fflush(nullptr);
        std::_Exit(EXIT_FAILURE);
    }
    abortProgram();
});
