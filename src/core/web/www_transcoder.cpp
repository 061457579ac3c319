#include "core/web/www_transcoder.h"

#include <algorithm>
#include <charconv>

namespace PlumoStudios::Core::Compatibility::LegacyWrappers {

namespace {

struct Encoding {
    char Escape, Space;
    std::string_view Forbidden, Digits;
};
constexpr Encoding URL{'%', '+', "@&;:<>=?\"'/\\!#%+$,{}|^[]`", "0123456789abcdef"};
constexpr Encoding QUOTED_PRINTABLE{'=', '_', "&;=?\"'%+_", "0123456789ABCDEF"};

std::string Encode(std::string_view text, const Encoding& encoding) {
    std::string encoded;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if (c == ' ')
            encoded += encoding.Space;
        else if (byte < 0x20 || byte > 0x7E || encoding.Forbidden.find(c) != std::string_view::npos)
            encoded += {encoding.Escape, encoding.Digits[byte >> 4], encoding.Digits[byte & 15]};
        else
            encoded += c;
    }
    return encoded;
}

char Hex2Byte(std::string_view digits) {
    uint8_t byte = 0;
    const char* end = digits.data() + digits.size();
    return std::from_chars(digits.data(), end, byte, 16).ptr == end ? char(byte) : '?';
}

std::string Decode(std::string_view text, const Encoding& encoding) {
    std::string decoded;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == encoding.Space) {
            decoded += ' ';
        } else if (text[i] == encoding.Escape && i + 2 < text.size()) {
            decoded += Hex2Byte(text.substr(i + 1, 2));
            i += 2;
        } else if ((text[i] & 0xC0) != 0x80) { // characters beyond ASCII aren't valid here
            decoded += text[i] < 0 ? '?' : text[i];
        }
    }
    return decoded;
}

} // namespace

std::string WWWTranscoder::URLEncode(std::string_view text) { return Encode(text, URL); }
std::string WWWTranscoder::URLDecode(std::string_view text) { return Decode(text, URL); }
std::string WWWTranscoder::QPEncode(std::string_view text) { return Encode(text, QUOTED_PRINTABLE); }
std::string WWWTranscoder::QPDecode(std::string_view text) { return Decode(text, QUOTED_PRINTABLE); }
bool WWWTranscoder::SevenBitClean(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return c >= 0x20 && c <= 0x7E; });
}

} // namespace PlumoStudios::Core::Compatibility::LegacyWrappers
