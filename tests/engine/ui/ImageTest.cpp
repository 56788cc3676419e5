/*
 * Checks the meshes that images build, the way scenes refer to assets, and the copies that shadow
 * effects add. A test changes a property, steps the stage so that the mesh is rebuilt, and then
 * reads the mesh. Quad meshes are compared as text through Quads, while radial fills, whose
 * outlines are less regular, are probed at random points through UVAt.
 */
#include "engine/assets/Bundle.h"
#include "engine/base/Paths.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Random.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Shadow.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "engine/ui/text/UIText.h"
#include "Stage.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace engine;

namespace {
// Describes each quad of a mesh as "x0,y0..x1,y1 uv u0,v0..u1,v1".
std::string Quads(const Graphic& graphic) {
    // Works for meshes that consist of whole quads, with four vertices each. Vertices i and i + 2
    // are taken as opposite corners, which is enough to describe an upright rectangle.
    std::string text;
    const MeshBuilder& mesh = graphic.Mesh();
    for (int i = 0; i < mesh.VertexCount(); i += 4) {
        const UIVertex &a = mesh.Vertex(i), &b = mesh.Vertex(i + 2);
        auto add = [&](float value, const char* behind) { text += FormatNumber(value) + behind; };
        add(a.position.x, ",");
        add(a.position.y, "..");
        add(b.position.x, ",");
        add(b.position.y, " uv ");
        add(a.uv0.x, ",");
        add(a.uv0.y, "..");
        add(b.uv0.x, ",");
        add(b.uv0.y, "\n");
    }
    return text;
}

// Returns the texture coordinates at a point of the mesh, or nullopt outside the mesh.
std::optional<Vector2> UVAt(const MeshBuilder& mesh, const Vector2& p) {
    auto& triangles = mesh.Triangles();
    for (size_t i = 0; i < triangles.size(); i += 3) {
        const UIVertex* corners[3];
        for (size_t j = 0; j < 3; ++j) corners[j] = &mesh.Vertices()[triangles[i + j]];
        auto area = [&](const Vector2& a, const Vector2& b, const Vector2& c) {
            return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        };
        auto at = [&](int j) { return Vector2{corners[j]->position.x, corners[j]->position.y}; };
        const float whole = area(at(0), at(1), at(2));
        const float a = area(p, at(1), at(2)) / whole, b = area(at(0), p, at(2)) / whole, c = 1 - a - b;
        if (a < 0 || b < 0 || c < 0) continue;
        const Vector4 uv = corners[0]->uv0 * a + corners[1]->uv0 * b + corners[2]->uv0 * c;
        return Vector2{uv.x, uv.y};
    }
    return {};
}

// Owns a 32 by 32 texture and a sprite that covers it, so 8 pixels of the sprite are 0.25 in
// texture coordinates. The sprite is destroyed before the texture that it was made from, and both
// before the base class takes the stage down.
struct SpriteStage : Stage {
    Texture2D& texture = Texture2D::Make("texture", Image(32, 32));
    Sprite& sprite = Sprite::Make("sprite", texture);
    ~SpriteStage() {
        DestroyNow(&sprite);
        DestroyNow(&texture);
        DestroyDue();
    }
};
}

TEST_CASE("UI images: build simple, sliced, tiled and filled meshes") {
    SpriteStage stage;
    UIImage& image = stage.Add<UIImage>({0, 0, 100, 60});
    // Mesh positions count from the pivot. With the pivot in the lower left corner they start at
    // 0,0.
    image.GetRect().SetPivot({0, 0});
    auto built = [&] {
        Stage::Step();
        return Quads(image);
    };
    CHECK(built() == "0,0..100,60 uv 0,0..1,1\n"); // a flat colour
    image.SetSprite(&stage.sprite);
    // The order is left, bottom, right, top. 8 of 32 pixels on the left cut 25 of the 100 units,
    // and 16 on top cut 30 of the 60.
    stage.sprite.padding = {8, 0, 0, 16};
    CHECK(built() == "25,0..100,30 uv 0.25,0..1,0.5\n");
    stage.sprite.padding = {};
    // The sprite is square, so it is limited by the height of 60 and stays at the pivot.
    image.SetPreserveAspect(true);
    CHECK(built() == "0,0..60,60 uv 0,0..1,1\n");

    image.SetImageType(ImageType::Sliced);
    CHECK(built() == "0,0..60,60 uv 0,0..1,1\n"); // nothing to slice
    // With borders, the image fills the whole 100 by 60 again: the preserved aspect no longer
    // applies.
    stage.sprite.border = {8, 4, 8, 4};
    // Leaves eight of the nine cells. They are listed column by column, from bottom to top.
    image.SetFillCenter(false);
    CHECK(built() ==
        "0,0..8,4 uv 0,0..0.25,0.125\n0,4..8,56 uv 0,0.125..0.25,0.875\n"
        "0,56..8,60 uv 0,0.875..0.25,1\n"
        "8,0..92,4 uv 0.25,0..0.75,0.125\n8,56..92,60 uv 0.25,0.875..0.75,1\n"
        "92,0..100,4 uv 0.75,0..1,0.125\n92,4..100,56 uv 0.75,0.125..1,0.875\n"
        "92,56..100,60 uv 0.75,0.875..1,1\n");
    stage.sprite.pixelsPerUnit = 50; // twice as large
    image.SetFillCenter(true);
    // At twice the size the side borders need 16 each, but the width is 16 in all, so each gets 8.
    // The lower and upper ones keep their 8. The middle column has no width and yields no quads,
    // and the texture coordinates stay those of the full borders.
    image.GetRect().SetSizeDelta({16, 60}); // the borders shrink to fit; nothing is left between them
    CHECK(built() ==
        "0,0..8,8 uv 0,0..0.25,0.125\n0,8..8,52 uv 0,0.125..0.25,0.875\n"
        "0,52..8,60 uv 0,0.875..0.25,1\n"
        "8,0..16,8 uv 0.75,0..1,0.125\n8,8..16,52 uv 0.75,0.125..1,0.875\n"
        "8,52..16,60 uv 0.75,0.875..1,1\n");

    stage.sprite.pixelsPerUnit = 100;
    stage.sprite.border = {};
    image.SetImageType(ImageType::Tiled);
    // One and a half tiles wide: the second tile is cut at half its width, and its texture
    // coordinates end at 0.5.
    image.GetRect().SetSizeDelta({48, 32});
    CHECK(built() == "0,0..32,32 uv 0,0..1,1\n32,0..48,32 uv 0,0..0.5,1\n");
    // The number of tiles must stay bounded however large the rectangle is, even for an infinite
    // side or for one that is huge while the other is 0 or 1.
    for (Vector2 huge : {Vector2{1e6f, 1e6f}, {0, 1e9f}, {1e9f, 1}, {INFINITY, 1e30f}}) {
        image.GetRect().SetSizeDelta(huge);
        Stage::Step();
        CHECK(image.Mesh().VertexCount() < 70000);
    }

    image.SetImageType(ImageType::Filled);
    image.SetPreserveAspect(false);
    image.GetRect().SetSizeDelta({80, 40});
    image.SetFillAmount(0.25f);
    image.SetFillMethod(FillMethod::Horizontal);
    CHECK(built() == "0,0..20,40 uv 0,0..0.25,1\n");
    image.SetFillMethod(FillMethod::Vertical);
    // Origin 1 fills downward from the top edge: a quarter of 40 is 10, hence y 30..40.
    image.SetFillOrigin(1);
    CHECK(built() == "0,30..80,40 uv 0,0.75..1,1\n");
    // An amount below 0 acts like 0 and leaves no quads.
    image.SetFillAmount(-3);
    CHECK(built() == "");
    // Without a sprite, the flat colour is cut in the same way.
    image.SetSprite(nullptr);
    image.SetFillAmount(0.25f);
    CHECK(built() == "0,30..80,40 uv 0,0.75..1,1\n");
    image.SetSprite(&stage.sprite);

    image.SetNativeSize();
    CHECK(image.GetRect().Size() == Vector2{32, 32});
    UIRawImage& raw = stage.Add<UIRawImage>({-10, -10, 20, 20});
    raw.SetTexture(&stage.texture);
    raw.SetUVRect({0.5f, 0, 2, 1});
    Stage::Step();
    // The rectangle starts at u 0.5 and is 2 wide, so it ends at 2.5; coordinates beyond 1 are
    // kept. The pivot is still in the centre here, hence the negative positions.
    CHECK(Quads(raw) == "-10,-10..10,10 uv 0.5,0..2.5,1\n");
}

// In a square image, the angle of a point alone decides whether it is inside the sector.
TEST_CASE("UI images: radial fills show the right sector") {
    SpriteStage stage;
    UIImage& image = stage.Add<UIImage>({-50, -50, 100, 100});
    image.SetSprite(&stage.sprite);
    image.SetImageType(ImageType::Filled);
    // The fixed seed makes a failure repeatable.
    Random dice(5);
    // `start` is the direction in which a clockwise fill begins, in degrees from +x.
    struct Case {
        FillMethod method;
        int origin;
        Vector2 center;
        float start, span;
    };
    const Case cases[] = {{FillMethod::Radial90, 0, {-50, -50}, 90, 90}, {FillMethod::Radial90, 1, {-50, 50}, 0, 90},
        {FillMethod::Radial90, 2, {50, 50}, 270, 90}, {FillMethod::Radial90, 3, {50, -50}, 180, 90},
        {FillMethod::Radial180, 0, {0, -50}, 180, 180}, {FillMethod::Radial180, 1, {-50, 0}, 90, 180},
        {FillMethod::Radial180, 2, {0, 50}, 0, 180}, {FillMethod::Radial180, 3, {50, 0}, 270, 180},
        {FillMethod::Radial360, 0, {0, 0}, 270, 360}, {FillMethod::Radial360, 1, {0, 0}, 0, 360},
        {FillMethod::Radial360, 2, {0, 0}, 90, 360}, {FillMethod::Radial360, 3, {0, 0}, 180, 360}};
    for (const Case& c : cases)
        for (bool isClockwise : {true, false})
            for (float amount : {0.1f, 0.5f, 0.63f, 0.999f}) {
                image.SetFillMethod(c.method);
                image.SetFillOrigin(c.origin);
                image.SetFillClockwise(isClockwise);
                image.SetFillAmount(amount);
                Stage::Step();
                for (int i = 0; i < 200; ++i) {
                    // Stays one unit inside the border, so that rounding at the image's edge does
                    // not matter.
                    const Vector2 p{dice.Range(-49.0f, 49.0f), dice.Range(-49.0f, 49.0f)};
                    // A half fan covers an area twice as wide as deep; stretch it to get true angles.
                    Vector2 d = p - c.center;
                    // A fan around (0, -50) reaches 50 to either side but 100 up. The corner at
                    // (50, 100) from it becomes (100, 100), a true 45 degrees. For a fan on a side
                    // edge, y is the short direction.
                    if (c.method == FillMethod::Radial180) (c.center.x == 0 ? d.x : d.y) *= 2;
                    // A counterclockwise fill begins at the other end of the same span.
                    const float start = isClockwise ? c.start : c.start - c.span;
                    // Counts the degrees from the start in the direction of the fill. For Radial90
                    // with origin 0, clockwise, the point (-40, 40) lies 10 right and 90 up from
                    // the centre, at about 83.7 degrees. It has turned 90 - 83.7 = 6.3, so an
                    // amount of 0.1, which is 9 degrees, shows it.
                    float turned = (std::atan2(d.y, d.x) * ToDegrees - start) * (isClockwise ? -1 : 1);
                    // The difference can be negative, and fmod keeps the sign, so whole turns are
                    // added first.
                    turned = std::fmod(turned + 1080, 360.0f);
                    // Leaves out points so close to either edge of the sector that rounding could
                    // decide. Just before the start, the angle wraps to nearly 360.
                    if (std::abs(turned - amount * c.span) < 0.5f || turned > 359) continue;
                    const auto uv = UVAt(image.Mesh(), p);
                    if (uv.has_value() != (turned < amount * c.span))
                        FAIL("method " << static_cast<int>(c.method) << ", origin " << c.origin << ", amount " << amount
                                       << ", angle " << turned);
                    // A fill hides parts of the picture but must not move or stretch the rest: a
                    // visible point keeps the coordinates that it has in the full image.
                    if (uv) CHECK(Distance(*uv, (p + Vector2{50, 50}) / 100) < 1e-4f);
                }
            }
}

TEST_CASE("UI graphics: scenes can refer to sprites, textures, materials and fonts") {
    TempFolder folder;
    const char* scene = R"([{"name": "card", "components": [
        {"type": "UIImage", "sprite": "asset:Face.png", "material": "asset:Gray.mat"},
        {"type": "Button", "transition": 2, "sprites": {"pressed": "asset:Face.png"}}],
        "children": [{"name": "back", "components": [{"type": "UIRawImage", "texture": "asset:Face.png"}]},
            {"name": "name", "components": [{"type": "UIText", "settings": {"font": "asset:Letters.ttf"}}]}]}])";

    // The test needs this font file on the machine, and reading throws when it is missing.
    std::string letters = ReadFileOrThrow("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf");
    WriteFileOrThrow(folder / "cards",
        WriteBundle("cards",
            {{"Face.png", Image(4, 4).ToPng(), R"({"border": [1, 1, 1, 1]})"}, {"Gray.mat", "{}", ""},
                {"Letters.ttf", letters, ""}, {"Card.scene", scene, ""}}));
    // The bundle has to be open before the scene loads, because the scene's "asset:" references
    // name its entries.
    Bundle* cards = Bundle::Open(folder / "cards");
    REQUIRE(cards);
    REQUIRE(Scenes::Load("Card", LoadMode::Additive));

    // The same picture serves as a sprite or as a texture: the type passed to Load selects the
    // sprite, and without one the texture comes back.
    const EngineObject *face = cards->Load("Face.png", &Sprite::type), *texture = cards->Load("Face.png");
    // The clone must refer to the very same assets as the original, so the checks below compare
    // addresses for both.
    for (SceneObject* card : {Scenes::FindActiveObject("card"), &Scenes::FindActiveObject("card")->Clone()}) {
        const auto& image = *card->Get<UIImage>();
        CHECK(image.GetSprite() == face);
        CHECK(image.GetSprite()->border == Vector4{1, 1, 1, 1});
        CHECK(image.GetMaterial() == cards->Load("Gray.mat"));
        CHECK(card->Get<Button>()->sprites.pressed.Get() == face);
        CHECK(card->Find("back")->Get<UIRawImage>()->GetTexture() == texture);
        CHECK(&card->Find("name")->Get<UIText>()->GetFont() == cards->Load("Letters.ttf"));
    }
    // Goes first because the card and its clone still refer to assets of the bundle.
    Engine::ShutDown();
    cards->Close(true);
}

TEST_CASE("UI graphics: shadows and outlines add copies behind the mesh") {
    Stage stage;
    UIImage& image = stage.Add<UIImage>({-10, -10, 20, 20});
    Shadow& shadow = image.Owner().Add<Shadow>();
    shadow.SetEffectDistance({3, -4});
    image.SetColor({1, 0, 0, 0.5f});
    Stage::Step();
    // The reference is kept across the later step, after which it shows the rebuilt mesh.
    const MeshBuilder& mesh = image.Mesh();
    // Six vertices for the image's two triangles and six for the shadow. The copy stands first in
    // the mesh, so it is drawn behind.
    REQUIRE(mesh.VertexCount() == 12);
    for (int i = 0; i < 6; ++i) {
        CHECK(mesh.Vertex(i).position == mesh.Vertex(i + 6).position + Vector3{3, -4, 0});
        // The image's transparency carries over to the shadow, whose 64 is half of the image's
        // 128.
        CHECK(mesh.Vertex(i).color == Color32(0, 0, 0, 64));
        CHECK(mesh.Vertex(i + 6).color == Color32(255, 0, 0, 128));
    }
    shadow.SetEnabled(false);
    image.Owner().Add<Outline>();
    Stage::Step();
    // Four copies and the image itself, with six vertices each. The disabled shadow adds none.
    CHECK(mesh.VertexCount() == 30);
}
