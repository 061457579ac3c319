/*
 * Turns the body of a response into location codes and a result for each requested key that the
 * server lists. Parse decodes the body and reads the location, then ReadResult sorts the value of
 * a listed key into unchanged, verified or failed. A failure there stays within its result, while
 * a body that can't be decoded ends the parse at once.
 */
#include "services/configuration/data_server_reply.h"

#include "core/documents/json.h"

#include <algorithm>

namespace PlumoStudios::DataServerClientModule {

using engine::Table;
using engine::Value;

static void SetError(DataServerReply::Result& result, eRequestError type, std::string message) {
    result.ErrorType = type;
    result.ErrorMessage = std::move(message);
}

static DataServerReply::Result ReadResult(const std::string& key, const Value& value,
                                          const DocumentVerifier& verifier) {
    DataServerReply::Result result{.Key = key};
    if (value.IsText()) {
        const std::string& text = value.Text();
        // Tested before the signature, because this marker carries none.
        if (text == ":hash:same")
            result.IsNotModified = true;
        else if (verifier.VerifyData(text))
            result.Data = text;
        else
            SetError(result, eRequestError::VERIFICATION_ERROR,
                     "DataServerClient: Could not verify data for Key: " + key);
    } else {
        // Values that aren't text end here: {"error": "unknown"} gives the message "unknown", and
        // a value without an error text gets the general message.
        const std::string error = value["error"].Or(std::string());
        SetError(result, eRequestError::INVALID,
                 error.empty() ? "DataServerClient: No response for Key: " + key : error);
    }
    return result;
}

DataServerReply DataServerReply::Parse(std::string_view body, const DocumentVerifier& verifier,
                                       const std::vector<std::string>& requestedKeys) {
    DataServerReply reply;
    Value decoded;
    try {
        decoded = JsonUtilities::PlumoJson::jsonDecode(body);
    } catch (const std::exception&) { // a number or an escape that can't be read
        return reply;
    }
    // This refers to the decode just made, so no other may come between. JSON that isn't a table,
    // such as [], then returns without a location or results.
    reply.IsValid = JsonUtilities::PlumoJson::lastDecodeSuccessful();
    if (!decoded.IsTable()) return reply;
    const Table& members = decoded.Members();

    const Table location = members["IPLocationInfo"].Or(Table());
    reply.CountryCode = location["country_iso_code"].Or(std::string());
    reply.RegionCode = location["subdivision_1_name"].Or(std::string());
    // Used only when IPLocationInfo is missing or empty; a table there that lacks the country
    // leaves the code empty.
    if (location.IsEmpty()) reply.CountryCode = members["ClientCountryCode"].Or(std::string());
    // These aren't signed, but are saved, reported and used as folder names. So their length is limited.
    constexpr size_t MAX_NAME_LENGTH = 64;
    // One name of 65 bytes clears both, even if the other is short.
    if (std::max(reply.CountryCode.size(), reply.RegionCode.size()) > MAX_NAME_LENGTH)
        reply.CountryCode = reply.RegionCode = "";

    // A requested key that isn't in this list gets no result at all, rather than one with an
    // error.
    const Value& keys = members["query"]["s"];
    if (!keys.IsList()) return reply;
    // The list isn't signed either. Looping over the requested keys keeps a list that repeats one of them from
    // filling the memory.
    for (const std::string& key : requestedKeys)
        if (std::ranges::find(keys.Items(), Value(key)) != keys.Items().end())
            reply.Results.push_back(ReadResult(key, members[key], verifier));
    return reply;
}

} // namespace PlumoStudios::DataServerClientModule
