#pragma once
// The data server's answer to one question, taken apart and checked. Nothing here touches an Object: it is made
// on the thread that received it.
//
//     {"IPLocationInfo": {"country_iso_code": "CA", "subdivision_1_name": "Ontario"},
//      "query": {"s": ["Help", "Settings", "Other"]},
//      "Help": "JSON\u0000SIGNATURE", "Settings": ":hash:same", "Other": {"error": "unknown"}}
#include "services/configuration/configuration_source.h"
#include "services/configuration/signed_document.h"

#include <vector>

namespace PlumoStudios::DataServerClientModule {

struct DataServerReply {
    struct Answer {
        std::string Key;
        std::string Data;    // a verified document, with its signature
        bool IsSame = false; // the copy that was named is the newest
        eRequestError ErrorType = eRequestError::OK;
        std::string ErrorMessage;
    };

    bool IsValid = false;
    std::string CountryCode, RegionCode; // empty when the server doesn't say
    std::vector<Answer> Answers;

    // What is no JSON gives a reply that isn't valid. Anything else that is wrong costs the answer it stands in.
    static DataServerReply Parse(std::string_view body, const DocumentVerifier& verifier,
                                 const std::vector<std::string>& asked);
};

} // namespace PlumoStudios::DataServerClientModule
