/*
 * Serves JSON files of a folder as signed documents over loopback HTTP. The constructor makes an
 * RSA key, and Profile hands its public half and the URL to the game. Answer notes the request,
 * looks up each requested name through Document, which adds the file's hash and lets Sign sign the
 * result, and packs them into one reply with the names and a region. Most faults are put into that
 * reply on the way. The notes are guarded by m_Mutex, while the fault is atomic.
 */
#include "servers/document_server.h"

#include "core/documents/json.h"
#include "core/texts/digest.h"

#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>

#include <cstdio>
#include <fstream>
#include <sstream>

using engine::List;
using engine::Table;
using engine::Value;
using PlumoStudios::JsonUtilities::PlumoJson;

// Returns the number as Base64 of its big-endian bytes without leading zeros: the usual exponent
// 65537 is 01 00 01, and so "AQAB". OpenSSL allocates the number because the pointer is null, and
// it has to be freed here.
static std::string NumberOf(EVP_PKEY* key, const char* name) {
    BIGNUM* number = nullptr;
    EVP_PKEY_get_bn_param(key, name, &number);
    std::string bytes(size_t(BN_num_bytes(number)), '\0');
    BN_bn2bin(number, reinterpret_cast<unsigned char*>(bytes.data()));
    BN_free(number);
    return Plumo::ToBase64(bytes);
}

DocumentServer::DocumentServer(std::string folder)
    : m_Folder(std::move(folder))
    , m_Key(EVP_RSA_gen(2048), EVP_PKEY_free) {
    // The key is new for each server, so a profile written for an earlier one doesn't fit any
    // more. The text must be complete before the server starts.
    m_PublicKey = "<RSAKeyValue><Modulus>" + NumberOf(m_Key.get(), OSSL_PKEY_PARAM_RSA_N) +
                  "</Modulus><Exponent>" + NumberOf(m_Key.get(), OSSL_PKEY_PARAM_RSA_E) +
                  "</Exponent></RSAKeyValue>";
    m_Server = std::make_unique<LoopbackServer>(
        [this](const LoopbackServer::Request& request) { return Answer(request); });
}

std::string DocumentServer::Profile(Table others) const {
    // Set last, so these two win over entries of the same name in others.
    others.Set("DataServerClientSettings.m_Url", Url());
    others.Set("DataServerClientSettings.m_PublicKey", m_PublicKey);
    return *PlumoJson::jsonEncode(Table{{"Settings", std::move(others)}});
}

std::vector<std::string> DocumentServer::Requests() {
    const std::scoped_lock lock(m_Mutex);
    return m_Requests;
}

std::string DocumentServer::LastDetails() {
    const std::scoped_lock lock(m_Mutex);
    return m_Details;
}

std::string DocumentServer::Sign(const std::string& text) const {
    EVP_MD_CTX* context = EVP_MD_CTX_new();
    EVP_DigestSignInit(context, nullptr, EVP_sha256(), nullptr, m_Key.get());
    // A signature is as long as the key: 2048 bits are 256 bytes. The size goes in as the room
    // there is and comes back as the length used.
    std::string signature(256, '\0');
    size_t size = signature.size();
    EVP_DigestSign(context, reinterpret_cast<unsigned char*>(signature.data()), &size,
                   reinterpret_cast<const unsigned char*>(text.data()), text.size());
    EVP_MD_CTX_free(context);
    return Plumo::ToBase64(signature);
}

// Empty if there is no such document; ":hash:same" if the name contains its current hash.
std::string DocumentServer::Document(const std::string& name) const {
    // "Settings:HASH" gives "Settings". Without a colon, find returns npos and the whole name is
    // taken.
    const std::string key = name.substr(0, name.find(':'));
    std::ifstream file(m_Folder + "/" + key + ".json");
    if (!file) return {};
    std::ostringstream text;
    text << file.rdbuf();
    // Taken from the file's bytes, so even a changed space makes a new hash. The file is read
    // again for each request.
    const std::string hash = Plumo::ToHex(Plumo::Md5(text.str()));
    if (name == key + ":" + hash) return ":hash:same";
    const Value document = PlumoJson::jsonDecode(text.str());
    if (!document.IsTable()) { // or somebody is still writing it
        std::fprintf(stderr, "%s.json is no JSON object, and isn't served\n", key.c_str());
        return {};
    }
    Table members = document.Members();
    // Added before signing, so the signature covers the hash too.
    members.Set(":hash", hash);
    const std::string json = *PlumoJson::jsonEncode(members);
    // The zero byte parts text and signature. It can't occur inside the text, as JSON writes
    // control characters as escapes.
    return json + '\0' + Sign(json);
}

std::string DocumentServer::Answer(const LoopbackServer::Request& request) {
    // Read once, so that a request keeps to one fault even if the test sets another meanwhile.
    const eFault fault = m_Fault;
    const std::string names = request.Parameter("s");
    {
        // Held only for the notes, so a delayed answer doesn't block Requests. The notes come
        // before the faults, so refused requests are listed as well.
        const std::scoped_lock lock(m_Mutex);
        m_Requests.push_back(names);
        m_Details = request.Parameter("ab");
    }
    if (fault == eFault::BUSY) return "HTTP/1.1 503 Busy\r\nContent-Length: 4\r\n\r\nbusy";
    if (fault == eFault::NO_JSON) return LoopbackServer::Ok("<html>Please sign in</html>");
    if (fault == eFault::NO_OBJECT) return LoopbackServer::Ok("[1, 2]");
    if (fault == eFault::ENDLESS)
        return "HTTP/1.1 200 OK\r\nContent-Length: 999999999999\r\n\r\n" + std::string(6'000'000, ' ');
    if (fault == eFault::DELAYED) std::this_thread::sleep_for(std::chrono::seconds(1));

    List keys;
    Table reply;
    const Value list = PlumoJson::jsonDecode(names);
    for (const Value& name : list.Items()) {
        const std::string key = name.Text().substr(0, name.Text().find(':'));
        // With OVERSIZED, two requested names become a list of 30,000. The hash is cut off, as the
        // reply is keyed by the plain name.
        keys.insert(keys.end(), fault == eFault::OVERSIZED ? 15'000 : 1, Value(key));
        std::string document = Document(name.Text());
        // Skipped after the name went into the list, so the reply names a document that it doesn't
        // hold.
        if (fault == eFault::MISSING) continue;
        const size_t separator = document.find('\0');
        // Flips the lowest bit in the middle of the text, such as 'a' to '`', so the signature no
        // longer fits. Answers without a separator, empty or ":hash:same", carry no signature and
        // stay as they are.
        if (fault == eFault::CORRUPTED && separator != document.npos) document[separator / 2] ^= 1;
        if (fault == eFault::UNSIGNED && separator != document.npos) document.resize(separator);
        if (document.empty())
            reply.Set(key, Table{{"error", "unknown"}});
        else
            reply.Set(key, fault == eFault::WRONG_TYPE ? Value(7) : Value(document));
    }
    reply.Set("query", Table{{"s", std::move(keys)}});
    reply.Set("IPLocationInfo",
              Table{{"country_iso_code", "CA"},
                    {"subdivision_1_name", fault == eFault::PATH_TRAVERSAL ? "../../../../x"
                                           : fault == eFault::OVERSIZED    ? std::string(200'000, 'A')
                                                                           : "Ontario"}});
    std::string answer = LoopbackServer::Ok(*PlumoJson::jsonEncode(reply));
    // Cut after the response was built, so the JSON ends in the middle.
    if (fault == eFault::TRUNCATED) answer.resize(answer.size() - 40);
    return answer;
}
