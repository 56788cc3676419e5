/*
 * Plays through the life of the home city: closed while still loading, visited with the forge
 * locked and unlocked, left, and set up again as in a new run. Counters on its events show what
 * the player was told, and taps go through the real button. Spawning, camera moves and taps take
 * several frames, so the game runs on before most checks. The end compares the forge's marker with
 * the screen edge and the camera.
 */
#include "city/HomeCity.h"
#include "config/city/BuildingStateMarker.h"
#include "config/city/DIYBlock.h"
#include "config/city/SimCityConfig.h"
#include "engine/audio/Mixer.h"
#include "engine/base/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/UIRect.h"
#include "partial/CityFramework.h"
#include "render/camera/CameraKit.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "ui/PanelIds.h"
#include "ui/Player.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("home city: closes at any moment without a trace, and opens again as it was") {
    TempFolder folder;
    log::Capture log;
    theScreen = {1000, 750};
    SmallGame game(folder / "game", "game/content", CityFramework::type);
    const GameUI& ui = game.Framework<CityFramework>().ui;
    HomeCity& city = *game.Framework<CityFramework>().RegisterModule<HomeCity>();
    const CameraMode* firstMode = CameraKit::GetCurrentMode();

    int tips = 0, visits = 0, recycled = 0;
    ui.locks->tipShown.Add(&city, [&](const std::string&) { ++tips; });
    city.forgeEntered.Add(&city, [&] { ++visits; });
    BuildingStateMarker::OnRecyled.Add(&city, [&](BuildingStateMarker*) { ++recycled; });
    const auto shownCottages = [] {
        // Recycled blocks can still be found in the scenes, so only those not recycled are
        // counted.
        return std::ranges::count(Scenes::FindAll<DIYBlock>(), false, &DIYBlock::IsRecyled);
    };
    const auto shows = [&](const char* part) { return city.ForgeButton()->Owner().Find(part)->IsActiveSelf(); };
    const auto tapForge = [&] {
        game.Framework<CityFramework>().StartCoroutine(Player::Tap(Player::CenterOf(city.ForgeButton())));
        game.Run(15);
    };

    // Closed before the marker and the cottage have arrived.
    REQUIRE(city.Open());
    CHECK(theMixer.VoiceCount() == 0);
    REQUIRE(city.BuildCottage({-24, 0, 0}));
    city.Close();
    // Gives the late arrivals time to come in. They must not appear in a city that is already
    // closed.
    game.Run(20);
    CHECK(shownCottages() == 0);
    CHECK(!SimCityConfig::Instance());
    CHECK(CameraKit::GetCurrentMode() == firstMode);

    REQUIRE(city.Open());
    city.ShowZone(HomeCity::Forge);
    game.Run(60);
    CHECK(shownCottages() == 1);
    CHECK(shows("padlock"));
    tapForge();
    // A tap on the locked forge explains the lock and does not enter.
    CHECK(tips == 1);
    CHECK(visits == 0);

    // The forge unlocks while the player is away, and is announced on the home screen.
    city.Close();
    CHECK(recycled == 1);
    ui.locks->Unlock(FeatureId::Forge);
    REQUIRE(city.Open());
    city.ShowZone(HomeCity::Forge);
    game.Run(60);
    // The unlocking is not announced in the city, where only the dot points to it. The tip comes
    // with the home screen below.
    CHECK(tips == 1);
    CHECK(shows("dot"));
    tapForge();
    CHECK(visits == 1);
    // The visit has used up the news.
    CHECK(!shows("dot"));

    ui.screens->ShowUI(PanelId::Home);
    game.Run(20);
    CHECK(tips == 2);

    const size_t voices = theMixer.VoiceCount();
    city.Close();
    game.Run(30);
    // Closing must end exactly the one voice that the city added.
    CHECK(theMixer.VoiceCount() == voices - 1);

    // In the next run, the cottages are still there, and the forge is no news.
    game.Framework<CityFramework>().UnRegisterModule(HomeCity::type);
    // Starts the locks afresh, so the forge is unlocked again below, this time without an
    // announcement.
    ui.locks->Init();
    HomeCity& next = *game.Framework<CityFramework>().RegisterModule<HomeCity>();
    // The cottage is known as soon as the module is registered, but it is not shown before the
    // city opens.
    CHECK(next.Cottages().size() == 1);
    CHECK(shownCottages() == 0);
    REQUIRE(next.Open());
    ui.locks->Unlock(FeatureId::Forge, false);
    game.Run(60);
    CHECK(!next.ForgeButton()->Owner().Find("dot")->IsActiveSelf());

    // Its marker can be read from the square, also on a narrow screen, and leaves with the forge.
    const auto edge = [&] { return next.ForgeButton()->WorldCorners()[2].x; };
    const float right = ui.screens->GetDynamicUIRoot()->WorldCorners()[2].x;
    CHECK(edge() < right);
    next.ShowZone(HomeCity::Meadow);
    game.Run(120);
    CHECK(edge() > right);

    // It does not trail behind the forge while the camera glides.
    next.ShowZone(HomeCity::Forge);
    // Far fewer frames than the 120 above, so that the camera is still on its way.
    game.Run(30);
    const Vector3 roof = next.Town()->Find("forge")->GetTransform().Position() + Vector3{0, 7, 0};
    // The marker must sit over the point 7 above the forge in this very frame, not where that
    // point was a frame ago.
    CHECK(Player::CenterOf(next.ForgeButton()).x == doctest::Approx(CameraKit::MainCamera()->WorldToScreen(roof).x));
}
