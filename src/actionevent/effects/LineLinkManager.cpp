/*
 * Keeps effects stretched between two nodes, moving each link through two lists. AddLink requests
 * the effect and files the link as pending; OnSpawnLinkSign refuses it if a node has died
 * meanwhile, and OnSpawnLinkEffect moves it to m_vLinks once the instance is there. Update then
 * lets each link follow its nodes until IsOver, and destroys it. The request is the key that ties
 * a callback to its pending link.
 */
#include "actionevent/effects/LineLinkManager.h"

#include "engine/scene/Clock.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/instance/InstanceOperiaon.h"
#include "framework/module/AFrameworkModule.h"
#include "world/AWorldNode.h"

namespace morvane {

REGISTER(LineLinkManager)

bool LineLinkManager::LinkData::isValid() const { return pStart && pStart->IsAlive() && pEnd && pEnd->IsAlive(); }

bool LineLinkManager::LinkData::IsOver() const {
    // The validity check comes first because the distance below dereferences both nodes.
    if (!isValid() || breakTime <= 0) return true;
    // Both sides are squared, which saves a root: a break distance of 3 is kept as 9, so nodes 2
    // apart give 4 and end the link.
    return (pStart->GetPosition() - pEnd->GetPosition()).sqrMagnitude() <= breakDistance;
}

void LineLinkManager::LinkData::Follow() const {
    auto* chain = As<IChainLightning>(linkEffect);
    // An effect without this interface is not moved, but its link still ends by the same rules.
    if (!chain) return;

    const auto start = static_cast<Vector3>(pStart->GetPosition()), end = static_cast<Vector3>(pEnd->GetPosition());
    Transform* endTransform = pEnd->FindBindSlot(endSlot);
    chain->SetStart(start, pStart->FindBindSlot(startSlot));
    chain->SetEnd(end, endTransform);
}

void LineLinkManager::LinkData::Destroy() const {
    // A pending link has only a request and an arrived one has at most an effect, so one method
    // serves both lists.
    if (request) request->Earse();
    if (linkEffect) linkEffect->Destroy();
}

void LineLinkManager::OnDestroy() {
    // The list is emptied before the links are destroyed, so a callback set off by that does not
    // touch a list being walked.
    for (const LinkData& link : std::exchange(m_vPendingLinks, {})) link.Destroy();
    for (const LinkData& link : std::exchange(m_vLinks, {})) link.Destroy();
}

void LineLinkManager::AddLink(AWorldNode* pStart, AWorldNode* pEnd, const std::string& strLinkEffect,
    const std::string& strStartSlot, const std::string& strEndSlot, float breakDist, float breakTime) {
    if (!pStart || !pStart->IsAlive() || !pEnd || !pEnd->IsAlive() || strLinkEffect.empty()) return;

    // Clearing the file system drops requests without calling back.
    std::erase_if(m_vPendingLinks, [](const LinkData& link) { return !link.request; });
    // The order of the nodes counts: a link from A to B does not prevent one from B to A.
    auto isSamePair = [=](const LinkData& link) { return link.pStart.Get() == pStart && link.pEnd.Get() == pEnd; };
    if (std::ranges::any_of(m_vPendingLinks, isSamePair) || std::ranges::any_of(m_vLinks, isSamePair)) return;

    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(strLinkEffect, true);
    if (!request) return;

    request->OnSign = {this, &LineLinkManager::OnSpawnLinkSign};
    request->OnCallback = {this, &LineLinkManager::OnSpawnLinkEffect};
    request->SetByParent(ARootsHandler::ParticlesRoot());
    // Infinity stays infinite however much Update subtracts, so unlimited links need no special
    // case.
    const double time = breakTime > 0 ? breakTime : std::numeric_limits<double>::infinity();
    m_vPendingLinks.push_back({pStart, pEnd, strStartSlot, strEndSlot, breakDist * breakDist, time, request});
}

std::vector<LineLinkManager::LinkData>::iterator LineLinkManager::FindPending(const InstanceOperiaon& request) {
    return std::ranges::find_if(m_vPendingLinks, [&](const LinkData& link) { return link.request.Get() == &request; });
}

void LineLinkManager::OnSpawnLinkSign(InstanceOperiaon& request) {
    auto link = FindPending(request);
    const bool isKnown = link != m_vPendingLinks.end();
    request.SetUsed(isKnown && link->isValid());
    // Dropped at once, so that the same pair can be linked again.
    if (isKnown && !request.IsUsed()) m_vPendingLinks.erase(link);
}

void LineLinkManager::OnSpawnLinkEffect(InstanceOperiaon& request) {
    auto pending = FindPending(request);
    if (pending == m_vPendingLinks.end()) return;

    // Moved out first, since erasing invalidates the iterator. A failed spawn then leaves no
    // pending entry behind either.
    LinkData link = std::move(*pending);
    m_vPendingLinks.erase(pending);
    if (!request.GetAble()) return;

    link.request = nullptr;
    link.linkEffect = request.GetAble();
    link.linkEffect->RegisterCallback(this);
    m_vLinks.push_back(std::move(link));
}

// An effect that ends by itself may be handed to another owner.
void LineLinkManager::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (!IsGone(eType)) return;

    // The link itself stays until IsOver, without an effect, so its Destroy cannot hit an instance
    // that now serves someone else.
    for (LinkData& link : m_vLinks)
        if (link.linkEffect == pAble) link.linkEffect = nullptr;
}

// Links are only shown, so they go on in a logic lock. In a pause, they stand still with their actors.
void LineLinkManager::Update(float) {
    const bool isPaused = m_pFramework && m_pFramework->IsPause();
    const float passed = isPaused ? 0 : theClock.deltaTime;

    for (size_t i = 0; i < m_vLinks.size();) {
        if (!m_vLinks[i].IsOver()) {
            m_vLinks[i].breakTime -= passed;
            m_vLinks[i++].Follow();
            continue;
        }

        // Taken off the list before it is destroyed, because OnInstanceCallback walks m_vLinks.
        // The index stays, as the next link moves into this place.
        const LinkData link = std::move(m_vLinks[i]);
        m_vLinks.erase(m_vLinks.begin() + i);
        link.Destroy();
    }
}

}
