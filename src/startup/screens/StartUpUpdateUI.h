#pragma once

#include "engine/base/Event.h"
#include "engine/ui/text/UIText.h"
#include "ui/panel/AComSerialized.h"
#include "ui/widgets/image/FitImage.h"

namespace morvane {

// The screen of start-up: progress, hints and questions. The static functions speak to the one screen there is, and do
// nothing without one. Its widgets are the texts "ContentText" and "progressTip" and the buttons "ConfirmBtn" and
// "CancelBtn".
class StartUpUpdateUI : public Component {
    TYPE(StartUpUpdateUI, Component)
public:
    Ref<FitRawImage> bgRawImage;
    Ref<UIText> pLoadText, pLoadSpeedText; // how much of how much; how fast
    Ref<UIImage> pScrollBar;               // the filled part of the bar, which is its parent
    Ref<UIRect> DogTectTransform;          // runs along the bar
    Ref<AComSerialized> uISerialized;
    Ref<SceneObject> CommonTipsUI; // the panel for questions
    Ref<UIText> ScrollingText;
    std::vector<uint32_t> ScrolIDList; // texts of the hints; of a cycle under way, those still to come
    float ScrolTextDelay = 5;          // seconds that each hint stays
    int64_t DownloadTipsSize = 20000;  // see GetDownloadTipsSize

    static inline Callback<float> OnUpdate; // called every frame while it is shown

    static StartUpUpdateUI* getInstance() { return ms_Instance.Get(); }
    static bool IsShow() { return ms_Instance && ms_Instance->m_bShow; }
    static void Show(); // without a background and from nothing, unless it is shown already
    static void Hide();
    static void ShowBG(bool bShow);
    static void ShowProgressBar(bool bShow);
    static void SetProgressTip(uint32_t id, TextAnchor alignment); // a text of the language tables
    static void SetProgressTip(const std::string& tips, TextAnchor alignment);
    static void StartScrollingText();
    static void StopScrollingText();
    static void SetTotalSize(int64_t Size, bool bLoadText); // bytes; `bLoadText`: also as texts
    static void SetCurLoadSize(int64_t Size, bool bLoadText);

    // Asks the player; the panel closes with the answer. Asked again, it shows the new question.
    static void ShowTips(
        bool isActive, const std::string& content, const Callback<>& confirmAction, const Callback<>& cancelAction);
    static void ShowTips(
        bool isActive, uint32_t contentID, const Callback<>& confirmAction, const Callback<>& cancelAction);
    static bool IsAsking();
    static int64_t GetDownloadTipsSize(); // from so many KiB on mobile data is only used if asked for

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    void UpdateUI(bool bLoadText);
    void MeasureSpeed(bool bLoadText);
    void ShowBar(bool bShow);
    void Answer(Callback<>& action);
    Routine ScrollHints();
    std::string NextHint();

    static inline Ref<StartUpUpdateUI> ms_Instance;
    Ref<UIText> m_ContentText, m_ProgressTip;
    Callback<> m_ConfirmAction, m_CancelAction;
    int64_t m_lTotalSize = 0, m_lCurSize = 0;
    int64_t m_LastSize = 0; // when the speed was measured,
    float m_Timer = 0;      // so many seconds ago
    bool m_bShow = false;
    RoutineRef m_ScrollingCot;
    std::vector<uint32_t> m_UsedScrolIDList; // hints that do not come again in this cycle

    FIELDS(bgRawImage, pLoadText, pLoadSpeedText, pScrollBar, DogTectTransform, uISerialized, CommonTipsUI,
        ScrollingText, ScrolIDList, ScrolTextDelay, DownloadTipsSize)
};

}
