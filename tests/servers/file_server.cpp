/*
 * Serves a folder's files over loopback HTTP, with a fault if a test has set one. Each request
 * runs through the constructor's function, which counts those in progress, and then through
 * Answer, which notes the path and reads the file.
 */
#include "servers/file_server.h"

#include <fstream>
#include <sstream>
#include <utility>

FileServer::FileServer(std::string folder)
    : m_Folder(std::move(folder))
    , m_Server([this](const LoopbackServer::Request& request) {
        const int now = ++m_Now;
        // Raises the maximum without a lock. If now is 3 and another thread has just stored 4, the
        // exchange fails, loads 4 into most, and the loop ends.
        for (int most = m_MaxParallel; now > most && !m_MaxParallel.compare_exchange_weak(most, now);) {
        }
        std::string answer = Answer(request);
        --m_Now;
        return answer;
    }) {}

std::vector<std::string> FileServer::TakeRequests() {
    const std::scoped_lock lock(m_Mutex);
    return std::exchange(m_Requests, {});
}

std::string FileServer::Answer(const LoopbackServer::Request& request) {
    const eFault fault = m_Fault;
    {
        const std::scoped_lock lock(m_Mutex);
        m_Requests.push_back(request.Path);
    }
    if (fault == eFault::DROPS_CONNECTION) return {};
    if (fault == eFault::BUSY) return "HTTP/1.1 503 Busy\r\nContent-Length: 4\r\n\r\nbusy";
    if (fault == eFault::DELAYED) std::this_thread::sleep_for(std::chrono::milliseconds(100));
    constexpr std::string_view ELSEWHERE = "/elsewhere";
    std::string path = request.Path.substr(0, request.Path.find('?'));
    // The redirect's target is served although the fault lasts, so a client that follows it gets
    // the file.
    if (path.starts_with(ELSEWHERE))
        path.erase(0, ELSEWHERE.size());
    else if (fault == eFault::REDIRECTED)
        return "HTTP/1.1 302 Found\r\nLocation: /elsewhere" + path + "\r\nContent-Length: 0\r\n\r\n";

    std::ifstream file(m_Folder + path, std::ios::binary);
    std::ostringstream bytes;
    // An empty file is answered as missing too, because inserting no characters sets the stream's
    // failbit.
    if (!file || path.find("..") != path.npos || !(bytes << file.rdbuf()))
        return "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\ngone";
    std::string answer = LoopbackServer::Ok(bytes.str(), "Server: Loopback\r\n");
    if (fault == eFault::NO_CONTENT_LENGTH)
        answer = "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n" + bytes.str();
    // Halves the whole response, headers included.
    if (fault == eFault::TRUNCATED || fault == eFault::NO_CONTENT_LENGTH) answer.resize(answer.size() / 2);
    return answer;
}
