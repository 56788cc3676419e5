/*
 * Calls the hooks of clip behaviours as time moves. Begin fills a row of entries for each track,
 * Evaluate plays those that are due in each row, and End closes them all. A hook may end the run
 * in the middle of a loop, so `isEnded` is tested between calls, and the entries stay in memory
 * until the run itself is freed.
 */
#include "engine/timeline/TimelineRun.h"

#include "engine/base/Log.h"
#include "engine/base/Scoped.h"

#include <algorithm>
#include <utility>

namespace engine {

REGISTER(TimelineRun)

// Calls a hook of a behaviour or track. One that fails does not keep the run from going on.
template<class T, class Hook, class... Args> static void CallGuarded(T& object, Hook hook, Args&&... args) {
    log::Guard(object.Type().name, [&] { (object.*hook)(std::forward<Args>(args)...); });
}

template<class Visit> void TimelineRun::ForEachEntry(Visit visit) {
    for (Row& row : rows)
        for (Entry& entry : row.entries) visit(entry);
}

void TimelineRun::Begin(Director& director, const Timeline::Tracks& tracks) {
    const Scoped busy(isBusy, true);
    for (const auto& track : tracks)
        if (!isEnded) CallGuarded(*track, &TimelineTrack::GatherProperties, director);

    for (const auto& track : tracks) {
        Row& row = rows.emplace_back();
        row.track = track.get();
        row.due.reserve(track->clips.size());

        for (const auto& clip : track->clips) {
            std::unique_ptr<ClipBehaviour> behaviour;
            if (!isEnded) log::Guard(clip->Type().name, [&] { behaviour = track->CreatePlayable(*clip); });
            // End has already gone through the entries, so one added now would never be closed.
            if (!behaviour || isEnded) continue;

            behaviour->duration = clip->duration;
            row.entries.push_back({std::move(behaviour), clip->start, clip->End()});
            CallGuarded(*row.entries.back().behaviour, &ClipBehaviour::OnCreate);
        }
    }

    ForEachEntry([this](Entry& entry) {
        if (isEnded) return;
        // Set before the call, so that a run ended within OnGraphStart still calls OnGraphStop.
        entry.isStarted = true;
        CallGuarded(*entry.behaviour, &ClipBehaviour::OnGraphStart);
    });
}

void TimelineRun::End() {
    isEnded = true;
    // Separate passes: all clips are paused before any is stopped, and all are stopped before any
    // is destroyed.
    ForEachEntry(Pause);
    ForEachEntry([](Entry& entry) {
        if (entry.isStarted) CallGuarded(*entry.behaviour, &ClipBehaviour::OnGraphStop);
    });
    ForEachEntry([](Entry& entry) {
        CallGuarded(*entry.behaviour, &ClipBehaviour::OnDestroy);
        entry.behaviour->Expire();
    });
}

void TimelineRun::Evaluate(double time, bool holdsEnd) {
    if (isBusy) return;
    const Scoped busy(isBusy, true);

    const bool isBackward = time < std::exchange(lastTime, time);
    for (Row& row : rows) {
        if (isBackward) Rewind(row, time);
        Advance(row, time, holdsEnd);
    }
}

void TimelineRun::Hold() {
    const Scoped busy(isBusy, true);
    for (const Row& row : rows)
        for (const Entry* entry : row.due)
            if (!isEnded) CallGuarded(*entry->behaviour, &ClipBehaviour::Hold, row.track->binding.Get());
}

void TimelineRun::Wrap() {
    // Makes the next evaluation count as forward, so short clips near the start are played, not
    // skipped as in Rewind.
    lastTime = 0;
    for (Row& row : rows) row.next = 0;
}

// Leaves the clips that now lie ahead, and makes those at `time` due. The clips in between are not played.
void TimelineRun::Rewind(Row& row, double time) {
    for (Entry* entry : row.due) {
        // An active clip that began by `time` still covers it, so it goes on without a pause and
        // is listed again.
        if (entry->start <= time) continue;
        entry->behaviour->time = 0;
        Pause(*entry);
    }

    row.due.clear();
    // Clips that start exactly at `time` are left to Advance, which would otherwise list them
    // twice. Going back to 2 with clips 1–4 and 2–3, this lists the first and Advance the second.
    for (row.next = 0; row.next < row.entries.size() && row.entries[row.next].start < time; ++row.next)
        if (row.entries[row.next].end > time) row.due.push_back(&row.entries[row.next]);
}

void TimelineRun::Advance(Row& row, double time, bool holdsEnd) {
    for (; row.next < row.entries.size() && row.entries[row.next].start <= time; ++row.next)
        row.due.push_back(&row.entries[row.next]);

    double lastEnd = 0;
    for (const Entry* entry : row.due) lastEnd = std::max(lastEnd, entry->end);

    for (Entry* entry : row.due) {
        // At time 3, a clip 1–3 is replaced if a clip 3–5 is due too. The one that ends last never
        // is, so its final frame shows.
        entry->behaviour->isReplaced = entry->end <= time && entry->end < lastEnd;
        if (!isEnded) Play(*entry, *row.track, time, holdsEnd);
    }
    std::erase_if(row.due, [](const Entry* entry) { return !entry->isActive; });
}

void TimelineRun::Play(Entry& entry, const TimelineTrack& track, double time, bool holdsEnd) {
    ClipBehaviour& behaviour = *entry.behaviour;
    // For a clip 1–3, time 2.5 gives 1.5, and time 4 gives its duration, 2.
    behaviour.time = time < entry.end ? time - entry.start : behaviour.duration;

    if (!std::exchange(entry.isActive, true)) CallGuarded(behaviour, &ClipBehaviour::OnPlay);
    if (!isEnded) CallGuarded(behaviour, &ClipBehaviour::PrepareFrame);
    if (!isEnded) CallGuarded(behaviour, &ClipBehaviour::ProcessFrame, track.binding.Get());
    if (time > entry.end || (time == entry.end && !holdsEnd)) Pause(entry);
}

void TimelineRun::Pause(Entry& entry) {
    // The flag is cleared first, so OnPause comes once for each OnPlay, even if the hook ends the
    // run.
    if (std::exchange(entry.isActive, false)) CallGuarded(*entry.behaviour, &ClipBehaviour::OnPause);
}

}
