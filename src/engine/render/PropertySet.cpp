/*
 * Turns shader property names into small consecutive numbers and stores values under them in a
 * flat list, where setting an id again overwrites its entry.
 */
#include "engine/render/PropertySet.h"

#include <deque>
#include <unordered_map>

namespace engine {

static auto& ShaderNames() {
    // Never freed, so static objects can still use names during program exit.
    struct State {
        std::deque<std::string> names{""}; // indexed by id; a deque keeps the strings at fixed addresses
        std::unordered_map<std::string_view, int> numbers{{"", 0}};
    };
    static auto& state = *new State;
    return state;
}

ShaderId::ShaderId(std::string_view name) {
    auto& [names, numbers] = ShaderNames();
    auto found = numbers.find(name);
    // The map's size is the next free deque index: the first real name gets 1. The key must view
    // the deque's string, because the caller's may not last.
    if (found == numbers.end())
        found = numbers.emplace(names.emplace_back(name), static_cast<int>(numbers.size())).first;
    number = found->second;
}

const std::string& ShaderId::Name() const { return ShaderNames().names[static_cast<size_t>(number)]; }

const ShaderValue* PropertySet::Find(ShaderId id) const {
    for (const Entry& entry : entries)
        if (entry.id == id) return &entry.value;
    return nullptr;
}

ShaderValue& PropertySet::Place(ShaderId id) {
    // The returned reference holds only until another entry is added, which may move the vector.
    const ShaderValue* held = Find(id);
    return held ? const_cast<ShaderValue&>(*held) : entries.emplace_back(Entry{id, {}}).value;
}

void PropertySet::Set(const PropertySet& others) {
    for (const Entry& entry : others) Set(entry.id, entry.value);
}

}
