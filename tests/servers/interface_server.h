#pragma once
// A stand-in for the network's web API: records the requests, and sends the response that a test has set.
#include "loopback_server.h"

#include <mutex>
#include <string>
#include <vector>

class InterfaceServer {
public:
    InterfaceServer()
        : m_Server([this](const LoopbackServer::Request& request) { return Take(request); }) {}
    std::string Url() const { return m_Server.Url(""); } // the setting PlumoNetworkSettings.m_ApiUrl

    // Sets the whole HTTP response for further requests; see LoopbackServer.
    void Answer(std::string answer) {
        const std::scoped_lock lock(m_Mutex);
        m_Answer = std::move(answer);
    }
    std::vector<LoopbackServer::Request> Requests() {
        const std::scoped_lock lock(m_Mutex);
        return m_Requests;
    }

private:
    std::string Take(const LoopbackServer::Request& request) {
        const std::scoped_lock lock(m_Mutex);
        m_Requests.push_back(request);
        return m_Answer;
    }

    std::mutex m_Mutex;
    std::string m_Answer = LoopbackServer::Ok("{}");
    std::vector<LoopbackServer::Request> m_Requests;
    LoopbackServer m_Server; // last: its threads use the rest
};
