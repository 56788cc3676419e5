/*
 * Shows how a battle ended and plays the gold into the displayed total. Show takes a snapshot of
 * the statistics and pays the purse, then OnShown writes the texts and starts Celebrate, which
 * counts the gold up and throws the coins. From then on OnArrived raises the total with each
 * arrival. m_nMissing links these steps: it is the part of the purse that the display still holds
 * back.
 */
#include "ui/battle/ResultPanel.h"

#include "battle/campaign/Campaign.h"
#include "battle/CombatGame.h"
#include "battle/rules/stats/BattleStats.h"
#include "config/util/TimerUtil.h"
#include "services/Purse.h"
#include "ui/battle/RewardGrid.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/Screens.h"
#include "ui/widgets/motion/SmallTweens.h"
#include "ui/widgets/text/TextEffects.h"

namespace morvane {

REGISTER(ResultPanel)

UIRect* ResultPanel::LeaveButton() const { return View() ? View()->GetWidget<UIRect>("leave") : nullptr; }

Purse& ResultPanel::GetPurse() const { return *GetScreens().GetFramework()->Get<Purse>(true); }

// ThrowCoins runs inside the routine, so the coins are on their way before m_Celebration can end.
bool ResultPanel::IsSettled() const { return View() && !m_Celebration && !GetScreens().coins.IsFlying(); }

// In a duel these are the enemy's heroes.
static int CountKills(CombatGame& game) {
    const BattleWorld& battle = game.Battle();
    if (!battle.IsPvpMode()) return battle.GetLogic<BattleStats>()->GetKillMonsterCount();

    const auto* campaign = game.Get<Campaign>();
    const auto* enemies = battle.GetPlayers(1);
    // The planned team less the players still listed: 3 planned and 1 listed make 2 kills.
    return campaign && enemies ? static_cast<int>(std::ssize(campaign->plan.team) - std::ssize(*enemies)) : 0;
}

void ResultPanel::Show() {
    // A repeated call while the panel is visible must not read the result again, or the gold would
    // be added twice.
    if (auto* game = GetScreens().GetFramework<CombatGame>(); game && !IsVisible()) {
        const BattleStats& stats = *game->Battle().GetLogic<BattleStats>();
        m_Result = {game->Battle().GetStatus(), CountKills(*game), stats.GetTime(), stats.GetGold()};
        GetPurse().Add(m_Result.gold); // at once, because the player may quit before the coins arrive
    }
    Panel::Show();
}

void ResultPanel::OnLoaded() {
    GetScreens().coins.arrived.Add(this, &ResultPanel::OnArrived);

    EventTriggerListener::Get(LeaveButton())->onClick.Add(this, [this](auto&&...) {
        Hide();
        leaveChosen.Raise();
    });
}

void ResultPanel::OnShown() {
    using enum EBattleResultStatus;
    const auto write = [this](const char* name, const std::string& text) {
        View()->GetWidget<UIText>(name)->SetText(text);
    };

    write("title", m_Result.status == Victory ? "Victory" : m_Result.status == Deuce ? "Draw" : "Defeat");
    write("time", TimerUtil::GetTimeForString(m_Result.seconds, true));
    write("kills", std::to_string(m_Result.kills));
    write("gold", "0");
    ShowTotal(m_Result.gold);
    ColorTitle(m_Result.status == Defeated);

    // Besides the gold, each kill earns a trophy and a victory earns a medal.
    auto& rewards = *View()->Find("rewards")->Get<RewardGrid>();
    rewards.Show(
        {{"Gold", "Assets/UI/Coin.png", m_Result.gold}, {"Trophy", "Assets/UI/Icons/Trophy.png", m_Result.kills},
            {"Medal", "Assets/UI/Icons/Medal.png", m_Result.status == Victory ? 1 : 0}});
    m_Celebration = View()->StartRoutine(Celebrate());
}

void ResultPanel::ColorTitle(bool isDefeat) {
    auto* title = View()->GetWidget<UIText>("title");
    auto* gradient = title->Owner().Get<ColorGradientText>();
    // A title without the gradient component keeps the colours it has.
    if (!gradient) return;

    gradient->color1 = gradient->color2 = isDefeat ? Color{0.8f, 0.82f, 0.88f} : Color{1, 0.97f, 0.75f};
    gradient->color3 = isDefeat ? Color{0.4f, 0.38f, 0.5f} : Color{0.95f, 0.45f, 0.25f};
    gradient->color4 = isDefeat ? Color{0.5f, 0.48f, 0.6f} : Color{1, 0.7f, 0.2f};
    title->SetVerticesDirty();
}

Routine ResultPanel::Celebrate() {
    constexpr double SlideTime = 0.5, CountTime = 0.6;

    // The count starts after 0.5 seconds and the coins after 1.1, so that neither runs into the
    // step before it.
    co_await RealSeconds(SlideTime);
    View()->GetWidget<NumTween>("gold")->Play(0, m_Result.gold);
    co_await RealSeconds(CountTime);
    ThrowCoins();
}

void ResultPanel::ShowTotal(int missing) {
    // The purse already holds the gold. With 150 in it, 50 of them missing, the total reads 100;
    // when 10 arrive, 40 are missing and it reads 110.
    m_nMissing = missing;
    View()->GetWidget<UIText>("total")->SetText(std::to_string(GetPurse().Gold() - missing));
}

void ResultPanel::ThrowCoins() {
    if (m_nMissing <= 0) return;

    // The spray has to be chosen before CreateTween sends the coins off.
    GetScreens().coins.Use(View()->GetWidget<ItemTween>("spray"));
    const Vector3 from = View()->Find("rewards")->Get<UIRect>()->WorldCorners()[0]; // away from the figures
    ItemCollectUtil::CreateTween(Coins::Gold, m_nMissing, from);
}

void ResultPanel::OnArrived(int itemId, int amount) {
    // Once OnHidden has set the missing gold to 0, a late coin would make it negative and show
    // more than the purse holds.
    if (itemId == Coins::Gold && IsVisible()) ShowTotal(m_nMissing - amount);
}

void ResultPanel::OnHidden() {
    // The routine stops first, since it could still start the count or throw coins on a hidden
    // panel. At the end the full purse is shown, whatever had not arrived.
    StopRoutine(m_Celebration);
    View()->GetWidget<NumTween>("gold")->Stop();
    GetScreens().coins.Destroy();
    ShowTotal(0);
}

}
