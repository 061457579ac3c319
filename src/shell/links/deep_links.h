#pragma once
// Deep links: links from outside that open a place in the game. A handler is a function that is registered for a scheme and a
// host. It has a parameter for each part of the path:
//
//     static void OpenBook(std::string title, int page) { ... }
//     DEEP_LINK("tobik://book", OpenBook)                  tobik://book/sheep/3
//
// DEEP_LINK_CATCH_ALL handles every link of its scheme and host; if its only parameter is a text, it gets the whole path. Of
// several handlers for the same link, the first one is called, and an error is logged. Links may come from anywhere: a handler
// only opens views and changes no data.
#include "core/patterns/singleton.h"
#include "engine/objects/registered.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

namespace PlumoStudios::Utilities::DeepLinks {

// A registered function and the links that it handles. Its parameters may be std::string, int, double and bool.
class DeepLinkHandlerInfo : public engine::Registered<DeepLinkHandlerInfo> {
public:
    template <class... Parameters> DeepLinkHandlerInfo(std::string_view uri, std::string_view name,
                                                       void (*function)(Parameters...), bool isOverriding)
        : Uri(uri)
        , Name(name)
        , IsOverridingHandler(isOverriding)
        , NbParameters(sizeof...(Parameters))
        , TakesWholePath(isOverriding && std::is_same_v<std::tuple<Parameters...>, std::tuple<std::string>>)
        , m_Call([function](const std::vector<std::string>& arguments) {
            return Call(function, arguments, std::index_sequence_for<Parameters...>());
        }) {}

    const std::string_view Uri, Name;
    const bool IsOverridingHandler;
    const size_t NbParameters;
    const bool TakesWholePath;

    // Returns false without calling the function if the arguments don't fit its parameters.
    bool InvokeMethod(const std::vector<std::string>& arguments) const { return m_Call(arguments); }

private:
    template <class... Parameters, size_t... I> static bool Call(void (*function)(Parameters...),
                                                                 const std::vector<std::string>& arguments,
                                                                 std::index_sequence<I...>) {
        if (arguments.size() != sizeof...(Parameters)) return false;
        std::tuple<std::optional<Parameters>...> converted{TryConvertParameter<Parameters>(arguments[I])...};
        if (!(std::get<I>(converted) && ...)) return false;
        function(std::move(*std::get<I>(converted))...);
        return true;
    }
    // Returns no value and logs an error if the text can't be converted.
    template <class T> static std::optional<T> TryConvertParameter(const std::string& text);

    std::function<bool(const std::vector<std::string>&)> m_Call;
};

template <> std::optional<std::string> DeepLinkHandlerInfo::TryConvertParameter(const std::string& text);
template <> std::optional<int> DeepLinkHandlerInfo::TryConvertParameter(const std::string& text);
template <> std::optional<double> DeepLinkHandlerInfo::TryConvertParameter(const std::string& text);
template <> std::optional<bool> DeepLinkHandlerInfo::TryConvertParameter(const std::string& text);

#define DEEP_LINK(URI, FUNCTION)                                                                             \
    static const PlumoStudios::Utilities::DeepLinks::DeepLinkHandlerInfo ENGINE_UNIQUE_NAME(                 \
        URI, #FUNCTION, &FUNCTION, false);
#define DEEP_LINK_CATCH_ALL(URI, FUNCTION)                                                                   \
    static const PlumoStudios::Utilities::DeepLinks::DeepLinkHandlerInfo ENGINE_UNIQUE_NAME(                 \
        URI, #FUNCTION, &FUNCTION, true);

namespace DeepLinkHandler {
// Whether a function is registered for the scheme and host of a link. If not, logs the reason.
bool VerifyUri(const std::string& uri);
// Calls the function for a link, or logs why there is none.
void HandleUri(std::string_view uri);
} // namespace DeepLinkHandler

// Receives links from the platform, which queues those that come earlier. They may be wrapped: {"url": "tobik://book"}
class DeepLinkManager final : public Plumo::SingletonComponent<DeepLinkManager> {
public:
    static void Describe(engine::Type<DeepLinkManager>& type);
    void Initialize() override;
    void OnOpenUrl(const std::string& text);
    void OpenUri(const std::string& text) { OnOpenUrl(text); } // for links inside the game
};

} // namespace PlumoStudios::Utilities::DeepLinks
