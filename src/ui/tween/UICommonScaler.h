#pragma once

#include "ui/tween/VeskTweenerParam.h"

namespace engine {
class Graphic;
}

namespace morvane {

// The press feedback that all buttons share: at most one transform is scaled and one graphic tinted at a time. A new
// press first ends the previous one.
namespace UICommonScaler {

bool IsIngoreSet(std::string_view name); // backgrounds and masks with these names give no feedback

// Shows the widget at a factor of its scale, from `from` to `to`, or in a colour of its own.
void AddScaler(Transform* pTrans, const Vector3& originalScale, float from, float to, float fTime);
void AddHightLight(Graphic* uiGraphic, const Color& originalColor, const Color& from, const Color& to, float fTime);

// These set the widget's own scale or colour if it has feedback.
void ReplaceOriginalScaler(Transform* pTrans, const Vector3& originalScale);
void ReplaceOriginalHightLight(Graphic* uiGraphic, const Color& originalColor);

void Clear();                            // ends both feedbacks
void OnDestroy(const Transform* pTrans); // clears if this transform is the scaled one

void OnScaleTweenerDelegate(const VeskTweenerParam& param, ETweenStatus status);
void OnColorTweenerDelegate(const VeskTweenerParam& param, ETweenStatus status);

}

}
