/*
 * Keeps lists of observers and passes notifications on to them. Subject leaves the work to a
 * BaseSubject that it makes at the first registration, while Observer and SubjectObserver register
 * themselves with the subjects in their own lists. The list of observers is shared with each
 * running notification, so it stays valid even if an observer destroys the subject.
 */
#include "core/patterns/observer.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(Subject)
REGISTER_TYPE(Observer)
REGISTER_TYPE(SubjectObserver)

BaseSubject::BaseSubject(ISubject* subject)
    : m_Subject(subject)
    , m_ObserverList(std::make_shared<ObserverList>()) {}

BaseSubject::~BaseSubject() { m_ObserverList->Observers.clear(); } // ends a notification that is under way

void BaseSubject::ObserverList::RemoveDestroyed() {
    // Erasing moves later entries forward, and a running loop would then miss some of them.
    // Destroyed observers therefore stay in the list until no notification is under way.
    if (Notifying == 0) std::erase_if(Observers, [](const auto& observer) { return !observer; });
}

void BaseSubject::RegisterObserver(IObserver* observer) {
    if (!observer) throw engine::ArgumentNull("observer");
    m_ObserverList->RemoveDestroyed();
    auto& list = m_ObserverList->Observers;
    if (std::find(list.begin(), list.end(), observer) == list.end()) list.push_back(observer);
}

void BaseSubject::UnregisterObserver(IObserver* observer) {
    auto& list = m_ObserverList->Observers;
    const auto found = std::find(list.begin(), list.end(), observer);
    // Without the check, a null argument could match the entry of a destroyed observer.
    if (observer && found != list.end()) list.erase(found);
}

void BaseSubject::NotifyObservers(const engine::Value& args) {
    const std::shared_ptr<ObserverList> list = m_ObserverList; // a call may destroy this subject
    const engine::Ref<ISubject> subject = m_Subject;
    // Counts in its constructor and destructor, so the number is right again even when an observer
    // throws. Notifications can nest: the count is 2 while an observer notifies through the same
    // subject.
    struct Notification {
        explicit Notification(ObserverList& list)
            : Depth(list.Notifying) {
            ++Depth;
        }
        ~Notification() { --Depth; }
        int& Depth;
    } const notification(*list);
    // Goes by index and reads the size anew each time, because a registration during the call may
    // reallocate the vector, which would invalidate iterators.
    for (size_t i = 0; i < list->Observers.size(); ++i)
        if (IObserver* observer = list->Observers[i].Get()) observer->OnNotify(subject.Get(), args);
}

static void RegisterWith(const std::vector<engine::Ref<Subject>>& subjects, IObserver* observer) {
    for (const auto& subject : subjects)
        if (subject) subject->RegisterObserver(observer);
}

void Subject::RegisterObserver(IObserver* observer) {
    // Passes itself on, so that observers are given this component and not the helper.
    if (!m_BaseSubject) m_BaseSubject = std::make_shared<BaseSubject>(this);
    m_BaseSubject->RegisterObserver(observer);
}

void Subject::UnregisterObserver(IObserver* observer) {
    if (m_BaseSubject) m_BaseSubject->UnregisterObserver(observer);
}

void Subject::NotifyObservers(const engine::Value& args) {
    // Without a helper nobody has ever registered, or the subject has ended, so there is nobody to
    // tell.
    if (m_BaseSubject) m_BaseSubject->NotifyObservers(args);
}

// The helper's destructor empties the shared list, which also stops a notification that is still
// running.
void Subject::OnDestroy() { m_BaseSubject.reset(); }

void Observer::Describe(engine::Type<Observer>& type) {
    type.Inherits<engine::Component>();
    type.Field("m_SubjectsList", &Observer::m_SubjectsList);
}

void Observer::RegisterSubjectsList() { RegisterWith(m_SubjectsList, this); }

void SubjectObserver::Describe(engine::Type<SubjectObserver>& type) {
    type.Inherits<Subject>();
    type.Field("m_SubjectsList", &SubjectObserver::m_SubjectsList);
}

void SubjectObserver::RegisterSubjectsList() { RegisterWith(m_SubjectsList, this); }

void SubjectObserver::OnDestroy() {
    Subject::OnDestroy();
    m_SubjectsList.clear();
}

} // namespace Plumo
