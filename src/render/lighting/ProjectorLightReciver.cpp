/*
 * Tints renderers in two stages. At intervals, Scan looks up the colour at the object's position
 * and sets it as the target; Fade then moves the current colour there frame by frame until the
 * dirty flag clears. Awake collects the renderers both stages work on.
 */
#include "render/lighting/ProjectorLightReciver.h"

#include "core/BaseUtil.h"
#include "engine/scene/Clock.h"
#include "engine/scene/SceneObject.h"
#include "framework/instance/MaterailBlockUtil.h"
#include "render/camera/CameraKit.h"
#include "render/lighting/ProjectorLight.h"

namespace morvane {

REGISTER(ProjectorLightReciver)

static constexpr float TintTolerance = 0.01f;

void ProjectorLightReciver::Awake() {
    for (Renderer* renderer : Owner().GetAllInChildren<Renderer>()) {
        m_pRenders.push_back(renderer);
        const Material* material = renderer->SharedMaterial();
        // One material with the property is enough to keep the component enabled.
        m_bReciver |= material && material->HasProperty(MaterailBlockUtil::ProjectorColorID());
    }
    if (!m_bReciver) SetEnabled(false);
}

void ProjectorLightReciver::OnPooled() {
    m_Borrowed.Return();
    m_Color = m_ToColor = Color::White;
    m_bProjectoring = m_bDirtyColor = false;
}

void ProjectorLightReciver::Update() {
    if (!m_bReciver) return;

    if (theClock.time - m_fProjectorLastTime > fProjectorLightCheckGap) {
        // Set even when the object is out of view, so an object that comes into view may wait up
        // to one more interval for its scan.
        m_fProjectorLastTime = theClock.time;
        if (IntersetionUtil::PositionInView(CameraKit::MainCameraCulling(), GetTransform().Position())) Scan();
    }
    if (m_bDirtyColor) Fade();
}

// The pool empties the property blocks of an instance that it reuses.
bool ProjectorLightReciver::HasLostTint() const {
    return bUsedBlock && std::ranges::any_of(m_pRenders, [](const Ref<Renderer>& renderer) {
        return renderer && !renderer->PropertyBlock().Find(MaterailBlockUtil::ProjectorColorID());
    });
}

void ProjectorLightReciver::Scan() {
    // Without the block's value the tint is gone, so the fade has to restart from white. Otherwise
    // m_Color would still match the scanned colour and nothing would be written.
    if (HasLostTint()) m_Color = Color::White;

    Color scanned;
    const bool isFound = ProjectorLightCatch::ScanProjector(GetTransform().Position(), scanned);
    if (isFound == m_bProjectoring && BaseUtil::Equal(m_Color, scanned, TintTolerance)) return;

    m_bProjectoring = isFound;
    m_ToColor = scanned;
    m_bDirtyColor = true;
}

void ProjectorLightReciver::Fade() {
    // At 0.02 seconds per frame and speed 10, each frame covers a fifth of the remaining distance.
    // The clamp keeps a long frame from overshooting.
    m_Color = fLerpSpeed > 0 ? Lerp(m_Color, m_ToColor, Clamp01(theClock.deltaTime * fLerpSpeed)) : m_ToColor;
    const int slot = bUsedBlock ? Renderer::WholeRenderer : 0;
    if (!bUsedBlock) m_Borrowed.Borrow(m_pRenders, MaterailBlockUtil::ProjectorColorID(), slot);
    MaterailBlockUtil::SetRendersColor(m_pRenders, "_ProjectorColor", m_Color, bUsedBlock, true, slot);
    m_bDirtyColor = !BaseUtil::Equal(m_Color, m_ToColor, TintTolerance);
}

}
