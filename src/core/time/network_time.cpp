/*
 * Asks a time server for the time without blocking the main thread. NtpClient gathers its callers
 * around a single NtpClientRequest, which is then driven by the UpdateRunner: each frame advances
 * the step's timer, then polls either the DNS lookup or the open socket. With neither at hand, the
 * attempt idles until the timer fails it. An attempt that fails leads to the next one or to
 * TimeoutElapsed, and a valid response to ResponseReceived; End runs before both events, because
 * their handlers may release the request.
 */
#include "core/time/network_time.h"

#include "core/time/date_time.h"
#include "core/time/delay_call.h"
#include "core/time/update_runner.h"
#include "engine/objects/clock.h"
#include "engine/objects/errors.h"
#include "engine/objects/log.h"

#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <mutex>
#include <thread>
#include <vector>

namespace Plumo {

// --- Datagram

NtpDatagram::NtpDatagram(std::string_view bytes) {
    if (bytes.size() < SIZE) throw engine::ArgumentError("A time server's response has 48 bytes");
    // Bytes after the first 48 are ignored.
    std::memcpy(m_Bytes.data(), bytes.data(), SIZE);
}

// Most significant byte first: the bytes 0, 0, 1, 2 give 258.
uint32_t NtpDatagram::Uint32(size_t offset) const {
    uint32_t number = 0;
    for (size_t i = 0; i < 4; ++i) number = number << 8 | m_Bytes[offset + i];
    return number;
}
// Whole seconds in the first four bytes, 2^32nds of a second in the next four. 10 and 0x80000000
// give 10000 + 500 = 10500 ms. Widening to 64 bits before multiplying keeps the products from
// overflowing.
uint64_t NtpDatagram::Timestamp(size_t offset) const {
    return uint64_t(Uint32(offset)) * 1000 + (uint64_t(Uint32(offset + 4)) * 1000 >> 32);
}

bool NtpDatagram::IsResponseTo(const NtpDatagram& request) const {
    // A server copies the request's transmit time into the origin field. The raw bytes are
    // compared because Timestamp rounds down to milliseconds.
    const bool isOrigin = std::equal(&m_Bytes[24], &m_Bytes[32], &request.m_Bytes[40]);
    return isOrigin && Mode() == eMode::SERVER && LeapIndicator() != eLeapIndicator::RESERVED &&
           Stratum() >= 1 && Stratum() <= 15 && TransmitTimestamp() != 0;
}

// --- Request

// Shared by the request and its thread, which may outlive it.
struct NtpClientRequest::Lookup {
    // A copy of one result that outlives freeaddrinfo. The storage is large enough for IPv4 and
    // IPv6.
    struct Address {
        sockaddr_storage Storage;
        socklen_t Length;
    };
    std::mutex Mutex;
    bool IsDone = false;
    std::string Error;
    std::vector<Address> Addresses;

    // Takes the lock after getaddrinfo, which can block for seconds; otherwise CheckLookup would
    // stall a frame waiting for it.
    static void Run(const std::shared_ptr<Lookup>& lookup, const std::string& host, int port) {
        addrinfo hints{};
        // Without a socket type, getaddrinfo would list an address once for each type. The family
        // stays open to IPv4 and IPv6.
        hints.ai_socktype = SOCK_DGRAM;
        addrinfo* found = nullptr;
        const int error = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found);
        const std::scoped_lock lock(lookup->Mutex);
        for (const addrinfo* info = found; info; info = info->ai_next) {
            Address& address = lookup->Addresses.emplace_back();
            std::memcpy(&address.Storage, info->ai_addr, info->ai_addrlen);
            address.Length = info->ai_addrlen;
        }
        if (found) freeaddrinfo(found);
        if (error) lookup->Error = gai_strerror(error);
        lookup->IsDone = true;
    }
};

// First byte 0 << 6 | 4 << 3 | 3 = 35, the others zero.
static const NtpDatagram REQUEST(NtpDatagram::eMode::CLIENT, 4, NtpDatagram::eLeapIndicator::NO_WARNING);

NtpClientRequest::NtpClientRequest(std::string hostName, int port, float timeout, int attempts)
    : m_HostName(std::move(hostName))
    , m_Port(port)
    , m_TimeoutDuration(timeout)
    , m_AttemptCountMax(attempts) {
    m_Timer.m_OnDone.Add(this, &NtpClientRequest::FailAttempt);
}

NtpClientRequest::~NtpClientRequest() { End(); }

void NtpClientRequest::Send() {
    // A second Send during a request changes nothing, so End has one clock limit and one callback
    // to undo.
    if (m_IsActive) return;
    m_IsActive = true;
    engine::Clock::LimitToRealTime(1);
    UpdateRunner::UpdateCallback.Add(this, &NtpClientRequest::OnFrame);
    BeginAttempt();
}

void NtpClientRequest::End() {
    CloseSocket();
    // The exchange lets the part below run once per Send, although the destructor calls End again
    // after a finished request.
    if (!std::exchange(m_IsActive, false)) return;
    engine::Clock::LimitToRealTime(-1);
    UpdateRunner::UpdateCallback.Remove(this, &NtpClientRequest::OnFrame);
}

void NtpClientRequest::BeginAttempt() {
    // Started before sending: if SendQuery fails, this timer is what ends the attempt.
    m_Timer.Start(m_TimeoutDuration);
    if (m_Lookup && !m_IsResolving) return SendQuery();
    if (m_Lookup) return; // the DNS lookup is still running
    m_IsResolving = true;
    m_Lookup = std::make_shared<Lookup>();
    // The thread gets its own copy of the shared pointer, so the record survives a request
    // destroyed during the lookup, and nobody has to join the thread.
    std::thread(&Lookup::Run, m_Lookup, m_HostName, m_Port).detach();
}

// Each attempt has its own socket, so a late response to an earlier one is never read.
void NtpClientRequest::FailAttempt() {
    CloseSocket();
    // With five attempts, the counts 1 to 4 begin another and 5 ends the request.
    if (++m_AttemptCount < m_AttemptCountMax) return BeginAttempt();
    End();
    TimeoutElapsed();
}

void NtpClientRequest::OnFrame() {
    // The timer may run FailAttempt, whose TimeoutElapsed handler may destroy this request. Hence
    // self is tested before any member is read.
    const engine::Ref<NtpClientRequest> self(this);
    m_Timer.Update();
    if (!self || !m_IsActive) return;
    if (m_Socket >= 0)
        Receive();
    else if (m_IsResolving)
        CheckLookup();
}

void NtpClientRequest::CheckLookup() {
    std::unique_lock lock(m_Lookup->Mutex);
    if (!m_Lookup->IsDone) return;
    m_IsResolving = false;
    if (!m_Lookup->Addresses.empty()) {
        lock.unlock();
        // The query is a step of its own and gets the full timeout, however long the lookup took.
        m_Timer.Start(m_TimeoutDuration);
        return SendQuery();
    }
    const std::string error = m_Lookup->Error;
    // The reset may destroy the mutex, which must not be locked then. The error was copied for the
    // same reason.
    lock.unlock();
    m_Lookup.reset(); // the next attempt looks the name up again
    engine::Log::Error("Looking up the time server " + m_HostName + ": " +
                       (error.empty() ? "no address" : error));
}

void NtpClientRequest::SendQuery() {
    const auto& addresses = m_Lookup->Addresses; // the thread is done with them
    // Three addresses and five attempts give the indexes 0, 1, 2, 0, 1. An attempt spent on the
    // lookup counts too, so the first query may start at index 1.
    const Lookup::Address& address = addresses[size_t(m_AttemptCount) % addresses.size()];
    const auto* socketAddress = reinterpret_cast<const sockaddr*>(&address.Storage);
    m_Socket = socket(socketAddress->sa_family, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    // Connecting a UDP socket sends nothing; it limits what is received to that address and lets
    // recv report an unreachable port.
    const bool isSent =
        m_Socket >= 0 && connect(m_Socket, socketAddress, address.Length) == 0 &&
        send(m_Socket, REQUEST.Bytes().data(), NtpDatagram::SIZE, 0) == ssize_t(NtpDatagram::SIZE);
    if (!isSent) CloseSocket(); // the attempt ends when the timer runs out
}

void NtpClientRequest::Receive() {
    char bytes[512];
    const ssize_t length = recv(m_Socket, bytes, sizeof(bytes), 0);
    // Nothing has arrived yet: the next frame tries again.
    if (length < 0 && (errno == EAGAIN || errno == EINTR)) return;
    // Other socket errors end up here too, as -1. The cast keeps the comparison signed; unsigned,
    // -1 would pass as a huge length.
    if (length < ssize_t(NtpDatagram::SIZE)) return FailAttempt();
    const NtpDatagram response(std::string_view(bytes, size_t(length)));
    if (!response.IsResponseTo(REQUEST)) return FailAttempt();
    End();
    static const double EPOCH = DateTime::FromDate({1900, 1, 1});
    // A time in the lower half of the range, before 1968, is taken to be after the wrap: 1000
    // becomes ERA + 1000, one second into the new era. This reads times from 1968 to 2104
    // correctly.
    constexpr uint64_t ERA = uint64_t(1000) << 32; // milliseconds; in 2036 they wrap around
    const uint64_t sent = response.TransmitTimestamp();
    ResponseReceived(EPOCH + double(sent < ERA / 2 ? sent + ERA : sent) / 1000);
}

void NtpClientRequest::CloseSocket() {
    if (m_Socket >= 0) close(m_Socket);
    m_Socket = -1;
}

// --- Client

void NtpClient::SetServer(std::string hostName, int port) {
    // Applies from the next request on; a running one keeps its own copy of the name. An empty
    // name selects the public server.
    m_HostName = std::move(hostName);
    m_Port = port;
}

void NtpClient::RequestInternetTime(engine::Callback<double> onResponse, engine::Callback<> onTimeout,
                                    float timeout) {
    if (m_HostName.empty() && engine::Clock::IsVirtual()) {
        // Deferred by a frame, so that the caller isn't called back before this method returns.
        if (onTimeout) DelayCall::ByOneFrame(std::move(onTimeout));
        return;
    }
    // Removing first keeps a callback that is passed twice from being called twice.
    m_ResponseReceived.Remove(onResponse);
    m_ResponseReceived.Add(std::move(onResponse));
    m_TimeoutElapsed.Remove(onTimeout);
    m_TimeoutElapsed.Add(std::move(onTimeout));
    // The running request keeps the timeout it was made with.
    if (m_ActiveRequest) return;

    m_ActiveRequest = m_HostName.empty()
                          ? std::make_shared<NtpClientRequest>(HOST, PORT, timeout, ATTEMPTS)
                          : std::make_shared<NtpClientRequest>(m_HostName, m_Port, timeout, ATTEMPTS);
    m_ActiveRequest->ResponseReceived.Add(this, &NtpClient::OnResponse);
    m_ActiveRequest->TimeoutElapsed.Add(this, &NtpClient::OnTimeout);
    m_ActiveRequest->Send();
}

void NtpClient::OnResponse(double time) {
    // Cleared before the callers run, so that one of them can start a new request.
    const auto request = std::exchange(m_ActiveRequest, nullptr); // still running: released on return
    m_TimeoutElapsed.Clear();
    // Taken out of the member first: callbacks added by a new request go into a fresh list and
    // wait for its response.
    auto callers = std::exchange(m_ResponseReceived, {});
    callers(time);
}

void NtpClient::OnTimeout() {
    const auto request = std::exchange(m_ActiveRequest, nullptr);
    m_ResponseReceived.Clear();
    auto callers = std::exchange(m_TimeoutElapsed, {});
    callers();
}

} // namespace Plumo
