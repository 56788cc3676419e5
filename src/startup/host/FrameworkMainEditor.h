#pragma once

#include "startup/host/FrameworkMain.h"

namespace morvane {

class EditorWidgetConfig;

// The host of editing builds. It starts the scripts as soon as it wakes, without logo, server or update.
class FrameworkMainEditor : public FrameworkMain {
    TYPE(FrameworkMainEditor, FrameworkMain)
public:
    Ref<EditorWidgetConfig> editorWidgetConfig; // A built-in resource, since no bundle is open yet.

    bool IsEditor() const override { return true; }
    void Awake() override;
    void Start() override {}

    FIELDS(editorWidgetConfig)
};

}
