/*
 * Tells random stories about pooled effects and checks that a plain use looks the same whatever
 * was done with the prefab's instances before. RandomEffect builds a prefab from the numbers of a
 * story. The test then alternates a plain use, whose look is compared frame by frame, with a use
 * that receives random acts. The first plain use only records the looks that the later ones are
 * held against. The seed determines the prefab, the acts and the waits, so a failing story can be
 * told again.
 */
#include "render/effects/ParticleControllerKinds.h"
#include "UseStory.h"

using namespace morvane;

namespace {
using EffectAct = UseStory::Act<ParticleController>;

SceneObject& RandomEffect(UseStory& story) {
    const std::string kinds[] = {"ParticleController", "SpeedLifeParticleController", "ParticleControllerWithAction",
        R"(WaringParticleController", "propertyName": "_Fade)"};
    const std::string loop = story.Chance() ? R"("loop": true, )" : "";
    // Either five particles at once after 0.25 s, or 16 per second, which is two in each frame of
    // 1/8 s.
    const std::string burst = story.Chance() ? R"("bursts": [{"time": 0.25, "count": 5}])" : R"("rate": 16)";
    const std::string system = R"({"type": "ParticleSystem", "duration": 0.5, )" + loop + burst + "}";

    std::string root = R"({"type": ")" + kinds[story.random.Range(0, 3)] +
        R"(", "scaleLife": {"keys": [[0, 0, 1, 1], [1, 1, 1, 1]]}}, {"type": "MeshFilter"}, {"type": "MeshRenderer"})";
    // With a loop count of 0 the ramp repeats without end. It is written to the property block or
    // to the material, and the look contains "_Fade" from both places.
    if (story.Chance())
        root += R"(, {"type": "PropertyFloatBehavior", "strPropertyName": "_Fade", "start": 1, "loopCount": 0,
            "bUseBlock": )" +
            std::string(story.Chance() ? "true" : "false") + R"(, "curve": {"keys": [[0, 0, 1, 1], [1, 1, 1, 1]]}})";

    // Each child brings a state that a reuse must put back, such as a moved coin, a trail or a
    // system that hides its own object. "hint" is authored inactive, so a reset that simply
    // switched on all children would show up.
    const std::string children[] = {R"({"name": "smoke", "components": [)" + system + "]}",
        R"({"name": "streak", "components": [{"type": "TrailRenderer"}]})",
        R"({"name": "coin", "components": [
            {"type": "PositionTween", "PlayOnAwake": true, "isLoop": false, "EndPos": [8, 0, 0]}]})",
        R"({"name": "ring", "components": [{"type": "TweenAnimation", "property": 1, "to": {"property1": 8}}]})",
        R"({"name": "sparkle", "components": [{"type": "ParticleSystem", "duration": 0.25, "bursts": [{"count": 3}]},
            {"type": "UIParticleController", "bPlayEndHide": true, "arrSystems": ["fx/sparkle"]}]})",
        R"({"name": "hint", "active": false})"};
    std::string list = R"({"name": "bone"}, {"name": "fire", "components": [)" + system + "]}";
    for (const std::string& child : children)
        if (story.Chance()) list += "," + child;

    SceneObject& prefab = EffectStage::Prefab(root, list);
    prefab.Get<MeshRenderer>()->SetSharedMaterial(&Keep(Material::Make("plain", Shader::Colored())));
    // Get finds nothing for the other kinds, which have no clips to set.
    if (auto* effect = prefab.Get<ParticleControllerWithAction>()) {
        effect->clipPlay = true;
        effect->startActionClip = effect->endActionClip = &SlidingClip();
        effect->endActionClipInv = true;
        // The delay is 2 frames, so the random waits of 0 to 2 frames after Destroy can end
        // before, or with, the recycling.
        effect->fDelayTime = 0.25f;
    }
    return prefab;
}
}

TEST_CASE_FIXTURE(EffectStage, "effects: after any use, the next one looks like the first") {
    Transform& slot = stage::Place<AInstanceAble>({4, 0, 4}).GetTransform();
    Material& ice = stage::Lit();
    SceneObject& spark = Prefab(R"({"type": "ParticleController"}, {"type": "ParticleSystem", "rate": 8})");
    // Holds the owners that no story has destroyed yet. It lives outside the stories, so an act
    // can also destroy owners from an earlier use.
    std::vector<Actor*> owners;

    const std::vector<EffectAct> acts = {{"wait", [&](auto&) { Run(3); }},
        {"speed", [](auto& effect) { effect.SetSpeed(7); }}, {"lifetime", [](auto& effect) { effect.SetLifeTime(1); }},
        {"scale over life",
            [](auto& effect) {
                effect.SetPlayLifeTimeScale(0.5f, {2, 2, 2});
            }},
        {"pause", [](auto& effect) { effect.Pause(); }}, {"resume", [](auto& effect) { effect.Resume(); }},
        {"freeze", [](auto& effect) { effect.OnFreezed(true); }}, {"play", [](auto& effect) { effect.Play(); }},
        {"slot",
            [&](auto& effect) {
                effect.BindSlot(&slot, {1, 1, 1}, {0, 90, 0}, ESlotBindBit::All);
            }},
        {"owner", [&](auto& effect) { effect.SetOwner(owners.emplace_back(&AddActor())); }},
        {"lose the owner",
            [&](auto&) {
                // The list is emptied before the loop, so that no owner is destroyed twice. With
                // no owners the act does nothing.
                for (Actor* owner : std::exchange(owners, {})) owner->Destroy();
            }},
        {"order", [](auto& effect) { effect.SetRenderOrder(5, true); }},
        {"trails", [](auto& effect) { effect.EnableTrailEmitting(false); }},
        {"no checks", [](auto& effect) { effect.SetDisableCheck(true); }},
        {"keep", [](auto& effect) { effect.SetAutoDestroy(false); }},
        {"place",
            [](auto& effect) {
                effect.SetPosition({3, 2, 1});
                effect.SetEulerAngle({10, 20, 30});
                effect.SetScale({3, 3, 3});
            }},
        {"layer", [](auto& effect) { effect.SetRenderLayer(5); }}, {"hide", [](auto& effect) { effect.SetUnActive(); }},
        {"show", [](auto& effect) { effect.SetActive(); }},
        {"switch off", [](auto& effect) { effect.Owner().SetActive(false); }},
        {"switch on", [](auto& effect) { effect.Owner().SetActive(true); }},
        {"hang", [&](auto& effect) { effect.SetParent(&slot, true); }},
        {"carry a spark",
            [&](auto& effect) {
                auto& carried = Spawn<AInstanceAble>(spark); // takes a frame
                // The effect may have ended during the frame that the spawn took. Hanging the
                // spark on an instance that is already back in the pool would change its next use
                // from outside.
                if (!effect.IsRecyled()) carried.SetParent(&effect.GetTransform());
            }},
        {"fade", [](auto& effect) { effect.SetFloat("_Fade", 0.5f); }},
        {"ice", [&](auto& effect) { effect.LerpToMaterial(&ice, 0.5f, -1, 1); }},
        {"end later", [](auto& effect) { effect.DelayDestroy(0.25f); }}};

    for (int seed = 1; seed <= StoryCount(30); ++seed) {
        CAPTURE(seed);
        // The story is made anew for each seed, and with it the recorded looks, since another
        // prefab looks different.
        UseStory story(static_cast<uint64_t>(seed));
        SceneObject& prefab = RandomEffect(story);
        // Ends the story at the first difference, as the uses after it would most likely repeat
        // the same failure.
        bool isSame = true;
        for (int use = 0; use < 8 && isSame; ++use) {
            auto& plain = Spawn<ParticleController>(prefab);
            // The looks are compared over 14 frames, so that state which shows only later, such as
            // a system that stops too early, is found as well.
            for (size_t frame = 0; frame < 14 && isSame; ++frame) {
                Run(1);
                isSame = story.Compare(frame, LookOf(plain));
            }
            plain.Destroy();
            // The upper bound is excluded, so 0 to 2 frames pass. With 0 the next spawn follows at
            // once, before a delayed end is over.
            Run(story.random.Range(0, 3));

            story.told += "\nuse: ";
            auto& used = Spawn<ParticleController>(prefab);
            // A recycled effect must not receive more acts, because its reference then points to
            // an instance that the pool may hand out again.
            for (int i = 0; i < 6 && !used.IsRecyled(); ++i) {
                story.Do(used, acts);
                Run(story.random.Range(0, 4));
            }
            // The effect may still be held, hidden or hung on the slot here. The acts are
            // deliberately not undone, as the reset is up to the pool.
            used.Destroy();
            Run(story.random.Range(0, 3));
        }
    }
}
