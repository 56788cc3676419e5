// The home city: the camera tours three zones, and a cottage snaps to the grid. The locked forge refuses a click; it
// unlocks, gets its red dot and hums.
#include "city/HomeCity.h"
#include "Common.h"
#include "config/city/CityZoom.h"
#include "config/city/DIYBlockDatas.h"
#include "config/city/SimCityConfig.h"
#include "engine/audio/Mixer.h"
#include "engine/base/Numbers.h"
#include "engine/base/Paths.h"
#include "engine/render/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/core/UIRect.h"
#include "FrameSheet.h"
#include "partial/CityFramework.h"
#include "render/camera/CameraKit.h"
#include "SmallGame.h"
#include "ui/PanelIds.h"
#include "ui/Player.h"

#include <cstdio>

using namespace morvane;

// Drives a scripted tour of the city and turns it into a sheet of pictures, a map and a sound
// recording. After setup, main steps the game only through Visit::Run, which notes where the
// camera looks in each frame. That track tells ReportZone which zone is in view, and DrawMap later
// draws it as a path. Order matters: a Run must come before the first ReportZone, and a cottage
// must stand before DrawMap. The files are saved at the end, once every picture and sound has been
// collected.
static const std::string folder = ".run/city";
// Second is a number of frames, not a time: 3 * Second means 90 steps of the game.
constexpr int Width = 640, Height = 360, Second = 30;
// Indexed by zone, in the order that the map's legend names them, so another zone needs another
// colour here and another legend entry.
constexpr Color32 ZoneColors[] = {Sketch::Blue, Sketch::Orange, Sketch::Green};

static std::string PlaceText(const Vector3& place) {
    return "(" + FormatNumber(place.x) + ", " + FormatNumber(place.z) + ")";
}

// Steps the game, keeps the camera's track, and collects captioned frames.
class Visit : public Tracked {
public:
    Visit(SmallGame& game, HomeCity& city) : game(game), city(city) {}

    void Run(int frames) {
        for (; frames > 0; --frames) {
            game.Run(1);
            // Read after the step, so each frame adds exactly one point, the newest at the back.
            track.push_back(CameraKit::GetCurrentMode()->GetFollowLookAtPosition());
        }
    }

    void Photograph(const std::string& caption) { sheet.Add(PaintFrame(Width, Height), caption); }

    void GoToNextZone() {
        city.ShowNextZone();
        // ShowNextZone is given 90 frames before the report, which judges only the last point of
        // the track.
        Run(3 * Second);
        ReportZone();
    }

    void ReportZone() const {
        // Needs a track that is not empty. A point for which no zone is found gives null, which is
        // told as countryside.
        const CityZoom* zone = SimCityConfig::GetCityZoom(SimCityConfig::CheckCityZoomIndex(track.back()));
        Tell("the camera looks at the " + (zone ? zone->Name() : "countryside"));
    }

    void TapForge() {
        Tell("the player taps the forge");
        // The tap is a coroutine, so it needs the frames that follow to play out.
        game.Framework<CityFramework>().StartCoroutine(Player::Tap(Player::CenterOf(city.ForgeButton())));
        Run(Second / 2);
    }

    // Listens for a second, which goes into the recording.
    void ReportForge() {
        theMixer.isRecording = true;
        // The recording keeps growing from one call to the next, so remember where this second
        // begins. An index stays valid when the vector reallocates during Run, which a pointer or
        // an iterator would not.
        const size_t start = theMixer.recording.samples.size();
        Run(Second);
        theMixer.isRecording = false;

        float peak = 0;
        // Only the new samples count for the peak; otherwise a loud earlier second would hide a
        // silent one.
        for (float sample : std::span(theMixer.recording.samples).subspan(start))
            peak = std::max(peak, std::abs(sample));
        const auto shows = [&](const char* part) {
            return city.ForgeButton()->Owner().Find(part)->IsActiveSelf() ? "yes" : "no";
        };
        std::printf("         padlock: %s, red dot: %s, loudest sample: %.2f\n", shows("padlock"), shows("dot"), peak);
    }

    FrameSheet sheet{2, 3, Width, Height};
    std::vector<Vector3> track;

private:
    SmallGame& game;
    HomeCity& city;
};

static void DrawMap(const HomeCity& city, const std::vector<Vector3>& track, const Vector3& wish) {
    constexpr float Scale = 14;
    // Maps the ground to pixels, 14 to a unit, with the world's origin at (540, 275). For example,
    // x -22, z 4 lands on (232, 331).
    const auto at = [](const Vector3& place) { return Vector2{540 + place.x * Scale, 275 + place.z * Scale}; };
    Sketch map(1040, 540);

    // The grid points of the meadow.
    for (int x = -30; x <= 0; ++x)
        for (int z = -15; z <= 15; ++z) {
            // Grid coordinates go in steps of 100, here from -3000 to 0 and from -1500 to 1500. Of
            // these 31 by 31 candidates, the test below keeps those inside the meadow.
            const Vector3 point = DIYBlockDatas::ConvertGridToWorldPos(Vector2Int{x * 100, z * 100}, 0);
            if (SimCityConfig::CheckCityZoomIndex(point) == HomeCity::Meadow) map.Dot(at(point), 1.5f, Sketch::Green);
        }

    for (const SceneObject* house : city.Town()->Find("houses")->Children()) {
        const Vector2 center = at(house->GetTransform().Position()), half{1.7f * Scale, 1.7f * Scale};
        map.Box(center - half, center + half, Sketch::Grey);
    }
    for (const char* name : {"hall", "well", "forge"}) {
        const Vector2 center = at(city.Town()->Find(name)->GetTransform().Position());
        map.Dot(center, 7, Sketch::Ink);
        map.Text(center + Vector2{11, -5}, name);
    }

    // The first index without a zone ends the loop.
    for (int i = 0; const CityZoom* zone = SimCityConfig::GetCityZoom(i); ++i) {
        const Vector3 origin = zone->GetTransform().Position();
        // Starting from the last corner closes the outline: corners A, B, C give the lines C-A,
        // A-B and B-C. Corners are relative to the zone's position, hence the added origin.
        Vector3 previous = zone->polygonRegion.back();
        for (const Vector3& corner : zone->polygonRegion)
            map.Line(at(origin + std::exchange(previous, corner)), at(origin + corner), ZoneColors[i], 3);
    }
    for (size_t i = 1; i < track.size(); ++i) map.Line(at(track[i - 1]), at(track[i]), Sketch::Violet, 2);

    for (const Vector3& cottage : city.Cottages()) map.Dot(at(cottage), 5, Sketch::Red);
    // Joins the requested place to the first cottage in the list, so the list must not be empty
    // and wish must be the first place asked for.
    map.Line(at(wish), at(city.Cottages().front()), Sketch::Red, 2);

    map.Legend({20, 16},
        {{"square", ZoneColors[0]}, {"forge yard", ZoneColors[1]}, {"meadow, with its grid", ZoneColors[2]},
            {"houses", Sketch::Grey}, {"where the camera looked", Sketch::Violet},
            {"the cottage, and its snap", Sketch::Red}});
    map.Save(folder + "/map.png");
}

int main() {
    LogOnlyProblems();
    SmallGame game(folder, MergeContent(folder, {"game/content", "examples/city"}), CityFramework::type);
    theScreen = {Width, Height};
    theFrameLog.isOn = true;

    // An unlock is announced while the home screen is shown. Here that screen is empty, to leave the view free.
    auto& framework = game.Framework<CityFramework>();
    framework.ui.screens->ShowUI(PanelId::Home);
    FeatureLocks& locks = *framework.ui.locks;

    HomeCity& city = *framework.RegisterModule<HomeCity>();
    if (!city.Open()) return 1;

    Visit visit(game, city);
    locks.tipShown.Add(&visit, [](const std::string& text) { Tell("tip: " + text); });
    city.forgeEntered.Add(&visit, [] { Tell("the player enters the forge"); });
    // Also gives the track its first points, which ReportZone needs.
    visit.Run(Second);
    visit.ReportZone();
    visit.Photograph("1  The square");

    // While the forge is locked, a click only brings a tip.
    visit.GoToNextZone();
    visit.ReportForge();
    visit.TapForge();
    visit.Photograph("2  The locked forge refuses a click");
    visit.Run(2 * Second);

    // The marker's reveal waits until the announcement has gone.
    locks.Unlock(FeatureId::Forge);
    visit.ReportForge();
    visit.Photograph("3  It unlocks, gets its red dot and hums");
    visit.Run(2 * Second);
    visit.TapForge();
    visit.Run(Second);
    visit.ReportForge();
    visit.Photograph("4  The dot has gone with the first visit");

    // Cottages stand on the grid, and only in the meadow.
    visit.GoToNextZone();
    const Vector3 wish{-23.2f, 0, 2.3f};
    // BuildCottage runs before the list is read, and back() is read only if it succeeded, so a
    // refusal never touches an empty list.
    for (const Vector3& place : {wish, Vector3{-22, 0, 4}, Vector3{2, 0, 2}})
        Tell("a cottage at " + PlaceText(place) +
            (city.BuildCottage(place) ? " snaps to " + PlaceText(city.Cottages().back()) : " is refused"));
    visit.Run(Second);
    visit.Photograph("5  A cottage on the meadow's grid");

    visit.GoToNextZone();
    // Drawn before the camera pulls back, so the track ends with the last move between zones.
    DrawMap(city, visit.track, wish);
    CameraKit::GetCurrentMode()->SetFollowDistance(54, true, false);
    visit.Run(Second);
    visit.Photograph("6  The whole town");
    city.Close();

    visit.sheet.Save(folder + "/tour.png");
    // The file holds the three seconds that ReportForge listened to, back to back: locked, just
    // unlocked, and after the visit.
    if (!WriteFile(folder + "/forge.wav", theMixer.recording.ToWav())) return 1;
    std::printf("written to %s: tour.png, map.png, forge.wav\n", folder.c_str());
}
