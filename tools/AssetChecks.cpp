/*
 * Decodes single media files to see whether they are readable, and searches the references between
 * assets for a circle, depth first from each asset in turn.
 */
#include "AssetChecks.h"

#include "core/Engine.h"
#include "engine/assets/AssetKinds.h"
#include "engine/audio/Waveform.h"
#include "engine/render/Image.h"
#include "engine/scene/Destroy.h"
#include "engine/ui/text/Font.h"

#include <algorithm>
#include <vector>

namespace morvane {

std::string CheckMedia(const std::string& path, const std::string& contents) {
    const std::string_view kind = AssetKind::OfFile(path).name;
    if (kind == "texture") return Image().FromPng(contents);
    if (kind == "audio") return Waveform().FromBytes(contents);
    if (kind != "font") return {};

    Font* font = Font::FromBytes(path, contents);
    if (!font) return "not a readable font";
    // The font was made just to test the bytes, so it is destroyed at once.
    DestroyNow(font);
    return {};
}

namespace {
struct CircleFinder {
    const std::map<std::string, std::set<std::string>>& references;
    std::set<std::string> checked = {};
    std::vector<std::string> path = {};

    // Returns the first circle that can be reached from the asset.
    std::string Visit(const std::string& asset) {
        // This comes before the look at `checked`, which also holds the assets on the path and
        // would hide the circle. Coming from C through A and B back to A gives "A -> B -> A",
        // without C.
        if (const auto begin = std::ranges::find(path, asset); begin != path.end()) {
            std::string circle;
            for (auto part = begin; part != path.end(); ++part) circle += *part + " -> ";
            return circle + asset;
        }

        const auto entry = references.find(asset);
        // An asset without references cannot be part of a circle, and one that was searched before
        // led to none.
        if (entry == references.end() || !checked.insert(asset).second) return {};

        path.push_back(asset);
        for (const std::string& target : entry->second)
            if (std::string circle = Visit(target); !circle.empty()) return circle;
        path.pop_back();
        return {};
    }
};
}

std::string FindCircle(const std::map<std::string, std::set<std::string>>& references) {
    CircleFinder finder{references};
    for (const auto& [asset, targets] : references)
        if (std::string circle = finder.Visit(asset); !circle.empty()) return circle;
    return {};
}

}
