/*
 * Shows lines of text one after another: Update counts down the current line's time, then takes
 * the next one or hides the panel.
 */
#include "ui/TipPanel.h"

#include "engine/ui/text/UIText.h"

namespace morvane {

REGISTER(TipPanel)

void TipPanel::Say(const std::string& line) {
    text = line;
    timeLeft = ReadingTime;
    // Before the view has loaded, the line is just stored, and OnLoaded says it again.
    if (auto* label = View() ? View()->GetWidget<UIText>("text") : nullptr) label->SetText(text);
}

void TipPanel::SayNext(const std::string& line) {
    if (timeLeft > 0) waiting.push_back(line);
    else Say(line);
}

void TipPanel::Update(float fFrame) {
    timeLeft -= fFrame;
    if (timeLeft > 0) return;
    if (waiting.empty()) return Hide();

    Say(waiting.front());
    waiting.erase(waiting.begin());
}

void TipPanel::OnHidden() {
    timeLeft = 0;
    waiting.clear();
}

}
