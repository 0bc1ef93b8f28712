#pragma once
// Numbers in the machine's own digits: the notice of free spins won, which counts up; the spins left; the
// total won. Machines without such digits show the game's own lettering.
#include <functional>
#include <string>
#include <vector>

#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/widgets.h"

class CirclingStars;  // around a notice, one for each spin counted

class FreeSpinCounterAndRewards : public Component {
public:
    Weak<Image> panelBG;
    Weak<Node> panelDigitsContainer;
    Weak<Node> counter;  // where the stars fly in the end
    double incrementDelaySecs = .1;
    double shownSeconds = 2;  // counting included; where it has a button it waits for that

    void giveButton(const std::string& name, const std::string& caption);
    void offerButton(bool isOffered);
    bool isSeen() const;  // it has stood long enough, or its button was tapped

    void setPanelActive(bool shouldActivate);
    // Without a picture the game's own panel, with `heading` over the number.
    void updateBG(const Sprite& background, const std::string& heading);
    void setDollarFont(const Sprite& dollar) { dollar_ = dollar; }

    // Counts from 0, then calls back with `totalSpinCount`.
    void countToSpinsWithAnimation(int totalSpinCount, int freeSpinsCount, const std::vector<Sprite>& digits,
                                   std::function<void(int)> onComplete);
    void setSpinsCountwithoutAnimation(int freeSpinsCount, const std::vector<Sprite>& digits);
    void setTotalFreeSpinRewards(double freeSpinsRewards, const std::vector<Sprite>& digits);
    const std::string& shownNumber() const { return shown_; }

private:
    friend FreeSpinCounterAndRewards& addFreeSpinPanel(Node&, const std::string&, const Place&, bool);
    Routine count(int total, int to, std::function<void(int)> onComplete);
    void show(const std::string& number);
    void showLettering(const std::string& number);
    void showPictures(const std::string& number);  // in the machine's digits
    void enter();  // a notice falls down like a sign; a total rises, with coins if there are any
    void strike(const char* effect, float swelling);

    std::vector<Sprite> digits_;
    Sprite dollar_;
    std::string shown_;
    RoutineHandle counting_;
    Weak<CirclingStars> stars_;
    Weak<Node> behind_;  // light
    Weak<Button> button_;
    double shownAt_ = 0;
    bool isAnswered_ = false;
};

// A hidden panel, in the middle of `place`. A dialog dims what lies behind it.
FreeSpinCounterAndRewards& addFreeSpinPanel(Node& parent, const std::string& name, const Place& place,
                                            bool isDialog = false);
