/*
 * Turns each telemetry event into a constant function object, so that a call such as
 * InGameSound_Toggle("On") is checked by the compiler and sends a fixed name. Plain events go to
 * PlumoTelemetry::LogEvent with their values matched to keys by position. Timed ones call
 * StartTimedEvent or EndTimedEvent, and a start and its end belong together only through an equal
 * name text. The objects hold no changing state: nothing here remembers that a timed event was
 * started, so the caller has to see to the pairing.
 */
#pragma once
// The names of the game's telemetry events and of their parameters, exactly as they are sent.
//
//     Telemetry::InGameActivity_Select(activity.Name);
//     Telemetry::InGameTime_Activity_Cat_Start();
//     Telemetry::InGameActivity_Cat_StepsComplete(std::to_string(steps));
#include "services/telemetry/plumo_telemetry.h"

#include <array>
#include <concepts>

namespace Plumo::Telemetry {

using PlumoStudios::Telemetry::PlumoTelemetry;

// An event with a text for each of its keys.
template <size_t COUNT> struct PlainEvent {
    // This text is what is reported, so changing it reports a different event, while renaming the
    // constant that holds it changes nothing in what is sent.
    const char* Name;
    std::array<const char*, COUNT> Keys;

    // The constraint makes a wrong number of values a compile error, so a two-key event can't be
    // logged with one of them missing.
    template <std::convertible_to<std::string_view>... Values>
        requires(sizeof...(Values) == COUNT)
    void operator()(const Values&... values) const {
        size_t next = 0;
        // The elements of a braced list are evaluated from left to right, so next++ gives Keys[0]
        // to the first value and Keys[1] to the second. Function arguments have no such fixed
        // order.
        PlumoTelemetry::LogEvent(Name, {PlumoStudios::Telemetry::sParameter{Keys[next++], values}...});
    }
};
// Without Keys the object is initialised from the name alone, and its call takes no arguments.
template <> struct PlainEvent<0> {
    const char* Name;
    void operator()() const { PlumoTelemetry::LogEvent(Name); }
};
struct TimedEventStart {
    const char* Name;
    void operator()() const { PlumoTelemetry::StartTimedEvent(Name); }
};
struct TimedEventEnd {
    const char* Name;
    void operator()() const { PlumoTelemetry::EndTimedEvent(Name); }
};

inline constexpr std::array<const char*, 1> RESULT{"result"}, LOCATION{"location"};
// This order is the order of the arguments: InGameHome_Button("BATH", "Map") sends result=BATH and
// location=Map. Swapped arguments would still compile.
inline constexpr std::array<const char*, 2> RESULT_AND_LOCATION{"result", "location"};

// --- Title screen

inline constexpr TimedEventStart MainMenuSession_Start{"Time_Session_MainMenu"};
// Has to repeat the text of MainMenuSession_Start; with any difference the end would name another
// event.
inline constexpr TimedEventEnd MainMenuSession_End{"Time_Session_MainMenu"};
inline constexpr PlainEvent<1> MainMenuSession_User_Type{"Session_User_Type", RESULT};
inline constexpr PlainEvent<1> MainMenuIntro_Completed{"Intro_Completed", RESULT};
inline constexpr PlainEvent<1> MainMenuParentsCornerButton_Tapped{"ParentsCornerButton_Tapped", LOCATION};
inline constexpr PlainEvent<0> MainMenu_PrivacyPolicy{"MainMenu_PrivacyPolicy"};

// --- House map and routine. An activity is reported by its name in the configuration "Activities".

inline constexpr TimedEventStart InGameSession_Start{"Time_Session"};
inline constexpr TimedEventEnd InGameSession_End{"Time_Session"};
inline constexpr TimedEventStart InGameTime_Routine_Start{"Time_Routine"};
inline constexpr PlainEvent<0> InGameRoutine_Started{"Routine_Started"};
// The paid variant is an event of its own, not a parameter. Calling it doesn't log Routine_Started
// as well, so code that wants both has to call both.
inline constexpr PlainEvent<0> InGameRoutine_Started_Paid{"Routine_Started_Paid"};
inline constexpr TimedEventEnd InGameTime_Routine_End{"Time_Routine"};
inline constexpr PlainEvent<0> InGameRoutine_Complete{"Routine_Complete"};
inline constexpr PlainEvent<0> InGameRoutine_Complete_Paid{"Routine_Complete_Paid"};
inline constexpr PlainEvent<0> InGameRoutine_Payoff_Received{"Routine_Payoff_Received"};
inline constexpr PlainEvent<1> InGameActivity_Presented{"Activity_Presented", RESULT};
inline constexpr PlainEvent<1> InGameActivity_Presented_Paying{"Activity_Presented_Paying", RESULT};
inline constexpr PlainEvent<1> InGameActivity_Select{"Activity_Select", RESULT};
inline constexpr PlainEvent<1> InGameActivity_Select_Paid{"Activity_Select_Paid", RESULT};
inline constexpr PlainEvent<0> InGameActivity_Payoff_Received{"Activity_Payoff_Received"};
inline constexpr PlainEvent<1> InGameActivity_Complete{"Activity_Complete", RESULT};
inline constexpr PlainEvent<1> InGameActivity_Complete_Paid{"Activity_Complete_Paid", RESULT};
inline constexpr PlainEvent<1> InGameActivity_Microphone_Access{"Activity_Microphone_Access", RESULT};
inline constexpr PlainEvent<2> InGameHome_Button{"Home_Button", RESULT_AND_LOCATION};
inline constexpr PlainEvent<1> InGameSound_Toggle{"Sound_Toggle", RESULT};
inline constexpr PlainEvent<1> InGameLastScreen{"LastScreen", RESULT};
inline constexpr PlainEvent<1> InGameMusic_Toggle{"Music_Toggle", RESULT};

// --- Activities: how long one is open, and how many of its steps were done

struct ActivityEvents {
    // Copies of the three separate constants, so that code for any activity can work with one
    // object: Activity_Cat.StepsComplete("3") logs the same as
    // InGameActivity_Cat_StepsComplete("3").
    TimedEventStart TimeStart;
    TimedEventEnd TimeEnd;
    PlainEvent<1> StepsComplete;
};

// START_TAG only spells the name of the start constant; the texts that are sent are made from TAG.
// That keeps start and end paired where the two differ: InGameTime_Activity_TobikRuziRerid_Start
// and InGameTime_Activity_TobikRuzirerid_End both send "Time_Activity_TobikRuzirerid".
#define ACTIVITY_EVENTS(TAG, START_TAG)                                                                      \
    inline constexpr TimedEventStart InGameTime_Activity_##START_TAG##_Start{"Time_Activity_" #TAG};         \
    inline constexpr TimedEventEnd InGameTime_Activity_##TAG##_End{"Time_Activity_" #TAG};                   \
    inline constexpr PlainEvent<1> InGameActivity_##TAG##_StepsComplete{"Activity_" #TAG "_StepsComplete",   \
                                                                        RESULT};                             \
    inline constexpr ActivityEvents Activity_##TAG{InGameTime_Activity_##START_TAG##_Start,                  \
                                                   InGameTime_Activity_##TAG##_End,                          \
                                                   InGameActivity_##TAG##_StepsComplete};

// Defines four constants, among them Activity_HandWash, which send "Time_Activity_HandWash" and
// "Activity_HandWash_StepsComplete".
ACTIVITY_EVENTS(HandWash, HandWash)
ACTIVITY_EVENTS(BathTobik, BathTobik)
ACTIVITY_EVENTS(BathMirra, BathMirra)
ACTIVITY_EVENTS(TobikRuzirerid, TobikRuziRerid)
ACTIVITY_EVENTS(MirraRuzirerid, MirraRuzirerid)
ACTIVITY_EVENTS(Lullabye, Lullabye)
ACTIVITY_EVENTS(ToyCleanUp, ToyCleanUp)
ACTIVITY_EVENTS(StarMaze, StarMaze)
ACTIVITY_EVENTS(CountingSheep, CountingSheep)
ACTIVITY_EVENTS(Cat, Cat)
ACTIVITY_EVENTS(Pyjamas, Pyjamas)
ACTIVITY_EVENTS(Spaghetti, Spaghetti)
ACTIVITY_EVENTS(Hamburger, Hamburger)
ACTIVITY_EVENTS(Pizza, Pizza)
ACTIVITY_EVENTS(Sushi, Sushi)
ACTIVITY_EVENTS(FriedRice, FriedRice)
ACTIVITY_EVENTS(ShootingStars, ShootingStars)
ACTIVITY_EVENTS(Puzzle, Puzzle)
ACTIVITY_EVENTS(TeddyBear, TeddyBear)
ACTIVITY_EVENTS(Toothbrush, Toothbrush)
#undef ACTIVITY_EVENTS

// --- Settings, cross-promotion, rating

inline constexpr PlainEvent<0> ParentsCornerparentscorner_Agegate_Served{"ParentsCorner_AgeGate_Served"};
inline constexpr PlainEvent<1> ParentsCornerparentscorner_Agegate_Status{"ParentsCorner_AgeGate_Status",
                                                                         RESULT};
inline constexpr PlainEvent<0> ParentsCornerparentscorner_Viewed{"ParentsCorner_Viewed"};
// The constant's prefix isn't part of the event: this one is sent as "Settings_Tapped".
inline constexpr PlainEvent<2> ParentsCornersettings_Tapped{"Settings_Tapped", RESULT_AND_LOCATION};
inline constexpr PlainEvent<1> ParentsCornersettings_Language{"Settings_Language", RESULT};
inline constexpr PlainEvent<1> ParentsCornersettings_Music{"Settings_Music", RESULT};
inline constexpr PlainEvent<1> ParentsCornersettings_Soundeffects{"Settings_SoundEffects", RESULT};
inline constexpr PlainEvent<1> ParentsCornersettings_Voiceovers{"Settings_VoiceOvers", RESULT};
inline constexpr PlainEvent<1> CrossPromotionmoreapps_Button_Served{"MoreApps_Button_Served", LOCATION};
inline constexpr PlainEvent<1> CrossPromotionmoreapps_Button_Tapped{"MoreApps_Button_Tapped", LOCATION};
inline constexpr PlainEvent<0> RateThisApprateapppopup_Served{"RateAppPopUp_Served"};
inline constexpr PlainEvent<0> RateThisApprateapppopup_Rate{"RateAppPopUp_Rate"};
inline constexpr PlainEvent<0> RateThisApprateapppopup_Cancel{"RateAppPopUp_Cancel"};
inline constexpr PlainEvent<0> RateThisApprateapppopup_Email_Tap{"RateAppPopUp_Email_Tap"};
inline constexpr PlainEvent<0> RateThisApprateapppopup_Email_Numbercodeserved{
    "RateAppPopUp_Email_NumberCodeServed"};
inline constexpr PlainEvent<0> RateThisApprateapppopup_Email_Sent{"RateAppPopUp_Email_Sent"};

} // namespace Plumo::Telemetry
