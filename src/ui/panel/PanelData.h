/*
 * Holds the settings and object references that panels hand to scripts, with almost no behaviour
 * of its own. The initialisers are the values a new component starts with, and FIELDS lists the
 * members that can be authored. The panel types also inherit the widget list and its lookup by
 * name through UserInterface. Each type needs its REGISTER line in PanelData.cpp as well.
 */
#pragma once

#include "engine/render/Material.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"
#include "ui/guide/GuideHighlightMask.h"
#include "ui/input/UIPenetrate.h"
#include "ui/panel/UserInterface.h"

// Components that only carry authored values for the game's scripts: the root components of particular panels, and two
// general ones.

namespace morvane {

class VariableMono : public Component {
    TYPE(VariableMono, Component)
    float FloatValue01 = 0, FloatValue = 0;
    bool BoolValue = false;
    int IntValue = 0;
    // Members are authored under the names given here, so renaming one also affects the prefabs
    // that set it.
    FIELDS(FloatValue01, FloatValue, BoolValue, IntValue)
};

// All three colours start as black with zero alpha, so they are fully transparent until authored.
class UIColor : public Component {
    TYPE(UIColor, Component)
    Color color1{0, 0, 0, 0}, color2{0, 0, 0, 0}, color3{0, 0, 0, 0};
    FIELDS(color1, color2, color3)
};

// Both materials start as empty references; code that uses them has to allow for a prefab that
// assigns none.
class ArtifactPanelSerialized : public UserInterface {
    TYPE(ArtifactPanelSerialized, UserInterface)
    Ref<Material> NormalMaterial, GrayMaterial;
    FIELDS(NormalMaterial, GrayMaterial)
};

// Adds no fields to UserInterface, but gives this panel a type of its own to be named and looked
// up by.
class CommonTitleMenuSerialize : public UserInterface {
    TYPE(CommonTitleMenuSerialize, UserInterface)
};

// Only refers to a pipeline asset; nothing in this class applies it.
class DialogUserInterface : public UserInterface {
    TYPE(DialogUserInterface, UserInterface)
    Ref<PipelineAsset> urpAsset;
    FIELDS(urpAsset)
};

class ExChanegUISerialized : public UserInterface {
    TYPE(ExChanegUISerialized, UserInterface)
    Vector3 ModelPositionOffset{-0.12f, -1.29f, 3}, ModelRotationOffset{0, 180, 0}, RenderSize{512, 512, 45};
    // Starts empty, unlike the offsets and the size, which have usable defaults.
    std::vector<uint32_t> ShowModelIDs;
    FIELDS(ModelPositionOffset, ModelRotationOffset, RenderSize, ShowModelIDs)
};

class InstitutePanelSerialized : public UserInterface {
    TYPE(InstitutePanelSerialized, UserInterface)
    int ClassicLineNum = 5;
    // The minimum is meant to stay at or below the maximum, as 400 and 510 do, but nothing here
    // checks authored values.
    float ClassicMinWidth = 400, ClassicMaxWidth = 510, ClassicPadding = 70;
    Vector3 TreeStartPos{0, -300, 0};
    Vector2 SmallIconSize{34, 34}, LargeIconSize{87, 87};
    // The small scale shrinks x and y to 0.4 and leaves z at 1; the middle and large ones start
    // out equal.
    Vector3 SmallEffectScale{0.4f, 0.4f, 1}, MidEffectScale{1, 1, 1}, LargeEffectScale{1, 1, 1};
    FIELDS(ClassicLineNum, ClassicMinWidth, ClassicMaxWidth, ClassicPadding, TreeStartPos, SmallIconSize, LargeIconSize,
        SmallEffectScale, MidEffectScale, LargeEffectScale)
};

class MainAdventurePanelSerialize : public UserInterface {
    TYPE(MainAdventurePanelSerialize, UserInterface)
    float EnterBattleAniTime = 0.3f;
    Vector2 Type4HeadOffsetPosition, Type3HeadOffsetPosition, Type2HeadOffsetPosition;
    FIELDS(EnterBattleAniTime, Type4HeadOffsetPosition, Type3HeadOffsetPosition, Type2HeadOffsetPosition)
};

// The cells are not fields of this class: FindCellReference writes them into the inherited
// Widgets, which AComSerialized lists in its own FIELDS.
class MainLineTaskSerialized : public UserInterface {
    TYPE(MainLineTaskSerialized, UserInterface)
    Vector2 TaskDetailNormalPos{-222, 0};

    // Changes the list only; a name index that was built earlier does not learn of the new cells.
    void FindCellReference(); // Fills the first five widgets from the active objects "cell1" to "cell5".

    FIELDS(TaskDetailNormalPos)
};

class SelectModeUISerialize : public UserInterface {
    TYPE(SelectModeUISerialize, UserInterface)
    float TweenInterval = 0.1f, TweenDelay = 0.5f;

    void GetBtnInitPos() {} // Has no effect; kept for scripts that call it.

    FIELDS(TweenInterval, TweenDelay)
};

// The first value of ElementCellScaleClamp is the larger one, so the pair cannot be passed to
// std::clamp as low and high in this order. With the default sizes, two cells and the gap between
// them span 280 + 25 + 280 = 585.
class UIElementCrystalUISerialized : public UserInterface {
    TYPE(UIElementCrystalUISerialized, UserInterface)
    Vector2 ElementCellScaleClamp{1, 0.9f};
    float ElementCellWidth = 280, ElementCellSpaceWidth = 25;
    int ScreenShowElementCount = 2;
    bool IsInfiniteScroll = false;
    FIELDS(ElementCellScaleClamp, ElementCellWidth, ElementCellSpaceWidth, ScreenShowElementCount, IsInfiniteScroll)
};

class UIFriendSerialized : public UserInterface {
    TYPE(UIFriendSerialized, UserInterface)
    Vector2 ScrollParentPos{388, 0};
    FIELDS(ScrollParentPos)
};

// The braced numbers are element counts, because an int does not convert to a Ref: Fingers starts
// with four empty references and DescBgs with one. Check each entry before use.
class UIGuideSerialize : public UserInterface {
    TYPE(UIGuideSerialize, UserInterface)
    std::vector<Ref<Transform>> Fingers{4}, DescBgs{1};
    Ref<Guide::GuideHighlightMask> BgMask;
    Ref<UIPenetrate> uiPenetrate;
    Ref<Transform> TargetContainer;
    Ref<Button> VirtualButton;
    Ref<UIText> TipLabel, GuideText;
    Ref<UIRect> DialogArrow, SimulationClickImage;
    // SkipBtn is an image despite its name, so it offers no Button members; VirtualButton is the
    // one Button here.
    Ref<UIImage> GuideImage, ContinueImage, SkipBtn, Avatar;
    FIELDS(Fingers, DescBgs, BgMask, uiPenetrate, TargetContainer, VirtualButton, TipLabel, DialogArrow, GuideImage,
        GuideText, ContinueImage, SkipBtn, SimulationClickImage, Avatar)
};

class UILoadingSerialize : public UserInterface {
    TYPE(UILoadingSerialize, UserInterface)
    float fDelta = 0;
    FIELDS(fDelta)
};

class UILoginSerialize : public UserInterface {
    TYPE(UILoginSerialize, UserInterface)
};

// The selected size is about a quarter larger in both directions, 251 to 200 and 109 to 87, which
// nearly keeps the proportions.
class UnlimitParkourPanelSerialized : public UserInterface {
    TYPE(UnlimitParkourPanelSerialized, UserInterface)
    Vector2 NormalSize{200, 87}, SelectedSize{251, 109};
    FIELDS(NormalSize, SelectedSize)
};

class VideoSerialize : public UserInterface {
    TYPE(VideoSerialize, UserInterface)
    int defalutOrder = 0;
    FIELDS(defalutOrder)
};

}
