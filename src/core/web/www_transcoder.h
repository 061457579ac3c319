#pragma once
// URL encoding ("a+b%26c"), and the quoted-printable encoding of mails ("a_b=26c").
#include <string>
#include <string_view>

namespace PlumoStudios::Core::Compatibility::LegacyWrappers {

class WWWTranscoder {
public:
    static std::string URLEncode(std::string_view text);
    static std::string URLDecode(std::string_view text);
    static std::string QPEncode(std::string_view text);
    static std::string QPDecode(std::string_view text);
    // Whether it has only printable ASCII characters and spaces.
    static bool SevenBitClean(std::string_view text);
};

} // namespace PlumoStudios::Core::Compatibility::LegacyWrappers
