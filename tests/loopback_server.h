#pragma once
// A small HTTP server on the loopback address, for tests: one function handles all requests, with or
// without TLS. Each connection has a thread of its own, so that a slow response holds up no other.
#include <atomic>
#include <functional>
#include <map>
#include <string>
#include <thread>
#include <vector>

struct ssl_ctx_st;

class LoopbackServer {
public:
    struct Request {
        std::string Method, Path, Body;
        std::map<std::string, std::string> Headers;           // names in lower case
        std::string Parameter(const std::string& name) const; // of the address, decoded
    };
    // Returns the whole response, status line and headers included. Empty: hangs up. A TLS handshake with a server without TLS
    // counts as a request with the method "TLS"; its response is repeated without end.
    using Handler = std::function<std::string(const Request&)>;

    explicit LoopbackServer(Handler handler, bool hasTls = false);
    ~LoopbackServer();
    std::string Url(const std::string& path = "/") const;
    const std::string& Certificate() const { return m_Certificate; } // DER

    static std::string Ok(const std::string& body, const std::string& headers = "") {
        return "HTTP/1.1 200 OK\r\n" + headers + "Content-Length: " + std::to_string(body.size()) +
               "\r\n\r\n" + body;
    }

private:
    void AcceptConnections();
    void HandleConnection(int connection);
    void RepeatResponse(int connection);

    Handler m_Handler;
    int m_Socket = -1, m_Port = 0;
    ssl_ctx_st* m_Tls = nullptr;
    std::string m_Certificate;
    std::atomic<bool> m_IsStopping = false;
    std::thread m_Thread;
    std::vector<std::thread> m_Connections; // of m_Thread, until that has ended
};
