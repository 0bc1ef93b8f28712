#pragma once
// The lobby's controller: what its buttons open, the bonus wheel's countdown, and the way to a machine. The
// lobby stays alive beneath an open machine.
#include "engine/component.h"
#include "engine/event.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/templates.h"
#include "scenes/machine_launch.h"

class BottomHudHandler;

class BaseLobbyScene : public Single<BaseLobbyScene> {
public:
    static inline engine::Event<> bonusWheelChanged;  // a spin was taken or bought

    Template BonusWheelCanvas, SettingsCanvas, InboxCanvas, CollectionsCanvasPF;
    Weak<Node> UIPanel;
    Weak<BottomHudHandler> bottomHUDHandler;
    Weak<MachineLaunch> machineLaunch;

    void onSlotMachineClick(int slotMachineIndex);
    void playSlotMachineWithIndex(int slotMachineIndex);
    void gotoSlotMachine(int slotMachineIndex);

    // The bottom bar follows the bonus wheel: called at set-up, after every wheel award and super-spin
    // purchase.
    void setBonusWheelValues();
    bool isWheelReady() const;  // a spin is due or owned
    // Of several quick taps only the first opens something: a panel, the chip store or a machine.
    bool isOpening() const;
    void OpenBonusWheel(bool isUpsell);
    void OpenSettingsDialog() { openPanel(SettingsCanvas); }
    void OpenInboxDialog() { openPanel(InboxCanvas); }
    void OpenCollectionsDialog() { openPanel(CollectionsCanvasPF); }
    void OpenCollectionsDialog(int slotMachineIndex);  // beginning with that machine

protected:
    void created() override;
    void started() override;

private:
    Node* openPanel(const Template& panel);
    void addMachineField();  // for those who test the game
    void gotInboxItems();
    Routine collectLostJackpots();
    void startBonusWheelCountdown();
    void showTimeLeft(double seconds);
    Routine updateBonusWheelCountdown();
    RoutineHandle countdown_;
    Weak<Node> panel_;
};
