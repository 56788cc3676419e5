#pragma once

#include <string>
#include <string_view>

namespace morvane {

// The device's side of the SDKs keeps everything in the folder sdk/ of the player. Nothing is sent anywhere.

// Returns the full path and creates the folder. Empty if the player has no folder.
std::string SDKFilePath(std::string_view name);
bool AppendSDKLine(std::string_view name, std::string_view line);

}
