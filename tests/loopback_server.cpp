#include "loopback_server.h"

#include <arpa/inet.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <stdexcept>

// A key and a certificate that it signed itself.
static SSL_CTX* MakeTls(std::string& der) {
    EVP_PKEY* key = EVP_RSA_gen(2048);
    X509* certificate = X509_new();
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    // Valid from an hour ago until an hour from now, so small differences between clocks don't
    // matter.
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("localhost"),
                               -1, -1, 0);
    // Issuer and subject are the same, as the certificate is signed with its own key. A client
    // accepts it only if it is told to trust the bytes in der.
    X509_set_issuer_name(certificate, name);
    X509_sign(certificate, key, EVP_sha256());
    unsigned char* bytes = nullptr;
    const int size = i2d_X509(certificate, &bytes);
    der.assign(reinterpret_cast<char*>(bytes), size_t(size));
    OPENSSL_free(bytes);
    SSL_CTX* tls = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate(tls, certificate);
    SSL_CTX_use_PrivateKey(tls, key);
    // The context holds its own references to both, so these can go.
    X509_free(certificate);
    EVP_PKEY_free(key);
    return tls;
}

std::string LoopbackServer::Request::Parameter(const std::string& name) const {
    // Searching with the separator keeps "id" from being found inside "uid". In "/a?x=1&y=%41b"
    // the value of y is "Ab". A missing parameter and an empty one both give an empty string.
    size_t at = Path.find("?" + name + "=");
    if (at == Path.npos) at = Path.find("&" + name + "=");
    if (at == Path.npos) return {};
    std::string text;
    for (at += name.size() + 2; at < Path.size() && Path[at] != '&'; ++at) {
        text += Path[at] == '%' ? char(std::stoi(Path.substr(at + 1, 2), nullptr, 16)) : Path[at];
        if (Path[at] == '%') at += 2;
    }
    return text;
}

LoopbackServer::LoopbackServer(Handler handler, bool hasTls)
    : m_Handler(std::move(handler)) {
    if (hasTls) m_Tls = MakeTls(m_Certificate);
    m_Socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    // The port stays 0, so the system picks a free one, which getsockname then reports.
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(address);
    auto* plain = reinterpret_cast<sockaddr*>(&address);
    if (bind(m_Socket, plain, size) != 0 || listen(m_Socket, 16) != 0)
        throw std::runtime_error("no loopback server");
    getsockname(m_Socket, plain, &size);
    m_Port = ntohs(address.sin_port);
    // Started last, as the thread uses the socket and the TLS context.
    m_Thread = std::thread([this] { AcceptConnections(); });
}

LoopbackServer::~LoopbackServer() {
    // Set first, so that RepeatResponse stops sending. The accepting thread is joined before
    // m_Connections is read, because it adds to that list.
    m_IsStopping = true;
    shutdown(m_Socket, SHUT_RDWR); // ends the waiting accept
    m_Thread.join();
    for (std::thread& connection : m_Connections) connection.join();
    close(m_Socket);
    SSL_CTX_free(m_Tls);
}

std::string LoopbackServer::Url(const std::string& path) const {
    return (m_Tls ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(m_Port) + path;
}

void LoopbackServer::AcceptConnections() {
    for (int connection; (connection = accept4(m_Socket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
        // A silent client holds a read or write for five seconds at most, so the destructor's
        // joins come to an end.
        const timeval timeout{5, 0};
        setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &timeout, sizeof(timeout));
        setsockopt(connection, SOL_SOCKET, SO_SNDTIMEO, &timeout, sizeof(timeout));
        m_Connections.emplace_back([this, connection] {
            HandleConnection(connection);
            close(connection);
        });
    }
}

void LoopbackServer::RepeatResponse(int connection) {
    const std::string response = m_Handler({.Method = "TLS"});
    // Goes on until the client hangs up, stops reading for five seconds, or the server stops.
    // MSG_NOSIGNAL turns a closed connection into an error instead of a signal that ends the
    // process.
    while (!m_IsStopping && send(connection, response.data(), response.size(), MSG_NOSIGNAL) > 0) {
    }
}

void LoopbackServer::HandleConnection(int connection) {
    SSL* tls = m_Tls ? SSL_new(m_Tls) : nullptr;
    if (tls) SSL_set_fd(tls, connection);
    if (tls && SSL_accept(tls) != 1) return SSL_free(tls);

    std::string text;
    const auto readMore = [&] {
        char bytes[16384];
        const long size =
            tls ? SSL_read(tls, bytes, sizeof(bytes)) : recv(connection, bytes, sizeof(bytes), 0);
        if (size > 0) text.append(bytes, size_t(size));
        return size > 0;
    };
    // The first byte of a TLS handshake record: a client is trying HTTPS on a server without TLS.
    constexpr char HANDSHAKE = 0x16;
    if (readMore() && !tls && text[0] == HANDSHAKE) return RepeatResponse(connection);
    size_t head = text.npos;
    // A request may arrive in pieces. If it ends before the blank line, head stays npos and
    // nothing is answered.
    while ((head = text.find("\r\n\r\n")) == text.npos && readMore()) {
    }

    Request request;
    if (head != text.npos) {
        const size_t space = text.find(' ');
        request.Method = text.substr(0, space);
        request.Path = text.substr(space + 1, text.find(' ', space + 1) - space - 1);
        // The last header's line break is at head, so the next line would start at head + 2 and
        // the loop ends.
        for (size_t line = text.find("\r\n") + 2; line < head; line = text.find("\r\n", line) + 2) {
            const size_t colon = text.find(": ", line);
            std::string name = text.substr(line, colon - line);
            // Header names ignore case, so handlers have to look them up in lower case.
            std::transform(name.begin(), name.end(), name.begin(), ::tolower);
            request.Headers[name] = text.substr(colon + 2, text.find("\r\n", line) - colon - 2);
        }
        const std::string length = request.Headers["content-length"];
        const size_t end = head + 4 + (length.empty() ? 0 : std::stoul(length));
        while (text.size() < end && readMore()) {
        }
        request.Body = text.substr(head + 4);

        const std::string response = m_Handler(request);
        // One call may send just a part, so the rest is tried until all is out or the client is
        // gone.
        for (size_t sent = 0; sent < response.size();) {
            const long size =
                tls ? SSL_write(tls, response.data() + sent, int(response.size() - sent))
                    : send(connection, response.data() + sent, response.size() - sent, MSG_NOSIGNAL);
            if (size <= 0) break;
            sent += size_t(size);
        }
    }
    if (tls) SSL_shutdown(tls);
    SSL_free(tls);
    shutdown(connection, SHUT_WR);
}
