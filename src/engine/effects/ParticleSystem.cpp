/*
 * Emits particles by rate and in bursts, and computes their places only when they are asked for.
 * Play or OnEnable sets the state and starts the steps. Each Step advances two clocks: `time`
 * drives the emission, and `particleClock` gives the particles their age. The step's interval goes
 * as a Span through EmitBursts and EmitByRate to Emit, which stores a Birth. Build calls
 * GetParticles, which derives position, size and color from each living Birth.
 */
#include "engine/effects/ParticleSystem.h"

#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace engine {

REGISTER(ParticleSystem)

// ---- Playing

template<class Action> static void ForSystemsOf(SceneObject& object, const Action& action) {
    for (Component* component : object.Components())
        if (auto* system = As<ParticleSystem>(component)) action(*system);
    for (SceneObject* child : object.Children()) ForSystemsOf(*child, action);
}

// On its own object this visits only this system, but on the objects below it visits every
// particle system.
template<class Action> void ParticleSystem::ForSystems(bool withChildren, const Action& action) {
    action(*this);
    if (!withChildren) return;
    for (SceneObject* child : Owner().Children()) ForSystemsOf(*child, action);
}

void ParticleSystem::Play(bool withChildren) {
    ForSystems(withChildren, [](ParticleSystem& system) {
        // A system that ran out is reset here, which also gives it a new seed. A paused one keeps
        // its clocks and continues.
        if (system.state == State::Stopped && system.HasRunOut()) {
            system.Clear(false);
            system.SetTime(0);
        }
        system.state = State::Playing;
        system.Seed();
        system.StartSteps();
    });
}

void ParticleSystem::Resume(bool withChildren) {
    ForSystems(withChildren, [](ParticleSystem& system) {
        // ForSystems already visits the children, so Play must not do so again.
        if (system.state == State::Paused) system.Play(false);
    });
}

void ParticleSystem::Pause(bool withChildren) {
    ForSystems(withChildren, [](ParticleSystem& system) {
        system.state = State::Paused;
        // Without this, a move during the pause would be filled with particles on resuming.
        system.hasLastOrigin = false;
    });
}

void ParticleSystem::Clear(bool withChildren) {
    ForSystems(withChildren, [](ParticleSystem& system) {
        system.births.clear();
        system.particleClock = system.lastDeath = 0;
        system.hasLastOrigin = false;
    });
}

void ParticleSystem::SetTime(double seconds) {
    time = seconds > 0 ? seconds : 0;
    // The next call of Seed then picks new random numbers for the run.
    seed = 0;
    if (state == State::Playing) StartSteps();
}

void ParticleSystem::Seed() {
    // The lowest bit is set because a seed of 0 means that none is chosen.
    if (seed == 0) seed = thePresentationRandom.Next() | 1;
}

void ParticleSystem::OnEnable() {
    if (state == State::Stopped && playOnAwake) state = State::Playing;
    // Play on an inactive object sets only the state, since StartSteps ignores it; the steps then
    // start here.
    if (state == State::Playing) StartSteps();
}

void ParticleSystem::OnDisable() {
    state = State::Stopped;
    Clear(false);
    SetTime(0);
}

// ---- Emitting

double ParticleSystem::Cycle() const {
    // The lower limit keeps the divisions by the cycle in EmitBursts from dividing by zero.
    constexpr float Shortest = 0.01f;
    return duration > Shortest ? duration : Shortest;
}

bool ParticleSystem::Step(float seconds) {
    if (state != State::Playing) return false;
    Seed();

    // With a duration of 5, the first prewarmed step of 0.02 seconds covers 5.02 seconds, so
    // particles of all ages up to that are considered at once.
    const double step = time == 0 && IsPrewarmed() ? Cycle() + seconds : seconds;
    // Must come before the clocks advance. With a delay of 2, a step from 1.99 to 2.01 gives the
    // span -0.01 to 0.01.
    Span span{time - Delay(), time + step - Delay(), {}, {}, {}};
    time += step;
    particleClock += step;

    // A moving emitter spreads its particles along its path, unless the move is so long that it counts as a teleport.
    if (worldSpace) {
        constexpr float LongestWay = 1000;
        const Transform& emitter = GetTransform();
        span.rotation = emitter.Rotation();
        span.scale = Length(emitter.LocalToWorld().MultiplyVector(Vector3::Right));
        span.toOrigin = emitter.Position();
        const bool hasWay = hasLastOrigin && SquaredLength(span.toOrigin - lastOrigin) <= LongestWay * LongestWay;
        span.fromOrigin = hasWay ? lastOrigin : span.toOrigin;
        lastOrigin = span.toOrigin;
        hasLastOrigin = true;
    }

    if (span.to <= 0) return true; // still in the start delay
    if (!bursts.empty()) EmitBursts(span);
    if (rate > 0) EmitByRate(span);
    // Emission may end long before this: the steps go on until the last particle has died, as its
    // age needs the clock.
    if (HasRunOut()) state = State::Stopped;
    return state == State::Playing;
}

// Particle n is born n / rate seconds after the start.
void ParticleSystem::EmitByRate(Span& span) {
    constexpr double Rounding = 1e-4; // so that a rate of 10 for 0.7f seconds gives 7
    auto bornBy = [&](double when) {
        return ToInteger<int64_t>(std::max(loop ? when : std::min(when, Cycle()), 0.0) * rate + Rounding);
    };

    // At a rate of 10, a span from 0.25 to 0.45 goes from 2 births to 4, so n is 2 and 3, born at
    // 0.3 and 0.4.
    const int64_t last = bornBy(span.to);
    // After a long step only the newest `maxParticles` births are tried.
    for (int64_t n = std::max(bornBy(span.from), last - std::max(maxParticles, 0)); n < last; ++n)
        if (!Emit(span, static_cast<double>(n + 1) / rate, static_cast<uint64_t>(n))) return;
}

void ParticleSystem::EmitBursts(Span& span) {
    constexpr int64_t MostCycles = 1000; // in one step
    const double length = Cycle();
    const int64_t last = loop ? ToInteger<int64_t>(span.to / length) : 0;
    const int64_t first = std::max({ToInteger<int64_t>(span.from / length), last - MostCycles, int64_t{0}});

    for (int64_t cycle = first; cycle <= last; ++cycle)
        for (size_t i = 0; i < bursts.size(); ++i) {
            const double when = static_cast<double>(cycle) * length + bursts[i].time;
            // The span includes its start but not its end, so a burst on the border of two steps
            // fires once, and one at time 0 fires in the first step.
            if (!(bursts[i].time >= 0 && bursts[i].time < length && when >= span.from && when < span.to)) continue;

            // The high bits number the burst and start at 1, which keeps these numbers apart from
            // those of EmitByRate, which count from 0. With two bursts, the second one in cycle 3
            // gets 3 * 2 + 1 + 1 = 8.
            const uint64_t firstNumber = (static_cast<uint64_t>(cycle) * bursts.size() + i + 1) << 40;
            for (int n = 0; n < std::min(bursts[i].count, maxParticles); ++n)
                if (!Emit(span, when, firstNumber + static_cast<uint64_t>(n))) return;
        }
}

// Each particle has random numbers of its own, which depend only on the seed and on its number. Returns false if the
// system is full.
bool ParticleSystem::Emit(Span& span, double when, uint64_t number) {
    if (!MakeRoom(span)) return false;

    // The rounding in EmitByRate can put a birth slightly after the span's end, which must not
    // give a negative age.
    const double age = std::max(span.to - when, 0.0);
    Birth birth{particleClock - age, 0, 0, Random(number * 0x2545F4914F6CDD1Dull + seed), {}, {}, 1};
    birth.lifetime = birth.chance.Range(startLifetime.min, startLifetime.max);
    birth.speed = birth.chance.Range(startSpeed.min, startSpeed.max);
    // In a long step a particle may be dead already. It takes no slot, and true lets the caller go
    // on with later ones.
    if (!IsAlive(birth)) return true;

    if (worldSpace) {
        // Age 0 lies at the new origin and the full step at the old one: in a step of 0.1 seconds,
        // an age of 0.025 is a quarter of the way back.
        birth.origin = Lerp(span.toOrigin, span.fromOrigin, Clamp01(static_cast<float>(age / (span.to - span.from))));
        birth.rotation = span.rotation;
        birth.scale = span.scale;
    }
    births.push_back(birth);
    lastDeath = std::max(lastDeath, birth.time + birth.lifetime);
    return true;
}

// Removes dead particles only when the list is full, and keeps enough spare capacity that this is rare.
bool ParticleSystem::MakeRoom(Span& span) {
    // Reserves for the whole stream at once, or a pooled effect would allocate whenever it plays longer.
    constexpr float MostReserved = 1000;
    // A rate of 20 and a lifetime of up to 3 seconds reserve 120 slots, twice the number that can
    // be alive from the rate alone.
    if (const float stream = 2 * rate * startLifetime.max; births.capacity() == 0 && stream > 0)
        births.reserve(static_cast<size_t>(std::min(stream, MostReserved)));

    const bool isFull = std::ssize(births) >= maxParticles || births.size() == births.capacity();
    // One sweep per step is enough, because the particle clock stands still within a step and Emit
    // adds only living particles.
    if (isFull && !std::exchange(span.isSwept, true)) {
        std::erase_if(births, [&](const Birth& birth) { return !IsAlive(birth); });
        // If 90 of 120 slots are still in use, the capacity grows to 180; otherwise the next sweep
        // would follow soon.
        if (births.size() * 3 > births.capacity() * 2) births.reserve(births.size() * 2);
    }
    return std::ssize(births) < maxParticles;
}

// ---- Placing

int ParticleSystem::ParticleCount() const {
    return static_cast<int>(std::ranges::count_if(births, [&](const Birth& birth) { return IsAlive(birth); }));
}

// Uniform over the part of the sphere that lies within `degrees` of +z.
static Vector3 DirectionInCone(Random& chance, float degrees) {
    // Equal steps in z cut equal areas from a sphere, so a uniform z gives uniform directions. An
    // angle of 0 leaves only z = 1, straight ahead.
    const float z = chance.Range(std::cos(std::clamp(degrees, 0.0f, 180.0f) * ToRadians), 1.0f);
    const float turn = chance.Range(0.0f, 2 * Pi), across = std::sqrt(std::max(1 - z * z, 0.0f));
    return {across * std::cos(turn), across * std::sin(turn), z};
}

static Vector3 PointOnDisc(Random& chance, float radius) {
    // The square root evens out the density: a value of 0.25 gives half the radius, and that inner
    // disc is a quarter of the area.
    const float turn = chance.Range(0.0f, 2 * Pi), distance = radius * std::sqrt(chance.Value());
    return {distance * std::cos(turn), distance * std::sin(turn), 0};
}

void ParticleSystem::GetParticles(std::vector<Particle>& particles) const {
    const Matrix4x4& toWorld = GetTransform().LocalToWorld();
    const float objectScale = Length(toWorld.MultiplyVector(Vector3::Right));

    particles.clear();
    for (const Birth& birth : births) {
        if (!IsAlive(birth)) continue;

        // Drawing from a copy gives a particle the same direction, start point and size in every
        // call, as long as the draws below keep their order.
        Random chance = birth.chance;
        const auto age = static_cast<float>(particleClock - birth.time);
        const Vector3 flown = DirectionInCone(chance, coneAngle) * (birth.speed * age);
        const Vector3 local = PointOnDisc(chance, radius) + flown;
        Vector3 position =
            worldSpace ? birth.origin + birth.rotation * local * birth.scale : toWorld.MultiplyPoint3x4(local);
        // Gravity is applied after the transform, so it pulls along the world's y however the
        // emitter is turned.
        position.y -= gravity * age * age / 2;

        // The lifetime is above zero here, as IsAlive requires the age to be less than it.
        const float lived = age / birth.lifetime;
        float size = chance.Range(startSize.min, startSize.max) * (worldSpace ? birth.scale : objectScale);
        if (!sizeOverLife.keys.empty()) size *= sizeOverLife.Evaluate(lived);
        particles.push_back({position, size, Lerp(startColor, endColor, lived)});
    }
}

void ParticleSystem::Build(Mesh& mesh, const Camera& camera) const {
    static auto& particles = *new std::vector<Particle>;
    GetParticles(particles);

    // AddCard takes half extents, so the axes are halved and a size of 2 reaches 1 unit to each
    // side.
    const Vector3 right = camera.GetTransform().Right() / 2.0f, up = camera.GetTransform().Up() / 2.0f;
    for (const Particle& particle : particles)
        AddCard(mesh, particle.position, right * particle.size, up * particle.size, particle.color);
}

}
