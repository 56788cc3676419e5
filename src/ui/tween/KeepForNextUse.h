#pragma once

#include "core/Engine.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

class AInstanceAble;

// The first five are those of EffectKind.
enum class EKeptProperty : int { Position = 1, Scale, Rotation, Color, Pivot, FillAmount, Text, Active, Picture };

// Puts a value back when the pooled instance that the object is part of is recycled, as its next user expects it. Call
// this before the first change of a use: in Play, not in each frame. The value at the first call of a use counts.
//
// The object is the scene object for Active, the component for Color, FillAmount, Text and Picture, or else the
// transform. The alpha of a graphic, a shadow or an alpha group is part of its Color. The Picture of an image or sprite
// renderer is its sprite, that of a raw image its texture with the part shown.
void KeepForNextUse(EngineObject* object, EKeptProperty property);

// Returns the transform of a scene object or component, or null for anything else.
Transform* TransformOf(EngineObject* controller);
bool IsPartOf(EngineObject* object, const AInstanceAble& instance);

}
