/*
 * Keeps one list for profiles and one for pipelines, since a look may bring only one of the two.
 * Take adds to a list and shows the asset at once. GiveBack and Refresh ask the list for the
 * latest usable entry and pass that, or the quality tier's asset, to CameraKit.
 */
#include "render/camera/CameraLook.h"

#include "config/quality/GameQuality.h"
#include "render/camera/CameraKit.h"

#include <algorithm>
#include <ranges>

namespace morvane {

namespace {
// The assets of one kind that owners have taken, the latest last.
template<class T> class TakenAssets {
public:
    // Removing the old entry first leaves at most one per owner and moves a repeated taker to the
    // end: after A, B, A the list is B, A.
    void Take(Component& owner, T* asset) {
        GiveBack(owner);
        taken.push_back({&owner, asset});
    }

    // Returns true if the owner's asset was in force.
    bool GiveBack(const Component& owner) {
        // Entries of destroyed owners go first, so that back() below is the latest living owner's.
        std::erase_if(taken, [](const Entry& entry) { return !entry.owner; });
        const bool wasInForce = !taken.empty() && taken.back().owner.Get() == &owner;
        std::erase_if(taken, [&](const Entry& entry) { return entry.owner.Get() == &owner; });
        return wasInForce;
    }

    // Skips disabled owners without removing them, so with A, B and a disabled C it returns B's
    // asset, and C counts again once enabled.
    T* LatestOr(T* tierAsset) const {
        for (const Entry& entry : std::views::reverse(taken))
            if (entry.asset && entry.owner && entry.owner->IsActiveAndEnabled()) return entry.asset.Get();
        return tierAsset;
    }

private:
    struct Entry {
        Ref<Component> owner;
        Ref<T> asset;
    };
    std::vector<Entry> taken;
};

struct {
    TakenAssets<VolumeProfile> profiles;
    TakenAssets<PipelineAsset> pipelines;
} theLooks;
}

void CameraLook::Take(Component& owner, VolumeProfile* profile, PipelineAsset* pipeline) {
    if (profile) {
        theLooks.profiles.Take(owner, profile);
        CameraKit::SetPostProcess(profile);
    }
    if (pipeline) {
        theLooks.pipelines.Take(owner, pipeline);
        CameraKit::SetURPAsset(pipeline);
    }
}

static void ShowProfile() { CameraKit::SetPostProcess(theLooks.profiles.LatestOr(GameQuality::volumeProfile())); }
static void UsePipeline() { CameraKit::SetURPAsset(theLooks.pipelines.LatestOr(GameQuality::urpAsset())); }

void CameraLook::GiveBack(const Component& owner) {
    // Giving back an entry that lies under a later one leaves the camera untouched.
    if (theLooks.profiles.GiveBack(owner)) ShowProfile();
    if (theLooks.pipelines.GiveBack(owner)) UsePipeline();
}

void CameraLook::Refresh() {
    ShowProfile();
    UsePipeline();
}

}
