#pragma once
// A client of public time servers (NTP), over UDP.
//
//     m_Client.RequestInternetTime({this, &Clock::OnTime}, nullptr, 1);
//
// An attempt fails when a step takes longer than the timeout, or at once when the response is invalid: too short, from
// a server that doesn't know the time, or to another request. After five attempts, each at the next of the host's
// addresses, the request ends. Callbacks run on the main thread, during a frame.
//
// Only the DNS lookup runs on a thread, which touches nothing but its own record. Sockets are non-blocking, and
// polled each frame.
#include "core/time/timer.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Plumo {

// The 48 bytes of a request or a response (RFC 5905, without extensions).
class NtpDatagram {
public:
    static constexpr size_t SIZE = 48;
    enum class eMode {
        RESERVED,
        SYMMETRIC_ACTIVE,
        SYMMETRIC_PASSIVE,
        CLIENT,
        SERVER,
        BROADCAST,
        NTP_CONTROL_MESSAGE,
        RESERVED_FOR_PRIVATE_USE
    };
    enum class eLeapIndicator { NO_WARNING, PLUS_ONE_SECOND, MINUS_ONE_SECOND, RESERVED };

    NtpDatagram(eMode mode, int version, eLeapIndicator leap) {
        m_Bytes[0] = uint8_t(int(leap) << 6 | version << 3 | int(mode));
    }
    explicit NtpDatagram(std::string_view bytes); // at least 48, else ArgumentError

    std::string_view Bytes() const { return {reinterpret_cast<const char*>(m_Bytes.data()), SIZE}; }
    eLeapIndicator LeapIndicator() const { return eLeapIndicator(m_Bytes[0] >> 6); }
    int Version() const { return m_Bytes[0] >> 3 & 7; }
    eMode Mode() const { return eMode(m_Bytes[0] & 7); }
    int Stratum() const { return m_Bytes[1]; }  // hops to a reference clock; 0 or above 15: not synchronised
    uint8_t Poll() const { return m_Bytes[2]; } // seconds between requests, as a power of two
    int8_t Precision() const { return int8_t(m_Bytes[3]); } // of the server's clock, likewise
    void SetPoll(uint8_t poll) { m_Bytes[2] = poll; }
    void SetPrecision(int8_t precision) { m_Bytes[3] = uint8_t(precision); }
    uint32_t RootDelay() const { return Uint32(4); } // round trip to that clock, in 65,536ths of a second
    uint32_t RootDispersion() const { return Uint32(8); }
    uint32_t ReferenceID() const { return Uint32(12); } // which clock that is
    // Milliseconds since 1900.
    uint64_t ReferenceTimestamp() const { return Timestamp(16); } // when the server's clock was last set
    uint64_t OriginTimestamp() const { return Timestamp(24); }    // the request's transmit time
    uint64_t ReceiveTimestamp() const { return Timestamp(32); }
    uint64_t TransmitTimestamp() const { return Timestamp(40); }

    // Whether it is a valid response to that request, from a synchronized server.
    bool IsResponseTo(const NtpDatagram& request) const;

private:
    uint32_t Uint32(size_t offset) const;
    uint64_t Timestamp(size_t offset) const;
    std::array<uint8_t, SIZE> m_Bytes{};
};

// One request with its retries.
class NtpClientRequest final : public engine::Object {
public:
    NtpClientRequest(std::string hostName, int port, float timeout, int attempts);
    ~NtpClientRequest() override;

    engine::Event<double> ResponseReceived; // seconds since 1970, as the server sent them
    engine::Event<> TimeoutElapsed;
    void Send();

private:
    struct Lookup;
    void BeginAttempt();
    void FailAttempt();
    void OnFrame();
    void CheckLookup();
    void SendQuery();
    void Receive();
    void CloseSocket();
    void End();

    std::string m_HostName;
    int m_Port;
    float m_TimeoutDuration;
    int m_AttemptCount = 0, m_AttemptCountMax;
    Timer m_Timer; // of the current step
    std::shared_ptr<Lookup> m_Lookup;
    int m_Socket = -1;
    bool m_IsActive = false, m_IsResolving = false;
};

class NtpClient final : public engine::Object {
public:
    static constexpr const char* HOST = "pool.ntp.org";
    static constexpr int PORT = 123;
    static constexpr int ATTEMPTS = 5;

    // Calls during a request get the response to that one. Each callback is called once; both may be empty.
    void RequestInternetTime(engine::Callback<double> onResponse, engine::Callback<> onTimeout,
                             float timeout);
    // Replaces the public server. Rehearsals don't use the internet, so they need a local one.
    void SetServer(std::string hostName, int port);

private:
    void OnResponse(double time);
    void OnTimeout();

    std::string m_HostName;
    int m_Port = 0;
    engine::Event<double> m_ResponseReceived;
    engine::Event<> m_TimeoutElapsed;
    std::shared_ptr<NtpClientRequest> m_ActiveRequest;
};

} // namespace Plumo
