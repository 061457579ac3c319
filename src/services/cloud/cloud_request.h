#pragma once
// HTTP requests to the maker's account service. A user logs in with two ids: a public one that the service assigns,
// and this device's private one. Callbacks run on the main thread. Responses are checked for their form only,
// not for their content.
#include "engine/objects/event.h"
#include "services/cloud/table_key.h"

#include <string>

namespace com::plumo::saving::cloud {

struct CloudRequestError {
    std::string ErrorMessage;
    bool IsNetworkError = false; // there was no response
    bool IsHttpError = false;    // the response was a status of 400 or more
    int ResponseCode = -1;
};

class CloudRequest {
public:
    using OnError = engine::Callback<const CloudRequestError&>;
    using OnText = engine::Callback<const std::string&>;
    using OnTable = engine::Callback<const TableKey&>;

    // Responds with the public id: the given one, a new one if `canAssignNewId` allows it, or an empty text.
    static void Validate(const std::string& url, const std::string& userId, const std::string& privateId,
                         const std::string& accountTableName, bool canAssignNewId, OnText completed,
                         OnError error);
    static void DoesIdExist(const std::string& url, const std::string& userId, const std::string& tableName,
                            bool consistentRead, engine::Callback<bool> completed, OnError error);
    static void DoesIdExist(const std::string& url, const std::string& userId, const std::string& tableName,
                            engine::Callback<bool> completed, OnError error) {
        DoesIdExist(url, userId, tableName, false, std::move(completed), std::move(error));
    }
    // Reads the values of the table's keys; without keys, the whole table.
    static void Read(const std::string& url, const std::string& userId, const TableKey& tableKey,
                     OnTable completed, OnError error);
    static void Update(const std::string& url, const std::string& userId, const std::string& privateId,
                       const std::string& accountTableName, const TableKey& tableKey, OnTable completed,
                       OnError error);
};

} // namespace com::plumo::saving::cloud
