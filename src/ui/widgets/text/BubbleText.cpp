/*
 * Shows a text and counts its time down in LateUpdate, then hides it by tween or by scale. While
 * no bubble shows, LateUpdate runs Chatter instead, which picks from the queue and goes through
 * SetText like any other caller.
 */
#include "ui/widgets/text/BubbleText.h"

#include "config/util/GlobalUtil.h"
#include "engine/scene/Random.h"
#include "ui/tween/KeepForNextUse.h"

namespace morvane {

REGISTER(BubbleText)

void BubbleText::SetText(const std::string& text, float hideTime) {
    if (!label) return;

    label->SetText(text);
    m_fShowTime = hideTime > 0 ? hideTime : bubbleShowTime;
    m_bShowBubble = true;

    // Hiding may have left the scale at 0.
    SetScale(Vector3::One);
    if (showTwen >= 0 && tweenGroup) tweenGroup->ForcePlay(showTwen);
    else Owner().SetActive(true);
}

void BubbleText::Reset() {
    m_bShowBubble = false;
    m_vQueueText.clear();
    m_TextDatas.clear();
    m_fQueueGap = m_fShowTime = 0;
}

void BubbleText::SetQueueText(std::vector<std::string> texts) {
    Reset();
    m_vQueueText = std::move(texts);
    Owner().SetActive(true);
}

void BubbleText::SetQueueText(std::vector<uint32_t> ids) {
    // Reset empties both queues, so only one is ever filled. It also clears the pause, so the
    // first draw comes at the next LateUpdate.
    Reset();
    m_TextDatas = std::move(ids);
    Owner().SetActive(true);
}

void BubbleText::Clear() {
    Reset();
    if (tweenGroup) tweenGroup->Stop(); // or a running tween would bring the scale back
    SetScale({});
}

void BubbleText::SetScale(const Vector3& scale) {
    KeepForNextUse(&GetTransform(), EKeptProperty::Scale);
    GetTransform().SetLocalScale(scale);
}

void BubbleText::Hide() {
    m_bShowBubble = false;
    if (hideTween >= 0 && tweenGroup) tweenGroup->ForcePlay(hideTween);
    else SetScale({});
}

void BubbleText::Chatter() {
    constexpr float Odds = 0.5f;

    const int count = static_cast<int>(m_TextDatas.empty() ? m_vQueueText.size() : m_TextDatas.size());
    if (count == 0) return;

    m_fQueueGap -= theClock.deltaTime;
    if (m_fQueueGap > 0) return;
    // The pause restarts before the draw, so a lost draw waits a full pause too.
    m_fQueueGap = queueDuration;
    if (thePresentationRandom.Value() >= Odds) return;

    const int pick = thePresentationRandom.Range(0, count);
    SetText(m_TextDatas.empty() ? m_vQueueText[pick] : GlobalUtil::ToLocalization(m_TextDatas[pick]));
}

void BubbleText::LateUpdate() {
    if (!m_bShowBubble) return Chatter();
    // A time of 0 or less from the start means that the bubble stays.
    if (m_fShowTime <= 0) return;

    m_fShowTime -= theClock.deltaTime;
    if (m_fShowTime <= 0) Hide();
}

}
