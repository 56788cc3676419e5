#pragma once

#include "actionevent/BaseEventParameter.h"
#include "core/FVector.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

class AWorldNode;

// Scales world nodes along curves of factors, by the framework's run time.
class ObjScaleController : public AModule, public IUpdate {
    TYPE(ObjScaleController, AModule)
public:
    void Awake() override {}
    void OnDestroy() override { m_vScalers.clear(); } // leaves the nodes as they are
    void Update(float fFrame) override;

    // Does nothing if the node is being scaled already. With `bUseEnd` it keeps the last scale, else it gets its own
    // back.
    void Add(AWorldNode* pNode, const SharedCurve& curve, bool bUseEnd);
    void Clear(); // ends all scalings now

private:
    struct Scaler {
        Ref<AWorldNode> pNode;
        SharedCurve curve;
        bool bUseEnd;
        int64_t time, duration; // milliseconds
        FVector3 backupScale;   // the node's own scale
        FVector3 shownScale;    // what the last step has left on the node

        void TakeOwnScale();
        void End();
    };

    std::vector<Scaler> m_vScalers;
};

}
