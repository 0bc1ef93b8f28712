/*
 * Opens popups from templates, hands them their arguments and zooms them in. loadAndAddPopup
 * stores the arguments under the address and makes the node; when the popup starts, it reports to
 * onPopupInstantiated, which fetches those arguments, calls init and begins the zoom. destroyPopup
 * forgets the address and removes the node. Hidden popups wait on a stack with their own bundle
 * and come back through loadAndAddPopup.
 */
#include "reserve/popup_manager.h"

#include <algorithm>
#include <stdexcept>

#include "engine/templates.h"
#include "engine/tween.h"
#include "reserve/logger.h"

namespace {

constexpr const char* me = "UIPopupManager";
constexpr double zoomSeconds = .35;

}  // namespace

void UIBasePopup::started() {
    if (closeButton) closeButton->clicked.subscribe(*this, [this] { closePopup(false); });
    onBackKey(*this, [this] {  // it never reaches what the blocker covers
        if (isDismissible) closePopup(false);
        return true;
    });
    if (popupManager_) popupManager_->onPopupInstantiated(*this, address_);
}

void UIBasePopup::closePopup(bool) {
    if (const auto dismissed = argBundle_.GetListner(ONDISMISS_LISTNER_KEY)) dismissed(nullptr);
}

void UIPopupManager::loadAndAddPopup(const std::string& address, ArgBundle bundle) {
    // hideTopMostPopup later reads the address out of the bundle, so it has to be in there. One
    // that the caller has put in is kept.
    if (bundle.GetString("address", "").empty()) bundle.PutString("address", address);
    setActive(blocker.get(), true);
    const bool isLoaded = popupData_.contains(address);
    QWLogger::info("loadAndAddPopup ==> " + std::string(isLoaded ? "True" : "False") + " :: " + address, me);
    // The address counts as loaded until destroyPopup erases it. A second request before that
    // leaves the open popup and its first arguments as they are.
    if (isLoaded) return;
    Node& node = instantiate("Popups/" + address, &this->node());
    // destroyPopup finds the node by this name.
    node.setName(address);
    popupData_.emplace(address, std::move(bundle));
    if (auto* popup = getBelow<UIBasePopup>(node)) {
        // Both must be set before the popup's started() runs, since it reports to the manager
        // through them.
        popup->popupManager_ = *this;
        popup->address_ = address;
    }
}

void UIPopupManager::onPopupInstantiated(UIBasePopup& popup, const std::string& address) {
    if (currentPopups_.contains(address)) return;
    QWLogger::info("onPopupInstantiated = " + popup.node().name() + " :: " + address, me);
    currentPopups_[address] = popup;
    popup.argBundle_ = popupData_[address];
    popup.init(popup.argBundle_);
    popup.node().setScale(0);
    // The popup can be destroyed during the zoom, so the callback holds it weakly and checks it
    // first.
    tweenScale(popup.node(), {1, 1},
               {.seconds = zoomSeconds, .ease = Ease::backOut, .done = [shown = Weak<UIBasePopup>(popup)] {
                    if (shown) shown->onAnimCompleted();
                }});
}

void UIPopupManager::destroyPopup(const std::string& address) {
    QWLogger::info("destroyPopup = " + address, me);
    popupData_.erase(address);
    currentPopups_.erase(address);
    destroy(node().childNamed(address));
    // Other popups may still be open, so the blocker goes only with the last address.
    if (popupData_.empty()) setActive(blocker.get(), false);
}

void UIPopupManager::hideTopMostPopup(const ArgBundle& bundle, const std::string& title) {
    const bool isKnown =
        std::ranges::any_of(hiddenPopups_, [&](const Hidden& one) { return one.title == title; });
    if (isKnown) throw std::invalid_argument("\"" + title + "\" is hidden already");
    hiddenPopups_.push_back({title, bundle.GetString("address", ""), bundle});
}

void UIPopupManager::showTopHiddenPopup() {
    if (hiddenPopups_.empty()) return;
    // Moved out first, because pop_back destroys the entry.
    const Hidden last = std::move(hiddenPopups_.back());
    hiddenPopups_.pop_back();
    loadAndAddPopup(last.address, last.bundle);
}
