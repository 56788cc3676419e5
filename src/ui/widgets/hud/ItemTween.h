#pragma once

#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Vector.h"
#include "ui/panel/UISerialized.h"

// Icons of gained items fly to the place that counts them. The flight itself is the game's: it installs an
// IItemTweenManager in its GameFramework.

namespace morvane {

// Marks the place to which the icons of one item fly. It is registered with the manager while it is enabled.
class ItemTweenCollector : public Component {
    TYPE(ItemTweenCollector, Component)
public:
    int ItemId = -1; // negative: none
    Ref<Transform> ShowRoot;
    int UIType = 0;   // the panel that must be visible; 0: none
    int Priority = 0; // among the collectors of the same item

    void SetItemId(int id);
    Transform* GetShowRoot() const { return ShowRoot ? ShowRoot.Get() : &GetTransform(); }
    Vector3 GetPosition() const;
    bool IsVisible() const;

    void OnEnable() override;
    void OnDisable() override;

    FIELDS(ItemId, ShowRoot, UIType, Priority)
};

class IItemTweenManager {
public:
    virtual void AddCollector(uint32_t itemId, ItemTweenCollector* collector) = 0;
    virtual void RemoveCollector(uint32_t itemId, ItemTweenCollector* collector) = 0;
    // Sends `count` icons from a position. Without a collector, the manager chooses one.
    virtual void CreateItem(int itemId, int count, const Vector3& position, ItemTweenCollector* collector) = 0;
    virtual void Update(float fFrame) = 0; // called by the game's scripts
    virtual void Destroy() = 0;            // ends all flights

protected:
    ~IItemTweenManager() = default;
};

// Reaches the manager of the main framework. Without one, nothing happens.
class ItemCollectUtil {
public:
    ItemCollectUtil() = delete;

    static IItemTweenManager* getMgr();
    static void AddCollector(uint32_t itemId, ItemTweenCollector* collector);
    static void RemoveCollector(uint32_t itemId, ItemTweenCollector* collector);
    static void CreateTween(int itemId, int count, const Vector3& position, ItemTweenCollector* collector = nullptr);
};

// The icons of a flight, and the settings by which the manager moves them.
class ItemTween : public Component {
    TYPE(ItemTween, Component)
public:
    float MinSpeed = 0, MaxSpeed = 0;
    float MinDuration = 0, MaxDuration = 0, Delay = 0; // seconds
    AnimationCurve SpeedCurve, ScaleCurve;
    Ref<Transform> PreviewEndPos;
    int PreviewNumber = 0;
    Ref<UISerialized> Icon;

    float RandomDuration() const;
    Vector3 RandomSpeed() const; // in any direction of the screen, in world units
    // Returns that many copies of Icon, or none without it. All copies are deactivated, also those still in use.
    std::vector<UISerialized*> GetChildren(int count);

private:
    std::vector<Ref<UISerialized>> m_vList;

    FIELDS(
        MinSpeed, MaxSpeed, MinDuration, MaxDuration, Delay, SpeedCurve, ScaleCurve, PreviewEndPos, PreviewNumber, Icon)
};

}
