#pragma once

#include "battle/combat/links/LinkNode.h"

namespace morvane {

// The links from one actor to other nodes, drawn as a star. The owner sets it up, and updates it in every frame:
//
//     links.SetEffectParam(lineFile, markerFile, "F_chest01", "Root");     // first, as AddLink requests the line
//     links.SetDuration(5);
//     links.AddLink(guard, EBuffEffectBit::Count);
class LinkerNodes : public LinkList {
    TYPE(LinkerNodes, LinkList)
public:
    ~LinkerNodes() override { Clear(); }
    void Clear();
    void Destroy() override { Clear(); }
    bool IsValid() const { return m_fDuration > 0 && !m_vLinkers.empty(); }

    void SetDuration(float fDuration) { m_fDuration = fDuration; } // seconds
    void SetUserData(const UserData& userData) { m_UserData = userData; }
    // Returns the object as a T (or null), or a copy of the record (or a default T).
    template<class T> auto GetUserData() const {
        if constexpr (std::derived_from<T, Object>) return m_UserData.As<T>();
        else return m_UserData.GetOr<T>();
    }

    // An empty `standEffect` keeps the owner's marker.
    void SetEffectParam(const std::string& linkEffect, const std::string& standEffect,
        const std::string& linkEffectSlot, const std::string& standEffectSlot);
    // Returns whether the node is linked now. It stays while it has the effect `validCheckBuff`, unless that is Count.
    bool AddLink(AWorldNode* pNode, EBuffEffectBit validCheckBuff);
    void Update(AWorldNode* pOwner, float fFrame);

private:
    bool WantsEffects() const override { return m_fDuration > 0; }

    float m_fDuration = 0;
    UserData m_UserData;
    std::string m_strLinkEffect, m_strLinkEffectSlot, m_strStandEffect, m_strStandEffectSlot;
};

}
