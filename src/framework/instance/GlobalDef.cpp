#include "framework/instance/GlobalDef.h"

#include "engine/scene/Layers.h"

namespace morvane {

// The indices are cached, as layers are defined before any game code runs.
int GlobalDef::ForeLayer() {
    static const int layer = Layers::Index(ms_foregroundLayerName);
    return layer;
}

int GlobalDef::EffectLayer() {
    static const int layer = Layers::Index(ms_effectLayerName);
    return layer;
}

int GlobalDef::BackLayer() {
    static const int layer = Layers::Index(ms_backgroundLayerName);
    return layer;
}

int GlobalDef::PhysicLayer() {
    static const int layer = Layers::Index(ms_physicLayerName);
    return layer;
}

}
