#pragma once
// A stand-in for the maker's content delivery: "FOLDER/prod/AAA_Icon.png" at "/prod/AAA_Icon.png". Tests can make it
// misbehave.
#include "loopback_server.h"

#include <atomic>
#include <mutex>
#include <string>
#include <vector>

class FileServer {
public:
    enum class eFault {
        NONE,
        DELAYED,           // by a tenth of a second of real time
        TRUNCATED,         // the half of a file
        NO_CONTENT_LENGTH, // the same, without a Content-Length
        REDIRECTED,        // every file is at another URL
        BUSY,              // 503
        DROPS_CONNECTION   // no answer
    };

    explicit FileServer(std::string folder);
    std::string Url(const std::string& path = "/") const { return m_Server.Url(path); }
    void InjectFault(eFault fault) { m_Fault = fault; }
    std::vector<std::string> TakeRequests(); // the paths since the last call
    int MaxParallel() const { return m_MaxParallel; }

private:
    std::string Answer(const LoopbackServer::Request& request);

    std::string m_Folder;
    std::atomic<eFault> m_Fault = eFault::NONE;
    std::atomic<int> m_Now = 0, m_MaxParallel = 0;
    std::mutex m_Mutex;
    std::vector<std::string> m_Requests;
    LoopbackServer m_Server; // last: its threads use the rest
};
