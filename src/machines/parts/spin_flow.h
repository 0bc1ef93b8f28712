#pragma once
// The way of every spin, whatever the machine draws and shows. It is charged and stored, the reels turn, it
// is credited, and what it brought is told, one thing after the other, each until it is closed: treasure, the
// celebration of its win, a full bonus pool, an offer to share, a new level, free spins or their total. Only
// then the next one starts: a free one that the machine owes, an automatic one, or the player's. Before that
// one, and at the entrance, there is time for news: a machine that has opened, then timed bonuses.
//
// A machine supplies what stands under "Supplied by the machine". While those run, `charge` is their spin.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/routine.h"
#include "machines/data/themes/spin_style.h"
#include "machines/parts/machine_bar.h"
#include "machines/parts/machine_visit.h"
#include "machines/parts/mega_jackpot.h"
#include "machines/parts/reel_window.h"
#include "machines/parts/show_pictures.h"
#include "machines/parts/spin_account.h"
#include "machines/parts/top_hud.h"
#include "ui/mega_pj_tooltip.h"

class FreeSpinCounterAndRewards;
class MegaPJDisplay;
enum JackpotLevel : int;

// What every machine is played with; its template builds it.
struct MachineControls {
    Weak<Image> scenery, frame, title;
    Vec2 cell;
    float reelGap = 0, besideFrame = 0;  // width of what stands at the frame's right side
    SymbolMoves moves;
    Weak<ReelWindow> reels;
    Weak<TopHud> topHud;
    Weak<MegaPJDisplay> jackpot;  // only where the bets play for it
    SpinButton spin;
    Weak<Button> maxBet, back;
    Weak<Text> win;          // the last one; a series of free spins adds up in it
    Weak<Text> seriesTotal;  // the same once more, where free spins have a panel of their own
    Weak<FreeSpinCounterAndRewards> freeSpinsWonAmount;
    Weak<Node> effects;  // over the reels, below the bars
    Weak<Node> lowChips, debugMenu;
    Weak<Node> tokens;  // the arrow that counts them, as long as there are any
};

class SpinFlow : public MachineScreen {
public:
    // While the reels spin the button stops them, and the automatic spins with them. A tap while wins are
    // shown ends their show.
    void onSpinClick();
    void onAutoSpinClick();
    void SpinReels();
    void onReelsTapped();
    void enableOrDisableAutoSpin(bool on);
    void OnBackButtonPressed();

    bool isAutoSpinning() const { return isAutoSpinning_; }
    bool isRunningFreeSpins() const { return isRunningFreeSpins_; }
    bool canSpin() const { return account.canPay(currentTotalBet()); }

    // Whether the server hears of its bets, so that they play for the shared jackpot. Where it doesn't, or
    // the game has no tiers, nothing on the screen speaks of them, but for a badge that says why.
    virtual bool reportsBets() const { return false; }
    virtual MegaPJTooltipType jackpotAnswer() const { return MEGA_PJ_TOOLTIP_INFO; }
    bool playsForJackpots() const;
    bool hasJackpotBadge() const;
    JackpotLevel jackpotLevel() const;  // that the bet plays for

    virtual double currentTotalBet() const = 0;
    virtual int currentBetAmountIndex() const = 0;
    virtual void OpenChooseBetDialog() = 0;
    virtual void changeBetValues(int jackpotIndex, int betIndex, double bet) = 0;  // as the chooser says

protected:
    using Ticket = std::shared_ptr<SpinCharge>;

    // ---- Supplied by the machine
    virtual MachineControls& controls() = 0;
    virtual void setUp() = 0;       // its screen and the opening bet; ends with `useButtons`
    virtual Ticket drawSpin() = 0;  // on `nextCharge`; an error refuses the spin and costs nothing
    // Until the payout is due. Tumbling reels show and count what each window has won on the way.
    virtual Routine turnReels() = 0;
    virtual Routine showWins() = 0;
    virtual void clearWins() = 0;
    virtual void chooseOpeningBet() = 0;  // owed spins and tokens are played at bets of their own
    virtual std::vector<double> totalBets() const = 0;  // ascending
    virtual std::string highestBet() const = 0;         // as its player reads it on a new level
    virtual const char* visitKey() const = 0;           // of the machine in the report of a visit
    virtual void showSpinsLeft(int count) = 0;          // as each free spin starts
    virtual void hideFreeSpins() = 0;                   // their series is over
    virtual const SpinStyle& spinStyle() const = 0;

    // ---- Supplied by some
    virtual void book() {}                         // counters, a pool: in the same write as the charge
    virtual Routine settleVisit() { co_return; }   // what an earlier visit left, but for free spins
    virtual Routine showTreasure() { co_return; }  // what the spin found, before its wins
    virtual Routine showPrize() { co_return; }     // that waits until these were shown
    virtual void offerShare() {}                   // by a dialog of the queue
    virtual bool isCountedUp() const { return isLargeWin(spin_->payout); }  // by a ladder: all else waits
    virtual double secondsToCount() const { return .8; }                    // any other win
    virtual Routine resumeFreeSpins();                                      // before the first one of a visit
    virtual Routine announceFreeSpins();  // before every later one; also before respins
    virtual Routine showSeriesWon();      // after the last one
    virtual bool isLargeSeries(double total) const { return isLargeWin(total); }
    virtual bool refusesSpin() { return false; }  // for a reason that it has told the player
    virtual void reportBet();                     // to the server, when the reels of a spin rest
    virtual void showJackpotWinner(const Json& winner);
    virtual bool mayChangeBet() const { return !account.owesSpins() && !account.holdsTokens(); }
    virtual std::vector<Weak<Node>> panels() { return {controls().debugMenu, controls().lowChips}; }

    // ---- For the machine
    void started() final;
    void destroyed() override;
    // The first rest while a spin runs; the others, which change the bet, also while spins are owed.
    void useButtons(std::vector<Weak<Button>> buttons, std::vector<Weak<Button>> betButtons);
    void disableEnableHudButtons(bool shouldDisable);
    bool areButtonsOn() const { return areButtonsOn_; }
    // Not to those whom the badge tells that they cannot play for the jackpot.
    bool offersBets() { return !controls().jackpot || jackpotAnswer() == MEGA_PJ_TOOLTIP_INFO; }
    void offerBets(double included);  // one of `totalBets`, which the choice lies around

    std::shared_ptr<SpinCharge> charge() const { return spin_; }
    SpinCharge nextCharge() const { return account.nextCharge(currentBetAmountIndex(), currentTotalBet()); }
    void startPaidSpin();
    void startSpin(const std::function<Ticket()>& draw);  // at once, unless one runs
    void creditPrize();                                   // of the running spin, once
    void creditAtOnce(double chips);
    void takeJackpot(const JackpotWin& win);  // credited already; celebrated when the machine rests
    // Until the reels show their results: by `landings`, or as soon as the player stops them.
    Routine spinReels(std::vector<std::vector<int>> results, std::vector<double> landings);

    void prepareShow(const std::vector<std::vector<int>>& columns);  // of all symbols that will land

    // Begins when the reels rest; its parts are awaited from `show`.
    void beginShow();
    void endShow();
    // An automatic spin that won less than its bet, and nothing else: nobody waits for its show.
    bool isPassing() const;
    double secondsForLines() const;                      // for all wins that are shown one after the other
    double secondsForWindow(std::size_t windows) const;  // of a tumble: those that pay share the same time
    // The field of the last win counts up to it; a lower one begins anew.
    void showWin(double chips, double seconds = .8);
    void showWinNow(double chips);
    // The ladder of a large win, until it has ended. It counts on from what the field of the last win says,
    // and that field with it; then the balance follows.
    Routine celebrateWin(double chips);
    Routine showTotalWon(double total, Sprite background, std::string heading);
    bool isLargeWin(double chips) const;
    void callWin();                       // the sound of one that is not large
    void callWindow(std::size_t window);  // of a tumble: each one higher than the one before it

    SpinAccount account;
    ShowClock show;
    Weak<Node> winOverlay;

private:
    Routine enter();
    bool closePanel();  // the one in front; false: none is open
    bool isCovered();
    Routine dialogsClosed();
    Routine tell(std::string what, std::function<void()> show);
    Routine tellNews();
    void tellOfNewMachine();
    void playInstead(int slotMachineIndex);
    void updateButtons();
    void reportSpin() const;
    void endPlay();  // no spin follows by itself
    void cutShow();

    Routine attempt(std::string what, Routine part);
    Routine play();
    void credit();
    void showJackpotWon();
    void showCredit();
    std::vector<Weak<Text>> winFields();
    double lastWin() const;  // what the running spin has paid by now, with its series
    void countWallet(double chips);
    double betsWon() const;
    Routine goOn();
    Routine endOrGoOn();
    Routine startOwedSpin();
    void endSpin();
    Routine rest();
    Routine spinAutomatically();

    Ticket spin_;            // from its charge until the next one may start
    RoutineHandle next_;     // what may start the next one; a spin that begins stops it
    JackpotWin jackpotWon_;  // in the wallet, and still to be shown
    ShowPictures pictures_;
    std::vector<Weak<Button>> buttons_, betButtons_;
    unsigned winCalls_ = 0;
    bool isAutoSpinning_ = false, areButtonsOn_ = true, isRunningFreeSpins_ = false;
    bool hasGivenBet_ = false;  // that of owed spins or tokens: afterwards the player's own comes back
    double creditedAt_ = 0;
    bool isNew_ = true;  // no spin of this visit has come to rest yet
};
