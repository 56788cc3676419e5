/*
 * InnerUpdate chooses the phase from the two radii: a positive visible one waits for the reveal,
 * then the wave approaches until Engage ends the active one, and UpdateFight runs until no node is
 * left, then starts the next region or wins. The phases share m_vNodes and m_RegionPosition, which
 * is the moving front during the approach and the middle of the fight afterwards.
 */
#include "actor/ConfigUtil.h"
#include "battle/rules/level/BattleRegions.h"
#include "battle/rules/team/BattlePlayers.h"
#include "battle/rules/team/BattleTeamUtil.h"
#include "engine/base/ForEachCopy.h"
#include "framework/module/AFramework.h"
#include "framework/module/GameTime.h"

#include <algorithm>

// The per-frame update of BattleRegions: the preview, and then each region's reveal, approach and fight.

namespace morvane {

// A killed actor that awaits its revival still belongs to the region and keeps it from ending.
static bool HasLeftRegion(const Ref<AWorldNode>& node) {
    if (!node || node->IsDestroy()) return true;
    const auto* actor = As<Actor>(node.Get());
    return node->IsKilled() && !(actor && actor->AwaitsRevival());
}

const IBattleWorldPlayerGet::Players& BattleRegions::GetTeam() const {
    // Without players the team is empty. UpdateReveal then reveals at once, while in
    // UpdateApproach nobody counts as near.
    static const IBattleWorldPlayerGet::Players none;
    return m_Players ? *m_Players->GetPlayers(0) : none;
}

void BattleRegions::InnerUpdate(FFloat fFrameTime) {
    if (IsBattleOvered()) return;
    std::erase_if(m_vNodes, [](const Ref<AWorldNode>& node) { return !node; });
    if (!IsBattleStarting()) return UpdatePreview(fFrameTime);
    // Returning here also keeps a zero step out of the division in UpdateApproach.
    if (fFrameTime <= 0) {
        // A pause leaves no trace. If only the battle is paused, the world would move the monsters on.
        if (IsApproaching() && !IsTimeStill(GetFrameWork())) RunWave(0);
        return;
    }

    // The run does not follow the time scale.
    const FFloat step = IsBattleStartingAndActive() ? fFrameTime : AFrameworkBase::GetFixedFrame(GetFrameWork(), false);
    const Epoch::Mark battle = m_Battle.Now();
    // These are separate tests, not alternatives: each reads the radii that the step before may
    // have changed, so one frame can reveal, engage and fight.
    if (m_fVisibleRadius > 0) UpdateReveal();
    if (IsApproaching() && battle) UpdateApproach(step, fFrameTime);
    if (m_fActiveRadius <= 0 && battle) UpdateFight();
    if (!battle || !IsBattleStarting()) return;

    std::erase_if(m_vWingmans, [](const Follower& wingman) { return HasLeftRegion(wingman.pNode); });
    UpdateWingmen(m_RegionPosition, step);
}

void BattleRegions::UpdatePreview(FFloat step) {
    ForEachCopy(m_vNodes, [](const Ref<AWorldNode>& node) {
        if (node) node->SetActived(false);
    });

    for (const Follower& preview : m_vPreparePreviewNodes) {
        if (!preview.pNode) continue;
        preview.pNode->SetDirection(FVector3::back);
        preview.pNode->SetFinalPosition(m_vPreparePosition + preview.offset);
    }
    // Without separate previews, the current region's own actors stand at the prepare position,
    // each keeping its offset within the region.
    if (m_vPreparePreviewNodes.empty())
        for (const SpawnActor& record : m_curRegion.actors)
            if (record.pNode)
                record.pNode->SetFinalPosition(m_vPreparePosition + record.position - m_curRegion.position);

    UpdateWingmen(m_vPreparePosition, step);
}

void BattleRegions::UpdateReveal() {
    auto isNear = [this](const Ref<Actor>& player) {
        // A missing player counts as near, so it cannot hold up the reveal.
        return !player || (player->GetPosition() - m_RegionPosition).sqrMagnitude() <= m_fVisibleRadius;
    };
    if (std::ranges::all_of(GetTeam(), isNear)) {
        m_fVisibleRadius = PhaseOver;
        ForEachCopy(m_vNodes, [](const Ref<AWorldNode>& node) {
            if (auto* actor = As<Actor>(node.Get())) {
                BattleTeamUtil::StartOnGround(*actor, EActionStateType::Amazing, true);
                actor->EnableSkill(true);
            } else if (node) {
                node->SetActived(true);
            }
        });
    }
    m_pState->Active(false);
}

void BattleRegions::UpdateApproach(FFloat step, FFloat worldStep) {
    FFloat speeds;
    for (const Ref<AWorldNode>& node : m_vNodes)
        if (node) speeds += node->GetFastRunSpeed();
    // The front moves at the mean speed of the nodes, while each monster runs at its own. Speeds
    // of 3 and 5 move it by 4 * 0.1 = 0.4 in a step of 0.1.
    const FFloat speed = m_vNodes.empty() ? ConfigUtil::fBattleRunSpeed : speeds / static_cast<int>(m_vNodes.size());
    m_RegionPosition.z -= speed * step;

    // Also a wave that has run past its team, as that came late or the frame was long.
    auto isNear = [this](const Ref<Actor>& player) {
        // Unlike in the reveal, a missing player does not count, and only the distance along z
        // matters.
        return player && (m_RegionPosition.z - player->GetPosition().z).ToLong() <= m_fActiveRadius;
    };
    // During the last approach the level's length shrinks to the z of the foremost node.
    if (m_vRegions.empty())
        for (const Ref<AWorldNode>& node : m_vNodes)
            if (node) m_nTotalLength = std::min(m_nTotalLength, node->GetPosition().z.ToInt());
    // A region that must engage but has no active radius does so on its first approach frame.
    if (m_fActiveRadius <= 0 || std::ranges::any_of(GetTeam(), isNear)) return Engage();

    m_pState->Active(false);
    // At double time scale, a step of 0.02 against a world step of 0.04 gives a pace of 0.5, so
    // the monsters cover the same ground as at normal scale.
    RunWave(step / worldStep); // the world moves the monsters by its own, scaled step
    ForEachCopy(m_vWingmans, [](const Follower& wingman) {
        if (wingman.pNode) wingman.pNode->SetActived(false);
    });
}

// Has the monsters run towards the team, at `pace` times their own speed.
void BattleRegions::RunWave(FFloat pace) {
    ForEachCopy(m_vNodes, [pace](const Ref<AWorldNode>& node) {
        constexpr FFloat LeastSpeed = 0.01f;
        if (node) node->SetActived(false);

        auto* actor = As<Actor>(node.Get());
        // The node is looked up again because SetActived may have removed it. Nodes that hardly
        // move, or cannot act on the ground, get no run.
        if (!actor || !actor->CanDoGroundAction() || actor->GetFastRunSpeed() <= LeastSpeed) return;
        actor->SetSpeedXZ(FVector3::back * (actor->GetFastRunSpeed() * pace));
        actor->StartActionByType(EActionStateType::Run);
    });
}

void BattleRegions::Engage() {
    FVector3 sum;
    int count = 0;
    auto add = [&](const auto& nodes) {
        for (const auto& node : nodes) {
            if (!node) continue;
            sum += node->GetPosition();
            ++count;
        }
    };
    add(GetTeam());
    add(m_vNodes);
    // Players at z 10 and 12 and a monster at 20 give a middle of 14. With nobody there the
    // position stays.
    if (count > 0) m_RegionPosition = {0, sum.y / count, sum.z / count};

    // The approach is closed before the state turns active, so whatever that sets off already sees
    // the region as engaged.
    m_fActiveRadius = PhaseOver;
    m_bMustEngage = false;
    const Epoch::Mark battle = m_Battle.Now();
    m_pState->Active(true);
    if (!battle) return;

    auto join = [this](const Ref<AWorldNode>& node) {
        if (!node) return;
        node->SetActived(true);
        // Tested again, as activating the node may have removed it.
        if (node) node->SetSpeedXZ(FVector3::zero);

        auto* actor = As<Actor>(node.Get());
        if (!actor) return;
        BattleTeamUtil::StartOnGround(*actor, EActionStateType::Idle);
        BattleTeamUtil::RaiseBattleStart(*this, *actor);
    };
    ForEachCopy(m_vNodes, join);
    ForEachCopy(m_vWingmans, [&](const Follower& wingman) { join(wingman.pNode); });
}

void BattleRegions::UpdateFight() {
    std::erase_if(m_vNodes, HasLeftRegion);
    // Computed afresh each frame, so a fallen enemy no longer counts as the nearest.
    m_RegionNearest = TEMP_REGION_POS;
    for (const Ref<AWorldNode>& node : m_vNodes) m_RegionNearest = FVector3::Min(m_RegionNearest, node->GetPosition());
    if (!m_vNodes.empty()) return;

    // Both calls below may clear the battle or decide it, and then no further region may start.
    const Epoch::Mark battle = m_Battle.Now();
    m_pState->Active(false);
    if (battle) EndRegion();
    if (!battle || IsBattleOvered()) return;
    if (!m_vRegions.empty()) return StartRegion();

    m_pState->ForceVictory();
    if (battle) Enable(false);
}

void BattleRegions::UpdateWingmen(const FVector3& anchor, FFloat step) {
    // Before the start they gather around the prepare position without running.
    const bool runs = IsBattleStarting();
    ForEachCopy(m_vWingmans, [&](const Follower& wingman) {
        BattleTeamUtil::Follow(As<Actor>(wingman.pNode.Get()), anchor, wingman.offset, step, runs);
    });
}

bool BattleRegions::GetCurRegionNearest(FVector3& pos) const {
    // On false, `pos` is left unchanged.
    if (m_fVisibleRadius > 0 || m_fActiveRadius > 0 || m_vNodes.empty() || m_RegionNearest == TEMP_REGION_POS)
        return false;

    pos = {0, 0, m_RegionNearest.z};
    return true;
}

}
