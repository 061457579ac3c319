#pragma once
// Where configurations get newer documents from: the data server's client registers itself under this
// interface (CoreServices). Without one, the documents that come with the application are all there is.
#include "engine/objects/event.h"
#include "engine/objects/names.h"
#include "engine/objects/per_run.h"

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

// One question to the data server, and its answer.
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
    // Whether it takes requests. Copies can be had before.
    virtual bool IsRunning() const = 0;
    // The last answer for a key, verified anew; null when there is none.
    virtual std::shared_ptr<JsonUtilities::JSONFile> CachedCopy(const std::string& key) = 0;
    virtual bool IsGdprComplianceRequired(const std::string& key) = 0;
    // Answers later, on the main thread; never inside this call when the answer is good.
    virtual void Request(const std::string& key, engine::Callback<const DataServerRequest&> onAnswer) = 0;

    // Raised by the source when it begins to take requests.
    inline static engine::PerRun<engine::Event<>> Started;
};

} // namespace PlumoStudios::DataServerClientModule
