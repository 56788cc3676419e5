#pragma once

#include "ui/input/EventTriggerListener.h"
#include "ui/panel/UISerialized.h"

namespace morvane {

// Shows the page of the clicked tab and hides the others. Each tab's first parameter becomes its index.
class UITabPage : public Component {
    TYPE(UITabPage, Component)
public:
    struct Page {
        Ref<EventTriggerListener> tab;
        Ref<UISerialized> page;
        FIELDS(tab, page)
    };

    std::vector<Page> pages;
    int defaultPage = 0;

    void SetPage(int page);
    void Awake() override;
    void OnPooled() override { m_nCurPage = NoPage; }
    void OnReuse() override;

private:
    void OnTabClick(SceneObject* tab, const UIRuntimeParamArgvs& parameters);

    static constexpr int NoPage = -100;
    int m_nCurPage = NoPage;

    FIELDS(pages, defaultPage)
};

}
