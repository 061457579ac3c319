/*
 * Loads the catalogue of activities from the configuration, draws the evening's routine from it
 * and records what has been played. OnCreate fills the catalogue; CreateNewRoutine hands it to a
 * Routine together with the evening before, and the Routine works on its own copies. StartActivity
 * passes a record to the flow as a shared pointer. Complete later marks that same object, so the
 * pointer's identity ties a played game to its evening.
 */
#include "flow/activity_manager.h"

#include "core/texts/text.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "services/configuration/configuration_manager.h"
#include "services/saving/save_manager.h"

#include <algorithm>
#include <set>

namespace TobikKT {

using namespace engine;

// --- Records

template <class E> static void Read(const Value& value, E& member) {
    // An unknown name throws, and OnCreate then drops the whole configured catalogue, not just
    // this record.
    const auto parsed = ParseEnum<E>(value.Text());
    if (!parsed)
        throw InvalidCast("\"" + value.Text() + "\" is no member of " + std::string(ShortTypeName<E>()));
    member = *parsed;
}

Activity::Activity(std::string name, const Table& record)
    : ActivityName(std::move(name)) {
    // Missing keys leave the defaults of the header, and unknown ones are ignored. An empty
    // Character counts as missing.
    for (const auto& [key, value] : record) {
        if (key == "Name")
            Read(value, ActivityEnum);
        else if (key == "Character" && !value.Text().empty())
            Read(value, Character);
        else if (key == "Room")
            Read(value, Room);
        else if (key == "MoreApps")
            Read(value, MoreAppsLocation);
        else if (key == "Required")
            Required = value.Holds<bool>() ? value.As<bool>() : Plumo::ParseBool(value.Text());
        else if (key == "Parameters" && value.IsList())
            for (const Value& parameter : value.Items()) Parameters.push_back(parameter.Text());
    }
    if (ActivityEnum == eActivities::NONE) throw InvalidCast(ActivityName + " is a record of no activity");
}

bool Room::IsDone() const {
    // True for a room without activities, since all_of is true for an empty range.
    return std::ranges::all_of(Members, &Activity::IsCompleted, &ActivityRef::operator*);
}

// --- The routine

static bool IsTeethBrushing(const ActivityRef& activity) {
    return activity->ActivityEnum == eActivities::TEETH_BRUSHING;
}

static ActivityRef PickRandom(const Activities& from) { return from.empty() ? nullptr : Random::Pick(from); }

template <class Condition> static Activities Filter(const Activities& all, Condition condition) {
    Activities chosen;
    std::ranges::copy_if(all, std::back_inserter(chosen), condition);
    return chosen;
}

Routine::Routine(const Activities& catalogue, const Activities* previous) {
    Activities candidates;
    // Copies, so that marking an activity as completed leaves the catalogue unplayed for later
    // evenings.
    for (const ActivityRef& activity : catalogue) candidates.push_back(std::make_shared<Activity>(*activity));
    if (previous) {
        std::set<std::string> played;
        for (const ActivityRef& activity : *previous)
            if (!IsTeethBrushing(activity)) played.insert(activity->ActivityName);
        // Compares names, not kinds: after DINNER_3 another dinner may still come.
        std::erase_if(candidates,
                      [&](const ActivityRef& activity) { return played.contains(activity->ActivityName); });
    }
    AddRequired(candidates);
    AddRandom(candidates);
    // Five are possible: one required, two single picks, then a dinner as the last pick, which
    // brings the teeth along.
    if (m_Activities.size() > size_t(NUMBER_OF_ACTIVITIES_IN_ROUTINE))
        m_Activities.erase(m_Activities.begin() + ptrdiff_t(PickReplaceable()));
    EnsureTwoRooms(candidates);
    for (const EnumName& room : EnumInfoOf<eRooms>().Names) {
        const auto isHere = [&](const ActivityRef& activity) { return activity->Room == eRooms(room.Value); };
        m_Rooms.push_back({eRooms(room.Value), Filter(m_Activities, isHere)});
    }
}

void Routine::AddRequired(Activities& candidates) {
    const auto isRequired = [](const ActivityRef& activity) { return activity->Required; };
    if (const ActivityRef chosen = PickRandom(Filter(candidates, isRequired))) m_Activities.push_back(chosen);
    // The required ones that weren't drawn go too, so AddRandom can't add a second.
    std::erase_if(candidates, isRequired);
}

void Routine::AddRandom(Activities& candidates) {
    std::set<eRooms> fullRooms;
    for (int picked = 0; picked < 3; ++picked) {
        ActivityRef chosen = PickRandom(candidates);
        if (!chosen) return; // a catalogue that is too small gives a short evening
        const auto inRoom =
            std::ranges::count(m_Activities, chosen->Room, [](const auto& other) { return other->Room; });
        // Before the last draw there are at most three activities, so only one room can be full,
        // and a single replacement draw is enough. If all remaining candidates are in that room,
        // the first choice stays and the room gets more than two.
        if (inRoom >= NUMBER_OF_ACTIVITIES_IN_ROOM) {
            fullRooms.insert(chosen->Room);
            const ActivityRef elsewhere = PickRandom(Filter(
                candidates, [&](const ActivityRef& other) { return !fullRooms.contains(other->Room); }));
            if (elsewhere) chosen = elsewhere;
        }
        m_Activities.push_back(chosen);
        if (chosen->ActivityEnum == eActivities::DINNER) {
            const auto teeth = std::ranges::find_if(candidates, IsTeethBrushing);
            if (teeth != candidates.end()) {
                m_Activities.push_back(*teeth);
                // The pair uses up two of the three draws: a dinner at picked = 0 leaves one more,
                // which makes four with the required one.
                ++picked;
            }
            std::erase_if(candidates, IsTeethBrushing);
        }
        // Removes the chosen one and its whole kind: after DINNER_3 no other dinner can be drawn
        // this evening.
        std::erase_if(candidates,
                      [&](const auto& other) { return other->ActivityEnum == chosen->ActivityEnum; });
    }
}

// Any that is neither required nor teeth brushing.
size_t Routine::PickReplaceable() const {
    std::vector<size_t> replaceable;
    for (size_t i = 0; i < m_Activities.size(); ++i)
        if (!m_Activities[i]->Required && !IsTeethBrushing(m_Activities[i])) replaceable.push_back(i);
    // The list must not be empty, or size() - 1 would wrap around. The constructor calls this with
    // more than four, and EnsureTwoRooms returns early when there are none.
    return replaceable.empty() ? m_Activities.size() - 1 : Random::Pick(replaceable);
}

// If all activities are in one room, replaces one by an activity of another room.
void Routine::EnsureTwoRooms(const Activities& candidates) {
    if (m_Activities.empty()) return;
    const eRooms room = m_Activities.front()->Room;
    if (!std::ranges::all_of(m_Activities, [&](const auto& activity) { return activity->Room == room; }))
        return;
    const auto elsewhere =
        std::ranges::find_if(candidates, [&](const auto& other) { return other->Room != room; });
    if (elsewhere == candidates.end()) return;
    // Removes before it adds; otherwise PickReplaceable could choose the newcomer.
    m_Activities.erase(m_Activities.begin() + ptrdiff_t(PickReplaceable()));
    m_Activities.push_back(*elsewhere);
}

bool Routine::IsCompleted() const {
    return std::ranges::all_of(m_Activities, [](const auto& activity) { return activity->IsCompleted; });
}

} // namespace TobikKT

namespace Plumo {

using namespace engine;
using TobikKT::ActivityRef;

REGISTER_TYPE(ActivityManager)

void ActivityManager::OnCreate() {
    if (!IsInstanceNull()) return;
    SceneSingleton::OnCreate();
    const auto load = [this](const Table& records) {
        // A record that throws leaves those before it in the list, so the fallback has to start by
        // clearing them.
        m_AllActivities.clear();
        for (const auto& [name, record] : records)
            m_AllActivities.push_back(std::make_shared<TobikKT::Activity>(name, record.Members()));
    };
    const Value configured = PlumoStudios::Configurations::ConfigurationManager::Instance().GetObjectValue(
        GameConstants::ACTIVITIES_KEY, GameConstants::DefaultActivities());
    try {
        load(configured.Members());
        if (m_AllActivities.empty()) throw InvalidOperation("there are none");
    } catch (const std::exception& error) {
        Log::Error("The activities of the configuration can't be used, the game's own are: " +
                   std::string(error.what()));
        // Not guarded: the game's own records must be valid, as an exception from here leaves
        // OnCreate.
        load(GameConstants::DefaultActivities());
    }
}

void ActivityManager::StartActivity(const ActivityRef& activity) {
    m_CurrentActivity = activity;
    // The action is named after the kind, not the record: DINNER_3 triggers GO_TO_DINNER, and the
    // record travels as the parameter.
    FlowManager::Instance().TriggerAction(ACTION_PREFIX + std::string(NameOf(activity->ActivityEnum)),
                                          {{GameConstants::ACTIVITY_KEY, Value::Record(activity)}});
}

void ActivityManager::Complete(const ActivityRef& activity) {
    activity->IsCompleted = true;
    if (!m_CurrentRoutine || !m_CurrentRoutine->IsCompleted()) return;
    const TobikKT::Activities& evening = m_CurrentRoutine->GetActivities();
    // Compares pointers: a view that was opened without a record plays a copy of its own, which
    // earns no star even when the evening is complete.
    if (std::ranges::find(evening, activity) != evening.end()) SetStarPending(true);
}

static constexpr const char* STAR_PENDING_KEY = "Main_Menu_Star_Owed";

bool ActivityManager::IsStarPending() {
    SaveManager::Instance().AddEncryptedKey(STAR_PENDING_KEY);
    return SaveManager::Instance().Load(STAR_PENDING_KEY, false);
}
void ActivityManager::SetStarPending(bool isPending) {
    SaveManager::Instance().AddEncryptedKey(STAR_PENDING_KEY);
    SaveManager::Instance().Save(STAR_PENDING_KEY, isPending);
}

void ActivityManager::CreateNewRoutine() {
    // The old routine is released only by the assignment, after the new one is built, so the
    // pointer to its activities stays valid meanwhile.
    m_CurrentRoutine = std::make_unique<TobikKT::Routine>(
        m_AllActivities, m_CurrentRoutine ? &m_CurrentRoutine->GetActivities() : nullptr);
}

// The reference holds until the next CreateNewRoutine, which destroys the routine.
TobikKT::Routine& ActivityManager::CurrentRoutine() {
    if (!m_CurrentRoutine) CreateNewRoutine();
    return *m_CurrentRoutine;
}

} // namespace Plumo
