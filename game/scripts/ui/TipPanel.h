#pragma once

#include "ui/Panel.h"

namespace morvane {

// One line of text that appears over the other panels and hides by itself. It takes no touches.
class TipPanel : public Panel {
    TYPE(TipPanel, Panel)
public:
    static constexpr float ReadingTime = 1.5f;

    void Say(const std::string& line); // replaces the current line and restarts its time
    void Update(float fFrame) override;

protected:
    void OnLoaded() override { Say(text); }

private:
    std::string text;
    float timeLeft = 0;
};

}
