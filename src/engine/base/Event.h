#pragma once

#include "engine/base/Log.h"
#include "engine/base/Type.h"

#include <new>
#include <utility>
#include <vector>

namespace engine {

// Calls a listener. An exception is logged under the name of its class, and counts as the result false.
template<class I, class Visit> bool CallListener(Ref<I> listener, Visit&& visit) {
    try {
        if constexpr (std::is_same_v<std::invoke_result_t<Visit, I&>, bool>) return visit(*listener);
        else visit(*listener);
    } catch (const std::exception& error) { log::Failure(ClassName(listener.Get()), error); }
    return false;
}

// Base of the listener lists below. Listeners may be added and removed during a call: a removed or destroyed one is
// skipped, and an added one is called in the same pass, except by an Event. One that throws does not keep the others
// from being called. Calling does not allocate. An Entry must convert to false once its listener is gone.
template<class Entry> class CallList {
public:
    bool IsEmpty() const {
        for (const Entry& entry : entries)
            if (entry) return false;
        return true;
    }
    void Clear() {
        for (Entry& entry : entries) entry = {};
        Close();
    }

protected:
    // Calls `visit` for each entry until it returns true. Returns true if it stopped early. A listener may reallocate
    // the entries, so `visit` must not use its entry after calling one.
    template<class Visit> bool Walk(Visit visit) {
        struct Scope {
            CallList& list;
            explicit Scope(CallList& list) : list(list) { ++list.walks; }
            ~Scope() {
                --list.walks;
                if (list.hasGone) list.Close();
            }
        } scope(*this);

        for (size_t i = 0; i < entries.size(); ++i) {
            if (!entries[i]) hasGone = true;
            else if (visit(entries[i])) return true;
        }
        return false;
    }

    template<class Visit> void WalkAll(Visit visit) {
        Walk([&](const Entry& entry) {
            visit(entry);
            return false;
        });
    }

    // Erases dead entries. During a walk, this is deferred until the outermost walk ends.
    void Close() {
        hasGone = walks > 0;
        if (!hasGone) std::erase_if(entries, [](const Entry& entry) { return !entry; });
    }

    std::vector<Entry> entries;

private:
    int walks = 0; // nesting depth of the walks in progress
    bool hasGone = false;
};

// A function bound to an owner. It becomes empty when the owner is destroyed. What the function throws is logged under
// the name of the owner's class.
template<class... Args> class Callback {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}
    // `function` is a method of the owner, or a small lambda.
    template<class T, class F> Callback(T* owner, F function) : owner(owner) {
        if constexpr (std::is_member_function_pointer_v<F>)
            Keep<T>([owner, function](Args... args) { return (owner->*function)(std::forward<Args>(args)...); });
        else Keep<T>(function);
    }

    explicit operator bool() const { return static_cast<bool>(owner); }
    const Tracked* Owner() const { return owner.Get(); }
    bool HasLostOwner() const { return call && !owner; } // true if it was set and its owner has been destroyed
    // Does nothing if the owner is gone. Returns the function's result if that is a bool, else false.
    bool operator()(Args... args) const { return owner && call(owner, function, std::forward<Args>(args)...); }

private:
    template<class T, class F> void Keep(F f) {
        static_assert(sizeof(F) <= sizeof function && std::is_trivially_copyable_v<F>,
            "a listener captures at most `this` and two plain values");
        new (function) F(f);
        call = [](Ref<Tracked> owner, const void* function, Args... args) {
            const F f = *static_cast<const F*>(function); // a copy, because the call may replace or free this callback
            try {
                if constexpr (std::is_same_v<std::invoke_result_t<const F&, Args...>, bool>)
                    return f(std::forward<Args>(args)...);
                else f(std::forward<Args>(args)...);
            } catch (const std::exception& error) {
                log::Failure(ClassName(static_cast<const T*>(owner.Get())), error);
            }
            return false;
        };
    }

    Ref<Tracked> owner;
    bool (*call)(Ref<Tracked> owner, const void* function, Args... args) = nullptr;
    alignas(8) char function[24] = {}; // inline storage for the lambda or method pointer
};

// A multicast event:   Event<int> damaged;   damaged.Add(this, &Bar::Refresh);   damaged.Raise(5);
// A listener is removed by Remove, or automatically when its owner is destroyed.
template<class... Args> class Event : public CallList<Callback<Args...>> {
public:
    void Add(const Callback<Args...>& callback) { this->entries.push_back(callback); }
    template<class T, class F> void Add(T* owner, F function) { Add(Callback<Args...>(owner, function)); }
    void Remove(const Tracked* owner) {
        for (auto& entry : this->entries)
            if (entry.Owner() == owner) entry = nullptr;
        this->Close();
    }
    // Removes the listeners for whose owner `isGone` returns true.
    template<class Test> void RemoveIf(const Test& isGone) {
        for (auto& entry : this->entries)
            if (entry && isGone(*entry.Owner())) entry = nullptr;
        this->Close();
    }
    // A listener that is added meanwhile is first called the next time, so that a handler may bind its event again.
    void Raise(Args... args) {
        const auto count = std::ssize(this->entries);
        this->Walk([&](const Callback<Args...>& callback) {
            if (&callback - this->entries.data() >= count) return true;
            callback(args...);
            return false;
        });
    }
};

// Listeners that implement interface I, called in the order added:   inputs.Call(&IInput::OnTick, time);
template<class I> class Listeners : public CallList<Ref<I>> {
public:
    void Add(I* listener) {
        if (!Has(listener)) this->entries.push_back(listener);
    }
    void Remove(const I* listener) {
        for (auto& entry : this->entries)
            if (entry.Get() == listener) entry = nullptr;
        this->Close();
    }
    bool Has(const I* listener) const {
        for (auto& entry : this->entries)
            if (entry.Get() == listener) return true;
        return false;
    }
    template<class Method, class... Args> void Call(Method method, const Args&... args) {
        Each([&](I& listener) { (listener.*method)(args...); });
    }
    // Stops at the first listener that returns true. Returns false if none does.
    template<class Method, class... Args> bool FirstTrue(Method method, const Args&... args) {
        return this->Walk([&](const Ref<I>& listener) {
            return CallListener(listener, [&](I& target) { return (target.*method)(args...); });
        });
    }
    template<class Visit> void Each(Visit visit) {
        this->WalkAll([&](const Ref<I>& listener) { CallListener(listener, visit); });
    }
};

// Listeners by key, called in the order added. Add returns false and does nothing if the key is taken.
template<class Key, class I> class KeyedListeners {
    struct Entry {
        Key key{};
        Ref<I> listener;
        explicit operator bool() const { return static_cast<bool>(listener); }
    };
    struct List : CallList<Entry> {
        using CallList<Entry>::Walk;
        using CallList<Entry>::WalkAll;
        using CallList<Entry>::Close;
        using CallList<Entry>::entries;
    } list;

public:
    bool Add(const Key& key, I* listener) {
        if (Find(key)) return false;
        list.entries.push_back({key, listener});
        return true;
    }
    void Remove(const Key& key) {
        for (auto& entry : list.entries)
            if (entry.key == key) entry.listener = nullptr;
        list.Close();
    }
    I* Find(const Key& key) const {
        for (auto& entry : list.entries)
            if (entry.key == key && entry.listener) return entry.listener.Get();
        return nullptr;
    }
    template<class Method, class... Args> void Call(Method method, const Args&... args) {
        Each([&](I& listener) { (listener.*method)(args...); });
    }
    template<class Visit> void Each(Visit visit) {
        list.WalkAll([&](const Entry& entry) { CallListener(entry.listener, visit); });
    }
    template<class Visit> bool FirstTrue(Visit visit) {
        return list.Walk([&](const Entry& entry) { return CallListener(entry.listener, visit); });
    }
    void Clear() { list.Clear(); }
};

}
