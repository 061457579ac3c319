#pragma once
// A time server on the loopback address. It sends one of the given replies for each request, and none for an empty one or
// after the last.
#include <atomic>
#include <string>
#include <thread>
#include <vector>

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

class TimeServer {
public:
    explicit TimeServer(std::vector<std::string> replies)
        : m_Replies(std::move(replies)) {
        m_Socket = socket(AF_INET, SOCK_DGRAM, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        bind(m_Socket, reinterpret_cast<sockaddr*>(&address), sizeof(address));
        socklen_t length = sizeof(address);
        getsockname(m_Socket, reinterpret_cast<sockaddr*>(&address), &length);
        m_Port = ntohs(address.sin_port);
        m_Thread = std::thread([this] { Serve(); });
    }
    ~TimeServer() {
        m_IsEnding = true;
        m_Thread.join();
        close(m_Socket);
    }
    int Port() const { return m_Port; }
    int Requests() const { return m_Requests; }

    // A good response: seconds since 1900 and a fraction.
    static std::string Response(uint32_t seconds, uint32_t fraction = 0) {
        std::string reply(48, '\0');
        reply[0] = 0x24; // version 4, a server
        reply[1] = 2;    // stratum: one hop from a reference clock
        for (int i = 0; i < 4; ++i) {
            reply[size_t(40 + i)] = char(seconds >> (24 - 8 * i));
            reply[size_t(44 + i)] = char(fraction >> (24 - 8 * i));
        }
        return reply;
    }

private:
    void Serve() {
        while (!m_IsEnding) {
            pollfd waiting{m_Socket, POLLIN, 0};
            if (poll(&waiting, 1, 10) <= 0) continue;
            char request[512];
            sockaddr_in from{};
            socklen_t length = sizeof(from);
            const ssize_t size =
                recvfrom(m_Socket, request, sizeof(request), 0, reinterpret_cast<sockaddr*>(&from), &length);
            const bool isRequest =
                size == 48 && request[0] == 0x23 && std::string(request + 1, 47) == std::string(47, '\0');
            const size_t index = size_t(m_Requests++);
            if (!isRequest || index >= m_Replies.size() || m_Replies[index].empty()) continue;
            sendto(m_Socket, m_Replies[index].data(), m_Replies[index].size(), 0,
                   reinterpret_cast<sockaddr*>(&from), length);
        }
    }

    std::vector<std::string> m_Replies;
    int m_Socket = -1, m_Port = 0;
    std::atomic<int> m_Requests = 0;
    std::atomic<bool> m_IsEnding = false;
    std::thread m_Thread;
};
