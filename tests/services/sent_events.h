/*
 * Flushes the analytics client, reads its event file and turns the lines added since the last call
 * into one text to compare. The position reached is kept between calls, so lines of other kinds
 * that a call leaves out are used up as well.
 */
#pragma once
// What the analytics client has sent, read from its file.
#include "core/documents/json.h"
#include "engine/host/files.h"
#include "services/telemetry/analytics_client.h"

#include <sstream>
#include <string>
#include <utility>

// The lines of a call since the last time: "NAME key=value, NAME".
inline std::string TakeSentEvents(const std::string& call = "logEvent", bool withParameters = true) {
    static std::string s_File;
    static size_t s_Read = 0;
    Plumo::Telemetry::Metrix::AnalyticsClient::Flush();
    const std::string text =
        engine::Files::Read(Plumo::Telemetry::Metrix::AnalyticsClient::EVENT_FILE).value_or("");
    const std::string file = engine::Files::Folder();
    // Another folder means another installation with a file of its own, so reading starts again at
    // its beginning.
    if (std::exchange(s_File, file) != file) s_Read = 0;
    std::istringstream lines(text.substr(std::min(s_Read, text.size())));
    s_Read = text.size();
    std::string sent;
    for (std::string line; std::getline(lines, line);) {
        const engine::Value value = PlumoStudios::JsonUtilities::PlumoJson::jsonDecode(line);
        if (value["call"].ToText() != call) continue;
        sent += (sent.empty() ? "" : ", ") + value["name"].ToText();
        if (withParameters && value["properties"].IsTable())
            for (const auto& [key, item] : value["properties"].Members())
                sent += " " + key + "=" + item.ToText();
    }
    return sent;
}
