/*
 * Collects a matrix for each actor that needs a foot shadow in Update, and draws them together in
 * Excude. Both work on m_arrNodes, where only the first m_nShadowCnt entries belong to the current
 * frame. Update resets that count before its early return, so nothing is left to draw when the
 * shadows are not wanted.
 */
#include "render/terrain/TerrainFootShadows.h"

#include "actor/Actor.h"
#include "config/settings/GlobalDefaultResources.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"
#include "framework/module/AFramework.h"
#include "framework/module/ModuleManager.h"
#include "world/World.h"

namespace morvane {

REGISTER(TerrainFootShadows)

void TerrainFootShadows::Awake() {
    // The actor's scale and shadow scale also multiply this height: at a total of 1.2 the quad
    // lies 0.06 above the ground point.
    constexpr float Lift = 0.05f;
    m_pFootMesh = &Mesh::Make("foot shadow",
        {{-0.5f, Lift, -0.5f}, {-0.5f, Lift, 0.5f}, {0.5f, Lift, 0.5f}, {0.5f, Lift, -0.5f}}, {0, 1, 2, 0, 2, 3});
    m_pFootMesh->uvs[0] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
}

void TerrainFootShadows::Destroy() {
    DestroyNow(m_pFootMesh.Get());
    APostLogic::Destroy();
}

static bool HasFootShadow(const Actor& actor) {
    const EActorType kind = actor.GetActorType();
    return actor.IsAlive() && actor.IsVisible() && (kind == EActorType::Player || kind == EActorType::Monster);
}

void TerrainFootShadows::Update(float) {
    constexpr int ShadowMaterial = 5;
    constexpr size_t FirstCapacity = 10;
    m_nShadowCnt = 0;

    if (!m_pFootShadaw) m_pFootShadaw = GlobalDefaultResources::GetDefaultMaterial(ShadowMaterial);
    auto* framework = ModuleManager::GetMainFramework<AFramework>();
    const World* world = framework ? framework->world() : nullptr;
    if (AURPPostWorker::IsEnabledPass(EPostPassType::PlaneShadow) || !m_pFootShadaw || !world) return;

    // The size follows the highest count seen so far. With 25 actors in the first frame, 10 get a
    // shadow and the next frame has room for all 25. The upper limit keeps the list within one
    // instanced draw.
    m_arrNodes.resize(std::clamp(m_nNodeCount, FirstCapacity, CommandBuffer::MostInstances));
    size_t count = 0;
    for (AWorldNode* node = world->GetRootNode(); node; node = node->GetNext()) {
        const Actor* actor = As<Actor>(node);
        if (!actor || !HasFootShadow(*actor)) continue;

        if (m_nShadowCnt < m_arrNodes.size()) AddShadow(*actor);
        // Actors without room are counted too, or the list would never grow.
        ++count;
    }
    m_nNodeCount = std::max(count, m_nNodeCount);
}

// With a fixed step below 0.02 s, a shadow trails behind its actor.
void TerrainFootShadows::AddShadow(const Actor& actor) {
    constexpr float FollowRate = 50, LeastScale = 1.2f;
    Matrix4x4& place = m_arrNodes[m_nShadowCnt++];

    // The entry's own matrix supplies the previous position. A fixed step of 0.02 s gives a factor
    // of 1, which puts the shadow right at the ground point; 0.01 s covers half the way.
    const Vector3 position = Lerp(
        Xyz(place.Column(3)), static_cast<Vector3>(actor.GetTerrain()), Clamp01(theClock.fixedDeltaTime * FollowRate));
    place = Matrix4x4::TRS(position, Quaternion::Euler(static_cast<Vector3>(actor.GetEulerAngle())),
        static_cast<Vector3>(actor.GetScale()) * std::max(actor.GetFootShadowScale(), LeastScale));
}

void TerrainFootShadows::Excude(APostRenderPass&, CommandBuffer&, RenderContext& context, const RenderingData&) {
    if (m_nShadowCnt == 0 || !m_pFootShadaw || !m_pFootMesh) return;

    // Without this, the draws of earlier frames would run again.
    m_cmdBuff.Clear();
    m_cmdBuff.DrawMeshInstanced(*m_pFootMesh, 0, *m_pFootShadaw, 0, {m_arrNodes.data(), m_nShadowCnt});
    context.ExecuteCommandBuffer(m_cmdBuff);
}

}
