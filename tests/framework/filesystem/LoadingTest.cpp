/*
 * Stress test of the loader's reference counts, run on packed and loose content, by routines and
 * by frames. It writes a random web of prefabs, then keeps its own model of which bundle needs
 * which and compares that with the loader whenever things have come to rest. The held list links
 * the two: each entry stands for one Grab and is given back by one Release. The seeds are fixed,
 * so a failure can be repeated.
 */
#include "Loader.h"

#include <random>
#include <set>

namespace morvane {

// Bundles with random, possibly cyclic dependencies, whose assets are requested, held and released at random. Each
// bundle's reference count must equal the number of loaded assets that depend on it.
static void LoadAtRandom(bool isPacked, bool hasRoutines, int seed) {
    CAPTURE(isPacked);
    CAPTURE(hasRoutines);
    std::mt19937 random(static_cast<unsigned>(seed));
    auto pick = [&](size_t count) { return static_cast<int>(random() % count); };
    constexpr int BundleCount = 12, FileCount = 3;

    Loader loader;
    std::vector<std::string> paths;
    std::vector<std::set<int>> needs(BundleCount); // other bundles, by number
    for (int bundle = 0; bundle < BundleCount; ++bundle)
        for (int file = 0; file < FileCount; ++file)
            paths.push_back("Assets/B" + std::to_string(bundle) + "/File" + std::to_string(file) + ".prefab");
    for (size_t i = 0; i < paths.size(); ++i) {
        std::string note;
        if (pick(3) == 0) {
            int other = pick(paths.size());
            note = R"(, "components": [{"type": "SmallHost", "note": "asset:)" + paths[other] + "\"}]";
            // Paths were added bundle by bundle, so dividing by FileCount gives the bundle: file 7
            // belongs to bundle 2. A file may refer to its own bundle, which changes nothing
            // because the closure below starts with that bundle.
            needs[i / FileCount].insert(other / FileCount);
        }
        loader.Write(paths[i], R"({"name": "some")" + note + "}");
    }
    // Walks outward one step at a time. Only numbers new to the closure are followed further, so a
    // cycle ends: if 0 and 1 need each other, the steps are {0}, {1} and then nothing.
    auto closureOf = [&](int bundle) {
        std::set<int> closure = {bundle}, fresh = closure;
        while (!fresh.empty()) {
            std::set<int> next;
            for (int one : fresh)
                for (int needed : needs[one])
                    if (closure.insert(needed).second) next.insert(needed);
            fresh = next;
        }
        return closure;
    };

    loader.Start(isPacked);
    loader.files->EnableCoroutines(hasRoutines);
    auto infoOf = [&](int bundle) { return loader.files->TryGetAssetInfo(paths[bundle * FileCount], false); };
    infoOf(0)->setPermanent(true);
    infoOf(1)->bAsync = infoOf(2)->bAsync = true;
    std::vector<Ref<Asset>> held;
    struct Holder : Tracked {
        std::vector<Ref<Asset>>& held;
        void Hold(AssetOperiaon& request) {
            REQUIRE(request.isValid());
            held.push_back(request.pAsset);
            request.pAsset->Grab();
        }
    } holder{{}, held};

    for (int round = 0; round < 40; ++round) {
        for (int action = pick(6); action > 0; --action) {
            const std::string& path = paths[pick(paths.size())];
            if (int kind = pick(4); kind < 2)
                (kind ? FileSystemUtil::ReadFile : FileSystemUtil::AsyncReadFile)(path, {&holder, &Holder::Hold});
            else if (kind == 2) {
                Asset* asset = FileSystemUtil::LoadAsset(path, pick(2), pick(2), pick(2));
                held.push_back(asset);
                asset->Grab();
            } else if (!held.empty()) {
                // The Ref is dropped only after the Release, and other entries for the same asset
                // keep their own grab.
                std::swap(held[pick(held.size())], held.back());
                held.back()->Release(static_cast<float>(pick(3)));
                held.pop_back();
            }
            loader.Run(pick(2));
        }
        if (round % 4) continue;
        loader.Run(40); // lets all requests and release delays finish
        REQUIRE(loader.files->GetCurLoadingCount() == 0);
        std::map<int, int> expected;
        for (auto& path : paths) {
            auto loaded = [&](auto& asset) { return asset->Path == path; };
            if (std::find_if(held.begin(), held.end(), loaded) == held.end()) continue;
            // The number follows the eight characters of "Assets/B" and stoi stops at the slash,
            // so B11 gives 11. An asset counts once per bundle however often it is held.
            for (int bundle : closureOf(std::stoi(path.substr(8)))) ++expected[bundle];
        }
        for (int bundle = 0; bundle < BundleCount; ++bundle) {
            CAPTURE(bundle);
            CHECK(infoOf(bundle)->refCnt == expected[bundle]);
            if (expected[bundle]) CHECK(infoOf(bundle)->assetbundle);
        }
    }
    // Late callbacks must add to the list before it is walked, or their grabs would be left
    // without a Release.
    loader.Run(40);
    for (auto& asset : held) asset->Release(60);
    loader.Run(650);
    // Being permanent keeps bundle 0 and its dependencies open, but their counts must still fall
    // to zero.
    const std::set<int> permanent = closureOf(0);
    for (int bundle = 0; bundle < BundleCount; ++bundle) {
        CAPTURE(bundle);
        CHECK(infoOf(bundle)->refCnt == 0);
        if (!permanent.contains(bundle)) CHECK(!infoOf(bundle)->assetbundle);
    }
    CHECK(!loader.log.Has("error"));
}
TEST_CASE("loading: bundles are counted right in packages, by routines") { LoadAtRandom(true, true, 1); }
TEST_CASE("loading: bundles are counted right in packages, by frames") { LoadAtRandom(true, false, 2); }
TEST_CASE("loading: bundles are counted right as files, by routines") { LoadAtRandom(false, true, 3); }
TEST_CASE("loading: bundles are counted right as files, by frames") { LoadAtRandom(false, false, 4); }

}
