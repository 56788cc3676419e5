#pragma once

#include "core/Engine.h"

#include <atomic>
#include <exception>
#include <mutex>
#include <string>
#include <string_view>

namespace morvane {

enum class ELogType : uint32_t { Info = 1, Warning = 2, Error = 4, Break = 8, Asset = 16, Exception = 32 };

// The game's front end to the engine's log: forwards a message unchanged if its level is enabled. Thread-safe.
//
//     Logger::Warning("no such sound: " + name);
//     Logger::getInstance().SetFlag(uint32_t(ELogType::Error));    // errors only
class Logger {
public:
    static Logger& getInstance();

    static void Info(std::string_view pMsg) { getInstance().Log(ELogType::Info, pMsg); }
    static void Warning(std::string_view pMsg) { getInstance().Log(ELogType::Warning, pMsg); }
    static void Error(std::string_view pMsg) { getInstance().Log(ELogType::Error, pMsg); }
    static void Break(std::string_view pMsg) { getInstance().Log(ELogType::Break, pMsg); } // pauses, writes nothing
    static void Asset(const std::exception& pException) { getInstance().LogException(pException); }
    static void Asset(bool bCondition, std::string_view strMsg) { getInstance().LogAsset(bCondition, strMsg); }

    void EnableFlag(uint32_t nFlag) { m_nFlag |= nFlag; }
    void SetFlag(uint32_t nFlag) { m_nFlag = nFlag; }
    uint32_t GetFlag() const { return m_nFlag; }
    // Also appends every enabled message to this file, one per line.
    void EnableToFile(bool bFile, std::string strFile);

    void Log(ELogType nLevel, std::string_view pMsg);    // `nLevel` must be a single level
    void LogException(const std::exception& pException); // disabled by default
    void LogType(ELogType eType, std::string_view pMsg) { Log(eType, pMsg); }
    void LogAsset(bool /*bCondition*/, std::string_view /*strMsg*/) {} // assertion messages are discarded

private:
    std::atomic<uint32_t> m_nFlag = 15;
    std::atomic<bool> m_bFile = false;
    std::mutex m_FileLock;
    std::string m_strFile;
};

}
