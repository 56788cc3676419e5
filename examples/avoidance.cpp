// Sixty walkers cross a square between four houses and keep clear of each other.
// Prints how many have arrived when and a hash of the positions, and draws their tracks.
#include "../tests/world/Crowd.h"
#include "engine/base/Paths.h"
#include "engine/render/Image.h"
#include "engine/render/Rasterizer.h"

#include <cstdio>

using namespace morvane;

REGISTER(Element)
REGISTER(Walker)

class Drawing {
public:
    Drawing() { rasterizer.Begin(picture); }

    void House(const Vector3& place, const std::vector<Vector3>& corners) {
        std::vector<RasterVertex> vertices;
        for (const Vector3& corner : corners) vertices.push_back({Pixel(place + corner), {}, {200, 190, 175, 255}});
        rasterizer.Draw(vertices, std::array<uint32_t, 6>{0, 1, 2, 0, 2, 3}, rasterizer.PixelsToClip(), {});
    }
    // From faint to full colour, so that it shows the direction.
    void Track(const std::vector<Vector3>& track, Color32 color) {
        std::vector<RasterVertex> ends;
        for (size_t i = 1; i < track.size(); ++i) {
            color.a = static_cast<uint8_t>(60 + 195 * i / track.size());
            ends.push_back({Pixel(track[i - 1]), {}, color});
            ends.push_back({Pixel(track[i]), {}, color});
        }
        rasterizer.DrawLines(ends, rasterizer.PixelsToClip(), {}, 2);
    }
    void Save(const std::string& file) const { WriteFile(file, picture.ToPng()); }

private:
    static Vector3 Pixel(const Vector3& place) { return {450 + place.x * 17, 450 + place.z * 17, 0}; }

    Image picture{900, 900, {250, 248, 244, 255}};
    Rasterizer rasterizer;
};

int main() {
    Crossing crossing(2024);
    std::vector<std::vector<Vector3>> tracks(60);
    for (int frame = 0, arrived = 0; arrived < 60; ++frame) {
        for (int i = 0; i < 60; ++i) tracks[i].push_back(static_cast<Vector3>(crossing.walkers[i]->position));
        if (frame % 30 == 0) std::printf("after %2d s: %2d of 60 have arrived\n", frame / 30, arrived);
        crossing.Step();
        arrived = crossing.Arrived();
    }
    std::printf("all have arrived, position hash %016llx\n", static_cast<unsigned long long>(crossing.Hash()));

    Drawing drawing;
    for (const Vector3& place : crossing.places) drawing.House(place, crossing.house);
    constexpr Color32 colors[] = {{200, 60, 50, 255}, {40, 110, 190, 255}, {40, 140, 80, 255}, {190, 130, 20, 255}};
    for (int i = 0; i < 60; ++i) drawing.Track(tracks[i], colors[i % 4]);
    drawing.Save(".run/avoidance.png");
    std::puts("tracks: .run/avoidance.png");
}
