/*
 * Tracks what one owner has loaded in two lists, one for images and one for spawned instances. An
 * image request waits in its target's entry until OnLoadAssetCallback puts the new asset in place
 * and releases the former one. A spawn request waits in pOperiaon until OnSpawnInstance replaces
 * it with pAble. A callback whose request is no longer listed is stale. Calls out may load, remove
 * or clear in turn, so entries are unlisted before they are destroyed and looked up again after
 * such calls.
 */
#include "config/localization/ADyanmicLoader.h"

#include "config/settings/GlobalDefaultResources.h"
#include "config/util/GlobalUtil.h"
#include "engine/ui/core/UIRect.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "ui/tween/KeepForNextUse.h"
#include "ui/widgets/image/AssetImage.h"
#include "ui/widgets/image/ImageEx.h"
#include "ui/widgets/image/RawImageEx.h"

#include <algorithm>

namespace morvane {

// ---- Images

// Calls `visit` with the target cast to its own class. Returns false if the target cannot show an image.
template<class Visit> static bool VisitImage(EngineObject* target, Visit visit) {
    if (auto* image = As<UIRawImage>(target)) return visit(*image);
    if (auto* image = As<UIImage>(target)) return visit(*image);
    if (auto* renderer = As<SpriteRenderer>(target)) return visit(*renderer);
    return false;
}

static void ShowStandBy(EngineObject* target, Sprite* standBy) {
    VisitImage(target, [&](auto& image) {
        AssetImage::ShowStandBy(image, standBy);
        return true;
    });
}

// A load that has already begun cannot be cancelled: its callback finds no entry, and the asset is released.
void ADyanmicLoader::AssetData::GiveUpRequest() {
    // A request that already holds its asset is only let go, not freed.
    if (assetOperiaon && !assetOperiaon->pAsset) AssetOperiaon::Free(assetOperiaon.Get());
    assetOperiaon = nullptr;
}

void ADyanmicLoader::AssetData::Destroy() {
    GiveUpRequest();
    // Gives back the reference that OnLoadAssetCallback took with Grab.
    if (pAsset) pAsset->Release(60);
    pAsset = nullptr;
}

void ADyanmicLoader::Forget(const Ref<EngineObject>& target) {
    auto data = std::ranges::find(m_vDynamicLoad, target, &AssetData::pObject);
    if (data == m_vDynamicLoad.end()) return;

    AssetData forgotten = *data; // its end calls listeners, which may load something else
    m_vDynamicLoad.erase(data);
    forgotten.Destroy();
}

ADyanmicLoader::AssetData& ADyanmicLoader::EntryOf(EngineObject* target) {
    // Entries are added only in this method, after this search, which keeps them to one per
    // target.
    auto known = std::ranges::find(m_vDynamicLoad, Ref<EngineObject>(target), &AssetData::pObject);
    if (known != m_vDynamicLoad.end()) return *known;

    const auto* graphic = As<Graphic>(target); // one that has never been shown may still have a plain transform
    return m_vDynamicLoad.emplace_back(AssetData{target, graphic ? &graphic->GetRect() : TransformOf(target), {}, {}});
}

AssetOperiaon* ADyanmicLoader::LoadObjectAsset(
    EngineObject* target, const std::string& strPath, bool bPermanent, bool bAysnc, Sprite* defaultSprite) {
    if (!target) return nullptr;
    // These widgets load by themselves: they get no entry here, and bPermanent and bAysnc do not
    // reach them.
    if (auto* image = As<RawImageEx>(target)) return image->SetAssetByPath(strPath, defaultSprite);
    if (auto* image = As<ImageEx>(target)) return image->SetAssetByPath(strPath, defaultSprite);

    // Must come before the picture is changed below, since the authored picture is the one to
    // keep.
    KeepForNextUse(target, EKeptProperty::Picture);
    if (strPath.empty()) {
        Forget(target);
        ShowStandBy(target, defaultSprite ? defaultSprite : GlobalDefaultResources::TransparencySprite());
        return nullptr;
    }

    if (EntryOf(target).place.IsLost()) Forget(target); // from the last use of a pooled instance
    AssetOperiaon* pending = EntryOf(target).assetOperiaon.Get();
    // Asking again for the pending path returns the same request; the other arguments of the
    // second call are ignored. If A is pending and B is asked for, A is given up below, and a late
    // callback for A finds no entry.
    if (pending && pending->strFile == strPath) return pending;
    EntryOf(target).GiveUpRequest();

    AssetOperiaon* request = AssetImage::Load(strPath, bAysnc, {this, &ADyanmicLoader::OnLoadAssetCallback});
    // Stored even if null, so that a load that did not start leaves nothing pending. The entry's
    // pAsset stays held until the new asset has arrived or the entry is forgotten.
    EntryOf(target).assetOperiaon = request;
    ShowStandBy(target, defaultSprite);

    if (!request) return nullptr;
    request->bPermanent = bPermanent;
    // A raw image takes the asset as it is; the other targets need a Sprite.
    if (!As<UIRawImage>(target)) request->assingType = &Sprite::type;
    return request;
}

void ADyanmicLoader::OnLoadAssetCallback(AssetOperiaon& request) {
    const Ref<AssetOperiaon> read = &request;
    auto data = std::ranges::find(m_vDynamicLoad, read, &AssetData::assetOperiaon);
    if (data == m_vDynamicLoad.end()) return; // A newer request has replaced this one.
    // Cleared first, because Forget would otherwise free a failed request while its own callback
    // is still running.
    data->assetOperiaon = nullptr;

    const Ref<EngineObject> target = data->pObject;
    const Ref<Asset> asset = request.pAsset;
    const bool isWanted = target && !data->place.IsLost();
    // The order matters: OnLoadAsset changes the target, so it comes last, after the target and
    // the request have proved valid. Forget also releases the asset that the target showed before.
    if (!LoadSignCheck() || !isWanted || !request.isValid() || !OnLoadAsset(target.Get(), asset.Get()))
        return Forget(target);

    // The callback may have changed the list.
    data = std::ranges::find(m_vDynamicLoad, target, &AssetData::pObject);
    if (data == m_vDynamicLoad.end()) return;

    const Ref<Asset> before = std::exchange(data->pAsset, asset); // first, because the calls below may load, too
    // Grabbed before the old asset is released, so that loading the same asset again does not drop
    // its last reference in between.
    asset->Grab();
    if (before) before->Release(60);
}

bool ADyanmicLoader::OnLoadAsset(EngineObject* target, Asset* asset) {
    if (auto* image = As<RawImageEx>(target)) {
        image->SetAssetRef(asset);
        return true;
    }
    if (auto* image = As<ImageEx>(target)) {
        image->SetAssetRef(asset);
        return true;
    }

    const bool isShown = VisitImage(target, [&](auto& image) { return AssetImage::Show(image, *asset); });
    // If the asset cannot be shown, an image or sprite renderer turns transparent instead of
    // keeping the default sprite. A raw image is left alone.
    if (!isShown && !As<UIRawImage>(target)) ShowStandBy(target, nullptr);
    return isShown;
}

// ---- Instances

void ADyanmicLoader::InstanceData::Destroy() {
    if (pOperiaon) pOperiaon->Earse();
    if (pAble) pAble->RecyleDestroy(2);
}

InstanceOperiaon* ADyanmicLoader::LoadInstance(const std::string& strFile, Transform* pParent, bool bAsync,
    const InstanceCallback& onCallback, IUserData* userPtr) {
    if (strFile.empty() || !pParent) return nullptr;
    return Add(FileSystemUtil::SpawnInstance(strFile, bAsync), pParent, {strFile, {}, userPtr, onCallback, {}, {}});
}
InstanceOperiaon* ADyanmicLoader::LoadInstance(
    SceneObject* pPrefab, Transform* pParent, bool bAsync, const InstanceCallback& onCallback, IUserData* userPtr) {
    if (!pPrefab || !pParent) return nullptr;
    // The path stays empty here, so this entry can be found only by its prefab or user pointer.
    return Add(FileSystemUtil::SpawnInstance(pPrefab, bAsync), pParent, {{}, pPrefab, userPtr, onCallback, {}, {}});
}
InstanceOperiaon* ADyanmicLoader::LoadInstance(
    uint32_t nTextID, Transform* pParent, bool bAsync, const InstanceCallback& onCallback, IUserData* userPtr) {
    return LoadInstance(GlobalUtil::ToLocalization(nTextID), pParent, bAsync, onCallback, userPtr);
}

InstanceOperiaon* ADyanmicLoader::Add(InstanceOperiaon* request, Transform* pParent, InstanceData data) {
    if (!request) return nullptr;

    // Drop the entries whose spawn failed or whose instance is gone.
    std::erase_if(m_vInstance, [](auto& old) { return !old.IsLive(); });

    request->SetByParent(pParent);
    request->OnCallback = {this, &ADyanmicLoader::OnSpawnInstance};
    request->OnSign = {this, &ADyanmicLoader::OnSpawnInstanceSign};

    data.pOperiaon = request;
    // Appending keeps the list in request order, which Remove relies on to take the oldest first.
    m_vInstance.push_back(std::move(data));
    return request;
}

void ADyanmicLoader::OnSpawnInstance(InstanceOperiaon& request) {
    const Ref<AInstanceAble> able = request.pPoolAble;
    auto data = std::ranges::find(m_vInstance, Ref<InstanceOperiaon>(&request), &InstanceData::pOperiaon);
    // The entry was removed or cleared while the spawn was running, so nobody owns the instance
    // and it goes straight back.
    if (data == m_vInstance.end()) {
        if (able) able->RecyleDestroy(2);
        return;
    }

    data->pOperiaon = nullptr;
    data->pAble = able;
    const InstanceCallback onCallback = data->onCallback; // A copy: the calls below may change the list.

    // Each step below may end the instance, whose entry then goes, or this loader.
    const Ref<ADyanmicLoader> self = this;
    // Evaluated from left to right: the list belongs to this loader and may be read only while
    // `self` is alive.
    auto isHeld = [&] {
        return self && able && std::ranges::find(m_vInstance, able, &InstanceData::pAble) != m_vInstance.end();
    };

    if (able) {
        // From here on, recycling or destroying the instance reaches OnInstanceCallback, which
        // erases the entry. That is how isHeld notices it.
        able->RegisterCallback(this);
        GlobalUtil::ResetGameObject(able->GetTransorm(), EResetType::All);
        if (auto* rect = As<UIRect>(able->GetTransorm())) {
            rect->SetLocalScale(Vector3::One);
            // Anchors at opposite corners with zero offsets give the parent's size: under a parent
            // of 400 by 300, the rect is 400 by 300.
            rect->SetAnchors({0, 0}, {1, 1});
            rect->SetOffsets({}, {});
        }
        able->Owner().SetActive(true);
    }

    if (isHeld()) OnSpawInstanced(able.Get());
    if (!self) return;
    // The callback runs even if the spawn failed or the instance has ended meanwhile; it then
    // finds a null pPoolAble.
    if (!isHeld()) request.pPoolAble = nullptr;
    onCallback(request);
}

void ADyanmicLoader::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (eType != EInstanceCallbackType::Recyled && eType != EInstanceCallbackType::Destroy) return;
    // Finds nothing if Remove or ClearLoaded has already unlisted the entry.
    auto data = std::ranges::find(m_vInstance, Ref<AInstanceAble>(pAble), &InstanceData::pAble);
    if (data != m_vInstance.end()) m_vInstance.erase(data);
}

bool ADyanmicLoader::InstanceData::Is(const std::string& file, const IUserData* prefabOrUserPtr) const {
    // A pointer takes precedence over the path. With neither, nothing matches, so a null pointer
    // does not pick the entries that have no prefab.
    if (!prefabOrUserPtr) return !file.empty() && strFile == file;
    return pPrefab.Get() == prefabOrUserPtr || userPtr.Get() == prefabOrUserPtr;
}

bool ADyanmicLoader::Has(const std::string& file, const IUserData* prefabOrUserPtr) const {
    return std::ranges::any_of(
        m_vInstance, [&](auto& data) { return data.IsLive() && data.Is(file, prefabOrUserPtr); });
}

void ADyanmicLoader::Remove(const std::string& file, const IUserData* prefabOrUserPtr, int count) {
    // The index stays put after a removal, because the next entry moves into its place. The size
    // is read anew each time, since listeners may change the list.
    for (size_t i = 0; i < m_vInstance.size();) {
        if (!m_vInstance[i].IsLive() || !m_vInstance[i].Is(file, prefabOrUserPtr)) {
            ++i;
            continue;
        }

        // Unlist the entry first: destroying the instance calls back into this loader.
        InstanceData data = std::move(m_vInstance[i]);
        m_vInstance.erase(m_vInstance.begin() + static_cast<ptrdiff_t>(i));
        data.Destroy();
        // With `count` 2 the loop ends after the second removal. With 0 the first decrement gives
        // -1, so this test does not stop it and all matches go.
        if (--count == 0) return;
    }
}

// ---- Clearing

// Repeats for what listeners request meanwhile. That ends, because withdrawing a request calls no listener.
void ADyanmicLoader::ClearLoaded() {
    while (!m_vDynamicLoad.empty() || !m_vInstance.empty()) {
        // The list is swapped out first: what listeners request during the loop lands in the new
        // list and is handled in the next round.
        for (AssetData& data : std::exchange(m_vDynamicLoad, {})) {
            data.Destroy();
            // A lost target belongs to the next use of its pooled instance, so its picture must
            // not be touched.
            if (!data.place.IsLost()) ShowStandBy(data.pObject.Get(), nullptr);
        }
        for (InstanceData& data : std::exchange(m_vInstance, {})) data.Destroy();
    }
}

}
