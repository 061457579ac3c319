/*
 * Turns the account service's operations into HTTP requests. Validate and DoesIdExist go through
 * Get, which puts the parameters into the URL; Read and Update go through Put, which sends a JSON
 * body and expects the same table back. Both end in Send, which keeps the request in a shared list
 * until it is done, logs its duration and result, and then calls the success function or the error
 * callback.
 */
#include "services/cloud/cloud_request.h"

#include "core/documents/json.h"
#include "core/texts/digest.h"
#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "engine/host/http.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime_scoped.h"
#include "services/telemetry/plumo_telemetry.h"

#include <algorithm>
#include <optional>

namespace com::plumo::saving::cloud {

using engine::HttpRequest;
using engine::Table;
using Plumo::Dorizuv;
using Plumo::PercentEncoded;
using PlumoStudios::Telemetry::PlumoTelemetry;

static constexpr std::string_view TAG = "CloudSaving";

static engine::RuntimeScoped<std::vector<std::shared_ptr<HttpRequest>>> s_Requests; // until each is done

static std::shared_ptr<HttpRequest> TakeRequest(const HttpRequest& done) {
    const auto found = std::ranges::find(s_Requests, &done, &std::shared_ptr<HttpRequest>::get);
    std::shared_ptr<HttpRequest> request = std::move(*found);
    s_Requests.erase(found);
    return request;
}

// `succeeded` is called for a response below 400.
template <class Function> static void Send(std::shared_ptr<HttpRequest> http, const char* operation,
                                           CloudRequest::OnError error, Function succeeded) {
    http->Timeout = 30;
    http->MaxBytes = 1'000'000;
    const double begin = engine::Clock::Real();
    http->OnDone.Add(
        {http.get(), [=](HttpRequest& done) {
             // Taking the request out of the list ends the list's hold on it; this local pointer
             // keeps `done` valid until the handler ends.
             const std::shared_ptr<HttpRequest> request = TakeRequest(done);
             const bool isSuccess = !done.IsNetworkError() && !done.IsHttpError();
             PlumoTelemetry::LogEvent("CloudSavingOperation",
                                      {{"duration", Plumo::Format("{0}", engine::Clock::Real() - begin)},
                                       {"operation", operation},
                                       {"success", Plumo::ToText(isSuccess)}});
             // The error callback is skipped if its owner is gone; the success functions check
             // their own callbacks.
             if (isSuccess)
                 succeeded(done);
             else if (error.IsAlive())
                 error({done.IsNetworkError() ? done.Error() : Plumo::Format("HTTP {0}", done.Status()),
                        done.IsNetworkError(), done.IsHttpError(), done.Status()});
         }});
    // Listed before it is sent, because TakeRequest relies on finding it when the request ends.
    s_Requests.push_back(http);
    http->Send();
}

// `parameters` is appended as it is, so it has to start with "&" and have its values already
// encoded.
static void Get(const char* operation, const std::string& url, const std::string& userId,
                const std::string& parameters, CloudRequest::OnText completed, CloudRequest::OnError error) {
    Send(
        HttpRequest::Make(url + "?userId=" + PercentEncoded(userId) + "&operation=" + operation + parameters),
        operation, error, [=](HttpRequest& done) {
            if (completed.IsAlive()) completed(done.ResponseBody());
        });
}

void CloudRequest::Validate(const std::string& url, const std::string& userId, const std::string& privateId,
                            const std::string& accountTableName, bool canAssignNewId, OnText completed,
                            OnError error) {
    // Without an id and without leave to assign one, the answer can only be empty, so it is given
    // at once, before Validate returns. CloudSaving takes it for a refusal.
    if (userId.empty() && !canAssignNewId) return completed(std::string());
    Get("validate", url, userId,
        "&privateId=" + PercentEncoded(privateId) + "&accountTable=" + PercentEncoded(accountTableName) +
            "&canAssignNewId=" + Plumo::ToText(canAssignNewId),
        completed, error);
}

void CloudRequest::DoesIdExist(const std::string& url, const std::string& userId,
                               const std::string& tableName, bool consistentRead,
                               engine::Callback<bool> completed, OnError error) {
    // Reports a problem with neither error flag set and the code -1, so that it isn't mistaken for
    // a network or HTTP error.
    const auto fail = [error](const std::string& message) {
        Dorizuv::LogError(TAG, message);
        if (error.IsAlive()) error({message});
    };
    if (userId.empty())
        return fail("Invalid userId used when performing the CloudRequest.DoesIdExist operation.");
    if (!completed.IsAlive())
        return fail("Invalid completed callback used when performing the CloudRequest.DoesIdExist operation. "
                    "You must listen for a response from the server.");
    const auto onResponse = [=](const std::string& response) {
        bool exists = false;
        // An answer that doesn't convert to a bool counts as an error, not as "doesn't exist".
        if (!Plumo::TryConvert(response, exists))
            fail("The server is not returning a valid response when performing the CloudRequest.DoesIdExist "
                 "operation. Server sent back: " +
                 response);
        else if (completed.IsAlive())
            completed(exists);
    };
    // The wrapper takes the owner of `completed`, so it lapses together with that owner.
    Get("doesidexist", url, userId,
        "&accountTable=" + PercentEncoded(tableName) + "&consistentRead=" + Plumo::ToText(consistentRead),
        {completed.Owner(), onResponse}, error);
}

static void Put(const char* operation, const std::string& url, const std::string& userId,
                const std::string& privateId, const std::string& accountTableName, const TableKey& table,
                CloudRequest::OnTable completed, CloudRequest::OnError error) {
    // Compared as string_view, because two char pointers would be compared by address.
    const bool isReadRequest = operation == std::string_view("read");
    const Table body{{"operation", operation},       {"userId", userId},
                     {"privateId", privateId},       {"accountTable", accountTableName},
                     {"tableName", table.TableName}, {"content", table.ToJson(isReadRequest)}};
    auto http = HttpRequest::Make(url, "PUT", PlumoStudios::JsonUtilities::JsonConvert::Serialize(body));
    http->Headers["Content-Type"] = "application/json";
    // Shared by two handlers that run after Put has set them up: ProcessResponse fills it, the one
    // given to Send reads it.
    const auto response = std::make_shared<std::optional<TableKey>>();
    http->ProcessResponse = [response, operation](std::string_view text) {
        *response = TableKey::FromJson(text, operation);
    };
    // Copies the name, because `table` belongs to the caller and may be gone when the response
    // comes.
    Send(std::move(http), operation, error, [=, name = table.TableName](HttpRequest& done) {
        // Updates in flight are tracked by table name, so a reply with another name has to take
        // the error path, where the caller uses the name it asked for.
        if (*response && (*response)->TableName == name) {
            if (completed.IsAlive()) completed(**response);
            return;
        }
        Dorizuv::LogErrorFormat(TAG,
                                "-CloudSaving- The response to the operation '{0}' is not the table \"{1}\".",
                                operation, name);
        // With both flags false and a status such as 200, ClassifyError in CloudSaving chooses the
        // next launch instead of a retry.
        if (error.IsAlive()) error({"no such table in the response", false, false, done.Status()});
    });
}

void CloudRequest::Read(const std::string& url, const std::string& userId, const TableKey& tableKey,
                        OnTable completed, OnError error) {
    // A read identifies the user by the public id alone; the private id and the account table go
    // out empty.
    Put("read", url, userId, "", "", tableKey, completed, error);
}

void CloudRequest::Update(const std::string& url, const std::string& userId, const std::string& privateId,
                          const std::string& accountTableName, const TableKey& tableKey, OnTable completed,
                          OnError error) {
    Put("update", url, userId, privateId, accountTableName, tableKey, completed, error);
}

} // namespace com::plumo::saving::cloud
