#pragma once

#include <string>

namespace engine {

// A script sets this to a name, such as "title", to get a screenshot of the current frame. When the frame is over, the
// host saves the screenshot if it has a folder for them, and clears the name.
extern std::string theWantedScreenshot;

}
