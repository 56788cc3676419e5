/*
 * Plain records that carry the settings of action events, with almost no logic of their own. Each
 * event type derives from BaseEventParameter, states its kind through EVENT and lists its data
 * members through FIELDS, so a new member must be added to that list too. Where one type serves
 * many purposes, an enum member selects the purpose and general-purpose numbers and strings carry
 * the values. The prefab event also overrides base methods, so that code holding only the base can
 * ask for its bind bits and offset.
 */
#pragma once

#include "actionevent/BaseEventParameter.h"

namespace morvane {

// A request to the game; its event trigger decides what most kinds do.
struct TriggerEventParameter : BaseEventParameter {
    EVENT(TriggerEventParameter, Trigger)

    enum class EDataType : int32_t {
        // The numbers are written out and have gaps, for example none between 10 and 12, so adding
        // an entry does not shift the others. Data that stores a kind as its number keeps its
        // meaning only while these stay fixed.
        String = 0,
        Guide = 1,
        KillPlayer = 2,
        KillMonster = 3,
        DestroyPlayer = 4,
        DestroyMonster = 5,
        ForceVictory = 6,
        ForceDefeated = 7,
        ATEvent = 8,
        AnimatorState = 9,
        SwapRode = 10,
        KillHeroSlot = 12,
        KillSummon = 13,
        DestroySummon = 14,
        ShowAllActors = 15,
        HideAllActors = 16,
        ShowTypeActors = 17,
        HideTypeActors = 18,
        ShowPlayerActor = 19,
        HidePlayerActor = 20,
        ShowNpcActor = 21,
        HideNpcActor = 22,
        ShowSummonActor = 23,
        HideSummonActor = 24,
        ShowGameRoot = 26,
        HideGameRoot = 27,
        StopAllProjectile = 28,
        TriggerIDEvent = 29,
        Dialog = 30,
        EnableBodyPart = 100,
        DisableBodyPart = 101,
        SlotAvatar = 102,
        DelAvatar = 103,
        ExitDummyLevel = 150,
        DestroyMySelf = 199,
        KillMySelf = 200,
        AutoElude = 201,
        SwapCurrentRode = 301,
        MoveReverse = 400,
    };

    EDataType dataType = EDataType::String;
    int32_t idValue = 0;
    std::string stringValue;
    FIELDS(dataType, idValue, stringValue)
};

struct VariableEventParameter : BaseEventParameter {
    EVENT(VariableEventParameter, Variable)

    enum class EVarType : int32_t {
        // Numbered explicitly for the same reason as EDataType; position in the list carries no
        // meaning.
        None = 0,
        Magenter = 1,
        StatDamage = 2,
        RenderCurveToggle = 4,
        RunerBlanceHeight = 10,
        ResetTurnTeam = 15,
        AssignTeamLeader = 16,
        UpdatePlayerLevel = 17,
        SetRunPosition = 18,
        RandomSkillGroup = 19,
        ReplaceElement = 20,
        ReplaceMonster = 21,
        ReplaceTheme = 23,
        ReStartRunPosition = 24,
        ClearObstacles = 25,
        HpConvertShield = 26,
        StartDungonTimeDown = 27,
        DelayShowBattleResult = 28,
        BattlePointPower = 29,
        LevelExternLv = 30,
        BattlePoint = 31,
        RandomWingmanGroup = 40,
        PauseResumeGame = 100,
        NodeFreezed = 101,
        InBattleCameraID = 102,
        ReviveLatelyDieTeamActor = 103,
        IdleAction = 200,
    };

    EVarType varType = EVarType::None;
    int32_t var0 = 0, var1 = 0, var2 = 0, var3 = 0, var4 = 0;
    std::string stringValue;
    FIELDS(varType, var0, var1, var2, var3, var4, stringValue)
};

struct LevelChangeEventParameter : BaseEventParameter {
    EVENT(LevelChangeEventParameter, LevelChange)

    std::string inTimeline, outTimeline, levelFile;
    FIELDS(inTimeline, outTimeline, levelFile)
};

struct KeyValueParam {
    std::string key, value;
    FIELDS(key, value)

    static const KeyValueParam DEF; // empty

    // Both halves must be filled: a key with an empty value is as invalid as a missing key, and so
    // is DEF.
    bool IsValid() const { return !key.empty() && !value.empty(); }
};
// Defined out here because the struct is still incomplete inside its own body. Being inline, it is
// one shared object however many sources include this header.
inline const KeyValueParam KeyValueParam::DEF;

struct UIEventParameter : BaseEventParameter {
    EVENT(UIEventParameter, UIEvent)

    enum class EType : uint8_t { Show = 0, Hide = 1, Close = 2, UIRootShow = 3, UIRootHide = 4 };

    uint16_t uiType = 0;
    bool bAllUI = false;
    EType eType = EType::Show;
    std::vector<KeyValueParam> Params;
    // The enum member is listed under the name "type", not under its member name, so renaming
    // eType leaves the listed name alone.
    FIELDS(uiType, bAllUI, Named("type", eType), Params)
};

// Spawns a prefab.
struct InstanceEventParameter : BaseEventParameter {
    EVENT(InstanceEventParameter, BornAble)

    std::string strFile;
    bool bAbs = true;
    std::string parent_slot;
    Vector3 offset, euler;
    float scale = 1;
    // 7 is binary 111, so the three lowest bits are set by default.
    uint8_t bindBit = 7;
    FIELDS(strFile, bAbs, parent_slot, offset, euler, scale, bindBit)

    uint8_t GetBindBit() const override { return bindBit; }
    Vector3 GetOffset() const override { return offset; }
    void CollectPreload(AFramework*, std::vector<std::string>& vFiles, std::set<std::string>&) override;
};

// Binds an object to a track of a timeline.
struct TrackBindEventParameter : BaseEventParameter {
    EVENT(TrackBindEventParameter, TrackBind)

    enum class EIDType : int32_t { Player = 0, Npc = 1, Element = 2, Projectile = 3, Summon = 4, HeroSlot = 5 };

    EIDType idType = EIDType::Player;
    uint32_t valueID = 0;
    std::string trackName;
    bool bGenericBinding = false;
    // Signed, so the default of -1 stays distinct from index-like values of 0 and up.
    int32_t targetPath = -1;
    FIELDS(idType, valueID, trackName, bGenericBinding, targetPath)
};

}
