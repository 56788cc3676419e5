/*
 * Returns a stopped effect to its initial flags, keeping its registered callbacks.
 */
#include "render/camera/ACameraEffect.h"

namespace morvane {

REGISTER(ACameraEffect)

void ACameraEffect::Stop() {
    m_bFov = false;
    m_Type = EType::Offset;
}

}
