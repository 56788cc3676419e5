/*
 * Holds the requested screenshot name; empty means no request.
 */
#include "engine/render/Screenshot.h"

namespace engine {

std::string theWantedScreenshot;

}
