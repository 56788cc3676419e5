/*
 * Moves objects to another render layer for a limited time by registering them with the shared
 * RootsLayerer. A record with a root name selects transforms by that name, and its actor flags
 * then play no part. Without a name, the flags choose among the locked targets, friends, enemies
 * and the actor itself; a trigger without an actor uses its own object.
 */
#include "actionevent/RenderEvents.h"
#include "actionevent/RootsLayerer.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/ActorWalk.h"
#include "core/BaseUtil.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "framework/module/AFramework.h"

namespace morvane {

// `rootName` is "root" for a registered transform, "root/child" for its descendants of that name, or "root/*part" for
// those whose name contains the part, including objects spawned later.
static void OverrideNamedLayers(AFramework& framework, RootsLayerer& layerer, const RenderLayerEventParameter& param) {
    const int layer = static_cast<int>(param.layerFlag);
    const std::string_view path = param.rootName;
    const size_t slash = path.find('/');
    // Without a slash, or with one in front, the whole text is looked up as a single registered
    // name.
    if (slash == 0 || slash == path.npos) {
        if (Transform* target = DyncmicTransformCollects::FindTransformByName(path))
            layerer.Add(&target->Owner(), layer, param.keepTime);
        return;
    }

    std::string_view child = path.substr(slash + 1);
    const bool isPart = child.starts_with('*');
    if (isPart) child.remove_prefix(1);
    if (child.empty()) return;

    if (const Transform* root = DyncmicTransformCollects::FindTransformByName(path.substr(0, slash))) {
        // Borrowed from the framework's shared parameters, so it is cleared before use and again
        // afterwards.
        std::vector<Transform*>& found = framework.shareParams().catchTransforms;
        found.clear();
        BaseUtil::CollectSubTransform(root, child, found, !isPart);
        for (Transform* target : found) layerer.Add(&target->Owner(), layer, param.keepTime);
        found.clear();
    }
    // This happens even if the root was not found. The rule is given the name part without the
    // root.
    if (isPart) layerer.AddFuzzyMatchLayer(std::string(child), param.keepTime, layer);
}

void AEventSystemTrigger::OnRenderLayer(const RenderLayerEventParameter& param) {
    auto* framework = As<AFramework>(m_pFramework);
    RootsLayerer* layerer = RootsLayerer::GetInstance();
    // A keep time that is not positive drops the whole event, including its request to clear.
    if (!framework || !layerer || !(param.keepTime > 0)) return;

    // Clearing comes first, so one event can drop the earlier overrides and add its own.
    if (param.clear) layerer->Clear();
    if (!param.rootName.empty()) return OverrideNamedLayers(*framework, *layerer, param);

    const int layer = static_cast<int>(param.layerFlag);
    const Ref<Actor> self = GetTriggerActor();
    if (!self)
        return layerer->Add(pInstnaceAble ? pInstnaceAble->GetObject() : pGameObject.Get(), layer, param.keepTime);

    auto move = [&](AWorldNode& node) {
        if (node.IsObjected()) layerer->Add(node.GetObjectAble()->GetObject(), layer, param.keepTime, &node);
    };
    auto reaches = [&](RenderLayerEventParameter::EApplayFlag flag) { return (param.applayFlag & flag) != 0; };
    using enum RenderLayerEventParameter::EApplayFlag;

    if (reaches(LockedTargets)) ForEachLockTarget(true, move);
    if (self) ForEachOtherActor(*self, reaches(Friend), reaches(Enemy), move);
    if (self && reaches(MySelf)) move(*self);
}

}
