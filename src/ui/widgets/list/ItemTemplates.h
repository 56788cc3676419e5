#pragma once

#include "core/Engine.h"
#include "engine/scene/SceneObject.h"

// How lists, grids and rings clone their items from a template: an object of the panel, or a loaded prefab.

namespace morvane {

// Returns whether there is a template that can be cloned under `parent`. One that contains the parent is refused with
// an error, since each clone would hold copies of all earlier ones.
bool IsUsableTemplate(const SceneObject* original, const SceneObject& parent);

// A loaded prefab stays as it is, because others clone it too.
void HideTemplate(SceneObject& original);

// The clone is inactive, so that it wakes when its owner has stored and placed it.
SceneObject& CloneItem(const SceneObject& original, SceneObject& parent);

}
