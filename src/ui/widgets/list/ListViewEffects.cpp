// The entry effects and the distance scale of ListView's items.
#include "config/sound/AudioManager.h"
#include "engine/scene/Clock.h"
#include "ui/tween/Tweener.h"
#include "ui/widgets/list/ListView.h"

namespace morvane {

static const EffectSource EntryScale; // of all items: each has a layer of its own

void ListView::ItemInfo::SetScale(float scale) const {
    if (transform) transform->SetLocalScale({scale, scale, scale});
}

void ListView::PlayEntryEffect(size_t index, int order) {
    constexpr float SoundDelay = 0.5f, ScaleTime = 0.2f;
    ItemInfo& item = m_VirtualItems[index];
    // Staggers the items by their order: with an enterScaleDelay of 0.05, order 3 waits 0.15 and
    // its sound 0.65.
    const float delay = enterScaleDelay * static_cast<float>(order);
    auto playSound = [&] {
        if (!fmodEventRef.IsNull()) AudioManager::PlayEvent(fmodEventRef, delay + SoundDelay);
    };

    bool hasTweener = false;
    if (enterTween && item.serialized)
        for (const auto& entry : item.serialized->Widgets)
            if (auto* tweener = As<Tweener>(entry.widget)) {
                tweener->StopTween();
                tweener->ForcePlayTween(delay);
                playSound();
                hasTweener = true;
            }
    // A tweener takes the place of the scale effect, so one call never starts both.
    if (hasTweener || !enterScale) return;

    item.SetScale(1);
    // An end that is still pending means the sound was requested already, so a repeated call only
    // moves the end.
    if (!item.enterEnd) playSound();
    item.enterEnd = theClock.time + ScaleTime + delay;
}

float ListView::DistanceScale(const ItemInfo& item) const {
    if (!scaleCurve || !item.transform || !(GetViewSize() > 0)) return 1;

    const Vector2 center = Viewport().BoxAround(*item.transform, item.transform->LocalRect(), false).Center();
    // A centre 150 units along the axis in a view of 600 reads the curve at 0.25.
    return scaleAnimation.Evaluate(std::abs(Along(center, ScrollAxis())) / GetViewSize());
}

void ListView::UpdateScales(bool hasMoved) {
    if (!enterScale && !(scaleCurve && hasMoved)) return;

    for (ItemInfo& item : m_VirtualItems) {
        if (!item.active) continue;

        if (enterScale && item.enterEnd && item.transform) {
            const auto remaining = static_cast<float>(*item.enterEnd - theClock.time);
            // Counts back from the end, so a curve of length 0.2 with 0.05 remaining is read at
            // 0.15. NaN is read as the end, and counts as over below.
            const float time = enterScaleAnimation.Length() - (std::isnan(remaining) ? 0 : remaining),
                        scale = enterScaleAnimation.Evaluate(time);
            const bool isOver = !(remaining >= 0);
            // While the effect runs, its layer carries the entry scale and the local scale only
            // the distance. The last value moves into the local scale as the layer ends, so it is
            // not applied twice.
            item.SetScale(DistanceScale(item) * (isOver ? scale : 1));
            if (isOver) {
                item.transform->EndEffect(EffectKind::Scale, EntryScale);
                item.enterEnd.reset();
            } else {
                item.transform->ShowEffect(EffectKind::Scale, EntryScale, ToVector4(Vector3::One * scale));
            }
        } else if (scaleCurve && hasMoved) {
            item.SetScale(DistanceScale(item));
        }
    }
}

}
