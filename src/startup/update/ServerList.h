#pragma once

#include "core/UserData.h"
#include "engine/base/Event.h"
#include "engine/base/Fields.h"

#include <map>

namespace morvane {

enum class EServerType : int { Login = 1 };

// The login server's response: whether and where updates are offered, and which servers the game may use.
class ServerList {
public:
    ServerList() = delete;

    struct Item {
        int id = 0;
        EServerType type = EServerType::Login;
        std::string name, ip, port;
        FIELDS(id, type, name, ip, port)
    };
    // Receives the response's body, or "Fail" if there is none, or "offline" in a build without a server.
    using OnServerListEvent = Callback<const std::string& /*response*/, const UserData& /*userParam*/>;

    // The callback runs in a later frame, or at once in an offline build. A new request replaces the previous callback.
    static void ReqList(const OnServerListEvent& callback, const UserData& userParam = {});
    static void RefreshServerList(const OnServerListEvent& callback);           // Repeats the last ReqList.
    static void ReqMatchServer(const Callback<const std::string&>& onCallback); // Yields host:port, or "" on failure.
    static void Clear();

    static bool GetVersionIsUpdate() { return ms_bCanHotUp; } // Updates are allowed.
    static const std::string& GetHotAddress() { return ms_strHotAddress; }
    static const std::string& GetUploadAddress() { return ms_strUploadAddress; }
    static const std::string& GetLoginAddress() { return ms_strLoginAddress; } // Ends in a slash.
    static const std::string& GetMatchAddress() { return ms_strMatchAddress; } // host:port
    static const std::string& GetLoginNotice() { return ms_strLoginNotice; }
    static const std::vector<Item>& GetServers(EServerType serverType);
    static bool IsValidIPPort(std::string_view address); // Accepts host:port with an integer port.

private:
    static void Request();
    static void OnServerList(const std::string& strValue);
    static void OnMatchServer(int request, const std::string& strValue);

    static inline bool ms_bCanHotUp = false;
    static inline std::string ms_strHotAddress, ms_strUploadAddress, ms_strLoginListAddress, ms_strLoginAddress;
    static inline std::string ms_strHttpMatchAddress, ms_strMatchAddress, ms_strLoginNotice;
    static inline std::map<EServerType, std::vector<Item>> ms_vServers;
    static inline OnServerListEvent m_ServerListCallback;
    static inline UserData m_CallbackVariable;
    static inline std::map<int, Callback<const std::string&>> ms_vMatchCallbacks; // By pending request.
    static inline int ms_nLastMatchRequest = 0;
};

}
