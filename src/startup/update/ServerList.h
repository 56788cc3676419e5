#pragma once

#include "core/UserData.h"
#include "engine/base/Event.h"
#include "engine/base/Fields.h"

#include <map>

namespace morvane {

enum class EServerType : int { Login = 1 };

// What the login server says: whether and where there are updates, and which servers the game may use.
class ServerList {
public:
    ServerList() = delete;

    struct Item {
        int id = 0;
        EServerType type = EServerType::Login;
        std::string name, ip, port;
        FIELDS(id, type, name, ip, port)
    };
    // The answer's text: "Fail" if there is none, "offline" in a build without a server.
    using OnServerListEvent = Callback<const std::string& /*answer*/, const UserData& /*userParam*/>;

    // The callback comes in a later frame, or at once in an offline build. A new request takes the place of the last.
    static void ReqList(const OnServerListEvent& callback, const UserData& userParam = {});
    static void RefreshServerList(const OnServerListEvent& callback);           // asks again where it asked before
    static void ReqMatchServer(const Callback<const std::string&>& onCallback); // host:port, empty if there is none
    static void Clear();

    static bool GetVersionIsUpdate() { return ms_bCanHotUp; } // updates are allowed
    static const std::string& GetHotAddress() { return ms_strHotAddress; }
    static const std::string& GetUploadAddress() { return ms_strUploadAddress; }
    static const std::string& GetLoginAddress() { return ms_strLoginAddress; } // ends in a slash
    static const std::string& GetMatchAddress() { return ms_strMatchAddress; } // host:port
    static const std::string& GetLoginNotice() { return ms_strLoginNotice; }
    static const std::vector<Item>& GetServers(EServerType serverType);
    static bool IsValidIPPort(std::string_view address); // host:port with a whole number behind the last colon

private:
    static void Request();
    static void OnServerList(const std::string& strValue);
    static void OnMatchServer(const std::string& strValue);

    static inline bool ms_bCanHotUp = false;
    static inline std::string ms_strHotAddress, ms_strUploadAddress, ms_strLoginListAddress, ms_strLoginAddress;
    static inline std::string ms_strHttpMatchAddress, ms_strMatchAddress, ms_strLoginNotice;
    static inline std::map<EServerType, std::vector<Item>> ms_vServers;
    static inline OnServerListEvent m_ServerListCallback;
    static inline UserData m_CallbackVariable;
    static inline Callback<const std::string&> ms_MatchCallback;
};

}
