#pragma once

#include "core/Engine.h"
#include "engine/ui/graphics/UIImage.h"

namespace morvane {

// A boss's health bar of several layers. The top layer drains first, with the next one's colour behind it, and a
// fading quad marks what the last hit took.
//
//     bar.Init(hp, maxHp, 5);
//     bar.SetValue(hp - damage);
class CustomHP : public UIImage {
    TYPE(CustomHP, UIImage)
public:
    // The last hit. `startValue` and `endValue` are the fills before and after it, each within its own layer.
    struct DamageData {
        static constexpr double ShowTime = 0.5;

        float damage = 0, startValue = 0;
        float curHP = 0; // before the hit
        double time = 0;
        float endValue = 0, vertexOffsetY = 0;
        Color color;
        float lerpPer = 0; // falls from 1 to 0 as the quad shrinks and fades
        FIELDS(vertexOffsetY)

        bool IsShow() const { return theClock.time - time < ShowTime; }
        float rectLength() const { return Clamp01(endValue - startValue); }
    };

    float slider = 1;                   // the fill of the top layer
    bool bReverse = false;              // drains from the left
    float m_offsetX = 0, m_offsetY = 0; // of the fill
    std::vector<Color> m_ColorList;     // repeats over the layers
    float FlashingTime = 0.5f;
    DamageData damageData;

    float Max = 0, Cur = 0;
    float CurLerpValue = 0; // what is shown while the bar glides down
    float SingleValue = 1;  // hit points per layer
    int ColorIndex = 0;     // the top layer; 0 at full health
    int MaxHPCount = 0, CurHPCount = 0;
    bool bInit = false;

    void Init(float cur, float max, int maxHPCount); // without layers, each hit point is one
    void SetValue(float cur);
    void SetLerpValue(float cur); // glides down without a damage quad; a rise does not show
    void RefreshSlider(float value);
    void RefreshDamageData(float cur, float before);
    Color GetColor(int index) const; // transparent behind the last layer
    using UIImage::GetColor;
    void Test(); // deals random damage, for trying out a prefab

    void VertexLerp();
    void ColorLerp();
    void OnPooled() override; // the next bar begins full
    void Update() override;
    void OnPopulateMesh(MeshBuilder& mesh) override;

private:
    // An amount of hit points as whole layers and a remainder. It is exact, which a division by SingleValue is not.
    struct Layers {
        int whole = 0;
        double rest = 0;

        double Top() const { return rest > 0 ? rest : 1; }
    };

    Layers Split(double points) const;
    void Fade(double seconds);
    void AddDamageQuads(MeshBuilder& mesh) const;

    bool m_bVertexChange = false, m_bFading = false;

    FIELDS(slider, bReverse, m_offsetX, m_offsetY, m_ColorList, FlashingTime, damageData)
};

}
