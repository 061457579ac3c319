#include "shell/links/deep_links.h"

#include "core/documents/json.h"
#include "core/texts/dorizuv.h"
#include "platform/utils.h"

#include <algorithm>
#include <map>

namespace PlumoStudios::Utilities::DeepLinks {

REGISTER_TYPE(DeepLinkManager)

template <class... Values> static void LogError(std::string_view format, const Values&... values) {
    Plumo::Dorizuv::LogErrorFormat("DeepLinkHandler", format, values...);
}

// --- Parameters

template <class Read> static auto Try(Read read, const std::string& text)
    -> std::optional<decltype(read(text))> {
    try {
        return read(text);
    } catch (const std::exception& error) {
        LogError("{0}", std::string(error.what()));
        return std::nullopt;
    }
}
template <> std::optional<std::string> DeepLinkHandlerInfo::TryConvertParameter(const std::string& text) {
    return text;
}
template <> std::optional<int> DeepLinkHandlerInfo::TryConvertParameter(const std::string& text) {
    return Try(&Plumo::ParseInt, text);
}
template <> std::optional<double> DeepLinkHandlerInfo::TryConvertParameter(const std::string& text) {
    return Try(&Plumo::ParseDouble, text);
}
template <> std::optional<bool> DeepLinkHandlerInfo::TryConvertParameter(const std::string& text) {
    return Try(&Plumo::ParseBool, text);
}

// --- Addresses

namespace {

struct Address {
    std::string Scheme, Host, Path; // the path without escapes and leading slashes
};

bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
int HexDigit(char c) {
    if (IsDigit(c)) return c - '0';
    c = char(c | 32);
    return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}
bool IsEscape(std::string_view text, size_t at) {
    return text[at] == '%' && at + 2 < text.size() && HexDigit(text[at + 1]) >= 0 &&
           HexDigit(text[at + 2]) >= 0;
}

bool IsWellFormed(std::string_view uri) {
    for (size_t i = 0; i < uri.size(); ++i) {
        const bool isPlain =
            IsLetter(uri[i]) || IsDigit(uri[i]) ||
            std::string_view("-._~:/?#[]@!$&'()*+,;=").find(uri[i]) != std::string_view::npos;
        if (!isPlain && !IsEscape(uri, i)) return false;
    }
    return true;
}

std::string Unescaped(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        if (!IsEscape(text, i)) {
            plain += text[i];
            continue;
        }
        plain += char(HexDigit(text[i + 1]) * 16 + HexDigit(text[i + 2]));
        i += 2;
    }
    return plain;
}

// scheme://user@host:port/path?query#fragment
std::optional<Address> Parse(std::string_view uri) {
    const size_t colon = uri.find(':');
    if (colon == uri.npos || colon == 0 || !IsLetter(uri[0])) return std::nullopt;
    const std::string_view scheme = uri.substr(0, colon);
    const auto isPart = [](char c) { return IsLetter(c) || IsDigit(c) || c == '+' || c == '-' || c == '.'; };
    if (!std::ranges::all_of(scheme, isPart)) return std::nullopt;
    std::string_view rest = uri.substr(colon + 1), host;
    rest = rest.substr(0, rest.find_first_of("?#"));
    if (rest.starts_with("//")) {
        rest.remove_prefix(2);
        host = rest.substr(0, rest.find('/'));
        rest.remove_prefix(host.size());
        host.remove_prefix(host.rfind('@') + 1); // nothing without one
        host = host.substr(0, host.rfind(':'));
    }
    std::string path = Unescaped(rest);
    path.erase(0, std::min(path.find_first_not_of('/'), path.size()));
    return Address{Plumo::ToLower(scheme), Plumo::ToLower(host), std::move(path)};
}

std::vector<std::string> Segments(const std::string& path) {
    std::vector<std::string> segments;
    for (size_t begin = 0, end; begin < path.size(); begin = end + 1) {
        end = std::min(path.find('/', begin), path.size());
        if (end > begin) segments.push_back(path.substr(begin, end - begin));
    }
    return segments;
}

// --- Who takes what

using Handlers = std::vector<const DeepLinkHandlerInfo*>; // of one host; the first ones registered count
using Hosts = std::map<std::string, Handlers>;

const DeepLinkHandlerInfo* Find(const Handlers& handlers, size_t nbParameters) {
    const auto found = std::ranges::find(handlers, nbParameters, &DeepLinkHandlerInfo::NbParameters);
    return found == handlers.end() ? nullptr : *found;
}
const DeepLinkHandlerInfo* FindOverriding(const Handlers& handlers) {
    const auto found = std::ranges::find(handlers, true, &DeepLinkHandlerInfo::IsOverridingHandler);
    return found == handlers.end() ? nullptr : *found;
}

void Add(Handlers& handlers, const DeepLinkHandlerInfo& added, const Address& address) {
    const std::string name(added.Name);
    if (Find(handlers, added.NbParameters))
        return LogError("{0}://{1} already has a handler which takes {2} parameters! {3} will not be called!",
                        address.Scheme, address.Host, int(added.NbParameters), name);
    if (FindOverriding(handlers))
        return LogError(
            "{0}://{1} already has a handler that will get all parameters, so {2} will never be called",
            address.Scheme, address.Host, name);
    if (added.IsOverridingHandler && !handlers.empty())
        LogError("Adding handler {0} which will recieve all parameters, so {3} other handlers for {1}://{2} "
                 "will never be called.",
                 name, address.Scheme, address.Host, int(handlers.size()));
    handlers.push_back(&added);
}

std::map<std::string, Hosts> FindDeepLinkHandlers() {
    std::map<std::string, Hosts> schemes;
    for (const DeepLinkHandlerInfo* handler : DeepLinkHandlerInfo::All()) {
        const auto address = Parse(handler->Uri);
        if (address && !address->Host.empty())
            Add(schemes[address->Scheme][address->Host], *handler, *address);
    }
    return schemes;
}

const Handlers* FindHandlers(const Address& address, const std::string& uri) {
    static const std::map<std::string, Hosts> s_Handlers = FindDeepLinkHandlers();
    const auto scheme = s_Handlers.find(address.Scheme);
    if (!IsWellFormed(uri))
        LogError("Received malformed deep link URI ({0}).", uri);
    else if (scheme == s_Handlers.end())
        LogError("Received deep link URI with an unexpected scheme ({0}).", address.Scheme);
    else if (const auto host = scheme->second.find(address.Host); host != scheme->second.end())
        return &host->second;
    else
        LogError("Received deep link URI with an unexpected host ({0}).", address.Host);
    return nullptr;
}

} // namespace

void DeepLinkHandler::HandleUri(std::string_view text) {
    if (text.empty()) return;
    const std::string uri(Plumo::Trimmed(text));
    const auto address = Parse(uri);
    if (!address) return LogError("Invalid Uri Format");
    const Handlers* handlers = FindHandlers(*address, uri);
    if (!handlers) return;
    std::vector<std::string> arguments = Segments(address->Path);
    const DeepLinkHandlerInfo* handler = FindOverriding(*handlers);
    if (!handler) handler = Find(*handlers, arguments.size());
    if (!handler)
        return LogError("No Handler for {0}://{1} takes {2} parameters!", address->Scheme, address->Host,
                        int(arguments.size()));
    if (handler->TakesWholePath) arguments = {address->Path};
    if (handler->IsOverridingHandler && arguments.size() != handler->NbParameters) arguments.clear();
    if (!handler->InvokeMethod(arguments))
        LogError("TargetParameterCountException: parameters do not match signature for Uri: {0}", uri);
}

// --- The platform's side

void DeepLinkManager::Describe(engine::Type<DeepLinkManager>& type) {
    type.Inherits<SubjectObserver>();
    type.Method("OnOpenUrl", &DeepLinkManager::OnOpenUrl);
}

void DeepLinkManager::Initialize() {
    SingletonComponent::Initialize();
    Plumo::Utils::SetNativeListener(Self());
}

void DeepLinkManager::OnOpenUrl(const std::string& text) {
    if (text.empty()) return;
    const engine::Value wrapped = JsonUtilities::PlumoJson::jsonDecode(text);
    const engine::Value* url = wrapped.IsTable() ? wrapped.Members().Find("url") : nullptr;
    DeepLinkHandler::HandleUri(url ? Plumo::ToText(*url) : text);
}

} // namespace PlumoStudios::Utilities::DeepLinks
