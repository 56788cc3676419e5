/*
 * Runs particle systems, trails and lines through whole engine frames and checks what they hold or
 * draw. Each test adds components to the active scene, advances time with Engine::Step and then
 * reads particles, points, meshes or the frame log. Expected values come from formulas or from
 * counting steps, so the step lengths and the order of moves and steps matter.
 */
#include "Allocations.h"
#include "engine/effects/LineRenderer.h"
#include "engine/effects/ParticleSystem.h"
#include "engine/effects/TrailRenderer.h"
#include "engine/render/Camera.h"
#include "engine/render/FrameLog.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "Keep.h"
#include <doctest/doctest.h>

using namespace engine;

namespace {

// Puts the component on an object of its own, so that each effect or camera has a separate
// transform.
template<class T> T& Add() { return Scenes::Active().Add("effect").Add<T>(); }

std::vector<ParticleSystem::Particle> ParticlesOf(const ParticleSystem& system) {
    std::vector<ParticleSystem::Particle> particles;
    system.GetParticles(particles);
    return particles;
}

void Run(int frames, double seconds) {
    for (; frames > 0; --frames) Engine::Step(seconds);
}

}

TEST_CASE("particles: counts and paths match the closed form at 30 and at 120 frames a second") {
    constexpr double Rate = 37, Life = 0.8, Delay = 0.21, Speed = 3, Gravity = 9, Drift = 5;
    for (int fps : {30, 120}) {
        CAPTURE(fps);
        auto& system = Add<ParticleSystem>();
        system.rate = Rate;
        system.duration = 1.5f;
        system.startDelay = Delay;
        system.startLifetime = {Life, Life};
        system.startSpeed = {Speed, Speed};
        system.gravity = Gravity;
        system.coneAngle = 0;
        system.worldSpace = true;

        // The emitter moves before each step, and a particle must start where the emitter was at
        // the moment of its birth, not at the end of the frame. Its x is therefore Drift * born,
        // the same at both frame rates.
        for (int frame = 1; frame <= 3 * fps; ++frame) {
            const double now = static_cast<double>(frame) / fps;
            system.GetTransform().SetPosition({static_cast<float>(Drift * now), 0, 0});
            Engine::Step(1.0 / fps);

            std::vector<Vector3> expected;
            // The nth particle is born n / Rate seconds after the delay. With 37 * 1.5 = 55.5 the
            // last one is n = 55, born at about 1.70 s and gone at about 2.50 s, well within the 3
            // s of the run.
            for (int n = 1; n <= Rate * 1.5; ++n) {
                const double born = Delay + n / Rate, age = now - born;
                if (age < 0 || age >= Life) continue;
                expected.push_back({float(Drift * born), float(-Gravity * age * age / 2), float(Speed * age)});
            }
            const auto particles = ParticlesOf(system);
            REQUIRE(particles.size() == expected.size());
            for (size_t i = 0; i < expected.size(); ++i) REQUIRE(Distance(particles[i].position, expected[i]) < 1e-3f);
            // The system counts as playing until its duration has passed and its last particle has
            // died.
            REQUIRE(system.IsPlaying() == (now < Delay + 1.5 || !expected.empty()));
        }
    }
}

TEST_CASE("particles: random bursts fill their cone, and do not depend on the frame rate") {
    std::vector<ParticleSystem::Particle> runs[2];
    for (int fps : {30, 120}) {
        // Both runs start from the same seed, so their particles can be compared one by one.
        thePresentationRandom.Seed(7);
        auto& system = Add<ParticleSystem>();
        system.loop = true;
        system.duration = 0.4f;
        system.bursts = {{0.05f, 200}};
        system.startSpeed = {1, 4};
        system.startLifetime = {5, 6};
        system.coneAngle = 60;
        Run(fps, 1.0 / fps);
        runs[fps == 120] = ParticlesOf(system);
    }

    // One second holds the bursts at 0.05, 0.45 and 0.85 s, which makes 3 * 200 particles. The
    // shortest lifetime is 5 s, so none has died.
    REQUIRE(runs[0].size() == 600);
    REQUIRE(runs[1].size() == 600);
    Vector3 sum;
    for (size_t i = 0; i < 600; ++i) {
        REQUIRE(Distance(runs[0][i].position, runs[1][i].position) < 1e-4f);
        // A direction within 60 degrees of the z axis has z >= cos 60 = 0.5, less a little for
        // rounding. The mean z expected below is (1 + 0.5) / 2 = 0.75.
        REQUIRE(Normalize(runs[0][i].position).z >= 0.4999f);
        sum += Normalize(runs[0][i].position);
    }
    CHECK(Distance(sum / 600.0f, Vector3{0, 0, 0.75f}) < 0.06f); // the centroid of a spherical cap
}

TEST_CASE("particles: a prewarmed system starts full, stands still in a pause, and allocates nothing") {
    auto& system = Add<ParticleSystem>();
    system.loop = system.prewarm = true;
    system.rate = 40;
    Run(1, 0.01);
    // Without prewarming, 0.01 s at a rate of 40 would not yield even one particle.
    CHECK(system.ParticleCount() == 40);

    const Vector3 before = ParticlesOf(system)[0].position;
    system.Pause();
    Run(10, 0.1);
    CHECK(ParticlesOf(system)[0].position == before);

    system.Play();
    // These 200 frames are left out of the count, so that only the steady state has to do without
    // allocations.
    Run(200, 0.02);
    CHECK(CountAllocations([] { Run(200, 0.02); }) == 0);
}

TEST_CASE("particles: play again after they have run out, but not at the end of a pause") {
    auto& burst = Add<ParticleSystem>();
    burst.bursts = {{0, 5}};
    burst.startLifetime = {0.2f, 0.2f};
    burst.duration = 0.3f;
    // Plays and steps once, because the burst only shows up after a frame.
    auto play = [&] {
        burst.Play();
        Engine::Step(0.05);
        return burst.ParticleCount();
    };
    CHECK(play() == 5);
    burst.Pause();
    // The pause lasts 1 s, longer than both the lifetime and the duration, so the 5 particles
    // survive only if their time stands still.
    Run(20, 0.05);
    CHECK(play() == 5);
    Run(20, 0.05);
    CHECK(!burst.IsPlaying());
    burst.Pause();
    // Resume() must not restart an effect that has run out; only Play() does.
    burst.Resume();
    Run(1, 0.05);
    CHECK(burst.ParticleCount() == 0);
    CHECK(play() == 5);

    burst.Pause(); // an effect that is hidden forgets its pause
    burst.Owner().SetActive(false);
    burst.Owner().SetActive(true);
    Run(1, 0.05);
    CHECK(burst.ParticleCount() == 5);
}

TEST_CASE("particles: absurd values neither hang nor exceed the limit") {
    // Each of the three fields takes each value in turn, while the other settings stay fixed. A
    // tiny or infinite duration in a loop, or a burst of two billion, must not turn into an
    // endless loop.
    for (float ParticleSystem::*field : {&ParticleSystem::rate, &ParticleSystem::duration, &ParticleSystem::startDelay})
        for (float value : {0.0f, -1.0f, 1e-30f, 1e30f, INFINITY, NAN}) {
            auto& system = Add<ParticleSystem>();
            system.loop = true;
            system.rate = 100;
            system.bursts = {{0, 2000000000}, {NAN, 5}};
            system.maxParticles = 50;
            system.*field = value;
            Run(3, 0.5);
            CHECK(system.ParticleCount() <= 50);
            // Removes the system at once, so that it does not run on in the steps of the next
            // round.
            DestroyNow(&system.Owner());
        }
}

TEST_CASE("trails: points follow the object and expire, and a teleport restarts them") {
    auto& trail = Add<TrailRenderer>();
    auto moveTo = [&](float x) {
        trail.GetTransform().SetPosition({x, 0, 0});
        Engine::Step(0.125);
        return trail.Points().size();
    };

    CHECK(moveTo(0) == 1);
    // A move of 0.05 is too short to add a point.
    CHECK(moveTo(0.05f) == 1);
    for (float x : {1, 2, 3, 4, 5}) moveTo(x);
    // The steps are 0.125 s apart. The points at 2, 3, 4 and 5 are at most 0.375 s old, while the
    // one at 1 has reached 0.5 s and expired.
    CHECK(trail.Points().size() == 4);
    CHECK(trail.Points()[0].position.x == 2);

    trail.emitting = false;
    // Without emission no point is added at 6, and the one at 2 expires, which leaves 3, 4 and 5.
    CHECK(moveTo(6) == 3);
    trail.emitting = true;
    // The points at 4 and 5 are still young enough here, so it is the jump that drops them.
    CHECK(moveTo(-9000) == 1);
}

TEST_CASE("trails: a pause of the emission leaves a gap") {
    auto& trail = Add<TrailRenderer>();
    const Camera& camera = Add<Camera>();
    camera.GetTransform().SetPosition({0, 0, -10});
    for (float x : {0, 1, 2, 3, 4, 5, 6}) {
        // Emits at 0, 1, 5 and 6 only. The whole run takes 0.07 s, so no point expires and the gap
        // comes from the pause alone.
        trail.emitting = x < 2 || x > 4;
        trail.GetTransform().SetPosition({x, 0, 0});
        Engine::Step(0.01);
    }
    const Mesh& mesh = *trail.MeshFor(camera);
    CHECK(mesh.subMeshes[0].indices.size() == 2 * 6); // a quad from 0 to 1 and one from 5 to 6
    // Points() begins with the current stretch, although the mesh still draws the older one.
    CHECK(trail.Points().front().position.x == 5);
}

TEST_CASE("lines: each camera gets a strip that faces it") {
    auto& line = Add<LineRenderer>();
    line.positions = {{0, -1, 0}, {0, 1, 0}};
    line.SetSharedMaterial(&Keep(Material::Make("line")));
    for (Vector3 eye : {Vector3{0, 0, -5}, Vector3{5, 0, 0}}) {
        Transform& camera = Add<Camera>().GetTransform();
        camera.SetPosition(eye);
        camera.LookAt({});
    }
    theFrameLog.isOn = true;
    Engine::Step(0.02);

    std::vector<Vector3> sizes;
    for (const RenderCommand& command : theFrameLog.Commands())
        if (command.kind == RenderCommand::DrawMesh) sizes.push_back(command.mesh->bounds.Size());
    // The line is 2 long in y and 1 wide. Seen along z its width lies in x, seen along x it lies
    // in z, so one shared mesh could not serve both cameras.
    CHECK(sizes == std::vector<Vector3>{{1, 2, 0}, {0, 2, 1}});
}
