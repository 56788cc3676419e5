/*
 * Drives the start-up screen through static functions that forward to one instance, which Awake
 * registers and leaves inactive until Show. Two sizes, total and loaded, feed the text, the bar's
 * fill and the marker through UpdateUI; reports of the loaded size also drive the speed
 * measurement. Hints run in their own routine, and a question keeps its two callbacks until a
 * button passes one of them to Answer. Update hands the frame time to OnUpdate, where the owner of
 * the progress hooks in.
 */
#include "startup/screens/StartUpUpdateUI.h"

#include "config/util/GlobalUtil.h"
#include "engine/base/Assign.h"
#include "engine/base/Log.h"
#include "engine/scene/Random.h"
#include "engine/ui/controls/Button.h"

#include <algorithm>

namespace morvane {

REGISTER(StartUpUpdateUI)

static void SetText(const Ref<UIText>& text, const std::string& content) {
    if (text) text->SetText(content);
}
// Widgets are optional: an unassigned reference is skipped, here as in SetText.
template<class T> static void SetActive(const Ref<T>& component, bool isActive) {
    if (component) component->Owner().SetActive(isActive);
}

// ---- Lifecycle

void StartUpUpdateUI::Awake() {
    ms_Instance = this;
    ShowBar(false);
    SetActive(pLoadSpeedText, false);
    SetName("VersionCheckUpdate");
    Owner().SetActive(false);

    if (uISerialized) {
        m_ContentText = uISerialized->GetWidget<UIText>("ContentText");
        m_ProgressTip = uISerialized->GetWidget<UIText>("progressTip");
        // The handlers read the callback members at the time of the click, so they are added once
        // and still serve whichever question is current.
        if (auto* button = uISerialized->GetWidget<Button>("ConfirmBtn"))
            button->clicked.Add(this, [this] { Answer(m_ConfirmAction); });
        if (auto* button = uISerialized->GetWidget<Button>("CancelBtn"))
            button->clicked.Add(this, [this] { Answer(m_CancelAction); });
    }

    GlobalUtil::SetActive(CommonTipsUI.Get(), false);
    SetActive(ScrollingText, false);
    if (bgRawImage) bgRawImage->SetDirtyFit();
}

void StartUpUpdateUI::Update() { OnUpdate(theClock.unscaledDeltaTime); } // the game may begin with a pause

// The callback is static and would otherwise outlive this screen.
void StartUpUpdateUI::OnDestroy() { OnUpdate = nullptr; }

void StartUpUpdateUI::Show() {
    if (!ms_Instance || ms_Instance->m_bShow) return;

    StartUpUpdateUI& screen = *ms_Instance;
    screen.m_bShow = true;
    // Speed is measured from zero again, not from the size that the last run reached.
    screen.m_LastSize = 0;
    screen.m_Timer = 0;

    screen.Owner().SetActive(true);
    screen.ShowBar(true);
    SetActive(screen.pLoadSpeedText, true);
    SetActive(screen.ScrollingText, true);
    ShowBG(false);
    StartScrollingText();

    SetTotalSize(0, true);
    SetCurLoadSize(0, true);
    SetProgressTip("", TextAnchor::MiddleCenter);
}

void StartUpUpdateUI::Hide() {
    if (!IsShow()) return;

    ms_Instance->m_bShow = false;
    ms_Instance->Owner().SetActive(false);
    ShowBG(false);
    SetTotalSize(0, true);
    SetCurLoadSize(0, true);
    SetProgressTip("", TextAnchor::MiddleCenter);
}

// ---- Background and tip

void StartUpUpdateUI::ShowBG(bool bShow) {
    if (!ms_Instance || !ms_Instance->bgRawImage) return;
    ms_Instance->bgRawImage->SetEnabled(bShow);
    ms_Instance->bgRawImage->SetDirtyFit();
}

void StartUpUpdateUI::SetProgressTip(uint32_t id, TextAnchor alignment) {
    SetProgressTip(GlobalUtil::ToLocalization(id), alignment);
}
void StartUpUpdateUI::SetProgressTip(const std::string& tips, TextAnchor alignment) {
    if (!ms_Instance || !ms_Instance->m_ProgressTip) return;

    UIText& text = *ms_Instance->m_ProgressTip;
    // Copies the settings and writes them back, so that only the alignment changes.
    TextSettings settings = text.Settings();
    settings.alignment = alignment;
    text.SetSettings(settings);
    text.SetText(tips);
}

// ---- Progress

void StartUpUpdateUI::ShowBar(bool bShow) {
    if (pScrollBar) GlobalUtil::SetActive(pScrollBar->Owner().Parent(), bShow);
    SetActive(DogTectTransform, bShow);
}
void StartUpUpdateUI::ShowProgressBar(bool bShow) {
    if (ms_Instance) ms_Instance->ShowBar(bShow);
}

void StartUpUpdateUI::SetTotalSize(int64_t Size, bool bLoadText) {
    if (ms_Instance && Assign(ms_Instance->m_lTotalSize, Size)) ms_Instance->UpdateUI(bLoadText);
}
void StartUpUpdateUI::SetCurLoadSize(int64_t Size, bool bLoadText) {
    if (!ms_Instance) return;
    if (Assign(ms_Instance->m_lCurSize, Size)) ms_Instance->UpdateUI(bLoadText);
    // Runs even if the size is unchanged, so that a stalled download comes to show a speed of
    // zero. Each call adds one frame's time, so repeated calls within a frame would shorten the
    // measured second.
    ms_Instance->MeasureSpeed(bLoadText);
}

void StartUpUpdateUI::UpdateUI(bool bLoadText) {
    SetText(pLoadText,
        bLoadText ? GlobalUtil::FormBytes(m_lCurSize) + "/" + GlobalUtil::FormBytes(m_lTotalSize) : std::string());
    // Without a total there is nothing to divide by; the bar and the marker keep their place.
    if (m_lTotalSize <= 0) return;

    // For 50 of 200 bytes, `part` is 0.25 and the marker stands at 0.25 * 590 - 280 = -132.5. The
    // clamp keeps it between -280 and 310, even if more is loaded than the total.
    const float part = Clamp01(static_cast<float>(static_cast<double>(m_lCurSize) / static_cast<double>(m_lTotalSize)));
    constexpr float MarkerRange = 590, MarkerStart = -280;
    if (pScrollBar) pScrollBar->SetFillAmount(part);
    if (DogTectTransform)
        DogTectTransform->SetAnchoredPosition(
            {part * MarkerRange + MarkerStart, DogTectTransform->AnchoredPosition().y});
}

void StartUpUpdateUI::MeasureSpeed(bool bLoadText) {
    m_Timer += theClock.unscaledDeltaTime;
    if (m_Timer < 1) return;

    // Keeps the excess: a timer of 1.02 goes on from 0.02, so that the intervals do not drift.
    m_Timer -= 1;
    if (!bLoadText) return;
    SetText(pLoadSpeedText, GlobalUtil::FormBytes(m_lCurSize - m_LastSize) + "/S");
    m_LastSize = m_lCurSize;
}

// ---- Hints

void StartUpUpdateUI::StartScrollingText() {
    if (!ms_Instance) return;
    // Ends a routine that is already running, or two of them would overwrite each other's hints.
    StopRoutine(ms_Instance->m_ScrollingCot);
    ms_Instance->m_ScrollingCot = ms_Instance->StartRoutine(ms_Instance->ScrollHints());
}
void StartUpUpdateUI::StopScrollingText() {
    if (!ms_Instance) return;
    StopRoutine(ms_Instance->m_ScrollingCot);
    SetText(ms_Instance->ScrollingText, "");
}

// The loop has no end of its own and runs until its routine is stopped.
Routine StartUpUpdateUI::ScrollHints() {
    while (true) {
        SetText(ScrollingText, NextHint());
        co_await Seconds(ScrolTextDelay);
    }
}

// Each hint is shown once per cycle, in random order. The last hint of a cycle is left out of the next.
std::string StartUpUpdateUI::NextHint() {
    if (ScrolIDList.empty()) {
        // The used list is in order of showing, so its back is the hint shown last. After B, A, C
        // the new cycle draws from B and A, while C already counts as used and returns one cycle
        // later.
        std::swap(ScrolIDList, m_UsedScrolIDList);
        // A single hint must stay in the list, or there would be nothing to show; it simply
        // repeats.
        if (ScrolIDList.size() > 1) {
            m_UsedScrolIDList.push_back(ScrolIDList.back());
            ScrolIDList.pop_back();
        }
    }
    // Both lists were empty, so there are no hints at all.
    if (ScrolIDList.empty()) return {};

    const auto next = ScrolIDList.begin() + thePresentationRandom.Range(0, static_cast<int>(ScrolIDList.size()));
    // Copied first, because the erase invalidates the iterator.
    const uint32_t id = *next;
    ScrolIDList.erase(next);
    m_UsedScrolIDList.push_back(id);
    return GlobalUtil::ToLocalization(id);
}

// ---- Questions

void StartUpUpdateUI::ShowTips(
    bool isActive, const std::string& content, const Callback<>& confirmAction, const Callback<>& cancelAction) {
    if (!ms_Instance) return;

    if (isActive) log::Warning(content);
    GlobalUtil::SetActive(ms_Instance->CommonTipsUI.Get(), isActive);
    SetText(ms_Instance->m_ContentText, content);
    ms_Instance->m_ConfirmAction = confirmAction;
    ms_Instance->m_CancelAction = cancelAction;
}
void StartUpUpdateUI::ShowTips(
    bool isActive, uint32_t contentID, const Callback<>& confirmAction, const Callback<>& cancelAction) {
    ShowTips(isActive, GlobalUtil::ToLocalization(contentID), confirmAction, cancelAction);
}

bool StartUpUpdateUI::IsAsking() {
    // The check includes the panel's parents, so a panel left open under an inactive parent does
    // not count as a question.
    return ms_Instance && ms_Instance->CommonTipsUI && ms_Instance->CommonTipsUI->IsActiveInHierarchy();
}

// The panel closes first, because the callback may show another question.
void StartUpUpdateUI::Answer(Callback<>& action) {
    // A copy, because `action` refers to a member that ShowTips overwrites if the callback asks
    // again.
    const Callback<> answer = action;
    GlobalUtil::SetActive(CommonTipsUI.Get(), false);
    answer();
}

// 20000 KiB are about 19.5 MiB. Without a screen, the fallback equals the field's default.
int64_t StartUpUpdateUI::GetDownloadTipsSize() { return ms_Instance ? ms_Instance->DownloadTipsSize : 20000; }

}
