#pragma once

#include "engine/base/Hash.h"

#include <bit>
#include <cstdint>
#include <functional>
#include <type_traits>
#include <utility>
#include <vector>

namespace engine {

// Base of OrderedSet and OrderedMap. Items are stored in a vector in insertion order; large tables add a hash index.
template<class Key, class Item> class OrderedTable {
public:
    bool IsEmpty() const { return items.empty(); }
    size_t Count() const { return items.size(); }
    bool Has(const Key& key) const { return PlaceOf(key) < items.size(); }
    // Takes linear time, because the later items move.
    bool Remove(const Key& key) {
        const auto place = static_cast<uint32_t>(PlaceOf(key)); // 32 bits like the entries, for a fast loop below
        if (place == items.size()) return false;

        if (!index.empty()) FreeSlot(SlotOf(key));
        [[maybe_unused]] const Item removed = std::move(items[place]); // destroyed last, as that may change the map
        items.erase(items.begin() + place);
        for (uint32_t& entry : index) entry -= entry > place;
        if (items.size() * 12 < index.size()) BuildIndex(); // a quarter of the size is enough
        return true;
    }
    void Clear() {
        items.clear();
        index.clear();
    }

    auto begin() const { return items.begin(); }
    auto end() const { return items.end(); }

protected:
    static const Key& KeyOf(const Item& item) {
        if constexpr (std::is_same_v<Key, Item>) return item;
        else return item.first;
    }
    size_t PlaceOf(const Key& key) const {
        if (!index.empty()) {
            uint32_t entry = index[SlotOf(key)];
            return entry ? entry - 1 : items.size();
        }
        size_t place = 0;
        while (place < items.size() && !(KeyOf(items[place]) == key)) ++place;
        return place;
    }
    // The key must not be in the table yet.
    Item& Append(Item item) {
        items.push_back(std::move(item));
        if (items.size() * 2 > index.size()) BuildIndex();
        else index[SlotOf(KeyOf(items.back()))] = static_cast<uint32_t>(items.size());
        return items.back();
    }

    std::vector<Item> items;

private:
    static constexpr size_t Few = 16; // up to this size, a linear search is faster than the index

    static size_t Hash(const Key& key) {
        size_t hash;
        if constexpr (std::is_default_constructible_v<std::hash<Key>>) hash = std::hash<Key>()(key);
        else {
            static_assert(std::has_unique_object_representations_v<Key>, "give std::hash a form for this key");
            hash = HashName({reinterpret_cast<const char*>(&key), sizeof key});
        }
        return hash * 0x9E3779B97F4A7C15ull >> 32;
    }
    // Returns the index slot that holds the key, or the free slot where it belongs.
    size_t SlotOf(const Key& key) const {
        size_t slot = Hash(key) & (index.size() - 1);
        while (index[slot] && !(KeyOf(items[index[slot] - 1]) == key)) slot = (slot + 1) & (index.size() - 1);
        return slot;
    }
    // Moves later entries into the gap, unless a search for them starts behind it.
    void FreeSlot(size_t gap) {
        const size_t mask = index.size() - 1;
        for (size_t slot = (gap + 1) & mask; index[slot]; slot = (slot + 1) & mask) {
            const size_t start = Hash(KeyOf(items[index[slot] - 1])) & mask;
            if (((slot - start) & mask) < ((slot - gap) & mask)) continue;
            index[gap] = index[slot];
            gap = slot;
        }
        index[gap] = 0;
    }
    void BuildIndex() {
        index.clear();
        if (items.size() <= Few) return;
        index.resize(std::bit_ceil(items.size() * 3), 0);
        for (size_t i = 0; i < items.size(); ++i) index[SlotOf(KeyOf(items[i]))] = static_cast<uint32_t>(i + 1);
    }

    std::vector<uint32_t> index; // item position + 1, or 0 if free; the size is a power of two
};

// A set that iterates in insertion order, so that results never depend on hashes or addresses. Clear keeps the
// allocated memory.
template<class Key> class OrderedSet : public OrderedTable<Key, Key> {
public:
    bool Add(Key key) { // returns false if the key is already present
        if (this->Has(key)) return false;
        this->Append(std::move(key));
        return true;
    }
};

// A set as a field of a record. It is stored like a list, and reading it keeps only the first of equal elements.
template<class T> struct ListSet : std::vector<T> {
    using std::vector<T>::vector;

    void RemoveDuplicates() {
        OrderedSet<T> unique;
        for (const T& element : *this) unique.Add(element);
        this->assign(unique.begin(), unique.end());
    }
};

// A map that iterates in insertion order:   for (auto& [name, count] : counts) ...
template<class Key, class Value> class OrderedMap : public OrderedTable<Key, std::pair<Key, Value>> {
public:
    using OrderedTable<Key, std::pair<Key, Value>>::begin;
    using OrderedTable<Key, std::pair<Key, Value>>::end;
    auto begin() { return this->items.begin(); } // callers may change values, but not keys
    auto end() { return this->items.end(); }

    // For a map of pointers: returns the stored pointer, or null if there is no such key.
    Value FindOrNull(const Key& key) const {
        const Value* found = Find(key);
        return found ? *found : nullptr;
    }
    Value* Find(const Key& key) {
        size_t place = this->PlaceOf(key);
        return place < this->items.size() ? &this->items[place].second : nullptr;
    }
    const Value* Find(const Key& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    Value& operator[](const Key& key) {
        Value* value = Find(key);
        return value ? *value : this->Append({key, Value()}).second;
    }
    bool Add(const Key& key, Value value) { // returns false if the key is already present
        if (this->Has(key)) return false;
        this->Append({key, std::move(value)});
        return true;
    }
};

}
