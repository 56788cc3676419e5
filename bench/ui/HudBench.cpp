/*
 * Times a burst of flying sprites against a handwritten loop over arrays, and the layout of marked
 * text in TextPro against UIText. Both sprite versions advance the same number of sprites by the
 * same step and write their geometry in each iteration. The text benchmark is one template, so
 * both types get identical strings, font and width.
 */
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "ui/widgets/hud/FlyEmitterSprite.h"
#include "ui/widgets/text/TextPro.h"

#include <benchmark/benchmark.h>

#include <algorithm>

using namespace morvane;

constexpr int BurstSize = 100;
constexpr float BurstStep = 1e-6f; // so short that no sprite dies

static void SpriteBurst(benchmark::State& state) {
    auto& emitter = Scenes::Active().Add("burst").Add<FlyEmitterSprite>();
    emitter.SetSprite(&Sprite::Make("coin", Texture2D::Make("coin", Image(32, 32))));
    emitter.Spawn = {-1, 0, 0};
    // With steps of 1e-6, a life of 1000 would take about a billion iterations to use up.
    emitter.Life = {1000, 0, 0};
    emitter.Play(BurstSize);

    MeshBuilder mesh;
    for (auto _ : state) {
        // Drives the emitter directly, without an engine frame, so only the movement and the mesh
        // are timed.
        emitter.ForceUpdate(BurstStep);
        emitter.OnPopulateMesh(mesh);
        benchmark::DoNotOptimize(mesh.Vertices().data());
    }
}
BENCHMARK(SpriteBurst);

// The reference: a loop that moves the sprites, and writes their vertices and indices into arrays.
static void SpriteBurstPlain(benchmark::State& state) {
    struct Coin {
        Vector3 position, speed{200, 50, 0}, right{0.8f, 0.6f, 0};
    };
    std::vector<Coin> coins(BurstSize);
    std::vector<UIVertex> vertices(BurstSize * 4);
    std::vector<uint32_t> indices(BurstSize * 6);
    const Vector2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};

    for (auto _ : state) {
        UIVertex* vertex = vertices.data();
        uint32_t* index = indices.data();
        for (uint32_t i = 0; i < BurstSize; ++i) {
            Coin& coin = coins[i];
            // The speed changes first, and the position then uses the new speed.
            coin.speed += Vector3::One * (-200 * BurstStep);
            coin.position += coin.speed * BurstStep;

            // The right vector turned by 90 degrees: (0.8, 0.6) gives (-0.6, 0.8), also of length
            // 1.
            const Vector3 up{-coin.right.y, coin.right.x, 0};
            for (const Vector2& corner : corners) {
                *vertex = {};
                // Maps corners 0 and 1 to -16 and 16, which centres a square of 32 on the
                // position.
                vertex->position = coin.position + coin.right * (corner.x * 32 - 16) + up * (corner.y * 32 - 16);
                vertex++->uv0 = {corner.x, corner.y, 0, 0};
            }
            // Two triangles share the corners 0 and 2. Sprite 2 writes 8, 9, 10, 10, 11, 8.
            for (uint32_t corner : {0, 1, 2, 2, 3, 0}) *index++ = i * 4 + corner;
        }
        benchmark::DoNotOptimize(vertex);
        benchmark::DoNotOptimize(index);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(SpriteBurstPlain);

// Sets two strings of 210 characters in turn, in lines of 20, and lays each out. Every line would begin with a mark.
template<class Text> static void SetMarkedText(benchmark::State& state) {
    auto& text = Scenes::Active().Add("text").Add<Text>();
    text.SetFont(&Font::Metric());
    text.SetFontSize(10);
    text.GetRect().SetSizeDelta({200, 1000});

    // The two leading characters put the first mark just after the 20th place. A line that passes
    // its last character down shifts the next line by one, and that line is again full just before
    // a mark.
    std::string texts[] = {"甲甲", "乙乙"};
    for (std::string& marked : texts)
        for (int line = 0; line < 11; ++line) marked += "一二三四五六七八九十一二三四五六七八，";

    size_t turn = 0;
    for (auto _ : state) {
        // Alternates the strings, so the text is never set to what it already holds.
        text.SetText(texts[turn++ % 2]);
        benchmark::DoNotOptimize(text.Layout().Lines().data());
    }
    // The source strings contain no newline, so this counts the breaks that the widget itself
    // wrote into its text.
    state.counters["breaks"] = static_cast<double>(std::ranges::count(text.GetText(), '\n'));
}
BENCHMARK(SetMarkedText<TextPro>)->Unit(benchmark::kMicrosecond);
BENCHMARK(SetMarkedText<UIText>)->Unit(benchmark::kMicrosecond); // the reference: one layout
