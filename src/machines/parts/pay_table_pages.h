#pragma once
// The pages of a machine's pay table, leafed through with two arrows that lead around the ends.
#include <vector>

#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/widgets.h"

class PayTablesAndLines : public Component {
public:
    Weak<Node> panelPaytables;
    Weak<Image> imgPaytable;
    Weak<Button> btnLeftPaytables, btnRightPaytables, btnClosePaytables;

    void updatePaytableSprites(std::vector<Sprite> pages);
    // The machine's own buttons: close, right and left, each as normal, pressed and disabled.
    void updatePaytableBtnSprites(const std::vector<Sprite>& buttons);
    void open();
    void onLeftPaytableBtnClicked() { turnPage(-1); }
    void onRightPaytableBtnClicked() { turnPage(1); }
    void onCloseBtnClicked();
    int page() const { return paytablesImgIndex_; }

private:
    void turnPage(int by);
    void showPage(int index);
    std::vector<Sprite> paytablesImages_;
    int paytablesImgIndex_ = 0;
};

PayTablesAndLines& addPayTablePages(Node& root);  // hidden
