#pragma once

#include "render/terrain/TerrainManager.h"
