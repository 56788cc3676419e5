/*
 * A bit mask decides which messages pass; those go to the engine's log and then, if a file is set,
 * to that file under a lock.
 */
#include "core/Logger.h"
#include "engine/base/Log.h"

#include <fstream>

namespace morvane {

Logger& Logger::getInstance() {
    static auto& instance = *new Logger; // never destroyed, so static destructors can log
    return instance;
}

void Logger::EnableToFile(bool bFile, std::string strFile) {
    std::lock_guard guard(m_FileLock);
    m_strFile = std::move(strFile);
    m_bFile = bFile && !m_strFile.empty();
}

void Logger::Log(ELogType nLevel, std::string_view pMsg) {
    if (!(static_cast<uint32_t>(nLevel) & m_nFlag)) return;

    switch (nLevel) {
    case ELogType::Info: log::Info(pMsg); break;
    case ELogType::Warning: log::Warning(pMsg); break;
    case ELogType::Error: log::Error(pMsg); break;
    case ELogType::Break: log::Write(LogLevel::Break, {}); return;
    // Asset, Exception or a combination such as Info and Warning (3) can pass the mask, but is
    // dropped here.
    default: return;
    }

    if (!m_bFile) return;
    std::lock_guard guard(m_FileLock);
    // The temporary stream closes with the statement, so each line is flushed at once.
    std::ofstream(m_strFile, std::ios::app) << pMsg << '\n';
}

void Logger::LogException(const std::exception& pException) {
    if (m_nFlag & static_cast<uint32_t>(ELogType::Exception)) log::Error(pException.what());
}

}
