#include "startup/update/ServerList.h"

#include "core/Logger.h"
#include "engine/base/Json.h"
#include "engine/base/Numbers.h"
#include "engine/scene/Engine.h"
#include "startup/update/VersionData.h"
#include "startup/update/WebHandler.h"

namespace morvane {

namespace {
struct ServerListAnswer {
    bool canHotUp = false;
    std::string hotAddress, uploadAddress, matchAddress, loginNotice;
    std::vector<ServerList::Item> servers;
    FIELDS(canHotUp, hotAddress, uploadAddress, matchAddress, loginNotice, servers)
};
}

static constexpr int Attempts = 3, Timeout = 5; // seconds

// Who is called back when nobody in particular is: it lives as long as the program.
static Tracked* Always() {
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
    m_ServerListCallback = callback;
    m_CallbackVariable = userParam;
    Clear();
    const std::string url = VersionData::GetServerUrl();
    if (VersionData::offline()) {
        ms_strHotAddress = url;
        return OnServerList("offline");
    }
    Logger::Info("serverUrl:" + url);
    ms_strLoginAddress = url.ends_with('/') ? url : url + "/";
    ms_strLoginListAddress = ms_strLoginAddress + "login/server_list";
    ms_strHttpMatchAddress = ms_strLoginAddress + "match/server";
    Request();
}

void ServerList::RefreshServerList(const OnServerListEvent& callback) {
    if (ms_strLoginListAddress.empty()) return;
    m_ServerListCallback = callback;
    Request();
}

void ServerList::Request() {
    if (!WebHandler::ReqHttp(ms_strLoginListAddress, {Always(), &ServerList::OnServerList}, Attempts, Timeout))
        Engine::Post([] { OnServerList("Fail"); });
}

// "Fail" and "offline" are no JSON either.
void ServerList::OnServerList(const std::string& strValue) {
    ServerListAnswer answer;
    if (FromJson(strValue, answer).empty()) {
        ms_bCanHotUp = answer.canHotUp;
        ms_strHotAddress = answer.hotAddress;
        ms_strUploadAddress = answer.uploadAddress;
        ms_strLoginNotice = answer.loginNotice;
        ms_strMatchAddress = IsValidIPPort(answer.matchAddress) ? answer.matchAddress : "";
        for (const Item& server : answer.servers) ms_vServers[server.type].clear();
        for (const Item& server : answer.servers) ms_vServers[server.type].push_back(server);
    }
    const auto callback = std::exchange(m_ServerListCallback, {});
    const UserData variable = std::exchange(m_CallbackVariable, {});
    callback(strValue, variable);
}

void ServerList::ReqMatchServer(const Callback<const std::string&>& onCallback) {
    ms_MatchCallback = onCallback;
    if (!ms_strHttpMatchAddress.empty() &&
        WebHandler::ReqHttp(ms_strHttpMatchAddress, {Always(), &ServerList::OnMatchServer}, Attempts, Timeout))
        return;
    OnMatchServer("");
}
void ServerList::OnMatchServer(const std::string& strValue) {
    const bool isValid = IsValidIPPort(strValue);
    if (isValid) ms_strMatchAddress = strValue;
    const auto callback = std::exchange(ms_MatchCallback, {});
    callback(isValid ? strValue : "");
}

const std::vector<ServerList::Item>& ServerList::GetServers(EServerType serverType) {
    static const std::vector<Item> none;
    auto found = ms_vServers.find(serverType);
    return found == ms_vServers.end() ? none : found->second;
}

bool ServerList::IsValidIPPort(std::string_view address) {
    const size_t colon = address.rfind(':');
    return colon != address.npos && colon > 0 && ParseNumber<int>(address.substr(colon + 1));
}

}
