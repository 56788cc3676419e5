#pragma once

#include <string>

// Films game/logo.json: the letters come one by one, over a line that grows.
std::string LogoFilm();
