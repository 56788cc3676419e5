#include "ui/TipPanel.h"

#include "engine/ui/text/UIText.h"

namespace morvane {

REGISTER(TipPanel)

void TipPanel::Say(const std::string& line) {
    text = line;
    timeLeft = ReadingTime;
    if (auto* label = View() ? View()->GetWidget<UIText>("text") : nullptr) label->SetText(text);
}

void TipPanel::Update(float fFrame) {
    timeLeft -= fFrame;
    if (timeLeft <= 0) Hide();
}

}
