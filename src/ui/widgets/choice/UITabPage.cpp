#include "ui/widgets/choice/UITabPage.h"

#include "core/Variables.h"
#include "engine/base/Assign.h"

namespace morvane {

REGISTER(UITabPage)

void UITabPage::Awake() {
    for (const Page& page : pages)
        if (page.tab) page.tab->onClick.Add(this, &UITabPage::OnTabClick);
    OnReuse();
}

// The tabs keep their callbacks in a pool, but not their parameters.
void UITabPage::OnReuse() {
    Variable1 index;
    for (index.intVal = 0; index.intVal < std::ssize(pages); ++index.intVal)
        if (EventTriggerListener* tab = pages[index.intVal].tab.Get()) tab->param1(index);

    // A choice made while the panel was inactive is shown now, with its effect.
    const int chosen = std::exchange(m_nCurPage, NoPage);
    if (!pages.empty()) SetPage(chosen == NoPage ? defaultPage : chosen);
}

void UITabPage::SetPage(int page) {
    if (!Assign(m_nCurPage, page)) return;

    // A page that appears here may choose another one, which then takes precedence.
    for (int i = 0; i < std::ssize(pages) && m_nCurPage == page; ++i) {
        UISerialized* panel = pages[i].page.Get();
        if (!panel) continue;

        if (i == page) panel->Visible();
        else panel->Hidden();
    }
}

void UITabPage::OnTabClick(SceneObject*, const UIRuntimeParamArgvs& parameters) {
    if (const auto* index = parameters.param1.Get<Variable1>()) SetPage(index->intVal);
}

}
