/*
 * Checks that Purse caps its gold at the largest 32-bit integer and can pay out that whole sum.
 */
#include "services/Purse.h"
#include "engine/assets/Folders.h"
#include "engine/assets/Settings.h"
#include "SmallGame.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("game: gold stops at the largest sum instead of becoming a debt") {
    TempFolder folder;
    theFolders.persistent = folder / "player";
    // Set before the purse is registered. Adding 10 to a sum 5 below the limit would overflow.
    theSettings.Set("gold", INT32_MAX - 5);

    SmallGame game(SmallFramework::type);
    auto& purse = *game.Framework<SmallFramework>().RegisterModule<Purse>();
    purse.Add(10);
    CHECK(purse.Gold() == INT32_MAX);
    CHECK(purse.Pay(INT32_MAX));
    CHECK(purse.Gold() == 0);
}
