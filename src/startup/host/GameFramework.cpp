#include "startup/host/GameFramework.h"

#include "startup/host/FrameworkStartUp.h"
#include "startup/native/FileSystem.h"

namespace morvane {

REGISTER(GameFramework)

void GameFramework::SetFileSystem(AFileSystem* fileSystem) { m_pFileSystem = fileSystem; }

bool GameFramework::OnAwake(IFrameworkCore* plusSetting) {
    if (!m_pFileSystem) m_pFileSystem = FrameworkStartUp::GetFileSystem();
    if (m_pFileSystem) m_pFileSystem->Init(this);
    return AFrameworkModule::OnAwake(plusSetting);
}

}
