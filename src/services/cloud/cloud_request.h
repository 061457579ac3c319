#pragma once
// The exchange with the maker's account service. Two ids are the login: a public one that the service hands out, and this
// device's private one. Who is asked and told is the same address each time; answers arrive later, on the main thread, and
// nothing in them is checked here but their form.
#include "engine/objects/event.h"
#include "services/cloud/table_key.h"

#include <string>

namespace com::plumo::saving::cloud {

struct CloudRequestError {
    std::string ErrorMessage;
    bool IsNetworkError = false; // there was no answer
    bool IsHttpError = false;    // the answer was a status of 400 or more
    int ResponseCode = -1;
};

class CloudRequest {
public:
    using OnError = engine::Callback<const CloudRequestError&>;
    using OnText = engine::Callback<const std::string&>;
    using OnTable = engine::Callback<const TableKey&>;

    // The user's public id: the one given, a new one if that may be, or none.
    static void Validate(const std::string& url, const std::string& userId, const std::string& privateId,
                         const std::string& accountTableName, bool canAssignNewId, OnText completed,
                         OnError error);
    static void DoesIdExist(const std::string& url, const std::string& userId, const std::string& tableName,
                            bool consistentRead, engine::Callback<bool> completed, OnError error);
    static void DoesIdExist(const std::string& url, const std::string& userId, const std::string& tableName,
                            engine::Callback<bool> completed, OnError error) {
        DoesIdExist(url, userId, tableName, false, std::move(completed), std::move(error));
    }
    // The values of the table's keys; without keys, all that the service has in it.
    static void Read(const std::string& url, const std::string& userId, const TableKey& tableKey,
                     OnTable completed, OnError error);
    static void Update(const std::string& url, const std::string& userId, const std::string& privateId,
                       const std::string& accountTableName, const TableKey& tableKey, OnTable completed,
                       OnError error);
};

} // namespace com::plumo::saving::cloud
