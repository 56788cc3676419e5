/*
 * Checks what animation does to real scene bones against separate calculations. For blends and
 * layers, RandomClip writes random keys both as a clip and as double-precision joints, Mix
 * combines the joints as the mixers should, and Chain.Error compares points carried through both
 * chains. Puppet follows fades with one bone and plain numbers. PosedFigure and WatchFigure run a
 * scenario twice, with and without reading transforms after each pose, and demand identical
 * results. The rest covers damaged clips and how a graph handles time, weights and the destruction
 * of nodes.
 */
#include "Allocations.h"
#include "engine/animation/Animator.h"
#include "engine/animation/PlayableGraph.h"
#include "engine/animation/SampleClip.h"
#include "engine/base/Json.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/UIRect.h"

#include <doctest/doctest.h>

#include <numbers>
#include <random>
#include <valarray>

using namespace engine;

namespace {

// The reference: forward kinematics in double, with its own quaternions (x, y, z, w).
using Numbers = std::valarray<double>;

// The product a * b turns by b first and then by a, with w at index 3.
Numbers Multiply(const Numbers& a, const Numbers& b) {
    return {a[3] * b[0] + a[0] * b[3] + a[1] * b[2] - a[2] * b[1],
        a[3] * b[1] - a[0] * b[2] + a[1] * b[3] + a[2] * b[0], a[3] * b[2] + a[0] * b[1] - a[1] * b[0] + a[2] * b[3],
        a[3] * b[3] - a[0] * b[0] - a[1] * b[1] - a[2] * b[2]};
}

Numbers Turn(int axis, double degrees) {
    Numbers q(4);
    // A quaternion holds half the angle, so dividing by 360 rather than 180 does both conversions:
    // 90 degrees gives sin and cos of 45 degrees.
    q[axis] = std::sin(degrees * std::numbers::pi / 360);
    q[3] = std::cos(degrees * std::numbers::pi / 360);
    return q;
}

struct Joint {
    // The fourth number of position and scale is 0, which keeps a transformed point a pure
    // quaternion with w = 0.
    Numbers position{0, 1, 0, 0}, rotation{0, 0, 0, 1}, scale{1, 1, 1, 0};

    Numbers Apply(const Numbers& point) const {
        // Scales first, then turns by q * p * conjugate(q), then moves. The conjugate undoes q
        // only at unit length, so rotations must be normalized before they get here.
        return Multiply(Multiply(rotation, point * scale), rotation * Numbers{-1, -1, -1, 1}) + position;
    }
};

// All rotations here are less than a quarter turn, so their quaternions lie on one side.
Joint Mix(const std::vector<std::pair<Joint, double>>& parts) {
    // Starts from zeros and not from a default Joint, whose unit scale and rotation would be added
    // to the sum. Weights must add up to 1, because only the rotation is normalized afterwards.
    Joint sum{Numbers(4), Numbers(4), Numbers(4)};
    for (auto& [joint, weight] : parts) {
        sum.position += joint.position * weight;
        sum.rotation += joint.rotation * weight;
        sum.scale += joint.scale * weight;
    }
    sum.rotation /= std::sqrt((sum.rotation * sum.rotation).sum());
    return sum;
}

constexpr int BoneCount = 4;
const std::string BonePaths[BoneCount] = {"a", "a/b", "a/b/c", "a/b/c/d"};

// A clip of one second with keys at 0, 0.5 and 1. It has no track for the bone `skipped`.
struct RandomClip {
    // Joints by bone, then by key. A skipped bone keeps default joints that are never read, since
    // At returns before them.
    std::array<std::array<Joint, 3>, BoneCount> keys;
    bool isLooping;
    int skipped;
    AnimationClip* clip = nullptr;

    RandomClip(std::mt19937& random, bool isLooping, int skipped) : isLooping(isLooping), skipped(skipped) {
        auto draw = [&](double low, double high) {
            return low + (high - low) * static_cast<double>(random() % 1000) / 1000;
        };
        auto key = [](int index, double x, double y, double z) {
            return (index ? ", [" : "[") + ToJson(index * 0.5) + ", " + ToJson(std::vector{x, y, z}) + "]";
        };

        // A track whose bone does not exist must be passed over without disturbing the others.
        std::string tracks = R"({"path": "no/such/bone", "position": [[0, [9, 9, 9]]]})";
        for (int bone = 0; bone < BoneCount; ++bone) {
            if (bone == skipped) continue;
            std::string position, rotation, scale;
            for (int i = 0; i < 3; ++i) {
                Numbers p{draw(-1, 1), draw(-1, 1), draw(-1, 1), 0}, s{draw(0.5, 1.5), draw(0.5, 1.5), 1, 0};
                Numbers angles{draw(-40, 40), draw(-40, 40), draw(-40, 40)};
                // The Euler order is z first, then x, then y, which reads right to left in the
                // product.
                keys[bone][i] = {p, Multiply(Multiply(Turn(1, angles[1]), Turn(0, angles[0])), Turn(2, angles[2])), s};
                position += key(i, p[0], p[1], p[2]);
                scale += key(i, s[0], s[1], s[2]);
                // The extra 360 degrees goes into the file but not into `keys`. It moves the half
                // angle by 180 degrees and so negates the quaternion, and the clip has to blend
                // the short way between neighbours of opposite sign.
                rotation += key(i, angles[0] + (random() % 2 ? 360 : 0), angles[1], angles[2]); // flips the quaternion
            }
            tracks += R"(, {"path": ")" + BonePaths[bone] + R"(", "position": [)" + position + R"(], "rotation": [)" +
                rotation + R"(], "scale": [)" + scale + "]}";
        }
        REQUIRE(AnimationClip::Read(
                    R"({"isLooping": )" + ToJson(isLooping) + R"(, "tracks": [)" + tracks + "]}", clip) == "");
    }
    RandomClip(const RandomClip&) = delete;
    ~RandomClip() { DestroyNow(clip); }

    Joint At(int bone, double time, const Joint& below = {}) const {
        // Without a track the bone shows whatever lies beneath: rest by default, or the lower
        // layer's pose when the caller passes it.
        if (bone == skipped) return below;
        // A time of 1.25 wraps to 0.25 in a looping clip and holds at 1 in the other.
        time = isLooping ? time - std::floor(time) : std::min(time, 1.0);
        int first = time < 0.5 ? 0 : 1;
        // Time 0.75 lies between keys 1 and 2 with a share of 0.5. Time 1 gives key 2 a share of
        // 1, so no index 3 is needed.
        double share = time * 2 - first;
        return Mix({{keys[bone][first], 1 - share}, {keys[bone][first + 1], share}});
    }
};

struct Chain {
    SceneObject& root = Scenes::Active().Add("root");
    Animator& animator = root.Add<Animator>();
    std::unique_ptr<AvatarMask> mask{Create<AvatarMask>()};

    Chain() {
        SceneObject* bone = &root;
        for (const char* name : {"a", "b", "c", "d"}) {
            bone = &bone->AddChild(name);
            // The rest pose equals a default Joint, so a bone without a track agrees on both
            // sides.
            bone->GetTransform().SetLocalPosition({0, 1, 0});
        }
        // The path a/b/c also covers d below it. a/bb names no bone but begins like a/b, and a/b
        // must stay outside the mask.
        mask->paths = {"a/b/c", "a/bb"};
    }
    ~Chain() { DestroyNow(&root); }

    // The largest distance between a point on a bone and where `jointOf` puts it.
    template<class JointOf> double Error(JointOf jointOf) const {
        double error = 0;
        for (int bone = 0; bone < BoneCount; ++bone) {
            Numbers point{0.3, 0.5, 0.7, 0};
            // Goes from the bone up to a, because each joint maps into the space of its parent.
            // Comparing one off-axis point catches errors in position, rotation and scale
            // together.
            for (int above = bone; above >= 0; --above) point = jointOf(above).Apply(point);
            Vector3 found = root.Find(BonePaths[bone])->GetTransform().TransformPoint({0.3f, 0.5f, 0.7f});
            error = std::max(error, std::hypot(found.x - point[0], found.y - point[1], found.z - point[2]));
        }
        return error;
    }
};

}

TEST_CASE("pose: a graph's blends and masked layers equal forward kinematics in double") {
    std::mt19937 random(1);
    for (int round = 0; round < 10; ++round) {
        // The bones without tracks change from round to round. In rounds 4 and 9 run skips none,
        // as bone 4 does not exist.
        RandomClip walk(random, true, -1), run(random, true, round % 5), strike(random, false, round % 4);
        Chain chain;
        PlayableGraph graph("test");
        auto& layers = graph.Add<LayerMixerPlayable>();
        Playable &lower = graph.Add<Playable>(), &upper = graph.Add<Playable>();
        for (Playable* mixer : {static_cast<Playable*>(&layers), &lower, &upper}) mixer->SetInputCount(2);
        layers.Connect(0, &lower);
        layers.Connect(1, &upper);
        layers.SetLayerMask(1, chain.mask.get());
        layers.SetInputWeight(0, 1);
        layers.SetInputWeight(1, 1);
        lower.normalizesWeights = true;
        lower.Connect(0, &graph.Add<ClipPlayable>(*walk.clip));
        lower.Connect(1, &graph.Add<ClipPlayable>(*run.clip));
        lower.Input(1)->speed = 2;
        // Port 0 stays empty, so with a cover of 0.5 the other half comes from the lower layer.
        upper.Connect(1, &graph.Add<ClipPlayable>(*strike.clip));
        graph.SetOutput(chain.animator, layers);
        graph.Play();

        // Twelve steps make 1.5 s, so walk wraps and strike, one second long, reaches its end and
        // holds.
        for (int frame = 1; frame <= 12; ++frame) {
            double time = frame / 8.0, fast = frame % 4, cover = frame % 3 * 0.5; // a cover of 0 is an empty layer
            lower.SetInputWeight(0, 1);
            lower.SetInputWeight(1, static_cast<float>(fast));
            upper.SetInputWeight(1, static_cast<float>(cover));
            Engine::Step(0.125);

            REQUIRE(chain.Error([&](int bone) {
                Joint below = Mix({{walk.At(bone, time), 1 / (1 + fast)}, {run.At(bone, time * 2), fast / (1 + fast)}});
                // Bones a and b lie outside the mask. Of the others, one that strike skips gets
                // `below` on both sides of the mix and so is unchanged by the cover.
                return bone < 2 ? below : Mix({{below, 1 - cover}, {strike.At(bone, time, below), cover}});
            }) < 0.001);
        }
        CHECK(upper.Input(1)->isDone);
        // By now the graph has run twelve frames, and a further one must work without touching the
        // heap.
        CHECK(CountAllocations([&] { graph.Evaluate(0.1f); }) == 0);
    }
}

TEST_CASE("pose: an animator's fades and masked layers equal forward kinematics in double") {
    std::mt19937 random(2);
    RandomClip idle(random, true, -1), run(random, true, -1), strike(random, false, -1);
    auto state = [](const char* name, AnimationClip* clip) { return AnimatorState{name, clip, 1, 1, ""}; };
    Chain chain;
    auto controller = std::make_shared<AnimatorController>();
    controller->layers = {{"Base Layer", nullptr, {state("Idle", idle.clip), state("Run", run.clip)}},
        {"Upper", chain.mask.get(), {state("Empty", nullptr), state("Strike", strike.clip)}}};
    chain.animator.controller = controller;

    Engine::Step(0.125);
    chain.animator.CrossFadeInFixedTime(HashName("Run"), 0.5f, 0, 0.25f);
    chain.animator.CrossFadeInFixedTime(HashName("Strike"), 1, 1);
    for (int frame = 0; frame < 12; ++frame) {
        Engine::Step(0.125);
        // The requests take effect in the next step, which shows both new states at weight 0. Idle
        // already has 0.125 s then, and Run starts at its offset of 0.25 s.
        double time = frame / 8.0, faded = std::min(time * 2, 1.0), cover = std::min(time, 1.0);
        REQUIRE(chain.Error([&](int bone) {
            Joint below = Mix({{idle.At(bone, time + 0.125), 1 - faded}, {run.At(bone, time + 0.25), faded}});
            return bone < 2 ? below : Mix({{below, 1 - cover}, {strike.At(bone, time), cover}});
        }) < 0.001);
    }

    chain.animator.Restart();
    // Restart puts the bones back to rest at once, without waiting for a step.
    CHECK(chain.Error([](int) { return Joint(); }) < 0.001);
}

namespace {

// A figure whose states each hold one bone at a place. "Still" has no clip.
struct Puppet {
    SceneObject& root = Scenes::Active().Add("root", false);
    Animator& animator = root.Add<Animator>();
    std::vector<AnimationClip*> clips;

    Puppet() {
        root.AddChild("bone");
        AnimatorLayer layer;
        layer.states = {{"Still", nullptr, 1, 1, ""}, {"At0", Holding(0), 1, 1, ""}, {"At8", Holding(8), 1, 1, ""},
            {"At6", Holding(6), 1, 1, ""}};
        animator.controller = std::make_shared<AnimatorController>(AnimatorController{{layer}, {}});
        root.SetActive(true);
        Engine::Step(0.25);
    }
    ~Puppet() {
        for (AnimationClip* clip : clips) DestroyNow(clip);
    }
    AnimationClip* Holding(float x, const std::string& bone = "bone") {
        const std::string key = "[[0, [" + ToJson(x) + ", 0, 0]]]";
        REQUIRE(AnimationClip::Read(R"({"tracks": [{"path": ")" + bone + R"(", "position": )" + key + "}]}",
                    clips.emplace_back()) == "");
        return clips.back();
    }
    void Fade(const char* state, float seconds) { animator.CrossFadeInFixedTime(HashName(state), seconds); }
    float Next() {
        Engine::Step(0.25);
        return X();
    }
    float X(const char* bone = "bone") const { return root.Find(bone)->GetTransform().LocalPosition().x; }
};

}

TEST_CASE("pose: an interrupted fade goes on from the pose that shows") {
    Puppet puppet;
    puppet.Fade("At0", 0);
    puppet.Next();
    puppet.Fade("At8", 1);
    // A fade shows weight 0 in its first step and then gains a quarter per step: 0, 2, 4, 6 of 8.
    for (float x : {0, 2, 4, 6}) CHECK(puppet.Next() == x);
    puppet.Fade("At6", 1);
    // The fade is cut off at 6. Blending from At8 itself instead of the shown pose would jump to 8
    // here.
    for (int i = 0; i < 2; ++i) CHECK(puppet.Next() == doctest::Approx(6));
    puppet.Fade("At0", 0.5f); // interrupts the second one, too
    for (float x : {6, 3, 0, 0}) CHECK(puppet.Next() == doctest::Approx(x));
}

TEST_CASE("pose: a state without a clip returns the bones to rest, once") {
    Puppet puppet;
    for (float fade : {0.0f, 0.5f}) {
        puppet.Fade("At8", 0);
        CHECK(puppet.Next() == 8);
        puppet.Fade("Still", fade);
        for (int i = 0; i < 3; ++i) puppet.Next();
        CHECK(puppet.X() == 0);
    }
    // Rest is written when the state comes in, not on every frame, so a position set by hand
    // afterwards stays.
    puppet.root.Find("bone")->GetTransform().SetLocalPosition({3, 0, 0});
    CHECK(puppet.Next() == 3);
}

TEST_CASE("pose: bones that were replaced or added are found after a restart, and once the object shows again") {
    Puppet puppet;
    for (const bool isHidden : {false, true}) {
        puppet.Fade("At8", 0);
        puppet.Next();
        DestroyNow(puppet.root.Find("bone"));
        // The new bone has the old path, but a binding to the destroyed one would miss it.
        // Restarting or showing the object again makes the animator look it up.
        puppet.root.AddChild("bone");
        if (isHidden) puppet.root.SetActive(false);
        else puppet.animator.Restart();
        puppet.root.SetActive(true);
        puppet.Fade("At8", 0);
        CHECK(puppet.Next() == 8);
    }
}

TEST_CASE("pose: a clip that only turns a bone leaves its position, and two overrides in a frame add up") {
    Puppet puppet;
    puppet.root.AddChild("other");
    AnimationClip*& turn = puppet.clips.emplace_back();
    REQUIRE(
        AnimationClip::Read(
            R"({"tracks": [{"path": "bone", "rotation": [[0, [0, 90, 0]]]}, {"path": "bone", "scale": [[0, [2, 2, 2]]]}]})",
            turn) == "");

    // clips[3] is the turning clip, after the three from the constructor. The reference `turn`
    // can't be used here, as Holding appends to the vector and may move its elements.
    for (const AnimationClip* clip : {puppet.Holding(8), puppet.Holding(5, "other"), puppet.clips[3]})
        puppet.animator.Override(*clip, 0);
    const Transform& bone = puppet.root.Find("bone")->GetTransform();
    CHECK(puppet.X() == 8);
    CHECK(puppet.X("other") == 5);
    CHECK(bone.LocalScale().x == 2);
    CHECK(bone.LocalEulerAngles().y == doctest::Approx(90));
}

TEST_CASE("pose: bones keep their pose when nothing plays, and may be destroyed") {
    std::mt19937 random(3);
    auto walk = std::make_unique<RandomClip>(random, true, -1);
    Chain chain;
    PlayableGraph graph("test");
    graph.SetOutput(chain.animator, graph.Add<ClipPlayable>(*walk->clip));
    graph.Evaluate(0.25f);
    Vector3 posed = chain.root.Find("a/b")->GetTransform().Position();

    DestroyNow(chain.root.Find("a/b/c"));
    // The time stays at 0.25, so b must land in the same place although the clip's track for c has
    // lost its bone.
    graph.Evaluate(0);
    walk = nullptr;
    // The clip was destroyed with walk while its node still plays; the bones must then stay where
    // they are.
    graph.Evaluate(0.25f);
    CHECK(chain.root.Find("a/b")->GetTransform().Position() == posed);
}

namespace {

// Reads the bones above it when it is destroyed.
class LastReader : public Component {
    TYPE(LastReader, Component)
public:
    // Static, since the readers are gone by the time the positions are looked at.
    static inline std::vector<Vector3> read;
    void OnDestroy() override {
        for (SceneObject* bone = Owner().Parent(); bone; bone = bone->Parent())
            read.push_back(bone->GetTransform().Position());
    }
};
REGISTER(LastReader)

// A figure whose upper layer lies over its lower one. `other` moves a bone that these do not.
struct PosedFigure {
    const bool isReadAtOnce;
    // The fixed seed gives both figures that are compared the same clips. It must be declared
    // before the clips, which draw from it as they are initialized.
    std::mt19937 random{5};
    std::unique_ptr<RandomClip> walk = std::make_unique<RandomClip>(random, true, 3),
                                strike = std::make_unique<RandomClip>(random, false, 3);
    RandomClip other{random, true, 2};
    AvatarMask* mask = Create<AvatarMask>();
    SceneObject& root = Scenes::Active().Add("root");
    Ref<Animator> animator = &root.Add<Animator>();
    SceneObject* bones[BoneCount];

    explicit PosedFigure(bool isReadAtOnce) : isReadAtOnce(isReadAtOnce) {
        SceneObject* bone = &root;
        for (int i = 0; i < BoneCount; ++i) bones[i] = bone = &bone->AddChild(BonePaths[i].substr(2 * i));
        bone->Add<LastReader>();

        mask->paths = {"a/b"};
        auto controller = std::make_shared<AnimatorController>();
        controller->layers = {{"Lower", nullptr, {{"Walk", walk->clip, 1, 1, ""}}},
            {"Upper", mask, {{"Strike", strike->clip, 1, 1, ""}}}};
        animator->controller = controller;
    }
    Transform& At(int bone) const { return bones[bone]->GetTransform(); }

    void Walk() const {
        if (animator) animator->Evaluate(0.2f);
        ReadIfAtOnce();
    }
    void PlayOther(Animator& player, double time) const {
        player.Override(*other.clip, time);
        ReadIfAtOnce();
    }
    void ReadIfAtOnce() const {
        if (!isReadAtOnce) return;
        // Only the reading counts, not the value: a pose that was put off has to be carried out
        // now.
        for (Transform* transform : Scenes::FindAll<Transform>(true)) transform->LocalPosition();
    }
};

using Use = void (*)(PosedFigure&);

// Poses a figure, uses it, and poses it again. Returns all that was seen of the transforms, the last bone first.
std::vector<float> WatchFigure(Use use, bool isReadAtOnce) {
    std::vector<float> seen;
    auto add = [&](const Vector3& v) { seen.insert(seen.end(), {v.x, v.y, v.z}); };
    LastReader::read.clear();

    PosedFigure figure(isReadAtOnce);
    auto look = [&] {
        const std::vector<Transform*> all = Scenes::FindAll<Transform>(true);
        // Goes backwards to meet the last bone first, when nothing above it has been asked for
        // yet.
        for (size_t i = all.size(); i-- > 0;) {
            const Transform& transform = *all[i];
            add(transform.LocalPosition());
            add(transform.LocalScale());
            // Rotating a vector gives the same result for q and -q, so the sign of the quaternion
            // does not matter.
            add(transform.LocalRotation() * Vector3{1, 2, 3});
            add(transform.Position());
            // The version is compared too, so an extra or a missing change shows even if the pose
            // is right.
            seen.push_back(static_cast<float>(transform.Version()));
        }
    };

    figure.Walk();
    look();
    figure.Walk();
    // Two poses in a row without a look leave the scenario to start from one that nobody has read,
    // unless reads happen at once.
    figure.Walk();
    use(figure);
    look();
    figure.Walk();
    figure.Walk();
    look();
    // Leaves an unread pose for the teardown, in which LastReader asks for the positions of the
    // bones above.
    figure.Walk();
    Scenes::EndAll();
    DestroyDue();
    for (const Vector3& position : LastReader::read) add(position);
    DestroyNow(figure.mask);
    DestroyDue();
    return seen;
}

}

TEST_CASE("pose: bones are the same whether poses are read at once, later or never") {
    const std::pair<std::string, Use> uses[] = {
        {"nothing", [](PosedFigure&) {}},
        {"set a position",
            [](PosedFigure& figure) {
                figure.At(1).SetLocalPosition({1, 2, 3});
            }},
        {"set a rotation",
            [](PosedFigure& figure) {
                figure.At(1).SetLocalEulerAngles({10, 20, 30});
            }},
        {"set a scale",
            [](PosedFigure& figure) {
                figure.At(1).SetLocalScale({2, 2, 2});
            }},
        {"follow a bone", [](PosedFigure& figure) { figure.root.GetTransform().SetPosition(figure.At(3).Position()); }},
        {"map a point",
            [](PosedFigure& figure) {
                figure.At(0).SetLocalPosition(figure.At(2).InverseTransformPoint({1, 2, 3}));
            }},
        {"turn to a bone", [](PosedFigure& figure) { figure.root.GetTransform().SetForward(figure.At(2).Forward()); }},
        {"reparent", [](PosedFigure& figure) { figure.bones[2]->SetParent(&figure.root); }},
        {"move to another scene", [](PosedFigure& figure) { figure.bones[1]->MakePersistent(); }},
        {"move a bone that a clip then finds again",
            [](PosedFigure& figure) {
                figure.bones[2]->SetParent(&figure.root, false);
                figure.bones[2]->SetName("a");
                figure.bones[2]->SetSiblingIndex(0);
                // Bone c is now the first child called a, so the path "a" in the next clip leads
                // to it and not to the old a.
                figure.PlayOther(*figure.animator, 0.3);
            }},
        {"clone", [](PosedFigure& figure) { figure.root.Clone(); }},
        {"replace a transform", [](PosedFigure& figure) { UIRect::Of(*figure.bones[1]); }},
        {"pose a rectangle",
            [](PosedFigure& figure) {
                const UIRect& rect = UIRect::Of(*figure.bones[1]);
                figure.PlayOther(figure.root.Add<Animator>(), 0.3);
                const Vector2 anchored = rect.AnchoredPosition();
                figure.root.GetTransform().SetLocalPosition({anchored.x, anchored.y, 0});
            }},
        {"destroy a bone", [](PosedFigure& figure) { DestroyNow(figure.bones[2]); }},
        {"destroy the figure", [](PosedFigure& figure) { DestroyNow(&figure.root); }},
        {"deactivate the figure", [](PosedFigure& figure) { figure.root.SetActive(false); }},
        {"destroy the animator",
            [](PosedFigure& figure) {
                DestroyNow(figure.animator.Get());
                DestroyDue();
            }},
        {"unload the clips",
            [](PosedFigure& figure) {
                figure.walk.reset();
                figure.strike.reset();
                // Leaves null behind, so that WatchFigure does not destroy the mask again.
                DestroyNow(std::exchange(figure.mask, nullptr));
                DestroyDue();
            }},
        {"restart", [](PosedFigure& figure) { figure.animator->Restart(); }},
        {"play a clip with another bone", [](PosedFigure& figure) { figure.PlayOther(*figure.animator, 0.3); }},
        {"sample a clip", [](PosedFigure& figure) { SampleClip(*figure.other.clip, figure.root, 0.3f); }},
        {"pose with two animators in turn",
            [](PosedFigure& figure) {
                auto& second = figure.root.Add<Animator>();
                figure.PlayOther(second, 0.3);
                // The first animator poses in between, so each has to take over bones the other
                // wrote last.
                figure.Walk();
                figure.PlayOther(second, 0.4);
            }},
    };
    for (auto& [name, use] : uses) {
        CAPTURE(name);
        CHECK(WatchFigure(use, false) == WatchFigure(use, true));
    }
}

TEST_CASE("clip: a damaged file is an error") {
    const std::string good =
        R"({"length": 1, "tracks": [{"path": "a", "rotation": [[0, [0, 0, 0]], [1, [0, 90, 0]]]}]})";
    std::vector<std::string> damaged = {R"({"length": -1})", R"({"length": "nan"})",
        R"({"tracks": [{"scale": [[1, [1, 1, 1]], [0.5, [1, 1, 1]]]}]})",
        R"({"tracks": [{"position": [[-1, [0, 0, 0]]]}]})", R"({"tracks": [{"rotation": [[0, [0, "nan", 0]]]}]})"};
    for (size_t length = 0; length < good.size(); ++length) damaged.push_back(good.substr(0, length));

    for (const std::string& text : damaged) {
        CAPTURE(text);
        AnimationClip* clip = nullptr;
        CHECK(AnimationClip::Read(text, clip) != "");
        CHECK(!clip);
    }

    // Whatever still reads as a clip can be played.
    std::mt19937 random(4);
    for (int round = 0; round < 500; ++round) {
        std::string text = good;
        // Swaps in one of 16 characters that occur in numbers and arrays, so some texts stay
        // readable but hold odd times or values.
        text[random() % text.size()] = "0123456789-e.,[]"[random() % 16];
        AnimationClip* clip = nullptr;
        if (!AnimationClip::Read(text, clip).empty()) continue;

        Chain chain;
        PlayableGraph graph("test");
        graph.SetOutput(chain.animator, graph.Add<ClipPlayable>(*clip));
        graph.Evaluate(0.5f);
        CHECK(std::isfinite(chain.root.Find("a/b")->GetTransform().Position().x));
        DestroyNow(clip);
    }
}

TEST_CASE("playable graph: each frame advances the inputs that play, and shows those with weight") {
    constexpr int Count = 5;
    Chain chain;
    PlayableGraph graph("test");
    auto& mixer = graph.Add<Playable>();
    mixer.normalizesWeights = true;
    mixer.SetInputCount(Count);
    graph.SetOutput(chain.animator, mixer);

    // A model of what each port should do, updated beside the real graph. The starting values
    // match those of a fresh mixer and node.
    struct Input {
        AnimationClip* clip = nullptr; // moves the bone by its port
        Playable* node = nullptr;
        bool isConnected = false, isPlaying = true;
        float weight = 0;
        double time = 0;
    } inputs[Count];
    for (int port = 0; port < Count; ++port) {
        // Each clip puts bone a at an x equal to its port, so the mix is a weighted mean: weight 1
        // on port 1 and 2 on port 4 give 9 / 3 = 3.
        const std::string tracks = R"([{"path": "a", "position": [[0, [)" + std::to_string(port) + ", 0, 0]]]}]";
        REQUIRE(AnimationClip::Read(R"({"isLooping": true, "tracks": )" + tracks + "}", inputs[port].clip) == "");
        inputs[port].node = &graph.Add<ClipPlayable>(*inputs[port].clip);
    }

    std::mt19937 random(6);
    float shown = 0;
    for (int round = 0; round < 1000; ++round) {
        const int port = static_cast<int>(random() % Count);
        Input& changed = inputs[port];
        switch (random() % 4) {
        case 0: mixer.SetInputWeight(port, changed.weight = static_cast<float>(random() % 3)); break;
        case 1: mixer.Connect(port, (changed.isConnected = random() % 4 > 0) ? changed.node : nullptr); break;
        case 2:
            changed.isPlaying = true;
            changed.node->Play();
            break;
        default: changed.isPlaying = false; changed.node->Pause();
        }
        graph.Evaluate(0.125f);

        float sum = 0, total = 0;
        for (int i = 0; i < Count; ++i) {
            Input& input = inputs[i];
            if (!input.isConnected) continue;
            // Time runs for a connected input even at weight 0, and stands still for a paused or
            // disconnected one.
            if (input.isPlaying) input.time += 0.125;
            sum += input.weight * static_cast<float>(i);
            total += input.weight;
        }
        // With no weight at all the bone keeps the last pose, or x = 0 before the first.
        if (total > 0) shown = sum / total;
        // Steps of 0.125 are exact in binary, so times can be compared without a tolerance.
        for (const Input& input : inputs) REQUIRE(input.node->Time() == input.time);
        REQUIRE(std::abs(chain.root.Find("a")->GetTransform().LocalPosition().x - shown) < 1e-5f);
    }
    for (const Input& input : inputs) DestroyNow(input.clip);
}

TEST_CASE("playable graph: an input that starts or stops within an evaluation does so at once") {
    struct Switch : Playable {
        Ref<Playable> started, stopped;
        // Runs within the evaluation. This node sits at port 0, before the two it controls, so
        // they haven't advanced yet.
        void PrepareFrame() override {
            started->Play();
            stopped->Pause();
        }
    };
    Chain chain;
    PlayableGraph graph("test");
    auto& mixer = graph.Add<Playable>();
    auto& first = graph.Add<Switch>();
    auto &paused = graph.Add<Playable>(), &playing = graph.Add<Playable>();
    mixer.SetInputCount(3);
    int port = 0;
    for (Playable* node : std::initializer_list<Playable*>{&first, &paused, &playing}) mixer.Connect(port++, node);
    paused.Pause();
    graph.SetOutput(chain.animator, mixer);
    first.started = &paused;
    first.stopped = &playing;

    graph.Evaluate(0.125f);
    CHECK(paused.Time() == 0.125);
    CHECK(playing.Time() == 0);

    auto& other = graph.Add<Playable>(); // a node stays in its place when it only passes through another mixer
    other.SetInputCount(1);
    other.Connect(0, &playing);
    other.Connect(0, nullptr);
    // Paused, the switch no longer stops `playing`, which still has its port in the mixer and so
    // gets this step.
    first.Pause();
    playing.Play();
    graph.Evaluate(0.125f);
    CHECK(playing.Time() == 0.125);
}

TEST_CASE("playable graph: destroying a node takes the nodes below it, and empties its port") {
    PlayableGraph graph("tree");
    // Refs turn null when their node is destroyed, which is how the test sees what went.
    const Ref<Playable> root = &graph.Add<Playable>(), branch = &graph.Add<Playable>();
    const Ref<Playable> leaf = &graph.Add<Playable>(), sibling = &graph.Add<Playable>();
    root->SetInputCount(2);
    root->Connect(0, branch.Get());
    root->Connect(1, sibling.Get());
    branch->SetInputCount(1);
    branch->Connect(0, leaf.Get());

    graph.DestroySubgraph(*branch);
    CHECK_FALSE(branch);
    CHECK_FALSE(leaf);
    // The port is emptied but not removed, so sibling keeps port 1.
    CHECK(root->Input(0) == nullptr);
    CHECK(root->Input(1) == sibling.Get());
}
