#pragma once
// Subjects notify their observers, with one argument of any kind:
//
//     NotifyObservers("MINI_GAME_OVER");
//     void Meal::OnNotify(ISubject* subject, const Value& args) { if (args.Is("MINI_GAME_OVER")) ... }
//
// Observers are notified once each, in the order in which they registered. The list may change meanwhile: an observer
// that registers during a notification is notified as well. If an observer unregisters in its own OnNotify, the next
// one is skipped. An exception from an observer ends the notification and reaches its caller. Destroyed observers are
// skipped.
#include "engine/objects/component.h"
#include "engine/objects/value.h"

#include <memory>
#include <string>
#include <vector>

namespace Plumo {

class ISubject;

class IObserver {
public:
    virtual ~IObserver() = default;
    virtual void OnNotify(ISubject* subject, const engine::Value& args) = 0;
};

class ISubject {
public:
    virtual ~ISubject() = default;
    virtual void RegisterObserver(IObserver* observer) = 0;
    virtual void UnregisterObserver(IObserver* observer) = 0;
    virtual void NotifyObservers(const engine::Value& args = {}) = 0;
};

// A subject that isn't a component.
class BaseSubject : public engine::Object, public ISubject {
public:
    BaseSubject()
        : BaseSubject(this) {}
    explicit BaseSubject(ISubject* subject); // the subject that observers are given
    ~BaseSubject() override;

    void RegisterObserver(IObserver* observer) override;
    void UnregisterObserver(IObserver* observer) override;
    void NotifyObservers(const engine::Value& args = {}) override;

private:
    struct ObserverList {
        std::vector<engine::Ref<IObserver>> Observers;
        int Notifying = 0; // notifications under way
        void RemoveDestroyed();
    };
    engine::Ref<ISubject> m_Subject;
    std::shared_ptr<ObserverList> m_ObserverList; // outlives the subject during a notification
};

class Subject : public engine::Component, public ISubject {
public:
    void RegisterObserver(IObserver* observer) override;
    void UnregisterObserver(IObserver* observer) override;
    void NotifyObservers(const engine::Value& args = {}) override;

    void OnDestroy() override; // forgets the observers

private:
    std::shared_ptr<BaseSubject> m_BaseSubject; // made when first needed
};

// Registers with the subjects that content lists, when it starts.
class Observer : public engine::Component, public IObserver {
public:
    static void Describe(engine::Type<Observer>& type);

    void OnNotify(ISubject* subject, const engine::Value& args) override {}
    void OnStart() override { RegisterSubjectsList(); }
    void OnDestroy() override { m_SubjectsList.clear(); }

protected:
    virtual void RegisterSubjectsList();
    std::vector<engine::Ref<Subject>> m_SubjectsList;
};

// A subject and an observer.
class SubjectObserver : public Subject, public IObserver {
public:
    static void Describe(engine::Type<SubjectObserver>& type);

    void OnNotify(ISubject* subject, const engine::Value& args) override {}
    void OnStart() override { RegisterSubjectsList(); }
    void OnDestroy() override;

protected:
    virtual void RegisterSubjectsList();
    std::vector<engine::Ref<Subject>> m_SubjectsList;
};

// A keyed notification: Value::Record(sNotification("TOUCHED", {position})). Two are equal when they share
// one list of arguments.
struct sNotification {
    std::string Key;
    std::shared_ptr<const engine::List> args;

    explicit sNotification(std::string key, engine::List parameters = {})
        : Key(std::move(key))
        , args(std::make_shared<const engine::List>(std::move(parameters))) {}
    bool operator==(const sNotification&) const = default;
};

} // namespace Plumo

template <> struct std::hash<Plumo::sNotification> {
    size_t operator()(const Plumo::sNotification& notification) const {
        return std::hash<std::string>()(notification.Key) * 31 +
               std::hash<const void*>()(notification.args.get());
    }
};
