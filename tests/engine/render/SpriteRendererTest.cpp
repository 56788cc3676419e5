/*
 * Renders frames into an 8 by 8 picture and compares them pixel by pixel with a picture built by
 * hand. The test draws before the renderer has a sprite, with one, and after it is taken away, so
 * the sprite has to appear and then vanish without a trace.
 */
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Camera.h"
#include "engine/render/painter/FramePainter.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"

#include <doctest/doctest.h>

using namespace engine;

TEST_CASE("sprite renderer: draws the sprite's region of the texture around its pivot") {
    theFrameLog.isOn = true;
    theScreen = {8, 8};
    auto& camera = Scenes::Active().Add("eye").Add<Camera>();
    camera.orthographic = true;
    camera.orthographicSize = 4; // one unit per pixel
    camera.backgroundColor = Color::Black;
    camera.GetTransform().SetPosition({0, 0, -5});

    Image stripes(4, 2, {255, 0, 0}); // the right half is green over blue
    for (int x : {2, 3}) {
        stripes(x, 0) = {0, 0, 255};
        stripes(x, 1) = {0, 255, 0};
    }
    auto& texture = Texture2D::Make("stripes", stripes);
    texture.filter = TextureFilter::Point;
    Sprite& sprite = Sprite::Make("half", texture);
    sprite.rect = {2, 0, 2, 2};
    sprite.pivot = {0, 0};
    sprite.pixelsPerUnit = 1;
    auto& renderer = Scenes::Active().Add("flag").Add<SpriteRenderer>();
    auto drawn = [&] {
        Engine::Step(0.1);
        Image picture(8, 8);
        FramePainter().Paint(picture);
        return picture;
    };

    const Image empty(8, 8, {0, 0, 0, 255});
    CHECK(drawn() == empty);

    // The object stands at the origin, which the camera puts at pixel (4, 4). With the pivot in
    // the sprite's lower left corner, its 2 by 2 pixels fill x and y from 4 to 5, blue below
    // green.
    renderer.SetSprite(&sprite);
    Image expected = empty;
    for (int x : {4, 5}) {
        expected(x, 4) = {0, 0, 255};
        expected(x, 5) = {0, 255, 0};
    }
    CHECK(drawn() == expected);

    renderer.SetSprite(nullptr);
    CHECK(drawn() == empty);

    DestroyNow(&sprite);
    DestroyNow(&texture);
    Engine::ShutDown();
}
