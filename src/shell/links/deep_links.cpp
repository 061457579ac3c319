/*
 * Maps links from outside to registered functions. DeepLinkManager unwraps what the platform sends
 * and passes it to HandleUri, which parses the link and looks up the handlers of its scheme and
 * host in a table built at the first lookup. A catch-all handler is preferred, otherwise the
 * number of path parts selects one, and the parts become its arguments. A link that fails at one
 * of these steps is logged and dropped.
 */
#include "shell/links/deep_links.h"

#include "core/documents/json.h"
#include "core/texts/dorizuv.h"
#include "engine/host/http.h"
#include "platform/utils.h"

#include <algorithm>
#include <cctype>
#include <map>

namespace PlumoStudios::Utilities::DeepLinks {

REGISTER_TYPE(DeepLinkManager)

template <class... Values> static void LogError(std::string_view format, const Values&... values) {
    Plumo::Dorizuv::LogErrorFormat("DeepLinkHandler", format, values...);
}

// --- Parameters

template <class Read> static auto TryParse(Read read, const std::string& text)
    -> std::optional<decltype(read(text))> {
    // The parsers report unsuitable text by throwing. Turning that into "no value" means that a
    // link with a word in place of a number is logged and its function isn't called.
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
    return TryParse(&Plumo::ParseInt, text);
}
template <> std::optional<double> DeepLinkHandlerInfo::TryConvertParameter(const std::string& text) {
    return TryParse(&Plumo::ParseDouble, text);
}
template <> std::optional<bool> DeepLinkHandlerInfo::TryConvertParameter(const std::string& text) {
    return TryParse(&Plumo::ParseBool, text);
}

// --- Addresses

namespace {

using engine::ParsedUrl;

// Whether a URI has only allowed characters and no incomplete escape.
bool IsWellFormed(std::string_view uri) {
    constexpr std::string_view MARKS = "-._~:/?#[]@!$&'()*+,;=";
    // The bounds check rejects an escape that is cut off at the end: "a%2F" passes, "a%2" doesn't.
    // The cast keeps bytes above 127 from reaching the character functions as negative values.
    const auto isHex = [&](size_t at) { return at < uri.size() && std::isxdigit(uint8_t(uri[at])); };
    for (size_t i = 0; i < uri.size(); ++i) {
        const bool isAllowed = std::isalnum(uint8_t(uri[i])) || MARKS.find(uri[i]) != MARKS.npos;
        if (!isAllowed && !(uri[i] == '%' && isHex(i + 1) && isHex(i + 2))) return false;
    }
    return true;
}

// Empty parts are dropped, so doubled or trailing slashes don't count as arguments: "/sheep//3/"
// gives "sheep" and "3".
std::vector<std::string> Segments(const std::string& path) {
    std::vector<std::string> segments;
    for (size_t begin = 0, end; begin < path.size(); begin = end + 1) {
        end = std::min(path.find('/', begin), path.size());
        if (end > begin) segments.push_back(path.substr(begin, end - begin));
    }
    return segments;
}

// --- Handlers by scheme and host

using Handlers = std::vector<const DeepLinkHandlerInfo*>; // of one host; the first of duplicates is called
using Hosts = std::map<std::string, Handlers>;

const DeepLinkHandlerInfo* Find(const Handlers& handlers, size_t nbParameters) {
    const auto found = std::ranges::find(handlers, nbParameters, &DeepLinkHandlerInfo::NbParameters);
    return found == handlers.end() ? nullptr : *found;
}
const DeepLinkHandlerInfo* FindOverriding(const Handlers& handlers) {
    const auto found = std::ranges::find(handlers, true, &DeepLinkHandlerInfo::IsOverridingHandler);
    return found == handlers.end() ? nullptr : *found;
}

// Keeps two rules for a host: no two handlers take the same number of parameters, and nothing is
// added after a catch-all. With handlers for 1 and 2 parameters, a catch-all that takes 1 is
// refused, while one that takes 3 is added and from then on gets every link of the host.
void Add(Handlers& handlers, const DeepLinkHandlerInfo& added, const ParsedUrl& address) {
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
    // The order of All() decides which of two duplicates is kept. A handler whose Uri can't be
    // parsed gets no entry.
    for (const DeepLinkHandlerInfo* handler : DeepLinkHandlerInfo::All()) {
        const auto address = ParsedUrl::Parse(std::string(handler->Uri));
        if (address) Add(schemes[address->Scheme][address->Host], *handler, *address);
    }
    return schemes;
}

const Handlers* FindHandlers(const std::optional<ParsedUrl>& address, const std::string& uri) {
    // Built once, at the first lookup, so handlers have to be registered before that. The returned
    // pointer leads into this table and stays valid after the call.
    static const std::map<std::string, Hosts> s_Handlers = FindDeepLinkHandlers();
    const auto scheme = address ? s_Handlers.find(address->Scheme) : s_Handlers.end();
    if (!address)
        LogError("Invalid Uri Format");
    else if (!IsWellFormed(uri))
        LogError("Received malformed deep link URI ({0}).", uri);
    else if (scheme == s_Handlers.end())
        LogError("Received deep link URI with an unexpected scheme ({0}).", address->Scheme);
    else if (const auto host = scheme->second.find(address->Host); host != scheme->second.end())
        return &host->second;
    else
        LogError("Received deep link URI with an unexpected host ({0}).", address->Host);
    return nullptr;
}

} // namespace

bool DeepLinkHandler::VerifyUri(const std::string& uri) { return FindHandlers(ParsedUrl::Parse(uri), uri); }

void DeepLinkHandler::HandleUri(std::string_view text) {
    if (text.empty()) return;
    const std::string uri(Plumo::Trimmed(text));
    auto address = ParsedUrl::Parse(uri);
    const Handlers* handlers = FindHandlers(address, uri);
    if (!handlers) return;
    std::vector<std::string> arguments = Segments(address->Path);
    const DeepLinkHandlerInfo* handler = FindOverriding(*handlers);
    if (!handler) handler = Find(*handlers, arguments.size());
    if (!handler)
        return LogError("No Handler for {0}://{1} takes {2} parameters!", address->Scheme, address->Host,
                        int(arguments.size()));
    // Slashes inside the path are kept: "/a/b" becomes the single argument "a/b". A path of
    // slashes alone becomes one empty text, which still counts as an argument.
    if (handler->TakesWholePath) arguments = {address->Path.erase(0, address->Path.find_first_not_of('/'))};
    // A catch-all gets the parts if their number fits, otherwise none. One without parameters thus
    // runs for any path, while for others the empty list fails in InvokeMethod and is logged
    // below.
    if (handler->IsOverridingHandler && arguments.size() != handler->NbParameters) arguments.clear();
    if (!handler->InvokeMethod(arguments))
        LogError("TargetParameterCountException: parameters do not match signature for Uri: {0}", uri);
}

// --- Links from the platform

void DeepLinkManager::Describe(engine::Type<DeepLinkManager>& type) {
    type.Inherits<SubjectObserver>();
    type.Method("OnOpenUrl", &DeepLinkManager::OnOpenUrl);
}

void DeepLinkManager::Initialize() {
    SingletonComponent::Initialize();
    // From here on the platform has an object to which it can deliver links.
    Plumo::NativeApp::SetListener(Owner());
}

void DeepLinkManager::OnOpenUrl(const std::string& text) {
    if (text.empty()) return;
    const engine::Value wrapped = JsonUtilities::PlumoJson::jsonDecode(text);
    // A plain link doesn't decode to an object and is used as it stands. An object without "url"
    // is passed on whole, and FindHandlers rejects it because of its braces.
    const engine::Value* url = wrapped.IsTable() ? wrapped.Members().Find("url") : nullptr;
    DeepLinkHandler::HandleUri(url ? Plumo::ToText(*url) : text);
}

} // namespace PlumoStudios::Utilities::DeepLinks
