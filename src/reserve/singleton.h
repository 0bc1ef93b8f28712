#pragma once
// Ways to the one object of a kind. `Single` of the engine is another, where a scene makes the object.
#include <map>
#include <string>
#include <string_view>
#include <typeinfo>

#include "engine/component.h"
#include "engine/engine.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/templates.h"

// A component that is made when somebody first asks for it. `Init` runs once for each that becomes the one.
template <class T>
class Singleton : public Single<T> {
public:
    // None while the game quits.
    static T* Instance() {
        if (Single<T>::instance()) return Single<T>::instance();
        if (!Engine::exists() || Engine::current().isQuitting()) {
            log(LogLevel::warning, "[Singleton] the game quits, so nothing is made again");
            return nullptr;
        }
        return &add<T>(Node::create(std::string(typeid(T).name()) + " (Singleton)"));
    }

protected:
    virtual void Init() {}
    void created() override {
        Single<T>::created();
        if (this->isTheOne()) Init();
    }
};

// A component that becomes the one when it is made; a later one is switched off and stays.
enum SingletonType { DestroyOnLoad, DontDestroyOnLoad };
template <class T>
class SingletonMono : public Component {
public:
    static T* Instance() { return current().get(); }
    // Made when there is none; none while the game quits.
    static T* SafeInstance() {
        const bool isQuitting = !Engine::exists() || Engine::current().isQuitting();
        if (Instance() || isQuitting) return Instance();
        return &add<T>(Node::create(typeid(T).name()));
    }
    static void SelfDestroy() {
        if (T* here = Instance()) destroy(here->node());
    }

    std::function<void()> OnInstantiateListener, OnDestroyListener;
    SingletonType m_SingletonType = DestroyOnLoad;
    virtual void Initialize(SingletonType type) {
        if (type == DontDestroyOnLoad) keepAcrossScenes(this->node());
        m_SingletonType = type;
    }

protected:
    void created() override {
        if (Instance()) return setEnabled(*this, false);
        current() = *static_cast<T*>(this);
        Initialize(m_SingletonType);
        if (OnInstantiateListener) OnInstantiateListener();
    }
    void destroyed() override {
        if (const auto listener = std::exchange(OnDestroyListener, {})) listener();
    }

private:
    static Weak<T>& current() {
        static Weak<T> it;
        return it;
    }
};

// Services by id. A class names its own as `static constexpr std::string_view serviceID`; subclasses share
// it. A service that was destroyed counts as absent.
class ServiceLocator {
public:
    template <class T>
    static void Bind(T* service) {
        if (!service) return log(LogLevel::error, "Cannot bind an empty service object.");
        Weak<Object>& place = services()[T::serviceID];
        if (place)
            return log(LogLevel::error, "ServiceLocator already contains " + std::string(T::serviceID));
        place = service;
    }
    // A new one of this template, which survives scene changes.
    template <class T>
    static void BindPrefab(const Template& prefab) {
        Node& node = instantiate(prefab);
        keepAcrossScenes(node);
        Bind(getBelow<T>(node));
    }
    template <class T>
    static bool Has() {
        return find(T::serviceID) != nullptr;
    }
    // None, with a line in the log, when there is no such service, or one of another type.
    template <class T>
    static T* Get() {
        if (auto* service = dynamic_cast<T*>(find(T::serviceID))) return service;
        log(LogLevel::error, "ServiceLocator does not contain " + std::string(T::serviceID));
        return nullptr;
    }

private:
    static std::map<std::string_view, Weak<Object>>& services() {
        static std::map<std::string_view, Weak<Object>> table;
        return table;
    }
    static Object* find(std::string_view id) {
        const auto found = services().find(id);
        return found == services().end() ? nullptr : found->second.get();
    }
};
