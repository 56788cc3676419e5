#pragma once

#include "engine/base/Event.h"
#include "engine/device/SystemLanguage.h"
#include "framework/module/AModule.h"

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>

namespace morvane {

class FileDownload;

// Looks up the game's strings by id, in the player's language.
//
//     title->SetText(ALocalizationManager::ToLocalization(80020126, "days"));
//     ALocalizationManager::SetLanguage(SystemLanguage::French); // downloads the language if needed
//
// String 1 of a language is the path of its font, and id 0 means no string. Until the game has a manager, lookups use a
// small built-in table in Chinese and English. The game's manager must call RefreshLanguage when it starts.
class ALocalizationManager : public AModule {
    TYPE(ALocalizationManager, AModule)
public:
    ALocalizationManager();
    ~ALocalizationManager() override;

    static std::string ToLocalization(uint32_t id, const std::string& strDefault = {});
    // Returns null if the string is missing, as opposed to empty. Do not keep the pointer.
    static const std::string* FindLocalization(uint32_t id);
    // Looks only in the built-in table.
    static std::string ToPreLocalization(uint32_t id, const std::string& strDefault = {});

    static void SetLanguage(SystemLanguage eLanguage);       // The scripts save the choice, under LUMO_LANGUAGE_KEY.
    static bool NeedLoaddownCheck(SystemLanguage eLanguage); // Returns whether the language needs a download.
    static inline Event<SystemLanguage> OnLanguageChangeEvent;
    static SystemLanguage GetLanguage(); // Returns the language that lookups use.

    // Returns the language saved in the settings under LUMO_LANGUAGE_KEY, or else the device's language.
    static SystemLanguage GetLocalSaveLanguage();
    static const std::string& LUMO_LANGUAGE_KEY();

    std::string GetLocalization(uint32_t id, const std::string& strDefault = {}) const;
    void AddLanguage(uint32_t id, SystemLanguage eLanguage, std::string strText);
    // Loads the current language's file. Returns false if it is missing or damaged; a damaged one is downloaded again.
    bool RefreshLanguage();
    void SetCurrentLanguage(SystemLanguage eLanguage);
    void UpdateFont();

    void Awake() override;
    void OnDestroy() override;

protected:
    virtual void OnLanguageChanged() = 0; // Called after the listeners of OnLanguageChangeEvent.

    // Chinese and ChineseSimplified share their keys.
    static int64_t BuildLanguageKey(uint32_t id, SystemLanguage eLanguage);

private:
    using Texts = std::unordered_map<int64_t, std::string>;

    static ALocalizationManager* Current();
    static const Texts& PreLanguage();
    static const std::string* FindPreLocalization(uint32_t id, bool orEnglish);
    static const std::string* Find(const Texts& texts, uint32_t id, SystemLanguage eLanguage);
    bool CheckDownloadLanguage(SystemLanguage eLanguage, bool bAutoDownload = true);
    void OnSetLanguage(SystemLanguage eLanguage);
    void OnLoadLanguageFile(FileDownload& download);

    static inline std::set<SystemLanguage> ms_vLanguagesSets; // The languages that have been loaded.
    static inline std::optional<Texts> ms_PreLanguage;

    Texts m_vLanguageDic;
    SystemLanguage m_eLanguageType = SystemLanguage::Unknown;
    SystemLanguage m_eChosen = SystemLanguage::Unknown; // the last choice, which may still be downloaded
    std::unique_ptr<FileDownload> m_pFileDownload;      // A running or failed download.
};

}
