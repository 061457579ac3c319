/*
 * Answers a game's account requests over loopback HTTP from nested tables: account id, table name,
 * key, and then a type with a value. Answer receives each request, settles whether a fault is due,
 * and passes a GET to Login and the rest to ReadOrUpdate. Changes go to the file at once, if there
 * is one. The server's threads and the test share the state under m_Mutex: the public methods and
 * Answer lock it, and the private helpers count on that and don't lock it again.
 */
#include "servers/account_server.h"

#include "core/documents/json.h"
#include "core/texts/digest.h"
#include "core/texts/text.h"

#include <fstream>
#include <sstream>

using engine::List;
using engine::Table;
using engine::Value;
using PlumoStudios::JsonUtilities::hashtableFromJson;
namespace JsonConvert = PlumoStudios::JsonUtilities::JsonConvert;

// Value and SetValue look only into this table, while a request names its own.
static constexpr const char* TABLE = "RuziRerid"; // the game's

// The length of 2 is that of the body "no", so both have to change together.
static std::string Status(int status) {
    return "HTTP/1.1 " + std::to_string(status) + " No\r\nContent-Length: 2\r\n\r\nno";
}

AccountServer::AccountServer(std::string file)
    : m_File(std::move(file)) {
    std::ostringstream text;
    // Without a readable file nothing is inserted, and the parser gets an empty text.
    text << std::ifstream(m_File).rdbuf();
    m_Accounts = hashtableFromJson(text.str());
    // Comes last, since requests may arrive from here on and need the accounts.
    m_Server = std::make_unique<LoopbackServer>(
        [this](const LoopbackServer::Request& request) { return Answer(request); });
}

void AccountServer::InjectFault(eFault fault, int requests, int goodResponses) {
    const std::scoped_lock lock(m_Mutex);
    // With 2 requests and 1 good response, the first request is answered well, the next two badly,
    // and later ones well again.
    m_Fault = fault;
    m_FaultyResponses = requests;
    m_GoodResponses = goodResponses;
}

std::vector<std::string> AccountServer::Operations() {
    const std::scoped_lock lock(m_Mutex);
    return m_Operations;
}

std::vector<std::string> AccountServer::Ids() {
    const std::scoped_lock lock(m_Mutex);
    std::vector<std::string> ids;
    for (const auto& account : m_Accounts) ids.push_back(account.Key);
    return ids;
}

std::string AccountServer::Value(const std::string& id, const std::string& key) {
    const std::scoped_lock lock(m_Mutex);
    const Table& entry = TableOf(id, TABLE)[key].EditMembers();
    const std::string text = Plumo::ToText(entry["Value"]);
    // Strings are stored as Base64 and other types as plain text. A string that can't be decoded
    // reads as empty.
    return entry["Type"].Is("STRING") ? Plumo::FromBase64(text).value_or("") : text;
}

void AccountServer::SetValue(const std::string& id, const std::string& key, const std::string& type,
                             const std::string& value) {
    const std::scoped_lock lock(m_Mutex);
    TableOf(id, TABLE).Set(
        key, Table{{"Type", type}, {"Value", type == "STRING" ? Plumo::ToBase64(value) : value}});
    Write();
}

// Also makes room for what isn't there yet: Login leaves a new account as an empty table, and its
// first update names a table in it. The caller must hold m_Mutex.
Table& AccountServer::TableOf(const std::string& id, const std::string& name) {
    return m_Accounts[id].EditMembers()[name].EditMembers();
}

void AccountServer::Write() {
    // Rewrites the whole file on each change. With an empty name the accounts live in memory only.
    if (!m_File.empty()) std::ofstream(m_File) << JsonConvert::Serialize(m_Accounts);
}

std::string AccountServer::Answer(const LoopbackServer::Request& request) {
    // Held until the answer is complete, so requests are handled one at a time.
    const std::scoped_lock lock(m_Mutex);
    const bool isHonest = m_GoodResponses > 0 || m_FaultyResponses <= 0;
    const eFault fault = isHonest ? eFault::NONE : m_Fault;
    // Uses up the good responses first, then the faulty ones. After those, the second counter runs
    // below 0, which still counts as honest.
    --(m_GoodResponses > 0 ? m_GoodResponses : m_FaultyResponses);
    const bool isLogin = request.Method == "GET";
    const Table body = isLogin ? Table() : hashtableFromJson(request.Body);
    m_Operations.push_back(isLogin ? request.Parameter("operation") : body["operation"].Text());
    // The faults in this switch answer before the request is carried out, so nothing is stored.
    // The others act on a finished answer or its values.
    switch (fault) {
    case eFault::NOT_FOUND: return Status(404);
    case eFault::TOO_LARGE: return Status(413);
    case eFault::BUSY: return Status(503);
    case eFault::NO_JSON: return LoopbackServer::Ok("<html>Please sign in</html>");
    case eFault::EMPTY: return LoopbackServer::Ok("");
    case eFault::ENDLESS:
        // Announces far more than the 2,000,000 spaces that follow, so a client must not trust the
        // length or wait for the end.
        return "HTTP/1.1 200 OK\r\nContent-Length: 999999999999\r\n\r\n" + std::string(2'000'000, ' ');
    default: break;
    }
    std::string answer = LoopbackServer::Ok(isLogin ? Login(request) : ReadOrUpdate(body, fault));
    // Comes after ReadOrUpdate on purpose: the values are stored, but the client can't know.
    if (fault == eFault::DROPS_CONNECTION) return {};
    if (fault == eFault::TRUNCATED) answer.resize(answer.size() - 5);
    return answer;
}

std::string AccountServer::Login(const LoopbackServer::Request& request) {
    std::string id = request.Parameter("userId");
    // Asked before m_Devices is touched, as its operator[] would add an entry for a device that
    // only asks.
    if (request.Parameter("operation") == "doesidexist") return m_Accounts.Contains(id) ? "true" : "false";
    std::string& own = m_Devices[request.Parameter("privateId")];
    // A known id wins over the one this device had, which is how a device joins another's account.
    if (m_Accounts.Contains(id)) return own = id;
    if (!own.empty()) return own; // an earlier answer was lost
    if (request.Parameter("canAssignNewId") != "True") return {};
    // Numbered by the count of accounts: with two of them the next is "family-3". The link from
    // device to id isn't written to the file, so after a restart a device has to bring its id
    // along.
    own = id = "family-" + std::to_string(m_Accounts.Size() + 1);
    m_Accounts.Set(id, Table());
    Write();
    return id;
}

std::string AccountServer::ReadOrUpdate(const Table& body, eFault fault) {
    const std::string name = body["tableName"].Text();
    Table& values = TableOf(body["userId"].Text(), name);
    const Table content = hashtableFromJson(body["content"].Text());
    List requested = content["SaveKeys"].Items();
    if (body["operation"].Is("update")) {
        // An update goes on to the answer below, which returns the stored values of the same keys.
        for (const engine::Value& entry : requested)
            values.Set(entry["KeyName"].Text(), Table{{"Type", entry["Type"]}, {"Value", entry["Value"]}});
        Write();
    } else if (requested.empty()) {
        // A read without keys asks for the whole table. An update without keys doesn't come here
        // and gets an empty list.
        for (const auto& known : values) requested.push_back(Table{{"KeyName", known.Key}});
    }
    List keys;
    for (const engine::Value& entry : requested) {
        const std::string& key = entry["KeyName"].Text();
        // Unknown keys are left out of the answer instead of being reported.
        if (!values.Contains(key)) continue;
        Table known = values[key].Members();
        known.Set("KeyName", key);
        if (fault == eFault::NO_VALUES) known.Set("Value", nullptr);
        if (fault == eFault::WRONG_TYPE) known.Set("Value", "?");
        keys.push_back(std::move(known));
    }
    return JsonConvert::Serialize(Table{{"TableName", name}, {"SaveKeys", std::move(keys)}});
}
