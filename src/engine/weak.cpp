/*
 * Gives each object a slot index and a generation. markGone raises the slot's generation, so
 * copied Slots stop matching, and frees the index; the old object still counts as gone after
 * reuse, so a second call does nothing.
 */
#include "engine/weak.h"

namespace engine {

namespace {
std::vector<std::uint32_t>& freeSlots() {
    static auto& it = *new std::vector<std::uint32_t>;
    return it;
}
}  // namespace

Object::Object() {
    if (!generations_) generations_ = new std::vector<std::uint32_t>;
    if (freeSlots().empty()) {
        slot_.index = static_cast<std::uint32_t>(generations_->size());
        generations_->push_back(0);
    } else {
        slot_.index = freeSlots().back();
        freeSlots().pop_back();
    }
    slot_.generation = (*generations_)[slot_.index];
}

Object::~Object() { markGone(); }

void Object::markGone() {
    if (isGone()) return;
    ++(*generations_)[slot_.index];
    freeSlots().push_back(slot_.index);
}

}  // namespace engine
