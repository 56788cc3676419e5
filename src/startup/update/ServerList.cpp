/*
 * Asks the login server which servers and updates it offers, and keeps the answer in static fields
 * that the getters read. ReqList resets these fields and builds the addresses, Request sends the
 * query, and OnServerList stores a valid answer before it runs the one pending callback. Match
 * server requests take a separate path, with a numbered callback each, so several can be pending
 * at once.
 */
#include "startup/update/ServerList.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/scene/Engine.h"
#include "startup/update/VersionData.h"
#include "startup/update/WebHandler.h"

namespace morvane {

namespace {
struct ServerListResponse {
    bool canHotUp = false;
    std::string hotAddress, uploadAddress, matchAddress, loginNotice;
    std::vector<ServerList::Item> servers;
    FIELDS(canHotUp, hotAddress, uploadAddress, matchAddress, loginNotice, servers)
};
}

static constexpr int Attempts = 3, Timeout = 5; // The time-out is in seconds.

// An owner for the callbacks of static functions. It is never destroyed.
static Tracked* StaticOwner() {
    static auto* always = new Tracked;
    return always;
}

void ServerList::Clear() {
    ms_bCanHotUp = false;
    for (std::string* text : {&ms_strHotAddress, &ms_strUploadAddress, &ms_strLoginListAddress, &ms_strLoginAddress,
             &ms_strHttpMatchAddress, &ms_strMatchAddress, &ms_strLoginNotice})
        text->clear();
    ms_vServers.clear();
}

void ServerList::ReqList(const OnServerListEvent& callback, const UserData& userParam) {
    // The callback is stored before either path continues, because OnServerList takes it from the
    // members, in an offline build within this very call.
    m_ServerListCallback = callback;
    m_CallbackVariable = userParam;
    Clear();

    const std::string url = VersionData::GetServerUrl();
    if (VersionData::offline()) {
        ms_strHotAddress = url;
        return OnServerList("offline");
    }

    log::Info("serverUrl:" + url);
    ms_strLoginAddress = url.ends_with('/') ? url : url + "/";
    ms_strLoginListAddress = ms_strLoginAddress + "login/server_list";
    ms_strHttpMatchAddress = ms_strLoginAddress + "match/server";
    Request();
}

void ServerList::RefreshServerList(const OnServerListEvent& callback) {
    // Without an earlier online ReqList there is no address, and the callback is dropped without
    // being called.
    if (ms_strLoginListAddress.empty()) return;
    m_ServerListCallback = callback;
    Request();
}

void ServerList::Request() {
    if (!WebHandler::ReqHttp(ms_strLoginListAddress, {StaticOwner(), &ServerList::OnServerList}, Attempts, Timeout))
        Engine::Post([] { OnServerList("Fail"); });
}

// The sentinels "Fail" and "offline" are not valid JSON, so they change nothing.
void ServerList::OnServerList(const std::string& strValue) {
    ServerListResponse response;
    const std::string problem = FromJson(strValue, response);
    if (problem.empty()) {
        ms_bCanHotUp = response.canHotUp;
        ms_strHotAddress = response.hotAddress;
        ms_strUploadAddress = response.uploadAddress;
        ms_strLoginNotice = response.loginNotice;
        ms_strMatchAddress = IsValidIPPort(response.matchAddress) ? response.matchAddress : "";
        // Clearing takes a pass of its own. With two servers of type 1, clearing inside the second
        // loop would drop the first one. Types that the response does not mention keep their
        // earlier servers.
        for (const Item& server : response.servers) ms_vServers[server.type].clear();
        for (const Item& server : response.servers) ms_vServers[server.type].push_back(server);
        if (ms_bCanHotUp && ms_strHotAddress.empty())
            log::Error("the server list " + ms_strLoginListAddress + " has no hotAddress, so there are no updates");
    } else if (strValue != "Fail" && strValue != "offline") {
        log::Error("the server list " + ms_strLoginListAddress + " is ignored, so there are no updates: " + problem);
    }

    // Both members are emptied before the call, so the callback can itself start a new request
    // without having it wiped afterwards.
    const auto callback = std::exchange(m_ServerListCallback, {});
    const UserData variable = std::exchange(m_CallbackVariable, {});
    callback(strValue, variable);
}

void ServerList::ReqMatchServer(const Callback<const std::string&>& onCallback) {
    // The number ties a response to its caller when requests overlap.
    const int request = ++ms_nLastMatchRequest;
    ms_vMatchCallbacks[request] = onCallback;

    const WebHandler::ResponseCallback onResponse(
        StaticOwner(), [request](const std::string& text) { OnMatchServer(request, text); });
    if (ms_strHttpMatchAddress.empty() || !WebHandler::ReqHttp(ms_strHttpMatchAddress, onResponse, Attempts, Timeout))
        onResponse("");
}

void ServerList::OnMatchServer(int request, const std::string& strValue) {
    const bool isValid = IsValidIPPort(strValue);
    // An invalid answer leaves the stored address as it was, though the caller receives "".
    if (isValid) ms_strMatchAddress = strValue;

    // The entry must still exist, so a request may be answered only once.
    const auto callback = ms_vMatchCallbacks.extract(request).mapped();
    callback(isValid ? strValue : "");
}

const std::vector<ServerList::Item>& ServerList::GetServers(EServerType serverType) {
    // Gives the returned reference something to refer to when the type is unknown, without adding
    // an entry to the map.
    static const std::vector<Item> none;
    auto found = ms_vServers.find(serverType);
    return found == ms_vServers.end() ? none : found->second;
}

bool ServerList::IsValidIPPort(std::string_view address) {
    // The last colon separates the port: in "host:80" it is at 4 and "80" is parsed. A text such
    // as ":80" has no host and is refused.
    const size_t colon = address.rfind(':');
    return colon != address.npos && colon > 0 && ParseNumber<int>(address.substr(colon + 1));
}

}
