#include "services/configuration/data_server_reply.h"

#include "core/documents/json.h"

#include <algorithm>

namespace PlumoStudios::DataServerClientModule {

using engine::Table;
using engine::Value;

static const Table& TableIn(const Table& table, std::string_view key) {
    static const Table NOTHING;
    const Value* value = table.Find(key);
    return value && value->IsTable() ? value->Members() : NOTHING;
}

static std::string TextIn(const Table& table, std::string_view key) {
    const Value* value = table.Find(key);
    return value && value->IsText() ? value->Text() : std::string();
}

static void Refuse(DataServerReply::Answer& answer, eRequestError type, std::string message) {
    answer.ErrorType = type;
    answer.ErrorMessage = std::move(message);
}

static DataServerReply::Answer AnswerFor(const std::string& key, const Value* value,
                                         const DocumentVerifier& verifier) {
    DataServerReply::Answer answer{.Key = key};
    if (value && value->IsText()) {
        const std::string& text = value->Text();
        if (text == ":hash:same")
            answer.IsSame = true;
        else if (verifier.VerifyData(text))
            answer.Data = text;
        else
            Refuse(answer, eRequestError::VERIFICATION_ERROR,
                   "DataServerClient: Could not verify data for Key: " + key);
    } else {
        const std::string error = value && value->IsTable() ? TextIn(value->Members(), "error") : "";
        Refuse(answer, eRequestError::INVALID,
               error.empty() ? "DataServerClient: No answer for Key: " + key : error);
    }
    return answer;
}

DataServerReply DataServerReply::Parse(std::string_view body, const DocumentVerifier& verifier,
                                       const std::vector<std::string>& asked) {
    DataServerReply reply;
    Value decoded;
    try {
        decoded = JsonUtilities::PlumoJson::jsonDecode(body);
    } catch (const std::exception&) { // a number or an escape that can't be read
        return reply;
    }
    reply.IsValid = JsonUtilities::PlumoJson::lastDecodeSuccessful();
    if (!decoded.IsTable()) return reply;
    const Table& members = decoded.Members();

    const Table& location = TableIn(members, "IPLocationInfo");
    reply.CountryCode = TextIn(location, "country_iso_code");
    reply.RegionCode = TextIn(location, "subdivision_1_name");
    if (location.IsEmpty()) reply.CountryCode = TextIn(members, "ClientCountryCode");
    // These aren't signed, but are saved, reported and used as folder names. So their length is limited.
    constexpr size_t MAX_NAME_LENGTH = 64;
    if (std::max(reply.CountryCode.size(), reply.RegionCode.size()) > MAX_NAME_LENGTH)
        reply.CountryCode = reply.RegionCode = "";

    const Value* keys = TableIn(members, "query").Find("s");
    if (!keys || !keys->IsList()) return reply;
    // The list isn't signed either. Looping over the requested keys keeps a list that repeats one of them from
    // filling the memory.
    for (const std::string& key : asked)
        if (std::ranges::find(keys->Items(), Value(key)) != keys->Items().end())
            reply.Answers.push_back(AnswerFor(key, members.Find(key), verifier));
    return reply;
}

} // namespace PlumoStudios::DataServerClientModule
