#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"

#include <string>

namespace morvane {

class AFileSystem;

// Loads the game's script modules, those that the built-in list "hotdlls" names, and calls their entry. A module that
// came as an update takes the place of the shipped one, if it is signed with the build's key and fits this build.
// Modules stay loaded as long as the program runs.
class HotScriptsModule {
public:
    Callback<> OnDestroyAction; // for the scripts: called by Exit

    void Awake(AFileSystem& fileSystem);
    bool Start();                                 // calls Morvane.AppMain.Main; false only if that answers false
    bool IsRunning() const { return m_bRunning; } // there was an entry, and it went well
    void Exit();

private:
    void* Load(const std::string& name);
    std::string ReadUpdated(const std::string& name) const; // empty if there is none, or it is not signed
    std::string ReadShipped(const std::string& name) const;

    std::string ms_strRoot, ms_strUpdateRoot; // folders of the shipped and of the updated modules
    void* m_pMainAssembly = nullptr;
    bool m_bRunning = false;
};

}
