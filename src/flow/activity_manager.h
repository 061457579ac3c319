#pragma once
// The evening's activities: the catalogue, the routine of four that the house map offers, and how they are started.
#include "core/patterns/singleton.h"
#include "flow/game_definitions.h"

#include <memory>

namespace TobikKT {

using namespace Plumo::GameEnums;

// An entry of the catalogue; in a routine it also says whether it has been played.
struct Activity {
    Activity(std::string name, const engine::Table& record); // an unknown name throws InvalidCast

    std::string ActivityName; // "DINNER_3"
    eActivities ActivityEnum = eActivities::BATH;
    eCharacters Character = eCharacters::TOBIK;
    std::vector<std::string> Parameters; // dinner: its three dishes
    bool Required = false;
    eRooms Room = eRooms::BATHROOM;
    eMoreAppsLocation MoreAppsLocation = eMoreAppsLocation::LEFT;
    bool IsCompleted = false;
};
using ActivityRef = std::shared_ptr<Activity>;
using Activities = std::vector<ActivityRef>;

struct Room {
    eRooms RoomEnum;
    Activities Members;     // those of the routine, in its order
    bool Completed = false; // darkened on the house map
    bool IsDone() const;    // every activity is played, or there is none
};

// One evening: four activities over several rooms, always one of the required ones, teeth brushed after dinner, and
// nothing of the evening before (teeth excepted).
class Routine {
public:
    static constexpr int NUMBER_OF_ACTIVITIES_IN_ROUTINE = 4;
    static constexpr int NUMBER_OF_ACTIVITIES_IN_ROOM = 2;

    Routine(const Activities& catalogue, const Activities* previous);
    const Activities& GetActivities() const { return m_Activities; }
    std::vector<Room>& Rooms() { return m_Rooms; }
    bool IsCompleted() const;

private:
    void AddRequired(Activities& candidates);
    void AddRandom(Activities& candidates);
    void EnsureTwoRooms(const Activities& candidates);
    size_t PickReplaceable() const;

    Activities m_Activities;
    std::vector<Room> m_Rooms;
};

} // namespace TobikKT

namespace Plumo {

class ActivityManager final : public SceneSingleton<ActivityManager> {
public:
    static constexpr const char* ACTION_PREFIX = "GO_TO_";

    void StartActivity(const TobikKT::ActivityRef& activity);
    bool IsRoutineCompleted() const { return !m_CurrentRoutine || m_CurrentRoutine->IsCompleted(); }
    void CreateNewRoutine();
    // Marks an activity as completed. The evening's last one earns a star, which the title screen lights next time.
    // This is saved, so that the star isn't lost when the game is closed before.
    void Complete(const TobikKT::ActivityRef& activity);
    static bool IsStarPending();
    static void SetStarPending(bool isPending);
    TobikKT::Routine& CurrentRoutine(); // created on first use
    const TobikKT::Activities& AllActivities() const { return m_AllActivities; }
    const TobikKT::ActivityRef& CurrentActivity() const { return m_CurrentActivity; }

    void OnCreate() override;

private:
    std::unique_ptr<TobikKT::Routine> m_CurrentRoutine;
    TobikKT::Activities m_AllActivities;
    TobikKT::ActivityRef m_CurrentActivity;
};

} // namespace Plumo
