#include "ui/panel/UISerialized.h"

namespace morvane {

REGISTER(UISerialized)

void UISerialized::OnSerialized() {
    for (auto& element : Elements)
        if (element) m_vFinder.try_emplace(element->Name(), element);
}

SceneObject* UISerialized::Find(const std::string& strName) {
    Serialized();
    auto found = m_vFinder.find(strName);
    return found == m_vFinder.end() ? nullptr : found->second.Get();
}

const UIEventData* UISerialized::GetEventData(UIEventType type) const {
    const auto index = static_cast<size_t>(type);
    return index < UIEventDatas.size() && UIEventDatas[index] ? &*UIEventDatas[index] : nullptr;
}

}
