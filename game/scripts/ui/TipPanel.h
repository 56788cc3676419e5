#pragma once

#include "ui/Panel.h"

namespace morvane {

// One line of text that appears over the other panels and hides by itself. It takes no touches.
class TipPanel : public Panel {
    TYPE(TipPanel, Panel)
public:
    static constexpr float ReadingTime = 1.5f;

    void Say(const std::string& line);     // replaces the current line and restarts its time
    void SayNext(const std::string& line); // after the current line, and those that wait already
    void Update(float fFrame) override;

protected:
    void OnLoaded() override { Say(text); }
    void OnHidden() override;

private:
    std::string text;
    std::vector<std::string> waiting;
    float timeLeft = 0;
};

}
