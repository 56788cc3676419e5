#pragma once

#include "actionevent/effects/LineLinkManager.h"
#include "engine/effects/LineRenderer.h"
#include "framework/instance/FollowedTransform.h"

namespace morvane {

// A pooled bolt of lightning between two points. It takes a new random shape in every frame, unless the time scale is 0
// or its ends are at most 1 apart. The line runs from the end given to SetEnd to the one given to SetStart.
class ChainLightning : public AInstanceAble, public IChainLightning {
    TYPE(ChainLightning, AInstanceAble)
public:
    static constexpr int MostHalvings = 12;

    float lineSize = 0.1f; // the width, before the object's scale
    // The middle is displaced by up to half of `displacement` on each axis, the middles of both halves by half as much,
    // and so on while the displacement is at least `detail`. Unless 0 < detail < displacement, the line is straight.
    float detail = 1, displacement = 15;
    std::vector<Ref<ChainLightning>> childChains; // bolts that share this one's ends
    Ref<LineRenderer> m_lineRender;               // if null, that of the object
    FIELDS(lineSize, detail, displacement, childChains, m_lineRender)

    // An end lies at the position, or follows the transform. If that goes, the end stays at its last place.
    void SetStart(const Vector3& position, Transform* slot) override;
    void SetEnd(const Vector3& position, Transform* slot) override;

    void Awake() override;
    void Update() override;
    void OnRecyle() override;

private:
    struct End {
        Vector3 position;
        FollowedTransform slot;

        void Set(const Vector3& newPosition, Transform* newSlot);
        const Vector3& Follow();
    };

    template<class Action> void ForChildren(const Action& action);
    void Collect(Vector3 from, const Vector3& to, float spread, int halvings);
    void RestoreLine();

    End m_target, m_start;
    std::vector<Vector3> m_AuthoredPositions;
    float m_fAuthoredWidth = 0;
    bool m_bForwarding = false;
};

}
