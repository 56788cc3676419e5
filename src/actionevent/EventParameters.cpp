/*
 * Gives event records the behaviour that their field lists cannot express: copies that merge
 * nested data, random lane choice, collecting names to preload, and values derived after loading.
 * The two merging copies share one helper, as do the two lane draws. Empty names never enter a
 * preload collection.
 */
#include "actionevent/ActionControlEvents.h"
#include "actionevent/CameraEvents.h"
#include "actionevent/EffectEvents.h"
#include "actionevent/MoveEvents.h"
#include "actionevent/ProjectileEvents.h"
#include "actionevent/RecordBytes.h"
#include "actionevent/RenderEvents.h"
#include "actionevent/SkillEvents.h"
#include "actionevent/TriggerEvents.h"
#include "framework/module/AFramework.h"

namespace morvane {

// For events whose data has a Copy of its own, which merges instead of replacing.
template<class Data> static bool CopyMerging(BaseEventParameter& event, Data& data, const BaseEventParameter* from) {
    // The base copy overwrites `data` with the source's, so the current value is saved first and
    // the source's is then merged into it. The call names the base class because a virtual call
    // would come back here without end.
    Data merged = data;
    if (!event.BaseEventParameter::Copy(from)) return false;
    merged.Copy(data);
    data = std::move(merged);
    return true;
}
bool ActionStatePropertyEventParameter::Copy(const BaseEventParameter* from) {
    return CopyMerging(*this, property, from);
}
bool SpawnSplineEventParameter::Copy(const BaseEventParameter* from) { return CopyMerging(*this, spawnData, from); }

// Tries the allowed lanes in order, each with an even chance; the last one is the fallback.
static int16_t DrawLane(AFramework& framework, uint8_t lanes) {
    // With all three lanes allowed (mask 7), lane -1 comes up half the time, lanes 0 and 1 a
    // quarter each. Mask 4 always gives lane 1, and mask 0 leaves 255.
    int16_t lane = 255;
    for (int i = 0; i < 3; ++i) {
        if (!(lanes & 1 << i)) continue;
        lane = static_cast<int16_t>(i - 1);
        if (framework.CheckerRandom(0.5f)) break;
    }
    return lane;
}
int16_t ProjectileEventParameter::GetTargetRode(AFramework* pFramework) const {
    return DrawLane(*pFramework, targetPosRandomRode);
}
int16_t SummonEventParameter::GetTargetRode(AFramework* pFramework) const {
    return DrawLane(*pFramework, targetPosRandomRode);
}

void CurveData::Read(BinaryUtil& reader) { ReadBytes(reader, RecordForm::Event, *this); }

static void AddFile(const std::string& file, std::vector<std::string>& vFiles) {
    if (!file.empty()) vFiles.push_back(file);
}

void ParticleEventParameter::CollectPreload(
    AFramework*, std::vector<std::string>& vFiles, std::set<std::string>& /*vAssets*/) {
    AddFile(partile, vFiles);
}
void InstanceEventParameter::CollectPreload(
    AFramework*, std::vector<std::string>& vFiles, std::set<std::string>& /*vAssets*/) {
    AddFile(strFile, vFiles);
}
void LineLinkEventParameter::CollectPreload(
    AFramework*, std::vector<std::string>& vFiles, std::set<std::string>& /*vAssets*/) {
    AddFile(linkEffect, vFiles);
}
void SoundEventParameter::CollectPreload(
    AFramework*, std::vector<std::string>& /*vFiles*/, std::set<std::string>& vAssets) {
    if (!strFile.empty() && !strFile.starts_with("event:/")) vAssets.insert(strFile);
}

void PostRenderEventParameter::FillParams() {
    // Text that does not parse as a colour gives Clear. Other post types leave the colour as it
    // was.
    if (postType == EType::ScreenFade) m_FadeColor = Color::FromHtml("#" + fadeParam).value_or(Color::Clear);
}

}
