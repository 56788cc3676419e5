#pragma once

#include "core/Engine.h"

#include <atomic>
#include <exception>
#include <mutex>
#include <string>
#include <string_view>

namespace morvane {

enum class ELogType : uint32_t { Info = 1, Warning = 2, Error = 4, Break = 8, Asset = 16, Exception = 32 };

// The system's way to the engine's log: passes a message on, unchanged, while its level is enabled. Any thread may
// call.
//
//     Logger::Warning("no such sound: " + name);
//     Logger::getInstance().SetFlag(uint32_t(ELogType::Error));    // errors only
class Logger {
public:
    static Logger& getInstance();

    static void Info(std::string_view pMsg) { getInstance().Log(ELogType::Info, pMsg); }
    static void Warning(std::string_view pMsg) { getInstance().Log(ELogType::Warning, pMsg); }
    static void Error(std::string_view pMsg) { getInstance().Log(ELogType::Error, pMsg); }
    static void Break(std::string_view pMsg) { getInstance().Log(ELogType::Break, pMsg); } // pauses instead of writing
    static void Asset(const std::exception& pException) { getInstance().LogException(pException); }

    void EnableFlag(uint32_t nFlag) { m_nFlag |= nFlag; }
    void SetFlag(uint32_t nFlag) { m_nFlag = nFlag; }
    uint32_t GetFlag() const { return m_nFlag; }
    // Enabled messages are also appended to this file, a line each.
    void EnableToFile(bool bFile, std::string strFile);

    void Log(ELogType nLevel, std::string_view pMsg);    // nothing for several levels at once
    void LogException(const std::exception& pException); // off until its flag is enabled

private:
    std::atomic<uint32_t> m_nFlag = 15;
    std::atomic<bool> m_bFile = false;
    std::mutex fileLock;
    std::string m_strFile;
};

}
