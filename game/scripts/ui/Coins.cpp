/*
 * Turns a gain of items into flying icons. CreateItem picks a collector and queues one flight per
 * icon, Update advances them through Move, and Arrive hides the icon and reports its amount.
 * Flights that Destroy cuts short go through Arrive too, so their items are still counted.
 */
#include "ui/Coins.h"

#include "engine/scene/Transform.h"

#include <algorithm>

namespace morvane {

void Coins::AddCollector(uint32_t itemId, ItemTweenCollector* collector) {
    m_vCollectors.emplace_back(itemId, collector);
}

void Coins::RemoveCollector(uint32_t itemId, ItemTweenCollector* collector) {
    std::erase_if(m_vCollectors, [&](const auto& entry) { return entry.first == itemId && entry.second == collector; });
}

// The highest Priority among the visible collectors of the item wins; on a tie, the one added
// first.
ItemTweenCollector* Coins::Choose(int itemId) const {
    ItemTweenCollector* best = nullptr;
    for (const auto& [id, collector] : m_vCollectors) {
        if (id != static_cast<uint32_t>(itemId) || !collector || !collector->IsVisible()) continue;
        if (!best || collector->Priority > best->Priority) best = collector.Get();
    }
    return best;
}

void Coins::CreateItem(int itemId, int count, const Vector3& position, ItemTweenCollector* collector) {
    constexpr int MostIcons = 12;

    Destroy(); // ends the running flights, whose icons the new one reuses
    if (!collector) collector = Choose(itemId);
    if (!collector || !m_pSpray || !m_pSpray->Icon) return arrived.Raise(itemId, count);

    const std::vector<UISerialized*> icons = m_pSpray->GetChildren(std::min(count, MostIcons));
    const int size = static_cast<int>(icons.size());
    // The remainder goes to the first icons: 30 items on 12 icons give 3 each to the first 6 and 2
    // each to the others. The start times 0, -Delay, -2 * Delay and so on let the icons leave one
    // by one.
    for (int i = 0; i < size; ++i)
        m_vFlights.push_back({itemId, count / size + (i < count % size ? 1 : 0), icons[i], collector, position,
            m_pSpray->RandomSpeed(), -m_pSpray->Delay * static_cast<float>(i), m_pSpray->RandomDuration()});
}

// Returns false once the flight is over.
bool Coins::Move(Flight& flight, float seconds) const {
    flight.time += seconds;
    // A flight whose spray, icon or collector is gone ends early, and its items arrive.
    if (!m_pSpray || !flight.icon || !flight.collector || flight.time >= flight.duration) return false;
    if (flight.time < 0) return true;

    const float share = flight.time / flight.duration;
    const Vector3 scattered = flight.start + flight.speed * flight.time;
    Transform& pose = flight.icon->GetTransform();
    // The curve leads from the straight scatter path at 0 to the collector at 1. The collector's
    // position is read anew in each frame, so the icon follows one that moves.
    pose.SetPosition(
        Lerp(scattered, flight.collector->GetShowRoot()->Position(), m_pSpray->SpeedCurve.Evaluate(share)));
    pose.SetLocalScale(Vector3::One * m_pSpray->ScaleCurve.Evaluate(share));
    flight.icon->Owner().SetActive(true);
    return true;
}

void Coins::Arrive(const Flight& flight) {
    if (flight.icon) flight.icon->Owner().SetActive(false);
    arrived.Raise(flight.itemId, flight.amount);
}

void Coins::Update(float fFrame) {
    // Goes backwards because finished flights are erased on the way. A handler of `arrived` can
    // also shorten the list, hence the test of the index.
    for (size_t i = m_vFlights.size(); i-- > 0;) {
        if (i >= m_vFlights.size() || Move(m_vFlights[i], fFrame)) continue;

        // Copied and erased before the event is raised. A handler that calls CreateItem ends all
        // listed flights, and this one would arrive twice.
        const Flight over = m_vFlights[i];
        m_vFlights.erase(m_vFlights.begin() + static_cast<ptrdiff_t>(i));
        Arrive(over);
    }
}

void Coins::Destroy() {
    // The list is emptied first, so that a handler that calls Destroy again does not find the same
    // flights.
    for (const Flight& flight : std::exchange(m_vFlights, {})) Arrive(flight);
}

}
