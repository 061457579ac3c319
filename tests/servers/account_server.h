#pragma once
// A stand-in for the maker's account service: hands out public ids, and keeps tables of values for each. Tests can make it
// misbehave.
#include "engine/objects/value.h"
#include "loopback_server.h"

#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

class AccountServer {
public:
    enum class eFault {
        NONE,
        TRUNCATED,
        NO_JSON, // the sign-in page of a captive portal
        EMPTY,
        ENDLESS,
        NO_VALUES,        // each is null
        WRONG_TYPE,       // each is a text that is no Base64
        DROPS_CONNECTION, // stores the values, and closes the connection
        NOT_FOUND,        // 404
        TOO_LARGE,        // 413
        BUSY              // 503
    };

    // The accounts are kept in a file, if one is given: {"ID": {"TABLE": {"KEY": {"Type": "INT", "Value": "1"}}}}
    explicit AccountServer(std::string file = {});
    std::string Url() const { return m_Server->Url("/live/login"); }

    // The fault begins after so many good responses, and lasts for so many requests.
    void InjectFault(eFault fault, int requests = 1'000'000, int goodResponses = 0);
    std::vector<std::string> Operations(); // so far: validate, read, update, ...
    std::vector<std::string> Ids();
    std::string Value(const std::string& id,
                      const std::string& key); // numbers as their text; empty when there is none
    void SetValue(const std::string& id, const std::string& key, const std::string& type,
                  const std::string& value);

private:
    std::string Answer(const LoopbackServer::Request& request);
    std::string Login(const LoopbackServer::Request& request);
    std::string ReadOrUpdate(const engine::Table& body, eFault fault);
    engine::Table& TableOf(const std::string& id, const std::string& name);
    void Write();

    std::string m_File;
    std::mutex m_Mutex;
    engine::Table m_Accounts;
    std::map<std::string, std::string> m_Devices; // public ids by private ones
    std::vector<std::string> m_Operations;
    eFault m_Fault = eFault::NONE;
    int m_GoodResponses = 0, m_FaultyResponses = 0; // still to come
    std::unique_ptr<LoopbackServer> m_Server;       // last: its threads use the rest
};
