#include "engine/assets/Folders.h"

namespace engine {

Folders theFolders;

}
