/*
 * Tests what buildings, markers, levels and the login scene tell their listeners, and how they
 * behave when disabled, recycled or copied. Prefabs are written as JSON, and where the loader
 * spawns them, the game must run some frames before the instance can be looked up. Destroy hands
 * such an instance back, while DestroyNow removes an object at once.
 */
#include "config/city/ABuildingInstance.h"
#include "config/city/BuildingStateMarker.h"
#include "config/city/LevelHolders.h"
#include "config/city/LoginVirtualScene.h"
#include "engine/scene/SceneText.h"
#include "framework/instance/InstanceOperiaon.h"
#include "Loader.h"

using namespace morvane;

TEST_CASE("building: reports its coming and going, and returns to its first layer") {
    Tracked owner;
    std::string calls;
    ABuildingInstance::OnAddBuilding.Add(&owner, [&](ABuildingInstance*) { calls += "add "; });
    ABuildingInstance::OnDelBuilding.Add(&owner, [&](ABuildingInstance*) { calls += "delete "; });

    SceneObject& object = Scenes::Active().Add("building");
    object.layer = 9;
    auto& building = object.Add<BuildingTransform>();
    const SceneObject& roof = object.AddChild("roof");
    // Layers reach the children too, and -1 is ignored, so 12 stays.
    for (int layer : {11, 12, -1}) building.SetRenderLayer(layer);
    CHECK(roof.layer == 12);

    // Switching the component off and on must neither report the building again nor make it take
    // 12 for its first layer.
    building.SetEnabled(false);
    building.SetEnabled(true);
    building.ResetLayer();
    CHECK(roof.layer == 9);

    DestroyNow(&object);
    // One report each, although the building was also disabled and enabled in between.
    CHECK(calls == "add delete ");
}

TEST_CASE_FIXTURE(Loader, "building marker: is recycled once if the listener gives it back again") {
    Write("Assets/Marker.prefab", R"({"name": "Marker", "components": [{"type": "BuildingStateMarker"}]})");
    Start(true);

    int calls = 0;
    BuildingStateMarker::OnRecyled.Add(this, [&](BuildingStateMarker* marker) {
        // Calls Destroy again from within the report of the first one. If that were reported too,
        // the count would reach 2.
        if (++calls == 1) marker->Destroy();
    });
    FileSystemUtil::SpawnInstance("Assets/Marker.prefab", true);
    Run(10);
    REQUIRE(Scenes::FindAll<BuildingStateMarker>().size() == 1);

    Scenes::FindAll<BuildingStateMarker>().front()->Destroy();
    CHECK(calls == 1);
}

TEST_CASE_FIXTURE(Loader, "level holders: a level reports itself until one is recycled") {
    Write(
        "Assets/Level.prefab", R"({"name": "Level", "components": [{"type": "DoubleFireLevel", "player0": "Level"}]})");
    Start(true);

    std::vector<DoubleFireLevel*> levels;
    DoubleFireLevel::OnLevelLoaded.Add(this, [&](DoubleFireLevel* level) { levels.push_back(level); });
    FileSystemUtil::SpawnInstance("Assets/Level.prefab", true);
    Run(10);
    REQUIRE(levels.size() == 1);
    // The name in the prefab has become a reference to the transform of this instance, which is
    // itself called "Level".
    CHECK(levels[0]->player0.Get() == &levels[0]->GetTransform());

    // Recycling one level ends the reports, so the second spawn adds nothing to the list.
    levels[0]->Destroy();
    FileSystemUtil::SpawnInstance("Assets/Level.prefab", true);
    Run(10);
    CHECK(levels.size() == 1);
}

TEST_CASE("level holders: a copy of the login scene has its own theme rows") {
    SceneObject* prefab = nullptr;
    REQUIRE(ReadPrefab(R"({"name": "Login", "components": [{"type": "LoginVirtualScene",
        "themes": [{"name": "dawn", "scenes": [{"strFile": "Hills"}], "theme": {"FogEnd": 77}}]}]})",
                prefab) == "");
    const auto& copy = *prefab->Clone().Get<LoginVirtualScene>();
    // With the prefab gone, rows shared with it would no longer be there to read.
    DestroyNow(prefab);

    REQUIRE(copy.themes.size() == 1);
    CHECK(copy.themes[0].scenes[0].strFile == "Hills");
    CHECK(copy.themes[0].theme->FogEnd == 77);
    // The theme is held by pointer, so the copy needs an object of its own with the right type.
    CHECK(copy.themes[0].theme->Is<SceneThemeData>());
}
