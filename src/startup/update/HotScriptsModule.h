#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"

#include <string>

namespace morvane {

class AFileSystem;

// Loads the script modules that the built-in list "hotdlls" names, and calls their entry point. An updated module
// replaces the shipped one if the update in force lists it with its digest, it is signed with the game's key, and it
// was compiled for this build. Modules are never unloaded: the next game in the same process takes the opened one if
// its bytes are the same.
class HotScriptsModule {
public:
    Callback<> OnDestroyAction; // Set by the scripts; called by Exit.

    void Awake(AFileSystem& fileSystem);
    bool Start();                                 // Calls Morvane.AppMain.Main. Returns false only if that does.
    bool IsRunning() const { return m_bRunning; } // The entry point was found and succeeded.
    void Exit();

    // Returns the path of the updated module if the update in force lists one, or else that of the shipped module.
    std::string GetHotAssembly(const std::string& assemblyName) const;

    // Returns what is wrong with an updated file, or an empty string if this build can use it.
    static std::string CheckUpdated(const std::string& name, std::string_view bytes);

private:
    void* Load(const std::string& name);
    const std::string* UpdatedMd5(
        const std::string& name) const;                     // Returns null if the update does not list the module.
    std::string ReadUpdated(const std::string& name) const; // Returns an empty string if there is no trusted module.
    std::string ReadShipped(const std::string& name) const;

    Ref<AFileSystem> m_pFileSystem;
    std::string ms_strRoot, ms_strUpdateRoot; // The folders of the shipped and of the updated modules.
    void* m_pMainAssembly = nullptr;
    bool m_bRunning = false;
};

}
