/*
 * Shows the running battle and turns the player's touches into commands. OnLoaded clones the bars
 * and skill buttons from authored widgets, and Update then reads the battle anew in each frame,
 * remembering a few last values to notice changes. Input flows the other way: buttons and joystick
 * end in Command, which posts to the battle's Relay instead of touching the fighters. A pause is a
 * coroutine that holds a BattlePause, so hiding or destroying the panel has to end it while the
 * view still exists.
 */
#include "ui/battle/BattlePanel.h"

#include "battle/actors/Fighter.h"
#include "battle/campaign/Relay.h"
#include "battle/combat/BattleDamager.h"
#include "battle/CombatGame.h"
#include "battle/rules/stats/BattleStats.h"
#include "config/util/TimerUtil.h"
#include "engine/base/Assign.h"
#include "engine/base/FindAt.h"
#include "engine/render/Sprite.h"
#include "framework/module/ModuleManager.h"
#include "skill/SkillInformation.h"
#include "ui/input/BubbleJoystick.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/Screens.h"
#include "ui/UIKits.h"
#include "ui/widgets/hud/CountDowns.h"
#include "ui/widgets/hud/CustomHP.h"
#include "ui/widgets/hud/FlyEmitterSprite.h"
#include "ui/widgets/hud/SliderLerp.h"
#include "ui/widgets/hud/UIBinders.h"
#include "ui/widgets/text/BubbleText.h"
#include "world/World.h"

#include <algorithm>

namespace morvane {

REGISTER(BattlePanel)

// Null once the panel is closed: its joystick reports a last release when the view is destroyed, after the framework.
CombatGame* BattlePanel::Game() const { return View() ? GetScreens().GetFramework<CombatGame>() : nullptr; }

// Null while the slot offers no skill, so callers such as the scripted player must test for it or
// accept null.
UIRect* BattlePanel::SkillButton(int slot) const {
    const SkillKey* key = FindAt(m_vKeys, slot);
    return key && key->view && key->skill != 0 ? key->view->Owner().Get<UIRect>() : nullptr;
}

UIRect* BattlePanel::PauseButton() const { return View() ? View()->GetWidget<UIRect>("pause") : nullptr; }

void BattlePanel::OnLoaded() {
    const auto copy = [this](const std::string& name) {
        SceneObject& original = *View()->Find(name);
        return original.Clone(original.Parent()).Get<UISerialized>();
    };

    // The first TeamSize bars belong to group 0 and the rest to group 1, as Update assumes. With a
    // team of 3, bar 4 would show slot 1 of group 1.
    for (int i = 0; i < 2 * TeamSize; ++i) m_vBars.push_back({copy("heroBar"), nullptr, 0});
    m_Numbers.root = &View()->Find("heroBar")->Parent()->GetTransform(); // below the boss's bar and the pause
    for (int slot = 0; slot < TeamSize; ++slot) {
        m_vKeys.push_back({copy("skill")});
        // The handler captures the slot and looks up the skill when clicked, since ShowSkill may
        // change it and the vector may still grow.
        EventTriggerListener::Get(m_vKeys.back().view.Get())->onClick.Add(this, [this, slot](auto&&...) {
            Command(slot, m_vKeys[slot].skill, 0);
        });
    }

    EventTriggerListener::Get(PauseButton())->onClick.Add(this, [this](auto&&...) { TogglePause(); });
    auto& joystick = *View()->GetWidget<BubbleJoystick>("joystick");
    joystick.dragMaxDistance *= UIKits::GetCanvasScaler(); // it is in pixels
    joystick.AddCallback({this, &BattlePanel::OnJoystick});
    // The authored sprite is kept, and ShowTotals sets it again before each burst.
    m_pCoin = View()->GetWidget<FlyEmitterSprite>("coins")->GetSprite();
}

void BattlePanel::OnHidden() {
    EndPause();
    View()->GetWidget<FlyEmitterSprite>("coins")->Stop(); // or they would fly on in the next battle
    // The callback is a member of this panel, so the battle must not go on reporting to it while
    // the panel is hidden.
    if (CombatGame* game = Game()) game->Battle().GetLogic<BattleDamager>()->UnRegisterCallback(&m_Numbers);
}

void BattlePanel::Destroy() {
    // EndPause needs the view, which Panel::Destroy empties. There is none if the panel closes
    // before its prefab arrives.
    if (View()) EndPause();
    Panel::Destroy();
}

// ---- Reading the battle

static Actor* LivingHero(const BattleWorld& battle, int slot, int group) {
    // The second group has bars in PvP mode only.
    if (battle.GetStatus() == EBattleResultStatus::None || (group != 0 && !battle.IsPvpMode())) return nullptr;

    Actor* hero = battle.GetTeamIndexActor(static_cast<uint8_t>(slot), static_cast<uint8_t>(group));
    return hero && !hero->IsKilled() && !hero->IsDestroy() ? hero : nullptr;
}

void BattlePanel::Update(float) {
    if (!Game()) return;

    const BattleWorld& battle = Game()->Battle();
    battle.GetLogic<BattleDamager>()->RegisterCallback(&m_Numbers); // each battle drops the callbacks

    for (int i = 0; i < std::ssize(m_vBars); ++i) ShowHero(m_vBars[i], LivingHero(battle, i % TeamSize, i / TeamSize));
    for (int slot = 0; slot < TeamSize; ++slot) ShowSkill(m_vKeys[slot], LivingHero(battle, slot, 0));
    ShowBoss();
    ShowTotals(battle);
}

void BattlePanel::ShowHero(HeroBar& bar, Actor* hero) {
    constexpr Color Enemy{0.9f, 0.25f, 0.2f};

    SceneObject& object = bar.view->Owner();
    Transform* head = hero ? hero->FindBindSlot("Head") : nullptr;
    Vector3 place;
    if (head && !UIKits::WorldPosToUIPos(head->Position(), false, place)) head = nullptr; // behind the camera
    auto& binder = *object.Get<UIBinderTransform>();
    // A bar counts as new if its hero or the head it follows has changed. It is then switched off
    // and on again so that the binder starts afresh.
    const bool isOther = bar.hero != hero || binder.binderTrans.Get() != head;
    if (isOther || !head) object.SetActive(false); // the binder takes its object when it is enabled
    bar.hero = hero;
    binder.binderTrans = head;
    if (!head) return;
    object.SetActive(true);

    const ActorRuntimeParameter& pools = hero->GetActorParameter()->GetRuntimeParam();
    const float health = pools.GetHpRate().ToFloat();
    auto& slider = *object.Get<SliderLerp>();
    slider.IsColorChange = hero->GetAttackGroup() == 0;
    if (!slider.IsColorChange) slider.FrontSlider->SetColor(Enemy);
    // A new hero passes its health as both values, so nothing of the previous hero is carried
    // over. A hit that takes the same hero from 0.8 to 0.5 passes 0.5 and 0.8.
    if (isOther || health != bar.health) slider.SetValue(health, isOther ? health : bar.health, isOther);
    bar.health = health;

    // The shield is a share of full health: 300 of 1000 gives 0.3. With health at 0.8 the sum is
    // 1.1, so the flag below is true. The max avoids a division by zero.
    const float shield = Clamp01(static_cast<float>(pools.GetSheild()) / static_cast<float>(std::max(pools.max_hp, 1)));
    slider.SetShieldValue(shield, health + shield > 1);
}

// The first skill in the row's order with the Initiative trigger gets the button; the hero's other
// skills are passed over.
static const Skill* CommandedSkill(const Actor* hero) {
    if (!hero || !hero->GetSkill()) return nullptr;

    for (uint32_t id : RowOf(*hero).skills) {
        const Skill* skill = hero->GetSkill()->GetSkill(id);
        if (skill && skill->HasTrigger(ESkillTriggerType::Initiative)) return skill;
    }
    return nullptr;
}

void BattlePanel::ShowSkill(SkillKey& key, const Actor* hero) {
    const Skill* skill = CommandedSkill(hero);
    // Zero marks an empty slot, which SkillButton relies on. The old id shows whether the label
    // needs new text.
    const uint32_t before = std::exchange(key.skill, skill ? skill->nGuid : 0);
    key.view->Owner().SetActive(skill != nullptr);
    if (!skill) return;

    if (key.skill != before)
        key.view->GetWidget<UIText>("label")->SetText(static_cast<const SkillRow*>(skill->skillData)->name);

    // Left alone, the mask would run on while the cooldown stands still, as on the way to the next wave.
    key.cooldown = std::max(skill->runingCD.ToFloat(), 0.0f);
    key.view->Owner().Get<MaskCountDown>()->SetEndTime(key.cooldown, skill->max_cd.ToFloat());
}

// Takes the first living boss in the world's node list. Nodes that aren't actors, or are not
// active, are skipped.
static Actor* FindLivingBoss(const World& world) {
    for (AWorldNode* node = world.GetRootNode(); node; node = node->GetNext()) {
        auto* actor = As<Actor>(node);
        if (!actor || !actor->GetContextData() || !actor->IsActived() || actor->IsKilled() || actor->IsDestroy())
            continue;
        if (RowOf(*actor).monsterType == EMonsterType::Boss) return actor;
    }
    return nullptr;
}

void BattlePanel::ShowBoss() {
    constexpr int Layers = 5;
    constexpr float GreetingTime = 2.5f;

    // Forgetting a destroyed boss before hadBoss is read lets the next boss count as new and get
    // its own name and greeting.
    if (m_pBoss && m_pBoss->IsDestroy()) m_pBoss = nullptr;
    const bool hadBoss = static_cast<bool>(m_pBoss);
    if (!hadBoss) m_pBoss = FindLivingBoss(*Game()->world());

    // A victory removes the boss in the frame of the last hit. Its empty bar stays until the battle ends.
    SceneObject& group = *View()->Find("boss");
    const bool isBeaten = group.IsActiveSelf() && Game()->Battle().GetStatus() == EBattleResultStatus::Victory;
    group.SetActive(m_pBoss || isBeaten);
    if (!group.IsActiveSelf()) return;

    const ActorParameter* sheet = m_pBoss ? m_pBoss->GetActorParameter() : nullptr;
    // A beaten boss that is gone counts as zero health, which empties the bar and clears the
    // bubble below.
    const auto health = static_cast<float>(sheet ? sheet->GetRuntimeParam().hp : 0);
    auto& bar = *View()->GetWidget<CustomHP>("layers");
    auto& bubble = *View()->GetWidget<BubbleText>("taunt");
    bubble.SetEnabled(!Game()->Battle().IsPause()); // its clock runs on in a pause
    // Runs once per boss, in the frame that finds it; later frames just move the bar.
    if (sheet && !hadBoss) {
        View()->GetWidget<UIText>("name")->SetText(sheet->GetName());
        bar.Init(health, static_cast<float>(sheet->GetRuntimeParam().max_hp), Layers);
        bubble.SetQueueText(std::vector<std::string>{"Is that all?", "That tickles!", "I will flatten you!"});
        bubble.SetText("Who walks on my road?", GreetingTime);
    }

    if (health != bar.Cur) bar.SetValue(health);
    if (health <= 0) bubble.Clear();
    // With five layers and a ColorIndex of 2 the label reads x3.
    View()->GetWidget<UIText>("count")->SetText("x" + std::to_string(Layers - bar.ColorIndex));
}

void BattlePanel::ShowTotals(const BattleWorld& battle) {
    constexpr int BurstCoins = 6;
    constexpr float FlightTime = 1;

    const BattleStats& stats = *battle.GetLogic<BattleStats>();
    if (Assign(m_nSeconds, stats.GetTime()))
        View()->GetWidget<UIText>("time")->SetText(TimerUtil::GetTimeForString(m_nSeconds, true));

    // The exchange stores the new total and yields the old: from 50 to 80 the gain is 30. A lower
    // total, as when a new battle starts from less gold, updates the label but sends no coins.
    const int gain = stats.GetGold() - std::exchange(m_nGold, stats.GetGold());
    if (gain == 0) return;
    View()->GetWidget<UIText>("gold")->SetText(std::to_string(m_nGold));

    // Coins fly from the team to the counter.
    auto& coins = *View()->GetWidget<FlyEmitterSprite>("coins");
    Vector3 team;
    // While a burst is in flight, further gains change just the number.
    if (gain < 0 || coins.IsPlaying()) return;
    if (UIKits::WorldPosToUIPos(static_cast<Vector3>(battle.GetCenterPosition(0)), false, team))
        coins.GetTransform().SetPosition(team);
    coins.SetSprite(m_pCoin.Get());
    coins.FlyTo(View()->GetWidget<UIRect>("purse"), FlightTime, BurstCoins);
}

// ---- The player's input

void BattlePanel::Command(int slot, uint32_t skill, int lane) const {
    // A command given while no battle runs is dropped.
    Relay* relay = Game() && Game()->Battle().IsStarting() ? Game()->Get<Relay>() : nullptr;
    if (relay) relay->Post({.slot = slot, .skill = static_cast<int32_t>(skill), .lane = lane});
}

// The camera looks across the road, so up is the far lane.
void BattlePanel::OnJoystick(bool isPressed, Vector3 now, Vector3 start) {
    constexpr float DeadZone = 30; // canvas units

    // The bubble has no shape as long as the thumb rests where it came down.
    if (View()) View()->Find("base")->SetActive(isPressed && now == start);

    // Pixels are turned into canvas units. At a scale of 2, a rise of 80 pixels is 40 units and
    // gives lane -1, while 40 pixels is 20 units and stays in the dead zone.
    const float rise = isPressed ? (now.y - start.y) / UIKits::GetCanvasScaler() : 0;
    const int lane = rise > DeadZone ? -1 : rise < -DeadZone ? 1 : 0;
    // Posts changes of lane rather than every move of the thumb. A release counts as lane 0.
    if (Assign(m_nLane, lane)) Command(0, PlayerCommand::Steer, lane);
}

// ---- The pause

// Pauses the battle while it exists. The engine's clock runs on, for the menus. Create and destroy it at the end of a
// frame, or the replay would go another way.
class BattlePause {
public:
    explicit BattlePause(CombatGame& paused) : game(&paused), battle(&paused.Battle()) {
        battle->Pause(true);
        game->Pause();
    }
    BattlePause(const BattlePause&) = delete;

    // Undoes the constructor's steps in reverse. The game or the battle may have gone during the
    // pause, so both are tested.
    ~BattlePause() {
        if (game) game->Resume();
        if (battle) battle->Pause(false);
    }

private:
    Ref<CombatGame> game;
    Ref<BattleWorld> battle;
};

void BattlePanel::TogglePause() {
    if (!Game() || !Game()->Battle().IsStarting()) return;

    // Flips the wish and leaves the work to the routine. Two taps within one frame cancel out,
    // because the routine first reads the flag at the frame's end. One already running sees the
    // change by itself.
    m_bPaused = !m_bPaused;
    if (!m_Pause) m_Pause = View()->StartRoutine(Pause());
}

Routine BattlePanel::Pause() {
    co_await EndOfFrame();
    while (ModuleManager::isFrameworkHeld) co_await EndOfFrame(); // a cut scene has begun in the same frame
    // The battle may have ended while the routine was waiting, and there is nothing left to pause
    // then.
    if (!Game()->Battle().IsStarting()) m_bPaused = false;
    if (!m_bPaused) co_return;

    // As a local of the routine, this resumes the battle both when the loop ends and when the
    // routine's frame is destroyed early.
    const BattlePause pause(*Game());
    View()->Find("paused")->SetActive(true);
    while (m_bPaused) co_await EndOfFrame();
    View()->Find("paused")->SetActive(false);
}

// Hides the sign itself, since a stopped routine doesn't reach its own last line. The view must
// still exist.
void BattlePanel::EndPause() {
    m_bPaused = false;
    StopRoutine(m_Pause);
    View()->Find("paused")->SetActive(false);
}

}
