/*
 * Keeps a registry from numbers to live widgets, which the component's own lifecycle calls fill
 * and empty. Lookups return whichever widget registered last under a number.
 */
#include "ui/guide/GuideGuid.h"

#include "core/Logger.h"

namespace morvane::Guide {

REGISTER(GuideGuid)

void GuideGuid::Awake() { GuideGuidUtl::OnAdd(this); }
// Registers again after pooling, and lets the widget take its number back from another.
void GuideGuid::OnEnable() { GuideGuidUtl::OnAdd(this); }
void GuideGuid::OnPooled() { GuideGuidUtl::OnRemove(this); }
void GuideGuid::OnDestroy() { GuideGuidUtl::OnRemove(this); }

bool GuideGuidUtl::bGuideGuidLog = false;

static auto& GuideWidgets() {
    // Never destroyed, so widgets torn down at program exit can still reach it.
    static auto& widgets = *new std::unordered_map<int, Ref<GuideGuid>>;
    return widgets;
}

static void LogRegistration(const char* change, const GuideGuid& widget) {
    if (GuideGuidUtl::bGuideGuidLog) GuideGuidUtl::Log(change + std::to_string(widget.Guid) + ",组件:" + widget.Name());
}

void GuideGuidUtl::OnAdd(GuideGuid* guid) {
    if (!guid || guid->Guid == 0) return;

    GuideWidgets()[guid->Guid] = guid;
    LogRegistration("添加guid:", *guid);
}

void GuideGuidUtl::OnRemove(const GuideGuid* guid) {
    // A widget that was replaced must not remove its successor: if A and B share 7 and B
    // registered last, destroying A leaves B in place.
    if (!guid || FindGuide(guid->Guid) != guid) return;

    GuideWidgets().erase(guid->Guid);
    LogRegistration("移除guid:", *guid);
}

GuideGuid* GuideGuidUtl::FindGuide(int guid) {
    const auto found = GuideWidgets().find(guid);
    return found == GuideWidgets().end() ? nullptr : found->second.Get();
}

void GuideGuidUtl::Log(std::string_view text) {
    if (bGuideGuidLog) Logger::Warning("GuideLog: " + std::string(text));
}

}
