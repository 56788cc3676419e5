/*
 * Holds the texts of the current language, switches languages and downloads missing tables. Before
 * the main framework exists, the static lookups read the built-in table; Awake then takes that
 * table over as the manager's own. SetCurrentLanguage switches at once unless
 * CheckDownloadLanguage reports a running download, in which case OnLoadLanguageFile switches when
 * the file has arrived. Both paths end in OnSetLanguage, which loads the texts, then the font, and
 * then tells the listeners.
 */
#include "config/localization/ALocalizationManager.h"

#include "config/util/GlobalUtil.h"
#include "core/Logger.h"
#include "core/Variables.h"
#include "engine/assets/Resources.h"
#include "engine/assets/Settings.h"
#include "engine/base/FindIn.h"
#include "engine/base/LogOnce.h"
#include "engine/base/Paths.h"
#include "engine/device/Device.h"
#include "framework/data/CsvParser.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/module/ModuleManager.h"
#include "startup/host/GameFramework.h"
#include "startup/native/JniPlugin.h"
#include "startup/update/FileDownload.h"
#include "startup/update/ServerList.h"
#include "ui/widgets/text/FontSwitch.h"

namespace morvane {

REGISTER(ALocalizationManager)

ALocalizationManager::ALocalizationManager() = default;
// Defined here, where FileDownload is a complete type, as destroying the unique_ptr member
// requires.
ALocalizationManager::~ALocalizationManager() = default;

// ---- Strings

int64_t ALocalizationManager::BuildLanguageKey(uint32_t id, SystemLanguage eLanguage) {
    // Both kinds of Chinese share one set of keys. Text 12 in a language of value 10 gets the key
    // 12010, so language values must stay between 0 and 999. The id is widened first: 5,000,000
    // times 1000 does not fit into 32 bits.
    if (eLanguage == SystemLanguage::ChineseSimplified) eLanguage = SystemLanguage::Chinese;
    return int64_t(id) * 1000 + static_cast<int>(eLanguage);
}

const std::string* ALocalizationManager::Find(const Texts& texts, uint32_t id, SystemLanguage eLanguage) {
    return FindIn(texts, BuildLanguageKey(id, eLanguage));
}
static std::string TextOr(const std::string* text, const std::string& missing) { return text ? *text : missing; }

ALocalizationManager* ALocalizationManager::Current() {
    auto* framework = ModuleManager::GetMainFramework<GameFramework>();
    return framework ? framework->localizationMgr() : nullptr;
}

// The built-in table has only Chinese and English texts. English stands in for all other languages.
const std::string* ALocalizationManager::FindPreLocalization(uint32_t id, bool orEnglish) {
    const std::string* text = Find(PreLanguage(), id, GetLocalSaveLanguage());
    return text || !orEnglish ? text : Find(PreLanguage(), id, SystemLanguage::English);
}

const std::string* ALocalizationManager::FindLocalization(uint32_t id) {
    if (!ModuleManager::mainFramework()) return FindPreLocalization(id, true);
    const ALocalizationManager* manager = Current();
    // Once there is a framework, the built-in table is no longer consulted, even if the manager is
    // missing.
    if (!manager) return nullptr;

    const std::string* text = Find(manager->m_vLanguageDic, id, manager->m_eLanguageType);
    // Id 0 gives no text without a warning.
    if (!text && id != 0) {
        const std::string problem =
            "there is no text " + std::to_string(id) + " in " + std::string(NameOf(manager->m_eLanguageType));
        if (log::IsNew(problem)) Logger::Warning(problem);
    }
    return text;
}
std::string ALocalizationManager::ToLocalization(uint32_t id, const std::string& strDefault) {
    return ModuleManager::mainFramework() ? TextOr(FindLocalization(id), strDefault)
                                          : ToPreLocalization(id, strDefault);
}
std::string ALocalizationManager::ToPreLocalization(uint32_t id, const std::string& strDefault) {
    // A given default wins over the English text. If French is saved, a call with the default "OK"
    // returns "OK", and a call without one returns the English text.
    return TextOr(FindPreLocalization(id, strDefault.empty()), strDefault);
}
std::string ALocalizationManager::GetLocalization(uint32_t id, const std::string& strDefault) const {
    return TextOr(Find(m_vLanguageDic, id, m_eLanguageType), strDefault);
}

void ALocalizationManager::AddLanguage(uint32_t id, SystemLanguage eLanguage, std::string strText) {
    // A later text replaces an earlier one with the same key, so a loaded table overrides the
    // built-in texts.
    m_vLanguageDic[BuildLanguageKey(id, eLanguage)] = std::move(strText);
}

// ---- Tables

const ALocalizationManager::Texts& ALocalizationManager::PreLanguage() {
    if (ms_PreLanguage) return *ms_PreLanguage;

    // Created before reading, so that a failed read leaves an empty table and is not repeated at
    // each lookup.
    Texts& texts = ms_PreLanguage.emplace();
    CsvParser table;
    const auto text = theResources.Text("language");
    if (!text || !table.LoadTableString(*text)) return texts;

    for (int line = table.GetTitleLine() + 1; line < table.GetLineCount(); ++line) {
        const TableItem id = table[line]["id"];
        if (!id.IsValid()) continue;
        texts[BuildLanguageKey(id.Uint(), SystemLanguage::Chinese)] = table[line]["textCN"].String();
        texts[BuildLanguageKey(id.Uint(), SystemLanguage::English)] = table[line]["textEN"].String();
    }

    using enum SystemLanguage;
    // Reached only after a good read. CheckDownloadLanguage then reports that these languages need
    // no download.
    ms_vLanguagesSets.insert({Chinese, ChineseSimplified, English});
    return texts;
}

static std::string DownloadFolder() { return FileSystemUtil::UpdateDataPath() + "languages/"; }
static std::string DownloadName(SystemLanguage language) { return GlobalUtil::GetSystemLanuage(language) + ".txt"; }

// Returns the existing files of a language. Those of the content come first, because a download is never renewed. The
// table for Chinese also serves ChineseSimplified, unless that has its own.
static std::vector<std::string> LanguageFiles(SystemLanguage language) {
    // For ChineseSimplified the order is its own table, the one for Chinese, then the download.
    // Each name is looked for in the update folder before the built-in one.
    std::vector<std::string> names = {"language_" + std::string(NameOf(language))}, paths;
    if (language == SystemLanguage::ChineseSimplified) names.push_back("language_Chinese");
    names.push_back(DownloadName(language));

    for (const std::string& name : names)
        for (const std::string& root : {FileSystemUtil::UpdateDataPath(), FileSystemUtil::StreamBinaryPath()})
            if (std::string path = root + "languages/" + name; !root.empty() && JniPlugin::ExistFile(path, true))
                paths.push_back(path);
    return paths;
}

// Reads the first good table of a language. A damaged download, such as a network's login page, stays until another one
// replaces it: without any file, the next start would not ask for the language.
static bool ReadTable(SystemLanguage language, CsvParser& table) {
    for (const std::string& path : LanguageFiles(language)) {
        const auto text = JniPlugin::ReadFileAllBytes(path, true);
        // Other content may still parse as a table, hence the test for the id column. If a file
        // fails, the next one is tried.
        if (text && table.LoadTableString(*text) && table.GetStringColumn(table.GetTitleLine(), "id") >= 0) return true;

        Logger::Error(path + " is not a table with the column 'id' below three lines of notes");
    }
    return false;
}

bool ALocalizationManager::RefreshLanguage() {
    // Tells damaged files from none at all: only the former lead to a new download below.
    const bool hasFiles = !LanguageFiles(m_eLanguageType).empty();
    CsvParser table;
    if (!ReadTable(m_eLanguageType, table)) {
        if (hasFiles) CheckDownloadLanguage(m_eLanguageType); // The game would otherwise stay without text.
        return false;
    }

    // Rows without an id are skipped. The text is taken by position, from column index 1, whatever
    // its title. Nothing is cleared, so the texts of other languages stay under their own keys.
    for (int line = table.GetTitleLine() + 1; line < table.GetLineCount(); ++line)
        if (const TableItem id = table[line]["id"]; id.IsValid())
            AddLanguage(id.Uint(), m_eLanguageType, std::string(table[line][1].String()));

    ms_vLanguagesSets.insert(m_eLanguageType);
    return true;
}

// ---- The language

const std::string& ALocalizationManager::LUMO_LANGUAGE_KEY() {
    // Built once, at the first call, so the application id must be set before then.
    static const std::string key = theDevice.applicationId + "_LUMO_CODE_LANGUAGE";
    return key;
}

SystemLanguage ALocalizationManager::GetLocalSaveLanguage() {
    // The device's language applies until one has been saved.
    return static_cast<SystemLanguage>(theSettings.GetInt(LUMO_LANGUAGE_KEY(), static_cast<int>(theDevice.language)));
}

SystemLanguage ALocalizationManager::GetLanguage() {
    const ALocalizationManager* manager = Current();
    return manager ? manager->m_eLanguageType : GetLocalSaveLanguage();
}
void ALocalizationManager::SetLanguage(SystemLanguage eLanguage) {
    if (auto* manager = Current()) manager->SetCurrentLanguage(eLanguage);
}
bool ALocalizationManager::NeedLoaddownCheck(SystemLanguage eLanguage) {
    auto* manager = Current();
    // Only asks; no download is started.
    return manager && manager->CheckDownloadLanguage(eLanguage, false);
}

void ALocalizationManager::SetCurrentLanguage(SystemLanguage eLanguage) {
    // Remembered even if the switch has to wait. Suppose English is current and French is
    // downloading: choosing English again changes nothing now, but the arrival of French will no
    // longer switch the language.
    m_eChosen = eLanguage;
    if (!CheckDownloadLanguage(eLanguage) && eLanguage != m_eLanguageType) OnSetLanguage(eLanguage);
}

void ALocalizationManager::OnSetLanguage(SystemLanguage eLanguage) {
    // The order matters: RefreshLanguage reads m_eLanguageType, UpdateFont needs the new texts,
    // and listeners should find both in place.
    m_eLanguageType = eLanguage;
    RefreshLanguage();
    UpdateFont();
    OnLanguageChangeEvent.Raise(eLanguage);
    OnLanguageChanged();
}

void ALocalizationManager::UpdateFont() {
    // Text 1 holds the name of the font. If it is missing or empty, the present font stays.
    if (const std::string font = GetLocalization(1); !font.empty()) FontSwitch::SwitchFont(font);
}

static SystemLanguage LanguageOf(const FileDownload& download) {
    return static_cast<SystemLanguage>(download.userCallData.GetOr<Variable1>().intVal);
}

// Returns whether the language must be downloaded first. With `bAutoDownload`, starts the download if there is a
// server.
bool ALocalizationManager::CheckDownloadLanguage(SystemLanguage eLanguage, bool bAutoDownload) {
    if (ms_vLanguagesSets.contains(eLanguage)) return false;
    // Here the existence of a file is enough; its content is not read.
    if (!bAutoDownload) return LanguageFiles(eLanguage).empty();

    CsvParser table;
    if (ReadTable(eLanguage, table)) return false;
    // Without a server there is nothing to wait for, so SetCurrentLanguage goes on and switches
    // even without a table.
    if (ServerList::GetHotAddress().empty()) return false;

    const bool isRunning = m_pFileDownload && !m_pFileDownload->isFailed();
    if (isRunning && LanguageOf(*m_pFileDownload) == eLanguage) return true;

    // Replaces a download for another language, or a failed one, so asking again after a failure
    // tries anew.
    m_pFileDownload = std::make_unique<FileDownload>(
        JoinPath(ServerList::GetHotAddress(), "languages/"), DownloadFolder(), DownloadName(eLanguage));
    // The language travels with the download, because m_eChosen may have changed by the time it
    // ends.
    m_pFileDownload->userCallData = Variable1{.intVal = static_cast<int>(eLanguage)};
    m_pFileDownload->OnDownloaded = {this, &ALocalizationManager::OnLoadLanguageFile};
    m_pFileDownload->Start();
    return true;
}

void ALocalizationManager::OnLoadLanguageFile(FileDownload& download) {
    // An unfinished download stays in m_pFileDownload, where the next request can see whether it
    // failed.
    if (!download.isDone) return;
    // Must be read before the reset below, which destroys `download`.
    const SystemLanguage language = LanguageOf(download);
    m_pFileDownload = nullptr;

    CsvParser table;
    // If another language has been chosen meanwhile, the file just stays on disk for later.
    if (ReadTable(language, table) && language == m_eChosen) OnSetLanguage(language);
}

// ---- Lifecycle

void ALocalizationManager::Awake() {
    // Moves the built-in texts out, leaving ms_PreLanguage empty; PreLanguage would read them
    // again if asked. If they were never read, the manager starts without texts, and
    // RefreshLanguage has to supply them.
    m_vLanguageDic = std::exchange(ms_PreLanguage, std::nullopt).value_or(Texts());
    m_eLanguageType = m_eChosen = GetLocalSaveLanguage();
}

void ALocalizationManager::OnDestroy() {
    m_vLanguageDic.clear();
    OnLanguageChangeEvent.Clear();
    // The download holds a callback into this manager, so it must not outlive it.
    m_pFileDownload = nullptr;
}

}
