#pragma once

#include "actor/AttackFrameUtil.h"
#include "Arena.h"

namespace morvane {

// An arena whose actors have a body that can be hit and grabbed, 1 wide and 2 high.
class Ring : public Arena {
public:
    static constexpr uint8_t Body = 0;

    std::vector<AWorldNode*> crowd;
    HitSet hits;

    explicit Ring(const TypeInfo& framework = ArenaFramework::type) : Arena(framework) {
        data->frames.reserve(16);
        Frame({EVolumeType::Target, EVolumeType::GrabTarget}, {-0.5f, 0, -0.5f}, {0.5f, 2, 0.5f});
        Use(data->stance_desc[0].stance_action_state_core[0], Body);
    }

    // The ids count from 0.
    StateFrame& Frame(std::initializer_list<EVolumeType> types, const Vector3& min, const Vector3& max) {
        StateFrame& frame = data->frames.emplace_back();
        frame.id = static_cast<uint8_t>(data->frames.size() - 1);
        frame.total_volume.push_back({min, max, 0});
        for (EVolumeType type : types) frame.total_volume[0].flag |= 1u << static_cast<int>(type);
        return frame;
    }
    static ActionFrame& Use(ActionStateCore& core, uint8_t frameID, float start = 0, float duration = 100) {
        ActionFrame& frame = core.frame.emplace_back();
        frame.frameID = frameID;
        frame.start = start;
        frame.duration = duration;
        return frame;
    }

    // Returns once its idle state's frames are current.
    SpyActor& Join(const FVector3& position, uint8_t group) {
        SpyActor& actor = Spawn(position);
        actor.SetAttackGroup(group);
        crowd.push_back(&actor);
        Run(1);
        return actor;
    }
    void Play(Actor& actor, const std::string& state) {
        actor.StartActionByName(state, 0, 1, true);
        Run(1);
    }

    // The instance ids of the actors that one pass hits.
    std::vector<int> Pass(Actor& attacker, EVolumeType volume = EVolumeType::Attack) {
        hits.Clear();
        attacker.CheckOnHitActors(crowd, hits, volume, EVolumeType::Target);

        std::vector<int> ids;
        for (const HitFrameActor& hit : hits) ids.push_back(hit.actor_ptr->GetInstanceID());
        return ids;
    }
};

}
