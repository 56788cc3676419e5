// Fixed-point geometry: thousands of spinning boxes collide. Prints a state hash that is the same in every build.
#include "core/FQuaternion.h"
#include "core/IntersetionUtil.h"
#include "core/SortUtility.h"

#include <cstdio>
#include <random>

using namespace morvane;

struct Box {
    int id;
    FVector3 position, speed, euler, spin, half;
    FFloat radius;
    PlacedBox placed;

    FFloat Left() const { return position.x - radius; }
    int CompareTo(int, const Box& other) const { return Left().CompareTo(other.Left()); }

    void Step(FFloat seconds, FFloat room) {
        position += speed * seconds;
        euler += spin * seconds;
        for (int axis = 0; axis < 3; ++axis) // bounce off the walls
            if (FMath::Abs(position[axis]) > room && FMath::SameSign(position[axis], speed[axis])) speed[axis] *= -1;
        placed = {FVector3::zero, half, FMatrix4x4::TRS(position, FQuaternion::Euler(euler), FVector3::one)};
    }
};

// Returns whether two boxes touch. If they do and are approaching, they swap velocities.
static bool Collide(Box& a, Box& b) {
    FVector3 way = b.position - a.position;
    FFloat reach = a.radius + b.radius;
    if (FMath::Abs(way.y) > reach || FMath::Abs(way.z) > reach ||
        !IntersetionUtil::TestIntersection(a.placed, b.placed))
        return false;

    if (FVector3::Dot(b.speed - a.speed, way) < 0) std::swap(a.speed, b.speed);
    return true;
}

int main() {
    constexpr int count = 4000, frames = 300;
    constexpr FFloat room = 25, seconds = FFloat::FRAMEFPS30;

    // Scatter the boxes.
    std::mt19937 random(2024);
    auto number = [&](int from, int to) { return from + FFloat::Raw(random() % ((to - from) * 10000)); };
    auto vector = [&](int from, int to) {
        FFloat x = number(from, to), y = number(from, to), z = number(from, to); // variables fix the order of the draws
        return FVector3(x, y, z);
    };
    std::vector<Box> boxes;
    for (int i = 0; i < count; ++i) {
        FVector3 position = vector(-25, 25), speed = vector(-5, 5), euler = vector(0, 360), spin = vector(-180, 180);
        FVector3 half = vector(1, 4) * 0.25f;
        boxes.push_back({i, position, speed, euler, spin, half, half.magnitude(), {}});
    }

    int64_t contacts = 0;
    for (int frame = 1; frame <= frames; ++frame) {
        // Move the boxes and sort them by their left ends.
        std::vector<Box*> order;
        for (Box& box : boxes) {
            box.Step(seconds, room);
            order.push_back(&box);
        }
        SortUtility::QuickSortUp(order, 0);

        // Test only the pairs that overlap along x.
        int touching = 0;
        const Box *first = nullptr, *second = nullptr;
        for (size_t i = 0; i < order.size(); ++i)
            for (size_t k = i + 1; k < order.size() && order[k]->Left() <= order[i]->position.x + order[i]->radius; ++k)
                if (Collide(*order[i], *order[k]) && touching++ == 0) {
                    first = order[i];
                    second = order[k];
                }

        contacts += touching;
        if (frame % 30 == 0 && first)
            std::printf("frame %3d: %d pairs touch, the leftmost are box %d and box %d at %s\n", frame, touching,
                first->id, second->id, second->position.ToString().c_str());
    }

    // Hash the raw values (FNV-1a).
    uint64_t hash = 14695981039346656037u;
    for (const Box& box : boxes)
        for (const FVector3& v : {box.position, box.speed, box.euler})
            for (FFloat value : {v.x, v.y, v.z}) hash = (hash ^ static_cast<uint64_t>(value._val)) * 1099511628211u;
    std::printf(
        "%lld contacts, state hash %016llx\n", static_cast<long long>(contacts), static_cast<unsigned long long>(hash));
}
