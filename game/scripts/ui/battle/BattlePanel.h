#pragma once

#include "engine/scene/Routine.h"
#include "ui/battle/DamageNumbers.h"
#include "ui/Panel.h"

namespace engine {
class Sprite;
class UIRect;
}

namespace morvane {

class BattleWorld;
class CombatGame;

// The display over a battle of the CombatGame: the heroes' bars, the boss's bar and taunts, damage numbers, gold and
// time, with the skill buttons, the joystick and the pause.
//
// It only reads the battle, once per frame, so it may be shown at any time and stay for the next battle. Buttons and
// joystick send player 1's commands through the Relay.
class BattlePanel : public Panel {
    TYPE(BattlePanel, Panel)
public:
    static constexpr int TeamSize = 3;

    // Both are null until the panel has loaded. A skill button is also null while its hero has no skill to command.
    UIRect* SkillButton(int slot) const; // by the hero's place in the team
    UIRect* PauseButton() const;
    bool IsSkillReady(int slot) const { return SkillButton(slot) && m_vKeys[slot].cooldown <= 0; }

    void Update(float fFrame) override;
    void Destroy() override;

protected:
    void OnLoaded() override;
    void OnHidden() override;

private:
    // The bar over one hero.
    struct HeroBar {
        Ref<UISerialized> view;
        Ref<Actor> hero;
        float health = 0;
    };
    struct SkillKey {
        Ref<UISerialized> view;
        uint32_t skill = 0;
        float cooldown = 0; // in seconds
    };

    CombatGame* Game() const;
    void ShowHero(HeroBar& bar, Actor* hero);
    void ShowSkill(SkillKey& key, const Actor* hero);
    void ShowBoss();
    void ShowTotals(const BattleWorld& battle);

    void Command(int slot, uint32_t skill, int lane) const;
    void OnJoystick(bool isPressed, Vector3 now, Vector3 start);
    void TogglePause();
    Routine Pause();
    void EndPause();

    std::vector<HeroBar> m_vBars; // by attack group, then by slot
    std::vector<SkillKey> m_vKeys;
    Ref<Actor> m_pBoss;
    Ref<Sprite> m_pCoin;
    DamageNumbers m_Numbers;
    int m_nGold = 0, m_nSeconds = 0, m_nLane = 0;
    RoutineRef m_Pause;
    bool m_bPaused = false; // as the player wants it; m_Pause follows at the end of the frame
};

}
