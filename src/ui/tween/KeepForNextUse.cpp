/*
 * Remembers values of a pooled instance before they are changed, and writes them back when it is
 * recycled. KeepForNextUse looks up the instance that an object belongs to and adds one component
 * to it, which holds the list; for an object outside such an instance it does nothing. On
 * recycling, that component first makes tweens and UI animations let go, and then goes through its
 * list from the last entry to the first. Read and PutBack choose by property and have to stay in
 * step.
 */
#include "ui/tween/KeepForNextUse.h"

#include "engine/render/SpriteRenderer.h"
#include "engine/render/Texture.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "engine/ui/text/UIText.h"
#include "framework/instance/AInstanceAble.h"
#include "ui/animation/UIAnimatorFactory.h"
#include "ui/tween/VeskTweenerManager.h"

#include <ranges>

namespace morvane {

Transform* TransformOf(EngineObject* controller) {
    if (auto* transform = As<Transform>(controller)) return transform;
    if (auto* component = As<Component>(controller)) return &component->GetTransform();
    auto* object = As<SceneObject>(controller);
    return object ? &object->GetTransform() : nullptr;
}

namespace {
struct KeptValue {
    Ref<EngineObject> object;
    EKeptProperty property;
    VeskTweenerProperty value = {};
    std::string text = {};
    Ref<EngineObject> picture = {};

    void Read();
    void PutBack() const;
    void ReadPicture();
    void PutPictureBack() const;
};

void KeptValue::Read() {
    switch (property) {
    case EKeptProperty::FillAmount: value.setFloat(As<UIImage>(object)->FillAmount()); break;
    case EKeptProperty::Text: text = As<UIText>(object)->GetText(); break;
    // The flag is stored as 1 or 0, and PutBack takes anything but 0 as active.
    case EKeptProperty::Active: value.setFloat(As<SceneObject>(object)->IsActiveSelf()); break;
    case EKeptProperty::Picture: ReadPicture(); break;
    // Position to Pivot end up here, as their numbers are those of EffectKind and the cast is
    // valid. A further property outside that range needs its own case, here and in PutBack.
    default: value.setVector4(As<EffectLayer>(object)->OwnValue(static_cast<EffectKind>(property)));
    }
}

void KeptValue::PutBack() const {
    switch (property) {
    case EKeptProperty::FillAmount: As<UIImage>(object)->SetFillAmount(value.property1); break;
    case EKeptProperty::Text: As<UIText>(object)->SetText(text); break;
    case EKeptProperty::Active: As<SceneObject>(object)->SetActive(value.property1 != 0); break;
    case EKeptProperty::Picture: PutPictureBack(); break;
    default: As<EffectLayer>(object)->SetOwnValue(static_cast<EffectKind>(property), value.toVector4());
    }
}

void KeptValue::ReadPicture() {
    if (const auto* image = As<UIImage>(object)) picture = image->GetSprite();
    if (const auto* renderer = As<SpriteRenderer>(object)) picture = renderer->GetSprite();
    // A raw image needs both: the texture alone would come back with the part that the last user
    // had chosen.
    if (const auto* image = As<UIRawImage>(object)) {
        const Rect& part = image->UVRect();
        picture = image->GetTexture();
        value.setVector4({part.x, part.y, part.width, part.height});
    }
}

void KeptValue::PutPictureBack() const {
    if (auto* image = As<UIImage>(object)) image->SetSprite(As<Sprite>(picture));
    if (auto* renderer = As<SpriteRenderer>(object)) renderer->SetSprite(As<Sprite>(picture));
    if (auto* image = As<UIRawImage>(object)) {
        image->SetTexture(As<Texture>(picture));
        image->SetUVRect({value.property1, value.property2, value.property3, value.property4});
    }
}

class ValuesOfUse : public Component {
    TYPE(ValuesOfUse, Component)
public:
    void Keep(EngineObject* object, EKeptProperty property) {
        for (const KeptValue& value : values)
            if (value.object.Get() == object && value.property == property) return;
        // Read runs at once, while the object still has the value from before the caller's change.
        values.emplace_back(object, property).Read();
    }

    // Tweens and UI animations of other owners let go first, or they would change the instance further.
    void OnPooled() override {
        // The instance is on the same object, since KeepForNextUse adds this component to the
        // instance's owner.
        const auto& instance = *Owner().Get<AInstanceAble>();
        VeskTweenerManager::getInstance().LetGo(instance);
        UIAnimatorFactory::getInstance().LetGo(instance);

        // The list is moved out first, so a listener that calls Keep adds to the empty member and
        // does not disturb the loop.
        std::vector<KeptValue> kept = std::exchange(values, {});   // putting a value back calls listeners
        // If the position was kept first and the pivot second, the pivot goes back first and the
        // position then overwrites the shift.
        for (const KeptValue& value : std::views::reverse(kept)) { // a pivot's change moves the position
            // The instance's own position is left alone, but those of the objects below it are put
            // back.
            const bool isPlacedByPool =
                value.property == EKeptProperty::Position && value.object.Get() == &instance.GetTransform();
            // An object that has been moved out of the instance since then keeps its present
            // value.
            if (!isPlacedByPool && IsPartOf(value.object.Get(), instance)) value.PutBack();
        }
        // Clearing keeps the allocated memory, which the next use takes over. If a listener has
        // kept something meanwhile, that newer list stays instead.
        kept.clear();
        if (values.empty()) values = std::move(kept); // a floating text is used many times
    }

private:
    std::vector<KeptValue> values;
};
REGISTER(ValuesOfUse)
}

void KeepForNextUse(EngineObject* object, EKeptProperty property) {
    const Transform* part = TransformOf(object);
    AInstanceAble* instance = part ? AInstanceAble::PooledInstanceOf(part->Owner()) : nullptr;
    if (instance) instance->Owner().GetOrAdd<ValuesOfUse>().Keep(object, property);
}

bool IsPartOf(EngineObject* object, const AInstanceAble& instance) {
    const Transform* part = TransformOf(object);
    return part && AInstanceAble::PooledInstanceOf(part->Owner()) == &instance;
}

}
