/*
 * Stores the tuning values as fields of one asset and offers static accessors for part of them. An
 * accessor reads the current asset and otherwise returns the fallback written in its own call, so
 * a changed initial value does not reach the fallback. Fields without an accessor have to be read
 * from the asset itself, after a null check. The curve and the levels of detail are handed out as
 * views into the asset, while the other accessors return copies.
 */
#pragma once

#include "config/settings/LODRank.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Vector.h"
#include "framework/data/CurrentAsset.h"

#include <span>

namespace morvane {

// How the camera's look-at point drifts in one camera mode.
struct LookFocusScatter {
    // DEFAULT also has 0 here, so for mode 0 the id of a returned record does not tell a match
    // from a miss.
    int lableID = 0; // The camera mode.
    Vector3 LookFocusScatterParam;
    // Both are 0 in DEFAULT, the record returned for a mode without an entry.
    float LookFocusScatterIntensity = 0, LookFocusScatterFrequency = 0;
    FIELDS(lableID, LookFocusScatterParam, LookFocusScatterIntensity, LookFocusScatterFrequency)

    static const LookFocusScatter DEFAULT;
};

// Game-wide tuning values. When no asset is loaded, the accessors return fallbacks, some of which deliberately differ
// from the fields' defaults.
class GlobalSetting : public CurrentAsset<GlobalSetting> {
    TYPE(GlobalSetting, DataAsset)
public:
    // Moving and falling
    float fTurnSpeed = 1;
    bool bSwapTeamTurnDir = false;
    // Of these four, only fFollowSpeed and fJumpSpeed have accessors.
    float fMoveSpeed = 2, fFollowSpeed = 12, fSlideDuration = 0.25f, fJumpSpeed = 1;
    AnimationCurve RunJumpSpeed, RunJumpGravitySpeed;
    float fSlideFallingSpeed = 1, fDropFallingSpeed = 10;
    // The same pair is repeated as the fallback of vBreakTerrainHeightFalling(); keep the two in
    // step if they are meant to agree.
    Vector2 BreakTerrainHeightFalling{4, 10};
    float fJumpInitVelocity = 1, fFallingVelocity = 0, fBlanceHeightFactor = 7, fIdleSpeed = 0.9f;

    // Touches
    bool canSlideSplitScreen = false;
    float fTouch3DSensitivity = 0.01f;
    bool bPressSlideToggle = false;
    // The two start a factor of ten apart, 0.01 and 0.1, yet their accessors share the fallback
    // 0.1.
    float fTouchUISensitivity = 0.01f, fCityTouchSensitivity = 0.1f;

    // Streaming around the player
    float fRunLoadDistance = 120;
    // Normal and PVP scenes have separate sizes, so one can be tuned without the other; both start
    // at 3.
    int SceneLoadSizeCheck = 3, PVPSceneLoadSizeCheck = 3, nOutViewUnloadDistance = 20;

    // Collecting, cameras, lanes
    float fMagentDuration = 0.2f;
    // MagentCurveSpeed() returns the address of this member, not a copy, so edits to it show
    // through pointers already handed out.
    AnimationCurve MagentSpeedCurve;
    Vector3 cityCameraViewParam{10, 5, 20};
    float fDropSpeed = 5, fCameraLockFallingSpeed = 5;
    Vector2 LeftRunJumpParam, RightRunJumpParam;
    float fAdjustPartitionRodeGapTime = 0.5f;

    // Battles
    float globalDefParameter = 0, globalDefSubAtkParameter = 0;
    Vector2 globalRandomAdjust{0.95f, 1.05f};
    float globalCarrerParameter = 0, lowerBattleSpeed = 1, frameFpsScale = 1.5f;
    uint16_t bitProjectileIgnoreFilter = 227;
    bool bAlwayShowPartAimPoint = false, bAlwayShowADBtn = true;
    // Enter fHookDiffDistance as a plain distance, because HookDiffDistance() squares it on each
    // read.
    float fAtuoRunCheckDistance = 10, fHookDiffDistance = 20, fHookEleRandom = 0.5f;

    // LODS() exposes this vector without copying it. Adding or removing entries may move the
    // storage and leave earlier spans dangling.
    std::vector<LODRank> Lods;

    // The hero detail screen, and head turning in battle
    float HeroDetailDragRotateTime = 0.15f, HeroDetailDragRotateSpeed = 1, HeroDetailDragEndRotateTime = 0.5f;
    float HeroDetailRotateRestoreTime = 5, HeroDetailDragEndTriggerSwitchDistance = 100;
    float BattleHeadTurnTime = 0.2f;

    // PrepareEnemyTeamOffset() repeats this value as its fallback.
    Vector3 prepareEnemyTeamOffset{0, 0, 10};
    // How many seconds avoidance looks ahead for other agents, and for obstacles.
    float RVOTimeHorizon = 5, RVOTimeHorizonObst = 5;
    float fDefaultBattleRegionWidth = 11;
    // Both lists are searched from the front, so with a repeated lableID the first record wins and
    // later ones have no effect.
    std::vector<LookFocusScatter> LookFocusScatters, PrepareLookFocusScatters;

    // This list names the members one by one, so a field added above must be entered here as well.
    FIELDS(fTurnSpeed, bSwapTeamTurnDir, fMoveSpeed, fFollowSpeed, fSlideDuration, fJumpSpeed, RunJumpSpeed,
        RunJumpGravitySpeed, fSlideFallingSpeed, fDropFallingSpeed, BreakTerrainHeightFalling, fJumpInitVelocity,
        fFallingVelocity, fBlanceHeightFactor, fIdleSpeed, canSlideSplitScreen, fTouch3DSensitivity, bPressSlideToggle,
        fTouchUISensitivity, fCityTouchSensitivity, fRunLoadDistance, SceneLoadSizeCheck, PVPSceneLoadSizeCheck,
        nOutViewUnloadDistance, fMagentDuration, MagentSpeedCurve, cityCameraViewParam, fDropSpeed,
        fCameraLockFallingSpeed, LeftRunJumpParam, RightRunJumpParam, fAdjustPartitionRodeGapTime, globalDefParameter,
        globalDefSubAtkParameter, globalRandomAdjust, globalCarrerParameter, lowerBattleSpeed, frameFpsScale,
        bitProjectileIgnoreFilter, bAlwayShowPartAimPoint, bAlwayShowADBtn, fAtuoRunCheckDistance, fHookDiffDistance,
        fHookEleRandom, Lods, HeroDetailDragRotateTime, HeroDetailDragRotateSpeed, HeroDetailDragEndRotateTime,
        HeroDetailRotateRestoreTime, HeroDetailDragEndTriggerSwitchDistance, BattleHeadTurnTime, prepareEnemyTeamOffset,
        RVOTimeHorizon, RVOTimeHorizonObst, fDefaultBattleRegionWidth, LookFocusScatters, PrepareLookFocusScatters)

    static float FollowSpeed() { return Read(&GlobalSetting::fFollowSpeed, 12); }
    static float JumpSpeed() { return Read(&GlobalSetting::fJumpSpeed, 1); }
    static float DropFallingSpeed() { return Read(&GlobalSetting::fDropFallingSpeed, 10); }
    static Vector2 vBreakTerrainHeightFalling() { return Read(&GlobalSetting::BreakTerrainHeightFalling, {4, 10}); }
    static float JumpInitVelocity() { return Read(&GlobalSetting::fJumpInitVelocity, 1); }
    static float IdleSpeed() { return Read(&GlobalSetting::fIdleSpeed, 0.9f); }
    static bool CanSlideSplitScreen() { return Read(&GlobalSetting::canSlideSplitScreen, false); }
    static bool PressSlideToggle() { return Read(&GlobalSetting::bPressSlideToggle, false); }
    // Without an asset this gives 0.1, ten times the field's initial 0.01.
    static float TouchUISensitivity() { return Read(&GlobalSetting::fTouchUISensitivity, 0.1f); }
    static float CityTouchSensitivity() { return Read(&GlobalSetting::fCityTouchSensitivity, 0.1f); }
    static float RunLoadDistance() { return Read(&GlobalSetting::fRunLoadDistance, 120); }
    static int SceneLoadSize() { return Read(&GlobalSetting::SceneLoadSizeCheck, 3); }
    static int PVPSceneLoadSize() { return Read(&GlobalSetting::PVPSceneLoadSizeCheck, 3); }
    // Reads nOutViewUnloadDistance; the accessor and the field differ in name only.
    static int InBackUnloadDistance() { return Read(&GlobalSetting::nOutViewUnloadDistance, 20); }
    // Without an asset this gives 1, against 0.2 in an untouched asset.
    static float MagentDuration() { return Read(&GlobalSetting::fMagentDuration, 1); }
    // Null without an asset, so test it before evaluating the curve. The pointer is valid only as
    // long as the asset it came from.
    static const AnimationCurve* MagentCurveSpeed() { return Instance() ? &Instance()->MagentSpeedCurve : nullptr; }
    static Vector3 CityCameraViewParam() { return Read(&GlobalSetting::cityCameraViewParam, {10, 5, 20}); }
    static float DropSpeed() { return Read(&GlobalSetting::fDropSpeed, 5); }
    static float AdjustPartitionRodeGapTime() { return Read(&GlobalSetting::fAdjustPartitionRodeGapTime, 0.5f); }
    static float fLowerBattleSpeed() { return Read(&GlobalSetting::lowerBattleSpeed, 1); }
    static float fFrameFpsScale() { return Read(&GlobalSetting::frameFpsScale, 1.5f); }
    static bool AlwayShowPartAimPoint() { return Read(&GlobalSetting::bAlwayShowPartAimPoint, false); }
    static float HookDiffDistance(); // Returns the squared distance.
    static float HookEleRandom() { return Read(&GlobalSetting::fHookEleRandom, 0.5f); }
    // Empty without an asset, so a loop over it needs no check. Use the span at once rather than
    // storing it, since it does not keep the asset alive.
    static std::span<const LODRank> LODS();
    static Vector3 PrepareEnemyTeamOffset() { return Read(&GlobalSetting::prepareEnemyTeamOffset, {0, 0, 10}); }
    static float fRVOTimeHorizon() { return Read(&GlobalSetting::RVOTimeHorizon, 5); }
    static float fRVOTimeHorizonObst() { return Read(&GlobalSetting::RVOTimeHorizonObst, 5); }
    static float DefaultBattleRegionWidth() { return Read(&GlobalSetting::fDefaultBattleRegionWidth, 11); }
    // Return the first record of the camera mode, or DEFAULT if there is none.
    static LookFocusScatter GetLookFocusScatter(int mode) { return Find(&GlobalSetting::LookFocusScatters, mode); }
    static LookFocusScatter GetPrepareLookFocusScatter(int mode) {
        return Find(&GlobalSetting::PrepareLookFocusScatters, mode);
    }

private:
    // Takes the list as a pointer to member, so that both public lookups share one search and the
    // null check for the asset stays in one place.
    static LookFocusScatter Find(std::vector<LookFocusScatter> GlobalSetting::*scatters, int mode);
};

}
