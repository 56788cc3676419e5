#pragma once

#include <string>

// Renders game/logo.json as a video: the letters appear one by one above a growing line.
std::string LogoVideo();
