#pragma once

#include <string>

// Draws all PNG files of a folder, small and with their names, into one PNG file.
void WriteContactSheet(const std::string& folder, const std::string& file);
