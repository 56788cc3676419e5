/*
 * Layers running effects over a component's own values without changing those. ShowEffect stores a
 * change, SeenValue combines the newest one with the own value, and EndEffect removes it again.
 * Moves are listed without a change, since they write the own value themselves. LeaveValue makes
 * an effect's result the own value and remembers the one from before it, which ValueBeforeEffects
 * recovers.
 */
#include "engine/scene/EffectLayer.h"

#include "engine/base/Assign.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <vector>

namespace engine {

struct EffectLayer::Content {
    struct Running {
        EffectKind kind;
        // HasEffectFor reads through this pointer, so a source must stay alive until EndEffect has
        // removed its entry.
        const EffectSource* effect;
        std::optional<Vector4> change; // none if it sets the own value
    };
    struct Left : LeftValue { // by effects that have ended
        EffectKind kind;
        const void* object;
    };
    std::vector<Running> running; // the one that began last is at the end
    std::vector<Left> left;       // at most one of each kind for an object
    bool isHidden = false;

    auto Find(EffectKind kind, const EffectSource& effect) {
        return std::ranges::find_if(
            running, [&](const Running& entry) { return entry.kind == kind && entry.effect == &effect; });
    }
};

EffectLayer::EffectLayer() = default;
EffectLayer::~EffectLayer() = default;

bool EffectLayer::HideEffects(bool areHidden) {
    // With nothing running the layer is not marked hidden, so an effect that begins later is seen.
    if (!content || (areHidden && content->running.empty()) || !Assign(content->isHidden, areHidden)) return false;
    OnEffectChanged();
    return true;
}

const Vector4* EffectLayer::FindSeen(EffectKind kind) const {
    // Callers make sure that there is content. Hidden effects stay listed and can still be updated
    // or ended.
    if (content->isHidden) return nullptr;
    // Moves are skipped, so a shown effect that began before a move stays seen.
    for (const Content::Running& entry : std::views::reverse(content->running))
        if (entry.kind == kind && entry.change) return &*entry.change;
    return nullptr;
}

Vector4 EffectLayer::SeenValue(EffectKind kind) const {
    const Vector4 own = OwnValue(kind), *change = SeenChange(kind);
    if (!change) return own;
    if (kind == EffectKind::Color) return *change;
    // An own alpha of 0.8 with a change of 0.5 is seen as 0.4; an own x of 20 with a change of 100
    // is seen as 120.
    return kind == EffectKind::Scale || kind == EffectKind::Alpha ? Scale(own, *change) : own + *change;
}

void EffectLayer::ShowEffect(EffectKind kind, const EffectSource& effect, const Vector4& change) {
    if (!content) content = std::make_unique<Content>();
    auto entry = content->Find(kind, effect);
    // A known effect is updated in its place, so repeated calls do not lift it above those that
    // began after it.
    if (entry == content->running.end()) entry = content->running.insert(entry, {kind, &effect, change});
    else if (!Assign(entry->change, change)) return;

    // The addresses match just for the entry on top. An update to a covered or hidden effect
    // causes no notification.
    if (FindSeen(kind) == &*entry->change) OnEffectChanged();
}

void EffectLayer::ListMove(EffectKind kind, const EffectSource& effect) {
    if (!content) content = std::make_unique<Content>();
    content->running.push_back({kind, &effect, {}});
}

bool EffectLayer::EndEffect(EffectKind kind, const EffectSource& effect) {
    if (!content) return false;
    const auto entry = content->Find(kind, effect);
    if (entry == content->running.end()) return false;

    // Determined before the erase, which invalidates the entry and uncovers the effect below.
    const bool wasSeen = entry->change && FindSeen(kind) == &*entry->change;
    content->running.erase(entry);
    if (wasSeen) OnEffectChanged();
    return wasSeen;
}

bool EffectLayer::HasEffectFor(EffectKind kind, const void* object) const {
    return content && std::ranges::any_of(content->running, [&](const Content::Running& entry) {
        return entry.kind == kind && entry.effect->object == object;
    });
}

Vector4 EffectLayer::ValueBeforeEffects(EffectKind kind, const EffectSource& effect) const {
    const Vector4 own = OwnValue(kind);
    if (content)
        for (const Content::Left& left : content->left)
            if (left.kind == kind && left.object == effect.object) return left.Undo(own);
    return own;
}

void EffectLayer::LeaveValue(EffectKind kind, const EffectSource& effect, const Vector4& value) {
    // Read before the own value changes, because Undo compares with it. This carries the first
    // place through a chain: after 0 to 100 and then 100 to 200 for the same object, the record
    // holds 0 and 200.
    const Vector4 before = ValueBeforeEffects(kind, effect);
    SetOwnValue(kind, value);

    if (!content) content = std::make_unique<Content>();
    std::erase_if(
        content->left, [&](const Content::Left& left) { return left.kind == kind && left.object == effect.object; });
    // The value is read back, since Undo later tests for exact equality with what OwnValue
    // returns. An effect that ends where the first began leaves no record.
    if (const Vector4 own = OwnValue(kind); own != before)
        content->left.push_back({{before, own}, kind, effect.object});
}

}
