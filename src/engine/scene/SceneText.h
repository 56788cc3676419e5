#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {

// Scenes, prefabs and data assets are authored as JSON, using the field lists of their classes. A scene is an array of
// objects:
//
//     [{"name": "door", "layer": "UI", "position": [0, 1, 0], "rotation": [0, 90, 0],
//       "components": [{"type": "Opener", "speed": 2, "handle": "door/handle"}],
//       "children": [{"name": "handle", "active": false}]}]
//
// A reference is an object's path from the root of the file. For a component field it resolves to the first matching
// component, or to a named class: "door/handle:Button". "asset:PATH" refers to an asset of an open bundle, and
// "resource:NAME" to a built-in resource. A missing asset is logged and leaves the reference null.
//
// All functions return an empty string, or an error with its position after creating nothing. Unknown keys are logged
// as warnings, with `origin` as the name of the file.

// Reads a scene. The objects belong to no scene yet, and wake when they are put into one.
[[nodiscard]] std::string ReadSceneObjects(
    std::string_view text, std::vector<SceneObject*>& objects, const std::string& origin = "scene");
// Reads a prefab, which is a single JSON object.
[[nodiscard]] std::string ReadPrefab(std::string_view text, SceneObject*& object, const std::string& origin = "prefab");
// Reads a data asset, such as {"type": "QualityTiers", ...}, names it after its file and calls its OnEnable.
[[nodiscard]] std::string ReadDataAsset(std::string_view text, DataAsset*& asset, const std::string& origin = {});

// The LinkReference for files that can refer only to assets and resources.
std::string LinkAsset(const ValueType& type, void* reference, std::string_view text);

}
