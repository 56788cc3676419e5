#pragma once

#include "core/Engine.h"
#include "engine/scene/Component.h"

namespace morvane::Guide {

// The number by which guides name a widget. It is registered from waking to destruction, also while it is hidden, but
// not while it is idle in a pool.
class GuideGuid : public Component {
    TYPE(GuideGuid, Component)
public:
    int Guid = 0;              // 0 registers nothing.
    bool ConvertUIPos = false; // For the scripts.

    void Awake() override;
    void OnEnable() override;
    void OnPooled() override;
    void OnDestroy() override;

    FIELDS(Guid, ConvertUIPos)
};

// The registry of widgets. Of two with the same number, the one enabled last counts.
class GuideGuidUtl {
public:
    GuideGuidUtl() = delete;

    static bool bGuideGuidLog;

    static void OnAdd(GuideGuid* guid);
    static void OnRemove(const GuideGuid* guid);
    static GuideGuid* FindGuide(int guid); // Returns null for an unknown number.
    static void Log(std::string_view text);
};

}
