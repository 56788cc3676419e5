#include "startup/update/HotScriptsModule.h"

#include "engine/assets/Resources.h"
#include "engine/base/Bytes.h"
#include "engine/base/FindIn.h"
#include "engine/base/Json.h"
#include "engine/base/KnownTypes.h"
#include "engine/base/Log.h"
#include "engine/base/Md5.h"
#include "engine/base/Paths.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/filesystem/UpdateList.h"
#include "startup/update/ScriptModule.h"

#include <algorithm>
#include <cstring>
#include <dlfcn.h>
#include <openssl/evp.h>
#include <sys/mman.h>
#include <unistd.h>

namespace morvane {

static constexpr std::string_view MainModule = "MainScripts.dll";

namespace {
struct HyBridHots {
    std::vector<std::string> aotDlls; // Lists of the types that the modules need from the system.
    std::vector<std::string> hotDlls;
    FIELDS(aotDlls, hotDlls)
};
struct NeededTypes {
    std::vector<std::string> types;
    FIELDS(types)
};

struct OpenedModule {
    void* handle = nullptr;
    std::vector<const TypeInfo*> classes;
};
}

// By the digest of their bytes. They stay open when a game ends, for the next one in the same process.
static std::unordered_map<std::string, OpenedModule>& OpenedModules() {
    static std::unordered_map<std::string, OpenedModule> modules;
    return modules;
}

static const char* CheckNeededTypes(std::string_view text) {
    NeededTypes needed;
    if (!FromJson(text, needed).empty()) return "BAD_IMAGE";
    for (auto& type : needed.types)
        if (!TypeInfo::Find(type)) return "MISSING_TYPE";
    return "OK";
}

static bool WriteAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t count = write(file, bytes.data(), bytes.size());
        if (count <= 0) return false;
        bytes.remove_prefix(static_cast<size_t>(count));
    }
    return true;
}

static bool FitsBuild(std::string_view module) { return module.find(BuildMark) != module.npos; }

// Logs the reason and returns null if the bytes are not a module for this build.
static void* OpenModule(const std::string& name, std::string_view bytes) {
    if (!FitsBuild(bytes)) {
        log::Error(name + " was compiled for another build: build it again");
        return nullptr;
    }

    const std::string digest = Md5Hex(AsBytes(bytes));
    if (const OpenedModule* known = FindIn(OpenedModules(), digest)) {
        for (const TypeInfo* type : known->classes) TypeInfo::Register(*type);
        return known->handle;
    }

    // An in-memory file, so that exactly the verified bytes are loaded. It stays open: if its descriptor were reused,
    // dlopen would see the same path and return this module again. Debuggers open the path too, so it names this
    // process.
    const int file = memfd_create(name.c_str(), MFD_CLOEXEC);
    const std::string path = "/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(file);
    const auto typesBefore = KnownTypes();
    void* module = WriteAll(file, bytes) ? dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL) : nullptr;
    if (module) {
        OpenedModule& opened = OpenedModules()[digest];
        opened.handle = module;
        for (auto& [hash, type] : KnownTypes())
            if (!typesBefore.contains(hash)) opened.classes.push_back(type);
        return module;
    }

    const char* error = dlerror();
    log::Error(name + ": " + (error ? error : "no memory"));
    close(file);
    return nullptr;
}

// A signed file ends in an Ed25519 signature of all the bytes before it.
static constexpr size_t SignatureSize = 64;

static bool IsSigned(std::string_view bytes) {
    constexpr size_t KeySize = 32;
    const std::string key = theResources.Bytes("modulekey").value_or("");
    if (key.size() != KeySize || bytes.size() <= SignatureSize) return false;

    auto data = [](std::string_view text) { return reinterpret_cast<const uint8_t*>(text.data()); };
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> publicKey(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, data(key), KeySize), EVP_PKEY_free);
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);

    const size_t size = bytes.size() - SignatureSize;
    return publicKey && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, publicKey.get()) == 1 &&
        EVP_DigestVerify(context.get(), data(bytes) + size, SignatureSize, data(bytes), size) == 1;
}

// Returns an empty list if there is none.
static HyBridHots ReadHotDlls() {
    HyBridHots list;
    const std::string text = theResources.Text("hotdlls").value_or("{}");
    if (const std::string error = FromJson(text, list); !error.empty()) log::Warning("hotdlls: " + error);
    return list;
}

std::string HotScriptsModule::CheckUpdated(const std::string& name, std::string_view bytes) {
    if (!IsSigned(bytes)) return "has no valid signature";

    const std::vector<std::string> modules = ReadHotDlls().hotDlls; // Only these have a build mark.
    const bool isModule = std::ranges::find(modules, name) != modules.end();
    return isModule && !FitsBuild(bytes) ? "was compiled for another build" : "";
}

const std::string* HotScriptsModule::UpdatedMd5(const std::string& name) const {
    const Package* index = m_pFileSystem ? m_pFileSystem->GetPackages() : nullptr;
    return index ? index->GetUpdatedMd5(std::string(ScriptFolder) + name) : nullptr;
}

std::string HotScriptsModule::GetHotAssembly(const std::string& assemblyName) const {
    return JoinPath(UpdatedMd5(assemblyName) ? ms_strUpdateRoot : ms_strRoot, assemblyName);
}

std::string HotScriptsModule::ReadUpdated(const std::string& name) const {
    const std::string* md5 = UpdatedMd5(name);
    if (!md5) return {};

    std::string bytes;
    if (!engine::ReadFile(GetHotAssembly(name), bytes) || Md5Hex(AsBytes(bytes)) != *md5)
        log::Error("the updated " + name + " is not the one that the update list names");
    else if (!IsSigned(bytes)) log::Error("the updated " + name + " has no valid signature");
    else return bytes.substr(0, bytes.size() - SignatureSize);
    return {};
}

// Reads from disk, not through the packages: a downloaded package could hold an entry of that name.
std::string HotScriptsModule::ReadShipped(const std::string& name) const {
    std::string bytes;
    (void)engine::ReadFile(JoinPath(ms_strRoot, name), bytes); // a missing file reads as empty
    return bytes;
}

void* HotScriptsModule::Load(const std::string& name) {
    for (auto read : {&HotScriptsModule::ReadUpdated, &HotScriptsModule::ReadShipped}) {
        const std::string bytes = (this->*read)(name);
        if (void* module = bytes.empty() ? nullptr : OpenModule(name, bytes)) return module;
    }
    return nullptr;
}

void HotScriptsModule::Awake(AFileSystem& fileSystem) {
    m_pFileSystem = &fileSystem;
    ms_strRoot = JoinPath(fileSystem.GetStreamPath(), ScriptFolder);
    ms_strUpdateRoot = JoinPath(fileSystem.GetUpdateDataPath(), ScriptFolder);
    m_pMainAssembly = nullptr;

    // An update may have brought other modules, with classes of the same names.
    for (auto& [digest, module] : OpenedModules())
        for (const TypeInfo* type : module.classes) KnownTypes().erase(type->hash);

    const HyBridHots list = ReadHotDlls();
    for (auto& name : list.aotDlls) {
        std::string bytes = ReadUpdated(name);
        if (bytes.empty()) bytes = ReadShipped(name);
        if (!bytes.empty()) log::Info(name + " AOT Meta " + CheckNeededTypes(bytes));
    }

    for (auto& name : list.hotDlls) {
        void* module = Load(name);
        if (!module) {
            log::Error(name + " load failed!");
            continue;
        }
        if (name == MainModule) m_pMainAssembly = module;
        log::Info(name + " load ok!");
    }
    if (std::ranges::find(list.hotDlls, MainModule) == list.hotDlls.end())
        log::Warning("data/Resources/hotdlls.json does not list MainScripts.dll, which starts the game");
}

bool HotScriptsModule::Start() {
    if (!m_pMainAssembly) {
        log::Error("unfind AppMain class type Assembly!");
        return true;
    }

    bool hasType = false;
    auto* method = static_cast<const ScriptMethod*>(dlsym(m_pMainAssembly, "scriptMethods"));
    for (; method && method->type; ++method) {
        if (std::strcmp(method->type, "Morvane.AppMain") != 0) continue;
        hasType = true;
        if (std::strcmp(method->method, "Main") == 0) return m_bRunning = method->call();
    }

    log::Error(hasType ? "unfind app main method!" : "unfind AppMain class type!");
    return true;
}

void HotScriptsModule::Exit() {
    OnDestroyAction();
    m_pMainAssembly = nullptr;
}

}
