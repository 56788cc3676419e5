#pragma once

#include "engine/scene/Clock.h"
#include "world/World.h"

#include <algorithm>
#include <memory>
#include <random>

namespace morvane {

// A node that does not move.
class Element : public AWorldNode {
    TYPE(Element, AWorldNode)
public:
    uint32_t configId = 1;

    uint32_t GetConfigID() const override { return configId; }
    uint32_t GetElementFlags() const override { return 0; }
    void SetElementFlags(uint32_t) override {}
    void OnDestroy() override {}
};

// A node that walks to its goal, avoiding other nodes and walls.
class Walker : public Element {
    TYPE(Walker, Element)
public:
    FVector3 position, speed, goal; // exact, as the node's transform ignores small steps
    FFloat radius = FFloat::half, maxSpeed = 4;

    bool HasArrived() const { return (goal - position).sqrMagnitude() < 1; }

    FVector3 GetPosition() const override { return position; }
    FVector3 GetSpeed() const override { return speed; }
    FFloat GetPhysicRadius() const override { return radius; }
    void SetPosition(const FVector3& vPos) override {
        position = vPos;
        AWorldNode::SetPosition(vPos);
    }

protected:
    void InnerCreated() override {
        position = speed = goal = {};
        m_BoundBox.Set({-1.5f, 0, -1.5f}, {1.5f, 2, 1.5f});
    }
    void InnerUpdate(FFloat fFrame) override {
        SetSpatial(!HasArrived()); // arrived walkers are no longer avoided
        FVector3 wish = (goal - position).normalized() * maxSpeed;
        speed = HasArrived() ? FVector3() : GetWorld()->ComputerNewVelocity(this, wish, maxSpeed, 5, 5);
        SetPosition(position + speed * fFrame);
    }
};

inline const IContextData row;

// A standalone world of walkers and elements.
class Crowd : public Tracked, public IWorldNodeCallback, public IWorldMallolCallback {
public:
    std::unique_ptr<World> owner{Create<World>()};
    World& world = *owner;

    Crowd() { world.RegisterCallback(this); }
    void OnWorldNodeStatus(AWorldNode*, EWorldNodeStatus, const UserData&) override {}
    AWorldNode* OnExcudeWorldNodeMalloc(EActorType type) override {
        return type == EActorType::Element ? Create<Element>() : Create<Walker>();
    }

    Walker& Add(const FVector3& position, const FVector3& goal = {}, EActorType kind = EActorType::Monster) {
        auto* walker = world.CreateNode<Walker>(kind, &row);
        walker->SetPosition(position);
        walker->goal = goal;
        return *walker;
    }
    void Step(float seconds = 1 / 30.0f) {
        theClock.deltaTime = seconds;
        world.Update(seconds);
    }
};

// Sixty walkers cross a square between four houses, from each side to the opposite one. The seed perturbs their starts,
// because perfectly symmetric walkers would block each other.
class Crossing : public Crowd {
public:
    std::vector<Walker*> walkers;
    std::vector<Vector3> house{{-9, 0, -9}, {9, 0, -9}, {9, 0, 9}, {-9, 0, 9}}; // relative to its position
    std::vector<Vector3> places{{-17, 0, -17}, {17, 0, -17}, {17, 0, 17}, {-17, 0, 17}};

    explicit Crossing(uint32_t seed) {
        for (const Vector3& place : places) world.AddStaticObstacle(place, house);
        std::mt19937 random(seed);
        auto uneven = [&](int number) { return number + FFloat::Raw(random() % 6000) - 0.3f; };
        for (int i = 0; i < 60; ++i) {
            FFloat along = uneven(12 + i / 20 * 3), aside = uneven(i / 4 % 5 * 3 - 6);
            FVector3 start{along, 0, aside}, goal{along - 30, 0, aside};
            for (int turn = 0; turn < i % 4; ++turn) {
                start = {-start.z, 0, start.x};
                goal = {-goal.z, 0, goal.x};
            }
            walkers.push_back(&Add(start, goal));
        }
    }
    int Arrived() const {
        return static_cast<int>(std::ranges::count_if(walkers, [](Walker* walker) { return walker->HasArrived(); }));
    }
    FFloat Closest() const { // the smallest distance between two moving walkers
        FFloat least = FFloat::MaxValue;
        for (Walker* walker : walkers)
            for (Walker* other : walkers)
                if (walker != other && !walker->HasArrived() && !other->HasArrived())
                    least = FMath::Min(least, (walker->position - other->position).magnitude());
        return least;
    }
    uint64_t Hash() const { // of all positions
        uint64_t hash = 0;
        for (Walker* walker : walkers)
            for (FFloat number : {walker->position.x, walker->position.z})
                hash = (hash ^ static_cast<uint64_t>(number._val)) * 0x100000001B3u;
        return hash;
    }
};

}
