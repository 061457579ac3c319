#pragma once
// A stand-in for the maker's data server: signs and serves the documents of a folder, "FOLDER/Help.json" as "Help". A file
// may change at any time. Tests can make it misbehave.
#include "engine/objects/value.h"
#include "loopback_server.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

struct evp_pkey_st;

class DocumentServer {
public:
    enum class eFault {
        NONE,
        DELAYED, // by a second of real time
        TRUNCATED,
        NO_JSON,
        NO_OBJECT,
        WRONG_TYPE, // a number in place of each document
        MISSING,    // listed, and not there
        CORRUPTED,  // one character of the text
        UNSIGNED,
        PATH_TRAVERSAL, // to a region whose name leads out of the folder
        OVERSIZED,      // each name listed 15,000 times, and a region whose name is a book
        BUSY,           // 503
        ENDLESS
    };

    explicit DocumentServer(std::string folder);
    std::string Url() const { return m_Server->Url(); }
    const std::string& PublicKey() const { return m_PublicKey; }
    // A device profile for "--profile" that leads to this server, with other settings such as further servers.
    std::string Profile(engine::Table others = {}) const;

    void InjectFault(eFault fault) { m_Fault = fault; }
    std::vector<std::string> Requests(); // the lists of names so far: ["Help","Settings:HASH"]
    std::string LastDetails();           // the last request's description of the player

private:
    std::string Answer(const LoopbackServer::Request& request);
    std::string Document(const std::string& name) const;
    std::string Sign(const std::string& text) const;

    std::string m_Folder, m_PublicKey;
    std::shared_ptr<evp_pkey_st> m_Key;
    std::atomic<eFault> m_Fault = eFault::NONE;
    std::mutex m_Mutex;
    std::vector<std::string> m_Requests;
    std::string m_Details;
    std::unique_ptr<LoopbackServer> m_Server; // last: its threads use the rest
};
