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
    enum class eConduct {
        HONEST,
        LATE,    // by a tenth of a second of real time
        CUT,     // the half of a file
        UNTOLD,  // the same, without having said how long it is
        MOVED,   // every file lies elsewhere
        BUSY,    // 503
        HANGS_UP // no answer
    };

    explicit FileServer(std::string folder);
    std::string Url(const std::string& path = "/") const { return m_Server.Url(path); }
    void Behave(eConduct conduct) { m_Conduct = conduct; }
    std::vector<std::string> TakeQuestions(); // the paths since the last call
    int MostAtOnce() const { return m_MostAtOnce; }

private:
    std::string Answer(const LoopbackServer::Request& request);

    std::string m_Folder;
    std::atomic<eConduct> m_Conduct = eConduct::HONEST;
    std::atomic<int> m_Now = 0, m_MostAtOnce = 0;
    std::mutex m_Mutex;
    std::vector<std::string> m_Questions;
    LoopbackServer m_Server; // last: its threads use the rest
};
