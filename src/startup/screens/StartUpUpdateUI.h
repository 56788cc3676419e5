#pragma once

#include "engine/base/Event.h"
#include "engine/ui/text/UIText.h"
#include "ui/panel/AComSerialized.h"
#include "ui/widgets/image/FitImage.h"

namespace morvane {

// The start-up screen: progress, hints and questions. The static functions act on the single instance, and do nothing
// without one. Its named widgets are the texts "ContentText" and "progressTip" and the buttons "ConfirmBtn" and
// "CancelBtn".
class StartUpUpdateUI : public Component {
    TYPE(StartUpUpdateUI, Component)
public:
    Ref<FitRawImage> bgRawImage;
    Ref<UIText> pLoadText, pLoadSpeedText; // "loaded/total", and the download speed.
    Ref<UIImage> pScrollBar;               // The bar's fill; its parent is the whole bar.
    Ref<UIRect> DogTectTransform;          // A marker that moves along the bar.
    Ref<AComSerialized> uISerialized;
    Ref<SceneObject> CommonTipsUI; // The question panel.
    Ref<UIText> ScrollingText;
    std::vector<uint32_t> ScrolIDList; // String ids of the hints still to be shown in this cycle.
    float ScrolTextDelay = 5;          // Seconds per hint.
    int64_t DownloadTipsSize = 20000;  // See GetDownloadTipsSize.

    static inline Callback<float> OnUpdate; // Called every frame while the screen is shown.

    static StartUpUpdateUI* getInstance() { return ms_Instance.Get(); }
    static bool IsShow() { return ms_Instance && ms_Instance->m_bShow; }
    static void Show(); // Starts without background or progress. Does nothing if already shown.
    static void Hide();
    static void ShowBG(bool bShow);
    static void ShowProgressBar(bool bShow);
    static void SetProgressTip(uint32_t id, TextAnchor alignment); // Takes a localized string id.
    static void SetProgressTip(const std::string& tips, TextAnchor alignment);
    static void StartScrollingText();
    static void StopScrollingText();
    static void SetTotalSize(int64_t Size, bool bLoadText); // In bytes. `bLoadText` also shows the numbers.
    static void SetCurLoadSize(int64_t Size, bool bLoadText);

    // The screen shows nothing special while the update list downloads.
    static void BeginDownloadBaseFile() {}
    static void EndDownloadBaseFile() {}

    // Shows a question, replacing any current one. The panel closes when the player answers.
    static void ShowTips(
        bool isActive, const std::string& content, const Callback<>& confirmAction, const Callback<>& cancelAction);
    static void ShowTips(
        bool isActive, uint32_t contentID, const Callback<>& confirmAction, const Callback<>& cancelAction);
    static bool IsAsking();
    static int64_t GetDownloadTipsSize(); // Downloads of this many KiB need consent on mobile data.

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
    int64_t m_LastSize = 0; // The loaded size at the last speed measurement.
    float m_Timer = 0;      // Seconds since the last speed measurement.
    bool m_bShow = false;
    RoutineRef m_ScrollingCot;
    std::vector<uint32_t> m_UsedScrolIDList; // Hints already shown in this cycle.

    FIELDS(bgRawImage, pLoadText, pLoadSpeedText, pScrollBar, DogTectTransform, uISerialized, CommonTipsUI,
        ScrollingText, ScrolIDList, ScrolTextDelay, DownloadTipsSize)
};

}
