#pragma once

#include "engine/base/Json.h"
#include "ui/guide/GuideSystem.h"

#include <doctest/doctest.h>

// Registers with the guide system and traces its calls: "+1" and "-1" for a group, "n2" for a node, "a2" when it is
// left by itself, and an event as its own string. A step is completed by an input with the step's own GUID.
struct GuideScript : engine::Tracked, morvane::Guide::IGuideSystemCallback {
    using BaseNode = morvane::Guide::BaseNode;
    using GuideGroup = morvane::Guide::GuideGroup;

    morvane::Guide::GuideSystem& guides = morvane::Guide::GuideSystem::getInstance();
    std::string trace;
    std::map<std::string, std::function<void()>> reactions; // By the traced word.
    bool mayStay = true;

    GuideScript() {
        guides.Register(this);
        guides.datas(std::make_shared<morvane::Guide::GuideTable>());
    }
    ~GuideScript() {
        guides.UnRegister(this);
        guides.Clear();
    }

    GuideGroup& Load(const std::string& json) {
        auto group = std::make_shared<GuideGroup>();
        REQUIRE(engine::ReadJson(json, engine::valueType<GuideGroup>, group.get()) == "");
        group->Init();
        (*guides.datas())[group->Guid] = group;
        guides.ResetRefresh({});
        return *group;
    }
    bool Fire(int type, const std::vector<int>& argvs = {}) { return guides.OnTrigger(type, nullptr, false, argvs); }
    void Click(int widget) { guides.OnUIWidgetTrigger(widget, -1, morvane::Guide::EUIWidgetTriggerType::Click); }
    std::string Taken() { return std::exchange(trace, ""); }

    void Note(const std::string& word) {
        trace += word + " ";
        if (reactions.contains(word)) reactions[word]();
    }
    void OnGuideStatus(int guid, bool bDoing) override { Note((bDoing ? "+" : "-") + std::to_string(guid)); }
    void OnGuideNode(BaseNode& node) override { Note("n" + std::to_string(node.Guid)); }
    void OnNodeAutoNext(BaseNode& node) override { Note("a" + std::to_string(node.Guid)); }
    bool OnGuideSuccssedListener(BaseNode&) override { return mayStay; }
    bool OnGuideSign(BaseNode& node, const morvane::Guide::CallbackParam& input) override {
        return input.widgetGuid == node.Guid || input.userData == node.Guid || input.mousePos.x == node.Guid;
    }
    morvane::UserData OnBuildEvent(const std::string& text) override {
        return text.empty() ? morvane::UserData() : morvane::UserData(text);
    }
    bool OnTriggerGuideEvent(const morvane::UserData& event, const morvane::UserData&) override {
        Note(*event.Get<std::string>());
        return true;
    }
};
