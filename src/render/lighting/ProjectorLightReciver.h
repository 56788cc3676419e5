#pragma once

#include "core/Engine.h"
#include "engine/render/Renderer.h"
#include "framework/instance/BorrowedValues.h"

namespace morvane {

// Fades the _ProjectorColor of its object's renderers to the colour of the ProjectorLight zone that it stands in, and
// back to white outside. It looks for zones about once a second, and only while the main camera sees it.
class ProjectorLightReciver : public Component {
    TYPE(ProjectorLightReciver, Component)
public:
    static inline float fProjectorLightCheckGap = 1; // seconds between scans

    bool bUsedBlock = true; // false writes into the shared materials instead of property blocks, until it ends
    float fLerpSpeed = 10;  // 0 or less jumps

    void Awake() override; // disables the component if no material has the property
    void OnPooled() override;
    void OnDestroy() override { m_Borrowed.Return(); }
    void Update() override;

    FIELDS(bUsedBlock, fLerpSpeed)

private:
    void Scan();
    void Fade();
    bool HasLostTint() const;

    std::vector<Ref<Renderer>> m_pRenders;
    BorrowedValues m_Borrowed;
    double m_fProjectorLastTime = 0;
    bool m_bReciver = false, m_bProjectoring = false, m_bDirtyColor = false;
    Color m_Color = Color::White, m_ToColor = Color::White;
};

}
