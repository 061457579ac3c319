#pragma once
// Provides configurations with newer documents. The data server's client registers itself in CoreServices under this
// interface. Without it, configurations use only the documents that come with the application.
#include "engine/objects/event.h"
#include "engine/objects/names.h"
#include "engine/objects/runtime_scoped.h"

#include <memory>
#include <string>

namespace PlumoStudios::JsonUtilities {
class JSONFile;
}

namespace PlumoStudios::DataServerClientModule {

enum class eRequestError {
    UNKNOWN = -1,
    OK,
    NO_INTERNET,
    DUPLICATE,
    INVALID,
    SERVER_ERROR,
    VERIFICATION_ERROR
};

ENUM_NAMES(eRequestError, UNKNOWN, OK, NO_INTERNET, DUPLICATE, INVALID, SERVER_ERROR, VERIFICATION_ERROR)

// One request to the data server, and its result.
struct DataServerRequest {
    std::string Key;
    std::string Data; // a verified document
    std::string ErrorMessage;
    eRequestError ErrorType = eRequestError::OK;
    bool IsGdprComplianceRequired = true;
    bool DidError() const { return ErrorType != eRequestError::OK; }
};

class IConfigurationSource {
public:
    virtual ~IConfigurationSource() = default;
    // Whether it accepts requests. CachedCopy works before that.
    virtual bool IsRunning() const = 0;
    // The last document for a key from the cache, if its signature is valid; else null.
    virtual std::shared_ptr<JsonUtilities::JSONFile> CachedCopy(const std::string& key) = 0;
    virtual bool IsGdprComplianceRequired(const std::string& key) = 0;
    // Calls back on the main thread. Only an error may be reported before this call returns.
    virtual void Request(const std::string& key, engine::Callback<const DataServerRequest&> onResult) = 0;

    // Raised by the source when it begins to accept requests.
    inline static engine::RuntimeScoped<engine::Event<>> Started;
};

} // namespace PlumoStudios::DataServerClientModule
