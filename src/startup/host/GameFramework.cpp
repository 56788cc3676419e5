/*
 * OnAwake connects the file system before the base class wakes and adds the modules afterwards; a
 * file system set beforehand takes precedence over the one from start-up.
 */
#include "startup/host/GameFramework.h"

#include "render/scene/LODNodeManager.h"
#include "render/terrain/TerrainManager.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/native/FileSystem.h"

namespace morvane {

REGISTER(GameFramework)

void GameFramework::SetFileSystem(AFileSystem* fileSystem) { m_pFileSystem = fileSystem; }

bool GameFramework::OnAwake(IFrameworkCore* plusSetting) {
    if (!m_pFileSystem) m_pFileSystem = FrameworkStartUp::GetFileSystem();
    if (m_pFileSystem) m_pFileSystem->Init(this);
    // If the base class refuses, no module is registered here, although the file system's Init has
    // already run.
    if (!AFrameworkModule::OnAwake(plusSetting)) return false;

    m_pLodMgr = RegisterModule<LODNodeManager>();
    m_pTerrainManager = RegisterModule<TerrainManager>();
    return true;
}

void GameFramework::OnDestroy() {
    AFrameworkModule::OnDestroy();
    End(m_pLodMgr);
    m_pLodMgr = nullptr;
}

}
