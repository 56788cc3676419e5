#pragma once

#include "core/Engine.h"
#include "engine/scene/Component.h"

namespace morvane {

// Links all components of class T that have woken and are not destroyed, so that a manager can walk them without
// searching the scene:
//
//     class Torch : public LinkListBehaviour<Torch> { TYPE(Torch, Component) };
//     for (Torch* torch = Torch::Header(); torch; torch = torch->Next()) ...
template<class T> class LinkListBehaviour : public Component {
public:
    ~LinkListBehaviour() override { LinkListBehaviour::Remove(); } // one that never woke gets no OnDestroy

    static T* Header() { return static_cast<T*>(ms_Header); }
    static T* Tailer() { return static_cast<T*>(ms_Tailer); }
    T* Prev() const { return static_cast<T*>(m_Prev); }
    T* Next() const { return static_cast<T*>(m_Next); }
    bool IsInList() const { return m_IsInList; }

    virtual void Insert() {
        if (m_IsInList) return;

        m_Prev = ms_Tailer;
        (m_Prev ? m_Prev->m_Next : ms_Header) = this;
        ms_Tailer = this;
        m_IsInList = true;
    }

    virtual void Remove() {
        if (!m_IsInList) return;

        (m_Prev ? m_Prev->m_Next : ms_Header) = m_Next;
        (m_Next ? m_Next->m_Prev : ms_Tailer) = m_Prev;
        m_Prev = m_Next = nullptr;
        m_IsInList = false;
    }

    void Awake() override { Insert(); }
    void OnDestroy() override { Remove(); }

private:
    static inline LinkListBehaviour* ms_Header = nullptr;
    static inline LinkListBehaviour* ms_Tailer = nullptr;
    LinkListBehaviour* m_Prev = nullptr;
    LinkListBehaviour* m_Next = nullptr;
    bool m_IsInList = false;
};

}
