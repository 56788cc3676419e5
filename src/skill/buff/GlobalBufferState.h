#pragma once

#include "skill/buff/BufferState.h"

namespace morvane {

class AFrameworkBase;
class GlobalBuff;

// The conditions of a global buff. Each has a number beside it; those that count actors or buffs set the multi layer.
enum class EGlobalBuffMatchType : uint32_t {
    None = 0,
    AssignCarrer = 1,      // the group has actors of that career
    AssignBuffQuality = 2, // there are global buffs of that quality
    ActorHit = 3,
    ActorAttack = 4,
    ActorDead = 5,
    HpRateUpper = 6, // an actor has at least so many ten-thousandths of its HP
    HpRateLower = 7, // or at most
    AssingRode = 8,  // the player is in that lane
    ObstacleCollision = 9,
    MonsterCollision = 10,
    BattleSafe = 11, // met from the start; the first loss of HP removes the buff
    BattleResult = 12,
    TeamCamp = 13, // the group has actors of that camp
};

// A buff of a whole attack group: some BufferStates that age, tick and count only while all its conditions are met.
// The game makes one in GlobalBuff::AddBuff.
//
// Without conditions it changes the attributes of all actors of the group; with any, only of those whose camp or career
// it lists.
class GlobalBufferState : public IBufferBase {
    TYPE(GlobalBufferState, IBufferBase)
public:
    using Match = EGlobalBuffMatchType;
    using Buffs = std::vector<Ref<BufferState>>;
    static constexpr uint8_t NoGroup = 255;

    Ref<AFrameworkBase> framework;
    int32_t nCooldown = 0; // above 0: it matches actors only for so many unscaled milliseconds after a begin
    uint32_t quality = 0;
    uint8_t attackGroup = NoGroup;
    uint32_t maxLayer = 0; // 0: no limit
    const IContextData* configData = nullptr;

    void Destroy() override; // resets all but id and maxLayer
    void Free();             // resets it and returns it to its pool, once nothing holds it
    uint32_t GetDamageID() const override { return 0; }

    // ---- Conditions. With `bCall`, becoming active or inactive is announced.

    void SetMatch(const std::vector<Match>& matchTypes, const std::vector<int32_t>& matchDatas);
    const std::vector<Match>& matchTypes() const { return m_MatchTypes; }
    const std::vector<int32_t>& matchDatas() const { return m_MatchDatas; }
    bool HasValidMatch() const { return !m_MatchTypes.empty() && m_MatchTypes.size() == m_MatchDatas.size(); }
    int IndexofMatched(Match type) const;
    bool HasMatched(Match type) const { return IndexofMatched(type) >= 0; } // whether it is listed
    bool IsMatched(Match type) const;                                       // whether it is met
    void ActiveMatch(Match type, bool bCall);
    void UnActiveMatch(Match type, bool bCall);
    static uint32_t MaskOf(Match type) { return 1u << (static_cast<uint32_t>(type) & 31); }

    bool isActived() const { return m_isActived; }
    void OnActive(bool bActive, bool bCall);
    void Begin(bool bRestApplay); // announces it, if it is active
    void End();                   // announces it, if it is inactive
    bool CanMatch(const Actor* actor) const;
    bool TakeExpiry() { return IsExpired() && std::exchange(m_bBegun, false); } // true once after each begin

    // ---- The multi layer multiplies all attribute entries.

    int GetMultiActiveLayer();
    void SetMultiLayer(int layer);
    void AddMultiLayer() { SetMultiLayer(WrapAdd(m_nMultiLayer, 1)); }

    // ---- The group's attacks and hits end the buff states that have such a limit.

    void AddAttackCount() { EndByCount(&BufferState::attackFinish, ++m_nAttackCount); }
    void AddHitedCount() { EndByCount(&BufferState::hitFinish, ++m_nHitedCnt); }
    void ClearAttackCount() { m_nAttackCount = 0; }
    void ClearHitedCount() { m_nHitedCnt = 0; }

    // ---- Buff states. Unlike on an actor, one without a life time ends at once.

    virtual void AddBuff(BufferState* buff); // takes ownership; it counts as ticked once
    BufferState* FindBuff(uint32_t buffId) const;
    const Buffs& GetBuffs() const { return m_vBuffs; }
    bool IsOver() const { return m_vBuffs.empty(); }

    void Update(float frameTime);
    void TickBuff(BufferState* buffState);
    void EndBuff(BufferState* buffState);
    void GiveBack(); // what its steals have taken; they do so whenever the buff becomes inactive or ends

protected:
    void OnUnused() override;

private:
    GlobalBuff* GetModule() const;
    bool IsExpired() const; // by nCooldown
    void GiveBack(BufferState& buff);
    template<class Visit> void ForEachBuff(Visit visit);
    void RemoveBuff(BufferState& buff);
    void EndByCount(int32_t BufferState::*limit, int count);

    bool m_isActived = false, m_bBegun = false;
    uint32_t m_nCurrentMatchActive = 0, m_MatchActived = 0; // the conditions that are met, and those that must be
    std::vector<Match> m_MatchTypes;
    std::vector<int32_t> m_MatchDatas;
    int32_t m_nMultiLayer = 1;
    int32_t m_nAttackCount = 0, m_nHitedCnt = 0;
    int64_t m_nLastUseTime = 0;
    Buffs m_vBuffs; // owned
};

}
