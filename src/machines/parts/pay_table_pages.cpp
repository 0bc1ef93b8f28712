#include "machines/parts/pay_table_pages.h"

#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "scenes/game_manager.h"

namespace {

void dress(Button& button, const std::vector<Sprite>& art, std::size_t from) {
    if (art.size() < from + 3 || !art[from]) return;
    button.image->setSprite(art[from]);
    button.setLooks({.normal = art[from], .pressed = art[from + 1], .disabled = art[from + 2]});
}

}  // namespace

void PayTablesAndLines::updatePaytableSprites(std::vector<Sprite> pages) {
    std::erase_if(pages, [](const Sprite& page) { return !page; });
    paytablesImages_ = std::move(pages);
    const bool several = paytablesImages_.size() > 1;
    setActive(btnLeftPaytables->node(), several);
    setActive(btnRightPaytables->node(), several);
    showPage(0);
}

void PayTablesAndLines::updatePaytableBtnSprites(const std::vector<Sprite>& buttons) {
    dress(*btnClosePaytables, buttons, 0);
    dress(*btnRightPaytables, buttons, 3);
    dress(*btnLeftPaytables, buttons, 6);
}

void PayTablesAndLines::open() {
    showPage(0);
    setActive(panelPaytables.get(), true);
    popIn(*panelPaytables);
}
void PayTablesAndLines::onCloseBtnClicked() {
    playSoundEffect("Sounds/generic_button");
    hideWindow(*panelPaytables);
}

void PayTablesAndLines::turnPage(int by) {
    playSoundEffect("Sounds/generic_button");
    const auto count = static_cast<int>(paytablesImages_.size());
    if (count > 0) showPage((paytablesImgIndex_ + by + count) % count);
}
void PayTablesAndLines::showPage(int index) {
    paytablesImgIndex_ = index;
    if (!paytablesImages_.empty()) imgPaytable->setSprite(paytablesImages_[static_cast<std::size_t>(index)]);
}

PayTablesAndLines& addPayTablePages(Node& root) {
    Node& panel = Node::create("PayTable", &root, filling());
    auto& pages = add<PayTablesAndLines>(panel);
    pages.panelPaytables = panel;
    addShade(panel, .8f);
    Image& page = addPicture(panel, "Page", "panel", fixed({1100, 620}));
    page.keepsAspect = true;
    pages.imgPaytable = page;
    constexpr Vec2 size{74, 74};
    pages.btnLeftPaytables = addPictureButton(panel, "PreviousPage", "arrow_left", fixed(size, {-552, 0}));
    pages.btnRightPaytables = addPictureButton(panel, "NextPage", "arrow_right", fixed(size, {552, 0}));
    pages.btnClosePaytables = addPictureButton(panel, "ClosePayTable", "close", fixed(size, {536, 296}));
    pages.btnLeftPaytables->clicked.subscribe(pages, [&pages] { pages.onLeftPaytableBtnClicked(); });
    pages.btnRightPaytables->clicked.subscribe(pages, [&pages] { pages.onRightPaytableBtnClicked(); });
    pages.btnClosePaytables->clicked.subscribe(pages, [&pages] { pages.onCloseBtnClicked(); });
    setActive(panel, false);
    return pages;
}
