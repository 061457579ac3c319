#include "servers/file_server.h"

#include <fstream>
#include <sstream>
#include <utility>

FileServer::FileServer(std::string folder)
    : m_Folder(std::move(folder))
    , m_Server([this](const LoopbackServer::Request& request) {
        const int now = ++m_Now;
        for (int most = m_MostAtOnce; now > most && !m_MostAtOnce.compare_exchange_weak(most, now);) {
        }
        std::string answer = Answer(request);
        --m_Now;
        return answer;
    }) {}

std::vector<std::string> FileServer::TakeQuestions() {
    const std::scoped_lock lock(m_Mutex);
    return std::exchange(m_Questions, {});
}

std::string FileServer::Answer(const LoopbackServer::Request& request) {
    const eConduct conduct = m_Conduct;
    {
        const std::scoped_lock lock(m_Mutex);
        m_Questions.push_back(request.Path);
    }
    if (conduct == eConduct::HANGS_UP) return {};
    if (conduct == eConduct::BUSY) return "HTTP/1.1 503 Busy\r\nContent-Length: 4\r\n\r\nbusy";
    if (conduct == eConduct::LATE) std::this_thread::sleep_for(std::chrono::milliseconds(100));
    constexpr std::string_view ELSEWHERE = "/elsewhere";
    std::string path = request.Path.substr(0, request.Path.find('?'));
    if (path.starts_with(ELSEWHERE))
        path.erase(0, ELSEWHERE.size());
    else if (conduct == eConduct::MOVED)
        return "HTTP/1.1 302 Found\r\nLocation: /elsewhere" + path + "\r\nContent-Length: 0\r\n\r\n";

    std::ifstream file(m_Folder + path, std::ios::binary);
    std::ostringstream bytes;
    if (!file || path.find("..") != path.npos || !(bytes << file.rdbuf()))
        return "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\ngone";
    std::string answer = LoopbackServer::Ok(bytes.str(), "Server: Loopback\r\n");
    if (conduct == eConduct::UNTOLD) answer = "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n" + bytes.str();
    if (conduct == eConduct::CUT || conduct == eConduct::UNTOLD) answer.resize(answer.size() / 2);
    return answer;
}
