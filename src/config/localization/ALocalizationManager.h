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

// Answers the texts of the game by their ids, in the player's language.
//
//     title->SetText(ALocalizationManager::ToLocalization(80020126, "days"));
//     ALocalizationManager::SetLanguage(SystemLanguage::French);     // downloads it first if it has to
//
// Text 1 of a language is the path of its font, and 0 is no text. Until the game has a manager, a small table serves
// that is built into the program, in Chinese and English. The game's own manager calls RefreshLanguage when it starts.
class ALocalizationManager : public AModule {
    TYPE(ALocalizationManager, AModule)
public:
    ALocalizationManager();
    ~ALocalizationManager() override;

    static std::string ToLocalization(uint32_t id, const std::string& strDefault = {});
    // For those to whom no text is not the same as an empty one: null if there is none. Use it at once.
    static const std::string* FindLocalization(uint32_t id);
    static std::string ToPreLocalization(uint32_t id, const std::string& strDefault = {}); // of the built-in table

    static void SetLanguage(SystemLanguage eLanguage);
    static bool NeedLoaddownCheck(SystemLanguage eLanguage); // it would have to be downloaded
    static inline Event<SystemLanguage> OnLanguageChangeEvent;

    // The language chosen last, kept under this key of the settings; that of the device if none was.
    static SystemLanguage GetLocalSaveLanguage();
    static const std::string& LUMO_LANGUAGE_KEY();

    std::string GetLocalization(uint32_t id, const std::string& strDefault = {}) const;
    void AddLanguage(uint32_t id, SystemLanguage eLanguage, std::string strText);
    bool RefreshLanguage(); // reads the file of the current language; false if there is none, or a damaged one
    void SetCurrentLanguage(SystemLanguage eLanguage);
    void UpdateFont();

    void Awake() override;
    void OnDestroy() override;

protected:
    virtual void OnLanguageChanged() = 0; // after all listeners of the event

    // Both forms of Chinese that mean simplified letters share their texts.
    static int64_t BuildLanguageKey(uint32_t id, SystemLanguage eLanguage);

private:
    using Texts = std::unordered_map<int64_t, std::string>;

    static ALocalizationManager* Current();
    static const Texts& PreLanguage();
    static const std::string* Find(const Texts& texts, uint32_t id, SystemLanguage eLanguage);
    bool LoadLanguageFile(const std::string& path);
    bool CheckDownloadLanguage(SystemLanguage eLanguage, bool bAutoDownload = true);
    void OnSetLanguage(SystemLanguage eLanguage);
    void OnLoadLanguageFile(FileDownload& download);

    static inline std::set<SystemLanguage> ms_vLanguagesSets; // those whose texts have been read
    static inline std::optional<Texts> ms_PreLanguage;

    Texts m_vLanguageDic;
    SystemLanguage m_eLanguageType = SystemLanguage::Unknown;
    std::unique_ptr<FileDownload> m_pFileDownload; // while it is under way, or has failed
};

}
