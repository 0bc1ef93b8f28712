#pragma once
// References that know when their object is gone. Owners: the parent owns its nodes, a node its components;
// everyone else holds a Weak, which answers none from the moment the object is destroyed. The memory itself
// stays valid until the end of the frame.
#include <cstdint>
#include <type_traits>
#include <vector>

namespace engine {

// Anything a Weak can point at. Takes a slot of the table when made and gives it up when destroyed.
class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    struct Slot {
        std::uint32_t index = 0, generation = 0;
    };
    Slot slot() const { return slot_; }
    bool isGone() const { return !isLive(slot_); }
    static bool isLive(Slot slot) { return (*generations_)[slot.index] == slot.generation; }

protected:
    void markGone();  // every Weak reads none from now on; may be called twice

private:
    inline static std::vector<std::uint32_t>* generations_ = nullptr;  // made with the first object
    Slot slot_;
};

template <class T>
class Weak {
public:
    Weak() = default;
    Weak(std::nullptr_t) {}
    Weak(T* object) : object_(object), slot_(object ? object->slot() : Object::Slot{}) {}
    Weak(T& object) : Weak(&object) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Weak(const Weak<U>& other) : Weak(other.get()) {}

    T* get() const { return object_ && Object::isLive(slot_) ? object_ : nullptr; }
    explicit operator bool() const { return get() != nullptr; }
    T* operator->() const { return get(); }  // ask first
    T& operator*() const { return *get(); }
    bool operator==(const Weak& other) const { return get() == other.get(); }
    bool operator==(const T* other) const { return get() == other; }

private:
    T* object_ = nullptr;
    Object::Slot slot_;
};

}  // namespace engine
