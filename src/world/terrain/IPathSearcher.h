#pragma once

#include "core/UserData.h"
#include "engine/base/Event.h"
#include "world/terrain/RunPoint.h"

namespace morvane {

class AFrameworkBase;

// A path request and its result. Fill one in and pass it to ATerrainLayers::FindPath, which searches in the background
// and calls back in a later frame:
//
//     auto search = std::make_unique<AStarSearch>();
//     search->SetStart(from);
//     search->SetEnd(to);
//     search->SetCallback({this, &Guard::OnPath});       // void OnPath(IPathSearcher& search)
//     m_pSearch = search.get();                          // a Ref, to cancel it: m_pSearch->Destroy()
//     ATerrainLayers::FindPath(framework, std::move(search));
class IPathSearcher : public Tracked {
public:
    virtual ~IPathSearcher() = default;

    void SetCallback(const Callback<IPathSearcher&>& onCallback) { m_onCallback = onCallback; }
    void SetUserData(const UserData& userData) { m_pUserData = userData; }
    void SetUserData1(const UserData& userData) { m_pUserData1 = userData; }
    const UserData& GetUserData() const { return m_pUserData; }
    const UserData& GetUserData1() const { return m_pUserData1; }

    // Takes a snapshot of the terrain, so that the search is independent of the main thread.
    virtual void SetFramework(AFrameworkBase* framework) = 0;
    virtual bool IsValid() const = 0; // has a callback, and its start differs from its end
    virtual void StartSearch() = 0;   // on any thread

    // Inserts the path at the front of the list. Inserts nothing if no path was found.
    void GetRunPath(std::vector<RunPoint>& vPaths) const;
    // Calls the callback once, then clears the request.
    void DoCallback();
    // Cancels the callback.
    void Destroy();

protected:
    bool IsAsked(const Vector3& start, const Vector3& end) const {
        return m_onCallback && SquaredLength(end - start) > 0;
    }
    // Adds `start` and `end` to the path unless it already begins and ends there.
    void CompletePath(const Vector3& start, const Vector3& end);
    virtual void ClearStatus() { m_vRunPath.clear(); }

    std::vector<RunPoint> m_vRunPath;

private:
    Callback<IPathSearcher&> m_onCallback;
    UserData m_pUserData, m_pUserData1;
};

}
