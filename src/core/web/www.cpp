/*
 * Wraps an engine HttpRequest in the WWW interface. InitWWW builds and sends the request at once;
 * the accessors then read the response, and text converts the body to UTF-8 by the charset of its
 * Content-Type. The URL functions share the ICU converters with it and leave the percent encoding
 * to WWWTranscoder, as does WWWForm.
 */
#include "core/web/www.h"

#include "core/texts/text.h"
#include "core/web/www_transcoder.h"
#include "engine/graphics/texture.h"
#include "engine/objects/errors.h"
#include "engine/objects/log.h"

#include <unicode/ucnv.h>

#include <algorithm>
#include <memory>

namespace PlumoStudios::Core::Compatibility::LegacyWrappers {

using engine::HttpHeaders;

void WWW::InitWWW(std::string url, std::optional<std::string> postData, const HttpHeaderList& headers) {
    // The presence of post data decides, not its length: an empty string still makes a POST.
    m_Request = engine::HttpRequest::Make(std::move(url), postData ? "POST" : "GET", postData.value_or(""));
    for (const auto& [name, value] : ExpandHeaders(headers))
        if (!IsForbiddenHeader(name)) m_Request->Headers[name] = value;
    m_Request->Send();
}

bool WWW::IsForbiddenHeader(std::string_view name) {
    return std::ranges::find(forbiddenHeaderKeys, name) != forbiddenHeaderKeys.end();
}

// --- The response

// "text/html; charset='utf-8'; x=1" gives utf-8, and so does a type that names none.
static std::string Charset(const HttpHeaders& headers) {
    const auto type = headers.find("Content-Type");
    if (type == headers.end()) return "UTF-8";
    // Searched in lower case, so that "Charset=" is found too; the value itself is cut from the
    // original.
    const size_t name = Plumo::ToLower(type->second).find("charset");
    const size_t sign = name == std::string::npos ? name : type->second.find('=', name);
    if (sign == std::string::npos) return "UTF-8";
    std::string charset = type->second.substr(sign + 1);
    // Without a further parameter find gives npos, and the minimum keeps the whole rest.
    charset.resize(std::min(charset.size(), charset.find(';')));
    std::erase_if(charset, [](char c) { return c == ' ' || c == '\'' || c == '"'; });
    return charset;
}

namespace {

// Our texts are UTF-8. Null for an unknown encoding.
std::unique_ptr<UConverter, decltype(&ucnv_close)> ConverterFor(const std::string& encoding) {
    UErrorCode error = U_ZERO_ERROR;
    // ucnv_open returns null when it fails, and unique_ptr doesn't call ucnv_close on null.
    return {ucnv_open(encoding.c_str(), &error), ucnv_close};
}
std::string FromBytes(const std::string& bytes, UConverter* converter) {
    UErrorCode error = U_ZERO_ERROR;
    // Room for one character per byte, at UTF-8's maximum of four. The byte 0xE9 in ISO-8859-1
    // gets four bytes, of which the result keeps two.
    std::string text(bytes.size() * 4, '\0');
    text.resize(size_t(ucnv_toAlgorithmic(UCNV_UTF8, converter, text.data(), int32_t(text.size()),
                                          bytes.data(), int32_t(bytes.size()), &error)));
    return text;
}
std::string ToBytes(std::string_view text, UConverter* converter) {
    UErrorCode error = U_ZERO_ERROR;
    // Generous, because some encodings add escape sequences or a byte order mark. The resize cuts
    // the buffer to the length written.
    std::string bytes(text.size() * 8, '\0');
    bytes.resize(size_t(ucnv_fromAlgorithmic(converter, UCNV_UTF8, bytes.data(), int32_t(bytes.size()),
                                             text.data(), int32_t(text.size()), &error)));
    return bytes;
}

} // namespace

std::string WWW::text() const {
    if (!isDone()) throw engine::InvalidOperation("WWW is not ready downloading yet");
    const std::string body = bytes(), charset = Charset(responseHeaders());
    // The usual case needs no converter: the body is returned as it came, without checking that it
    // is valid UTF-8.
    if (Plumo::EqualsIgnoringCase(charset, "UTF-8")) return body;
    if (const auto converter = ConverterFor(charset)) return FromBytes(body, converter.get());
    engine::Log::Info("Unsupported encoding: '" + charset + "'");
    return body;
}

HttpHeaders WWW::responseHeaders() const {
    if (!isDone()) throw engine::InvalidOperation("WWW is not finished downloading yet");
    return m_Request ? m_Request->ResponseHeaders() : HttpHeaders();
}

// Gives "A: 1,B: 2" and, unlike responseHeaders, an empty string instead of an exception while the
// download runs.
std::string WWW::responseHeadersString() const {
    std::string text;
    if (m_Request && isDone())
        for (const auto& [name, value] : m_Request->ResponseHeaders())
            text += (text.empty() ? "" : ",") + name + ": " + value;
    return text;
}

std::shared_ptr<engine::Texture> WWW::GetTexture() const {
    const std::string body = bytes();
    // An empty body gives null rather than a decoding attempt.
    return body.empty() ? nullptr : engine::Texture::Create(engine::Picture::Decode(body), url());
}

void WWW::LoadImageIntoTexture(engine::Texture* texture) const {
    // Fills the caller's texture in place. Without a texture, a finished download or any data it
    // stays as it is.
    if (texture && isDone() && size() > 0) texture->SetPixels(engine::Picture::Decode(bytes()));
}

std::shared_ptr<engine::AudioClip> WWW::GetAudioClip(bool, bool) const {
    throw engine::NotSupported("WWW gives no audio clips");
}

HttpHeaderList WWW::FlattenedHeadersFrom(const HttpHeaders& headers) {
    HttpHeaderList list;
    // Names and values alternate: {A: 1, B: 2} becomes A, 1, B, 2. ExpandHeaders reverses this.
    for (const auto& [name, value] : headers) list.insert(list.end(), {name, value});
    return list;
}
HttpHeaders WWW::ExpandHeaders(const HttpHeaderList& headers) {
    HttpHeaders expanded;
    // A last name without a value is left out: three entries give one header. Of equal names the
    // later value wins.
    for (size_t i = 0; i + 1 < headers.size(); i += 2) expanded[headers[i]] = headers[i + 1];
    return expanded;
}

// --- Forms, URLs and headers

void WWWForm::AddField(std::string_view name, std::string_view value) {
    // Separates the fields but doesn't lead: "a=1", then "a=1&b=2". Names and values are encoded,
    // so an '&' within them can't split a field.
    if (!m_Data.empty()) m_Data += '&';
    m_Data += WWWTranscoder::URLEncode(name) + "=" + WWWTranscoder::URLEncode(value);
}

// For callers who name the encoding themselves: an unknown one throws, where text falls back to
// the raw bytes.
static auto KnownConverter(const std::string& encoding) {
    auto converter = ConverterFor(encoding);
    if (!converter) throw engine::ArgumentError("there is no encoding \"" + encoding + "\"");
    return converter;
}

std::string WWW::EscapeURL(std::string_view text, const std::string& encoding) {
    // Converted before escaping, since the escapes stand for bytes of the target encoding: "é" is
    // one byte in ISO-8859-1 and two in UTF-8.
    return WWWTranscoder::URLEncode(ToBytes(text, KnownConverter(encoding).get()));
}
std::string WWW::UnEscapeURL(std::string_view text, const std::string& encoding) {
    // Nothing to decode, so the encoding isn't looked up and an unknown one doesn't throw.
    if (text.find_first_of("%+") == text.npos) return std::string(text);
    return FromBytes(WWWTranscoder::URLDecode(text), KnownConverter(encoding).get());
}

HttpHeaders WWW::ParseHTTPHeaderString(std::string_view input) {
    HttpHeaders headers;
    for (bool isFirst = true; !input.empty(); isFirst = false) {
        // The last line may lack its line feed. The minimum here and the one below keep both cuts
        // within the input.
        const size_t end = std::min(input.find('\n'), input.size());
        std::string_view line = input.substr(0, end);
        input.remove_prefix(std::min(end + 1, input.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        // The first ": " divides the line, so "Via: a: b" gives VIA the value "a: b". Lines
        // without one are skipped, as is the blank line at the end of the headers.
        const size_t colon = line.find(": ");
        if (isFirst && line.starts_with("HTTP"))
            headers["STATUS"] = line;
        else if (colon != line.npos)
            headers[Plumo::ToUpper(line.substr(0, colon))] = line.substr(colon + 2);
    }
    return headers;
}

void WWW::CheckSecurityOnHeaders(const HttpHeaders& headers) {
    // Where char is signed, the bytes of non-ASCII UTF-8 are negative; without the test for c >= 0
    // they would count as control characters.
    const auto isControl = [](char c) { return (c >= 0 && c < 0x20) || c == 0x7F; };
    for (const auto& [name, value] : headers) {
        const bool isForbidden = std::ranges::any_of(
            forbiddenHeaderKeys, [&](std::string_view key) { return Plumo::EqualsIgnoringCase(key, name); });
        if (isForbidden || name.starts_with("Sec-") || name.starts_with("Proxy-"))
            throw engine::ArgumentError("Cannot overwrite header: " + name);
        // A line break in a name or value would begin another header line. Spaces are refused in
        // names but allowed in values; tabs are refused in both.
        if (name.find(' ') != name.npos || std::ranges::any_of(name, isControl) ||
            std::ranges::any_of(value, isControl))
            throw engine::ArgumentError(
                "Cannot include control characters in a HTTP header, either as key or value.");
    }
}

} // namespace PlumoStudios::Core::Compatibility::LegacyWrappers
