/*
 * Holds the debug switches as asset fields and pairs them with static accessors that read the
 * current asset on each call. Each accessor carries its own fallback for the time without an
 * asset, separate from the field's initial value, so changing one does not change the other. The
 * AI log switch and the log level are also pushed to their systems by Update, which has to run
 * again after a change to either.
 */
#pragma once

#include "framework/data/CurrentAsset.h"

#include <algorithm>

namespace morvane {

// Debug switches for developers. When no asset is loaded, the accessors return the values of a release.
class DebugConfig : public CurrentAsset<DebugConfig> {
    TYPE(DebugConfig, DataAsset)
public:
    // The initial value sets the low 28 bits, whereas logLevel() without an asset returns all 32
    // bits set.
    uint32_t m_LogLevel = 0x0FFFFFFF; // One bit per ELogType.
    bool m_bBatlleReport = false, m_bSkillDebug = false, m_bAIDebug = false, m_bDamageDebug = false;
    bool m_bEventDebug = false, m_bLockDebug = false;
    bool m_bEnableGuide = true, m_bAutoAccountRegister = false, m_bGuideLogEnable = false, m_bGuideGuidLog = false;
    bool m_bIsShowLock = true, m_bIsShowAdventureAniamtion = false, m_bEnableGuideSkip = false;
    bool m_bRunPointRecord = false;
    // Starts at 0.95, but the accessor gives 1 without an asset.
    float m_fRunPointRecordPrecision = 0.95f;
    bool m_bTestController = false, m_bProfilerTick = false;
    bool m_bEnableModuleLock = true, m_bEnableModuleLockLog = false, m_bEnableBuffFont = false;
    bool m_bShowSpatial = false, m_bShowNodeDebugFrame = false, m_bShowGridMap = false;

    // Every member above is named here, so a new switch needs an entry in this list besides its
    // accessor.
    FIELDS(m_LogLevel, m_bBatlleReport, m_bSkillDebug, m_bAIDebug, m_bDamageDebug, m_bEventDebug, m_bLockDebug,
        m_bEnableGuide, m_bAutoAccountRegister, m_bGuideLogEnable, m_bGuideGuidLog, m_bIsShowLock,
        m_bIsShowAdventureAniamtion, m_bEnableGuideSkip, m_bRunPointRecord, m_fRunPointRecordPrecision,
        m_bTestController, m_bProfilerTick, m_bEnableModuleLock, m_bEnableModuleLockLog, m_bEnableBuffFont,
        m_bShowSpatial, m_bShowNodeDebugFrame, m_bShowGridMap)

    static uint32_t logLevel() { return Read(&DebugConfig::m_LogLevel, 0xFFFFFFFF); }
    static bool bBatlleReport() { return Read(&DebugConfig::m_bBatlleReport, false); }
    static bool bSkillDebug() { return Read(&DebugConfig::m_bSkillDebug, false); }
    static bool bAIDebug() { return Read(&DebugConfig::m_bAIDebug, false); }
    static bool bDamageDebug() { return Read(&DebugConfig::m_bDamageDebug, false); }
    static bool eventDebug() { return Read(&DebugConfig::m_bEventDebug, false); }
    static bool lockDebug() { return Read(&DebugConfig::m_bLockDebug, false); }
    static bool bEnableGuide() { return Read(&DebugConfig::m_bEnableGuide, true); }
    static bool AutoAccountRegister() { return Read(&DebugConfig::m_bAutoAccountRegister, false); }
    static bool bGuideLogEnable() { return Read(&DebugConfig::m_bGuideLogEnable, false); }
    static bool bGuideGuidLog() { return Read(&DebugConfig::m_bGuideGuidLog, false); }
    static bool bIsShowLock() { return Read(&DebugConfig::m_bIsShowLock, true); }
    // The fallback is true although the field starts as false, so an asset with untouched values
    // turns this off.
    static bool bIsShowAdventureAnimation() { return Read(&DebugConfig::m_bIsShowAdventureAniamtion, true); }
    // As above, true without an asset and false with an untouched one.
    static bool bEnableGuideSkip() { return Read(&DebugConfig::m_bEnableGuideSkip, true); }
    static bool bRunPointRecord() { return Read(&DebugConfig::m_bRunPointRecord, false); }
    // Only the upper end is limited: 0.95 stays 0.95, and 1.5 becomes 1.
    static float fRunPointRecordPrecision() {
        return std::min(1.0f, Read(&DebugConfig::m_fRunPointRecordPrecision, 1));
    }
    static bool bTestController() { return Read(&DebugConfig::m_bTestController, false); }
    static bool bProfilerTick() { return Read(&DebugConfig::m_bProfilerTick, false); }
    // The reverse case: the field starts as true, but without an asset the lock is off.
    static bool bEnableModuleLock() { return Read(&DebugConfig::m_bEnableModuleLock, false); }
    static bool bEnableModuleLockLog() { return Read(&DebugConfig::m_bEnableModuleLockLog, false); }
    static bool bEnableBuffFont() { return Read(&DebugConfig::m_bEnableBuffFont, false); }
    static bool bShowSpatial() { return Read(&DebugConfig::m_bShowSpatial, false); }
    static bool bShowNodeDebugFrame() { return Read(&DebugConfig::m_bShowNodeDebugFrame, false); }
    static bool bShowGridMap() { return Read(&DebugConfig::m_bShowGridMap, false); }

    static void Update(); // Applies the AI log switch and the log level.
};

}
