/*
 * Stores the port values and argument lists of an AI processor and puts aside what a run replaces.
 * SetPort and Fill stamp each entry they write with the current run's id. The stamp of the entry
 * about to be overwritten decides whether it goes to replacedPorts or replacedLists first. Without
 * a run, nothing is put aside.
 */
#include "ai/AIArguments.h"

#include "ai/AIRun.h"
#include "ai/AISystem.h"

namespace morvane {

void AIArguments::Clear() {
    for (auto& [owner, list] : lists) Free(std::move(list));
    lists.Clear();
    ports.Clear();
    replacedLists.clear();
    replacedPorts.clear();
}

void AIArguments::SetPort(const IPort* port, int value, int slot) {
    PortValue& stored = ports[port];
    // The old value must be copied before the stamp and the slot change below.
    if (run && run->IsInside(stored.run)) replacedPorts.emplace_back(port, stored);
    if (run) stored.run = run->id;
    (slot ? stored.slot1 : stored.slot0) = value;
}

void AIArguments::Fill(const IRuntime* owner, std::span<const int> values) {
    // Moving the list out leaves a null entry, which ListOf then fills with another list, so the
    // one put aside isn't overwritten.
    if (List* stored = run ? lists.Find(owner) : nullptr; stored && *stored && run->IsInside((*stored)->run))
        replacedLists.emplace_back(owner, std::move(*stored));

    RuntimeValues& list = ListOf(owner);
    list.values.assign(values.begin(), values.end());
    list.varBinds.clear();
    list.given = static_cast<int>(values.size());
    list.run = run ? run->id : 0;
}

RuntimeValues& AIArguments::ListOf(const IRuntime* owner) {
    List& list = lists[owner];
    if (!list) list = system ? system->MallocRunValues() : std::make_unique<RuntimeValues>();
    return *list;
}

RuntimeValues* AIArguments::FindList(const IRuntime* owner) const {
    const List* list = lists.Find(owner);
    return list ? list->get() : nullptr;
}

void AIArguments::Free(List list) {
    if (system) system->FreeRunValues(std::move(list));
}

}
