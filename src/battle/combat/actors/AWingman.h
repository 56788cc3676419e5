#pragma once

#include "battle/combat/actors/APlayer.h"
#include "framework/data/BaseData.h"

#include <span>

namespace morvane {

// A team's supporting character, or its artifact.
class AWingman : public APlayer {
    TYPE(AWingman, APlayer)
public:
    BaseData* GetExternData() const { return m_pExternData.Get(); }
    void SetExternData(BaseData* data);

    // How many power skills of each element, from Water on, its team must use to set off its own. Empty for none.
    virtual std::span<const uint32_t> GetTriggerSkillNeedElements() const { return {}; }

protected:
    void InnerCreated() override;
    virtual void OnExternDataDirty(BaseData* /*data*/) {}

private:
    Ref<BaseData> m_pExternData;
};

}
