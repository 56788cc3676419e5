#pragma once

#include "engine/base/Log.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/SceneText.h"

namespace engine {

// Reads a data asset that is written inside another one. Logs an error and returns null if it is malformed or not a T.
// `owner` and `kind` name the outer asset and T in that error.
template<class T>
[[nodiscard]] T* ReadEmbeddedAsset(const RawJson& json, const std::string& owner, const std::string& kind) {
    DataAsset* asset = nullptr;
    const std::string error = ReadDataAsset(json.text, asset);
    if (T* wanted = As<T>(asset)) return wanted;

    log::Error(owner + ", " + json.place.Text() + ": " + (asset ? "not a " + kind : error));
    DestroyNow(asset);
    return nullptr;
}

}
