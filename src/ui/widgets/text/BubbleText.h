#pragma once

#include "engine/ui/text/UIText.h"
#include "ui/tween/TweenerGroup.h"

namespace morvane {

// A speech bubble that shows a text for a while. Given a queue of texts, it chatters by itself: after each pause it
// shows a random one of them, with a chance of one half.
class BubbleText : public Component {
    TYPE(BubbleText, Component)
public:
    Ref<UIText> label;
    Ref<TweenerGroup> tweenGroup;        // optional; without it the bubble hides by a scale of 0
    int16_t showTwen = 0, hideTween = 1; // indices in tweenGroup; negative: none
    float bubbleShowTime = 5;            // seconds; 0 or less shows a text until Clear
    float queueDuration = 5;             // the seconds of a pause

    void SetText(const std::string& text, float hideTime = 0); // without a time, for bubbleShowTime
    void SetQueueText(std::vector<std::string> texts);
    void SetQueueText(std::vector<uint32_t> ids); // the ids of localized texts
    void Clear();
    bool IsShowing() const { return (tweenGroup && tweenGroup->isPlaying()) || m_bShowBubble; }

    void OnPooled() override { Reset(); }
    void LateUpdate() override;

private:
    void Reset();
    void Hide();
    void SetScale(const Vector3& scale);
    void Chatter();

    bool m_bShowBubble = false;
    std::vector<std::string> m_vQueueText;
    std::vector<uint32_t> m_TextDatas;
    float m_fQueueGap = 0, m_fShowTime = 0;

    FIELDS(label, tweenGroup, showTwen, hideTween, bubbleShowTime, queueDuration)
};

}
