#pragma once
// The data server's response to one query, parsed, with its documents verified. This happens on the network's thread,
// so nothing here may touch an engine::Object.
//
//     {"IPLocationInfo": {"country_iso_code": "CA", "subdivision_1_name": "Ontario"},
//      "query": {"s": ["Help", "Settings", "Other"]},
//      "Help": "JSON\u0000SIGNATURE", "Settings": ":hash:same", "Other": {"error": "unknown"}}
#include "services/configuration/configuration_source.h"
#include "services/configuration/signed_document.h"

#include <vector>

namespace PlumoStudios::DataServerClientModule {

struct DataServerReply {
    struct Result {
        std::string Key;
        std::string Data;           // a verified document, with its signature
        bool IsNotModified = false; // the cached copy whose hash was sent is the newest
        eRequestError ErrorType = eRequestError::OK;
        std::string ErrorMessage;
    };

    bool IsValid = false;
    std::string CountryCode, RegionCode; // empty when the server doesn't say
    std::vector<Result> Results;

    // A text that isn't JSON gives a reply with IsValid = false. Any other error affects only the result that it is
    // in.
    static DataServerReply Parse(std::string_view body, const DocumentVerifier& verifier,
                                 const std::vector<std::string>& requestedKeys);
};

} // namespace PlumoStudios::DataServerClientModule
