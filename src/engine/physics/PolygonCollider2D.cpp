/*
 * Registers the outline component's type; its points are plain data.
 */
#include "engine/physics/PolygonCollider2D.h"

namespace engine {

REGISTER(PolygonCollider2D)

}
