#pragma once

#include "engine/base/Event.h"
#include "ui/widgets/hud/ItemTween.h"

namespace morvane {

// The sample's manager of item flights: icons scatter from where the items were gained, and then home in on a
// collector.
//
//     coins.Use(spray);                                     // the ItemTween of the visible panel
//     ItemCollectUtil::CreateTween(Coins::Gold, 80, chest);
class Coins : public Tracked, public IItemTweenManager {
public:
    static constexpr int Gold = 1; // an item id

    // Raised for each icon with its share of the count. Items that cannot fly, or whose flight is ended, arrive at
    // once.
    Event<int /*itemId*/, int /*amount*/> arrived;

    void Use(ItemTween* spray) { m_pSpray = spray; }
    bool IsFlying() const { return !m_vFlights.empty(); }

    void AddCollector(uint32_t itemId, ItemTweenCollector* collector) override;
    void RemoveCollector(uint32_t itemId, ItemTweenCollector* collector) override;
    void CreateItem(int itemId, int count, const Vector3& position, ItemTweenCollector* collector) override;
    void Update(float fFrame) override;
    void Destroy() override;

private:
    struct Flight {
        int itemId, amount;
        Ref<UISerialized> icon;
        Ref<ItemTweenCollector> collector;
        Vector3 start, speed;
        float time, duration; // the time is negative while it waits for its turn
    };

    ItemTweenCollector* Choose(int itemId) const;
    bool Move(Flight& flight, float seconds) const;
    void Arrive(const Flight& flight);

    Ref<ItemTween> m_pSpray;
    std::vector<std::pair<uint32_t, Ref<ItemTweenCollector>>> m_vCollectors;
    std::vector<Flight> m_vFlights;
};

}
