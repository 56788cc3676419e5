/*
 * Checks which actors a state's volumes hit, what the hit records say, and how a struck actor
 * reacts. The expected hits of the first test come from a separate box test in plain doubles,
 * built on ExactPose and GapBetween. The reactions are tried in a Duel, whose single blow is
 * varied from case to case. A strike has a fixed order: Pass collects the hits,
 * CU_BuildAttackDataArray turns them into records, and DoAttackActors plays the reaction and
 * writes its outcome back into those records.
 */
#include "engine/render/DebugLines.h"
#include "Ring.h"
#include "skill/buff/BufferState.h"
#include "skill/Skill.h"

#include <numbers>
#include <random>

using namespace morvane;
using Ids = std::vector<int>;

namespace {

using Triple = std::array<double, 3>;
double DotOf(const Triple& a, const Triple& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

// Repeats the pose arithmetic apart from the engine's own number types, so an error there cannot
// hide in the expected result as well.
struct ExactPose {
    Triple position;
    double pitch, yaw; // radians

    // Pitch is applied first, about x, then yaw, about y. A pitch of 90 degrees turns +z to -y,
    // and a yaw of 90 degrees turns +z to +x. There is no roll, as the test sets none.
    Triple Turn(const Triple& v) const {
        const double y = v[1] * std::cos(pitch) - v[2] * std::sin(pitch),
                     z = v[1] * std::sin(pitch) + v[2] * std::cos(pitch);
        return {v[0] * std::cos(yaw) + z * std::sin(yaw), y, z * std::cos(yaw) - v[0] * std::sin(yaw)};
    }
    // Gives the stretch that the turned box covers along the axis. The three bits of i choose max
    // or min for x, y and z, so i = 5 is the corner of max x, min y and max z. The axis need not
    // have length 1; the caller divides by it.
    std::pair<double, double> Project(const StateFrame::Volume& box, const Triple& axis) const {
        double least = 1e9, most = -1e9;
        for (int i = 0; i < 8; ++i) {
            const Triple corner{
                (i & 1 ? box.max : box.min).x, (i & 2 ? box.max : box.min).y, (i & 4 ? box.max : box.min).z};
            const double along = DotOf(Turn(corner), axis) + DotOf(position, axis);
            least = std::min(least, along);
            most = std::max(most, along);
        }
        return {least, most};
    }
};

// The widest gap between two boxes along the 15 separating axes; negative if they overlap.
double GapBetween(
    const ExactPose& a, const StateFrame::Volume& boxA, const ExactPose& b, const StateFrame::Volume& boxB) {
    const Triple units[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    std::vector<Triple> axes;
    for (const Triple& first : units) {
        axes.insert(axes.end(), {a.Turn(first), b.Turn(first)});
        for (const Triple& second : units) {
            const Triple u = a.Turn(first), v = b.Turn(second);
            // The cross product of one edge from each box. For parallel edges it is close to zero
            // and gives no direction, so the loop below leaves it out.
            axes.push_back({u[1] * v[2] - u[2] * v[1], u[2] * v[0] - u[0] * v[2], u[0] * v[1] - u[1] * v[0]});
        }
    }

    double gap = -1e9;
    for (const Triple& axis : axes) {
        const double length = std::sqrt(DotOf(axis, axis));
        const auto [leastA, mostA] = a.Project(boxA, axis);
        const auto [leastB, mostB] = b.Project(boxB, axis);
        // One axis that parts the boxes is enough, hence the maximum. If A covers 0 to 1 and B
        // covers 1.5 to 2, the second difference gives a gap of 0.5.
        if (length > 1e-6) gap = std::max({gap, (leastA - mostB) / length, (leastB - mostA) / length});
    }
    return gap;
}

}

TEST_CASE("hits: within the attack distance they equal an all-pairs box test, once for each pass of the state") {
    // Pairs within Grazing of touching, or of the distance limit, are skipped, because rounding
    // may tip them either way.
    constexpr double Reach = 3, Grazing = 0.02, Degree = std::numbers::pi / 180;
    Ring ring;
    ring.data->max_attack_distance = Reach;
    StateFrame& weapon = ring.Frame({EVolumeType::Attack}, {-0.3f, 0.5f, 0.5f}, {0.3f, 1.5f, 3.5f});
    // With two volumes on one frame, a target that touches both must still be reported once.
    weapon.total_volume.push_back({{1, 0, -1}, {1.5f, 1, 1}, weapon.total_volume[0].flag});
    weapon.multiple_hit = true;
    ActionStateCore& swing = ring.State("swing", Type::AttackGround, 10);
    // Everyone swings at the same time, so the swing needs a body too or there would be nobody to
    // hit.
    Ring::Use(swing, Ring::Body);
    Ring::Use(swing, weapon.id);

    std::vector<Actor*> actors;
    for (int i = 0; i < 24; ++i) actors.push_back(&ring.Join({}, i % 3));

    std::mt19937 random(5);
    int touching = 0, outOfReach = 0;
    for (int round = 0; round < 4; ++round) {
        // Starting the state again makes it forget whom it hit in the round before.
        for (Actor* actor : actors) actor->StartActionByName("swing", 0, 1, true);
        ring.Run(1);

        std::vector<ExactPose> poses;
        // The poses are set after the frame has run, so nothing moves the actors between here and
        // the passes.
        for (Actor* actor : actors) {
            const int pitch = random() % 60, yaw = random() % 360;
            const Triple place{random() % 800 / 100.0, random() % 150 / 100.0, random() % 800 / 100.0};
            poses.push_back({place, pitch * Degree, yaw * Degree});
            actor->SetEulerAngleImmediately({pitch, yaw, 0});
            actor->SetFinalPosition({place[0], place[1], place[2]});
        }

        for (size_t a = 0; a < actors.size(); ++a) {
            const Ids hit = ring.Pass(*actors[a]);
            // Even a multiple frame does not hit the same target twice in one run of the state.
            CHECK(ring.Pass(*actors[a]).empty());

            for (size_t b = 0; b < actors.size(); ++b) {
                const StateFrame::Volume& body = ring.data->frames[Ring::Body].total_volume[0];
                const double gap = std::min(GapBetween(poses[a], weapon.total_volume[0], poses[b], body),
                    GapBetween(poses[a], weapon.total_volume[1], poses[b], body));
                // The attack distance is measured on the ground plane; height does not count.
                const double distance = std::hypot(
                    poses[a].position[0] - poses[b].position[0], poses[a].position[2] - poses[b].position[2]);
                if (std::abs(gap) < Grazing || std::abs(distance - Reach) < Grazing) continue;

                // An actor shares its own group, so this also expects that nobody hits himself.
                const bool isTouching = a % 3 != b % 3 && gap < 0;
                touching += isTouching;
                // The weapon reaches to 3.5 and the limit is 3, so some boxes overlap that must
                // not count as hits.
                outOfReach += isTouching && distance > Reach;
                // Counting, instead of searching, also catches a target that is reported twice.
                CHECK(std::ranges::count(hit, actors[b]->GetInstanceID()) == (isTouching && distance < Reach));
            }
        }
    }
    // Makes sure that the random poses produced enough of both kinds to mean something.
    CHECK(touching > 100);
    CHECK(outOfReach > 5);
}

TEST_CASE("hits: a frame hits in one pass unless it is multiple, and each layer hits again") {
    for (bool isMultiple : {false, true}) {
        CAPTURE(isMultiple);
        Ring ring;
        ActionStateCore& swing = ring.State("swing", Type::AttackGround, 10);
        for (uint8_t layer : {0, 1}) {
            StateFrame& blade = ring.Frame({EVolumeType::Attack}, {-3, 0, 0}, {3, 2, 3});
            blade.attack_layer_id = layer;
            blade.multiple_hit = isMultiple;
            Ring::Use(swing, blade.id, layer, 0.9f);
        }
        Actor& hero = ring.Join({}, 0);
        ring.Join({-2, 0, 2}, 1);
        ring.Join({2, 0, 2}, 1);
        Actor& late = ring.Join({0, 0, 9}, 1);

        // The idle state has no attack volume.
        CHECK(ring.Pass(hero).empty());
        ring.Play(hero, "swing");
        // Instance ids follow the order of joining: the hero is 1, his foes 2 and 3, and the late
        // one 4.
        CHECK(ring.Pass(hero) == Ids{2, 3});

        // The late foe steps in after the first layer has already hit, so only a multiple frame
        // still takes him, and it leaves out the two it has hit before.
        late.SetFinalPosition({0, 0, 2});
        CHECK(ring.Pass(hero) == (isMultiple ? Ids{4} : Ids{}));
        if (isMultiple) CHECK(ring.hits.begin()->attacker_target_count == 2);

        // 32 frames are just over a second, past the first frame's 0.9. The second layer has hit
        // nobody yet, so all three count again.
        ring.Run(32);
        CHECK(ring.Pass(hero) == Ids{2, 3, 4});
        ring.Play(hero, "swing");
        CHECK(ring.Pass(hero) == Ids{2, 3, 4});
    }
}

TEST_CASE("hits: inverted frames hit the own side, and nothing hits the invincible, the dead or the inactive") {
    Ring ring;
    ActionStateCore& cry = ring.State("cry", Type::AttackGround, 10);
    Ring::Use(cry, Ring::Body);
    Ring::Use(cry, ring.Frame({EVolumeType::Attack, EVolumeType::AttackInvert}, {-9, 0, -9}, {9, 2, 9}).id);
    Actor& hero = ring.Join({}, 0);
    // The first to join is an ally with id 2, the other four are enemies with ids 3 to 6.
    for (int i = 1; i <= 5; ++i) ring.Join({i, 0, 0}, i > 1);
    ring.Play(hero, "cry");

    // The crowd's index is one less than the id, so these three lines rule out 4, 5 and 6 and
    // leave 3 as the only enemy.
    As<Actor>(ring.crowd[3])->SetInvincibleByDuration(1, true);
    ring.crowd[4]->EnableLogic(false);
    ring.crowd[5]->SetKilled(true);
    // The hero has a body and stands inside his own volume, yet he is not in the list.
    CHECK(ring.Pass(hero, EVolumeType::AttackInvert) == Ids{2});
    CHECK(ring.Pass(hero) == Ids{3});
}

TEST_CASE("hits: the records name both sides, and take damage and level from the skill or the buff") {
    // Only the addresses of these rows matter; the records must point to the very same objects.
    const IContextData skillRow, damageRow;
    const std::unique_ptr<Skill> skill(Create<Skill>());
    skill->skillLevel = 4;
    skill->skillDamageID = 77;
    skill->skillData = &skillRow;
    skill->skillDamage = &damageRow;

    Ring ring;
    ring.row.id = 12;
    Ring::Use(ring.State("swing", Type::AttackGround, 10), ring.Frame({EVolumeType::Attack}, {-3, 0, 0}, {3, 2, 3}).id);
    Actor &hero = ring.Join({}, 0), &foe = ring.Join({1, 0, 2}, 1);
    // The flags differ so that a mix-up of the two sides would show.
    hero.SetElementFlags(2);
    foe.SetElementFlags(8);
    // The skill goes in with the state, and the records find it there. The frame names no damage
    // of its own, so the skill's 77 and level 4 are expected below.
    hero.StartActionByName("swing", 0, 1, true, skill.get());
    ring.Run(1);

    std::vector<ActorAttackData> attacks;
    ring.Pass(hero);
    AttackFrameUtil::CU_BuildAttackDataArray(&hero, ring.hits, attacks, 3);
    REQUIRE(attacks.size() == 1);
    const ActorAttackData& attack = attacks[0];
    CHECK(std::tuple(attack.attacker_id, attack.attacker_config_id, attack.attacker_element_flags) ==
        std::tuple(1, 12, 2u));
    CHECK(std::tuple(attack.target_id, attack.target_config_id, attack.target_element_flags) == std::tuple(2, 12, 8u));
    CHECK(std::tuple(attack.attack_frame_id, attack.hit_frame_id, attack.mul_hit_cnt) == std::tuple(1u, 0u, 3));
    CHECK(std::tuple(attack.damage_id, attack.damage_level) == std::tuple(77u, 4));
    CHECK(attack.skill_data == &skillRow);
    CHECK(attack.skill_damage_data == &damageRow);
    CHECK(attack.hit_position == FVector3(1, 1, 2));
    CHECK(attack.attack_action_state.Get() == hero.GetCurrentActionState());
    CHECK(attack.target_action_state.Get() == foe.GetCurrentActionState());

    const std::unique_ptr<BufferState> buff(Create<BufferState>());
    buff->level = 6;
    CHECK(HitFrameActor(5, &foe, {}, {}, 0, buff.get(), nullptr, 0, 0).damage_level == 6);
    // A damage id that is given directly wins: it stays 5, although the skill has 77.
    CHECK(HitFrameActor(5, &foe, {}, {}, 0, skill.get(), nullptr, 0, 0).damage_id == 5);
}

namespace {

// The hero stands at the origin and faces +z. His foe stands 2 ahead and faces him. The hero's properties are told
// apart by their forward speeds: 1 and 2 push, 3 and 4 also launch.
struct Duel : Ring {
    ActionFrame* blow;
    SpyActor *hero = nullptr, *foe = nullptr;
    std::vector<ActorAttackData> attacks;

    Duel() {
        State("front", Type::HurtGroup, 1).id = 50;
        State("back", Type::BackHurt, 1);
        State("fly", Type::Fly01Hurt, 1);
        State("flyBack", Type::Fly02Hurt, 1);
        // The foe can brace in this state. It has a body, so the blow still lands, but the hard
        // body keeps it from reacting.
        ActionStateCore& brace = State("brace", Type::Show, 10);
        brace.hard_body = true;
        Use(brace, Body);

        ActionStateCore& swing = State("swing", Type::AttackGround, 10);
        for (int id = 1; id <= 4; ++id) {
            ActionStatePropertyData& property = swing.action_property_data.emplace_back();
            // The times run from -9 to -6. They rise with the number, which keeps the properties
            // in order, and lie before the state's start.
            property.fTriggerTime = static_cast<float>(id - 10);
            property.physic = {.bUseVerSpeed = true,
                .fVerSpeed = id > 2 ? 5.0f : 0.0f,
                .bUseDeepSpeed = true,
                .fDeepSpeed = static_cast<float>(id)};
        }

        blow = &Use(swing, Frame({EVolumeType::Attack}, {-3, 0, -3}, {3, 2, 3}).id);
        // The rate is in thousandths, so 1000 makes the blow certain to work.
        blow->hit_rate_base = 1000;
        blow->stuck_time_hit = 0.2f;
        // Four states and four properties cover each mix of ground or air with front or back, so
        // the foe's state and speed tell which choice was made.
        blow->target_action_hit_ground = Type::HurtGroup;
        blow->target_action_hit_ground_back = Type::BackHurt;
        blow->target_action_hit_air = Type::Fly01Hurt;
        blow->target_action_hit_air_back = Type::Fly02Hurt;
        blow->target_property_hit_ground = 1;
        blow->target_property_hit_ground_back = 2;
        blow->target_property_hit_air = 3;
        blow->target_property_hit_air_back = 4;
    }

    // The graph's data is sorted when the first actor is made, and `blow` moves with its state.
    void Begin() {
        hero = &Join({}, 0);
        foe = &Join({0, 0, 2}, 1);
        foe->SetDirectionImmediately(FVector3::back);
        Play(*hero, "swing");
    }
    // The foe's final position is applied first because the cases may move it and no frame runs in
    // between.
    void Strike() {
        foe->UpdateFinalPosition();
        Pass(*hero);
        AttackFrameUtil::CU_BuildAttackDataArray(hero, hits, attacks, 1);
        hero->DoAttackActors(EVolumeType::Attack, attacks, false);
    }
    void TurnFoe(const FVector3& direction) { foe->SetDirectionImmediately(direction); }
};

}

TEST_CASE("hurt reaction: state, push, turn and hit-stop follow the frame and the target") {
    using enum EActorGroundType;
    // The push is the foe's speed along +z, and isStopped says whether the foe is in hit-stop. The
    // last three fields hold what most cases share: on the ground, facing the hero, at normal
    // speed.
    struct Case {
        const char* name;
        std::function<void(Duel&)> arrange;
        const char* state;
        float push;
        bool isStopped, isHard;
        EActorGroundType ground = Ground;
        Vector3 facing{0, 0, -1};
        float speed = 1;
    };
    // The state lasts 1, so a set duration of 0.5 plays it at speed 2. The failed roll has a rate
    // of 0.9, which is less than one in a thousand. A ground state that is given the launching
    // property 3 falls back to 2.
    const Case cases[] = {
        {"from the front", [](Duel&) {}, "front", 1, true, false},
        {"from the side, it turns to the blow",
            [](Duel& d) {
                // Mostly sideways, but still a little towards the hero at -z, which counts as the
                // front. The reaction then turns the foe fully to him.
                d.TurnFoe({2, 0, -1});
            },
            "front", 1, true, false},
        {"from behind",
            [](Duel& d) {
                // Just past sideways, so it counts as behind, and the foe ends up facing straight
                // away from the hero.
                d.TurnFoe({2, 0, 1});
            },
            "back", 2, true, false, Ground, {0, 0, 1}},
        {"behind by position, though face to face by direction",
            [](Duel& d) {
                d.blow->target_direction_postion = true;
                // The hero now lies along (-0.6, 0, 0.8) from the foe, which looks along -z, so he
                // is behind it. The foe turns directly away from him, while the push still goes
                // along the hero's +z.
                d.foe->SetFinalPosition({1.2f, 0, -1.6f});
            },
            "back", 2, true, false, Ground, {0.6f, 0, -0.8f}},
        {"a set duration", [](Duel& d) { d.blow->target_duration_hit = 0.5f; }, "front", 1, true, false, Ground,
            {0, 0, -1}, 2},
        {"in the air", [](Duel& d) { d.foe->SetGroundType(Air); }, "fly", 3, true, false, Air},
        {"in the air from behind",
            [](Duel& d) {
                d.foe->SetGroundType(Air);
                d.TurnFoe(FVector3::forward);
            },
            "flyBack", 4, true, false, Air, {0, 0, 1}},
        {"on an air frame", [](Duel& d) { d.data->frames[Ring::Body].air = true; }, "fly", 3, true, false, Air},
        {"launched, which ignores the duration",
            [](Duel& d) {
                // A flying state on a grounded foe lifts it into the air. The duration would
                // double the speed of a ground state, but here it stays 1.
                d.blow->target_action_hit_ground = Type::Fly01Hurt;
                d.blow->target_property_hit_ground = 3;
                d.blow->target_duration_hit = 0.5f;
            },
            "fly", 3, true, false, Air},
        {"a ground state takes the property before the launching one",
            [](Duel& d) { d.blow->target_property_hit_ground = 3; }, "front", 2, true, false},
        {"no hurt state", [](Duel& d) { d.blow->target_action_hit_ground = Type::None; }, "idle", 1, true, true},
        {"no hurt state in the air",
            [](Duel& d) {
                // On the ground, a blow without a hurt state still pushes and stops the foe; in
                // the air it does neither.
                d.blow->target_action_hit_air = Type::None;
                d.foe->SetGroundType(Air);
            },
            "idle", 0, false, true, Air},
        {"a state that the graph lacks", [](Duel& d) { d.blow->target_action_hit_ground = Type::Dizzy; }, "idle", 0,
            false, false},
        {"Idle as the hurt state", [](Duel& d) { d.blow->target_action_hit_ground = Type::Idle; }, "idle", 0, false,
            false},
        {"a failed roll", [](Duel& d) { d.blow->hit_rate_base = 0.9f; }, "idle", 0, false, true},
        {"a hard body", [](Duel& d) { d.Play(*d.foe, "brace"); }, "brace", 0, false, true},
        {"a shield", [](Duel& d) { d.foe->Sheet().AppendShield(5); }, "idle", 0, false, false},
    };

    for (const Case& expected : cases) {
        INFO(std::string(expected.name));
        Duel duel;
        duel.Begin();
        expected.arrange(duel);
        // Removes any speed the arrangement left, so that what is measured comes from the blow
        // alone.
        duel.foe->SetSpeed({});
        const uint64_t seed = duel.battle.GetRandomSeed();
        duel.Strike();

        REQUIRE(duel.attacks.size() == 1);
        CHECK(duel.foe->GetCurrentActionState()->GetCore()->name == expected.state);
        CHECK(duel.foe->GetCurrentActionState()->GetSpeed() == expected.speed);
        CHECK(duel.foe->GetSpeed().z.ToFloat() == doctest::Approx(expected.push).epsilon(0.01));
        CHECK(duel.foe->IsStuck() == expected.isStopped);
        CHECK(duel.foe->GetGroundType() == expected.ground);
        CHECK(Gap(duel.foe->GetFinalDirection(), expected.facing) < 0.02);
        CHECK(duel.attacks[0].hard_frame == expected.isHard);
        CHECK(duel.attacks[0].action_speed_on_hit == expected.speed);
        // The hero stops in every case, even when the foe does not react.
        CHECK(duel.hero->IsStuck());
        // The roll must leave the battle's own random sequence where it was.
        CHECK(duel.battle.GetRandomSeed() == seed);
    }
}

TEST_CASE("hurt reaction: the record keeps the state that was hit, and the hit-stop ends for both") {
    Duel duel;
    duel.blow->damage = 9;
    duel.Begin();
    duel.hero->Sheet().SetLevel(7, false);
    // Read before the strike, since the foe's current state is a different one afterwards.
    const FFloat time = duel.foe->GetCurrentActionState()->GetDelta();
    duel.Strike();

    // Without a skill, the damage comes from the frame and the level from the attacker's sheet.
    CHECK(std::tuple(duel.attacks[0].damage_id, duel.attacks[0].damage_level) == std::tuple(9u, 7));
    CHECK(duel.attacks[0].state_delta == time);
    CHECK(duel.attacks[0].action_id_on_hit == 50);
    // The stop of 0.2 is 6 frames at 30 a second, and both are free by the seventh.
    CHECK(duel.RunUntil([&] { return !duel.hero->IsStuck() && !duel.foe->IsStuck(); }) == 7);
}

TEST_CASE("hurt reaction: the chance is in thousandths") {
    Duel duel;
    duel.Begin();
    duel.blow->target_action_hit_ground = Type::Idle; // a success then changes nothing but the record

    std::vector<ActorAttackData> attacks(2000);
    // All records aim at one foe, which works because a success with Idle leaves it as it was for
    // the next roll.
    for (ActorAttackData& attack : attacks) attack.target_ptr = duel.foe;
    AttackFrameUtil::CU_PlayOnHitActorActions(
        duel.hero, 0, duel.blow, EVolumeType::Attack, 250, 0, {}, FVector3::forward, attacks, false);
    // A rate of 250 in a thousand gives 500 of 2000. The margin is about 60, some three standard
    // deviations.
    CHECK(std::ranges::count(attacks, false, &ActorAttackData::hard_frame) == doctest::Approx(500).epsilon(0.12));
}

TEST_CASE("hurt reaction: a hurt state may take the attacker's graph away, or clear the world and the records") {
    for (bool clearsWorld : {false, true}) {
        Duel duel;
        duel.Begin();
        // Joined after the foe, so its record is still waiting when the foe's reaction begins.
        const Ref<Actor> second = &duel.Join({1, 0, 2}, 1);
        // This runs in the middle of DoAttackActors. The attacker's graph, which holds the blow,
        // or the records themselves may be gone when the call goes on to the second target.
        duel.foe->Spy().onBegin = [&](ActionState&) {
            if (!clearsWorld) return duel.hero->SetActionStateGraph(nullptr);
            duel.battle.world()->ClearWorld();
            duel.attacks.clear();
        };
        duel.Strike();

        // A cleared world has destroyed the second foe, which empties the reference. Otherwise it
        // must still get its reaction, although the attacker has lost his graph.
        if (clearsWorld) CHECK(!second);
        else CHECK(second->IsOnGroundHit());
    }
}

TEST_CASE("hits: the debug view draws each current volume where the actor stands") {
    Ring ring;
    Actor& hero = ring.Join({10, 0, 0}, 0);
    // The list is global, so lines from earlier tests would be counted too.
    theDebugLines.lines.clear();
    AttackFrameUtil::DrawDebugActionFrame(&hero, hero.GetCurrentActionState());

    CHECK(theDebugLines.lines.size() == 2 * 12); // the body is of two types
    // The body is 1 wide, so each line starts at x = 9.5 or 10.5; boxes drawn around the origin
    // would fail.
    for (const auto& [start, end, color] : theDebugLines.lines) CHECK(std::abs(start.x - 10) == doctest::Approx(0.5));
}
