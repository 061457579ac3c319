/*
 * Reports the start and end of the two known intro films as telemetry events, finding each film's
 * event names in one table.
 */
#include "video/intro_telemetry.h"

#include "core/texts/text.h"
#include "services/telemetry/plumo_telemetry.h"

namespace Plumo {

using PlumoStudios::Telemetry::PlumoTelemetry;

// One row for each film. Both functions compare the name with Film and send that row's event; a
// name without a row sends nothing.
static constexpr struct {
    const char *Film, *Started, *Completed;
} EVENTS[] = {{"PlumoSplashScreen", "Intro.Plumo_Started", "Intro.Plumo_Completed"},
              {"Intro", "Intro.Game_Started", "Intro.Game_Completed"}};

void IntroTelemetry::OnPlaybackStarted(std::string_view film) {
    for (const auto& event : EVENTS)
        if (EqualsIgnoringCase(film, event.Film)) PlumoTelemetry::LogEvent(event.Started);
}

void IntroTelemetry::OnPlaybackEnded(std::string_view film, bool isSkipped) {
    for (const auto& event : EVENTS)
        if (EqualsIgnoringCase(film, event.Film))
            PlumoTelemetry::LogEvent(event.Completed, {{"result", isSkipped ? "skipped" : "not skipped"}});
}

} // namespace Plumo
