#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {

// Scenes, templates and data assets are authored as JSON through the field lists of their classes. A scene is a list of
// objects:
//
//     [{"name": "door", "layer": "UI", "position": [0, 1, 0], "rotation": [0, 90, 0],
//       "components": [{"type": "Opener", "speed": 2, "handle": "door/handle"}],
//       "children": [{"name": "handle", "active": false}]}]
//
// A reference is the path of an object from the top of the text; if the field wants a component, the first fitting one
// there, or that of a class: "door/handle:Button". Or it is "asset:PATH" for an asset of an open bundle,
// "resource:NAME" for one that is built into the program. All functions answer an empty text, or what is wrong and
// where, and have then made nothing. An asset that is not there is only logged, and the reference stays empty.

// The objects come as templates: they wake when they are put into a scene.
std::string ReadSceneObjects(std::string_view text, std::vector<SceneObject*>& objects);
// A single object {...}.
std::string ReadTemplate(std::string_view text, SceneObject*& object);
// {"type": "QualityTiers", ...}; its OnEnable has run.
std::string ReadDataAsset(std::string_view text, DataAsset*& asset);

// The LinkReference of texts that can only refer to assets.
std::string LinkAsset(const ValueType& type, void* reference, std::string_view text);

}
