/*
 * Gets one file, either from the disk cache or over HTTP. Send reports a cached file at once;
 * otherwise it starts a request that writes to a temporary file, whose content is checked before
 * OnDone reports the result. OnDone fills in the telemetry values before it raises Completed, so
 * listeners can read them. The file stays temporary until the owner calls SaveToCache.
 */
#include "other_games/downloads/cached_download_request.h"

#include "core/texts/digest.h"
#include "core/texts/text.h"
#include "core/time/update_runner.h"
#include "engine/graphics/film.h"
#include "engine/host/files.h"
#include "engine/host/http.h"
#include "engine/host/preferences.h"
#include "engine/objects/errors.h"
#include "engine/objects/resources.h"

#include <algorithm>
#include <ctime>
#include <filesystem>

namespace Plumo::PlumoNetwork {

using engine::Files;
using MathExtensions::Truncate;

// Case-sensitive. A path with any other ending is treated as a film, with the film's check and
// size limit.
static bool IsPicture(std::string_view path) {
    constexpr std::string_view ENDINGS[] = {".png", ".jpg", ".jpeg", ".webp"};
    return std::ranges::any_of(ENDINGS, [&](std::string_view ending) { return path.ends_with(ending); });
}

// The download fails if its file can't be shown: in the cache, a broken file would never be replaced.
static void CheckPicture(const std::string& file) {
    if (!engine::Texture::IsLoadable(file)) throw engine::FormatError("not a picture, or too large");
    // The decoded picture is dropped; loading it is only a test of the content.
    engine::Picture::Load(file);
}
static void CheckFilm(const std::string& file) {
    if (!engine::Film::CanBeShown(file)) throw engine::FormatError("not a playable film");
}

std::string CachedDownloadRequest::CachePathOf(const std::string& uri, std::string_view cachePath) {
    const auto address = engine::ParsedUrl::Parse(uri);
    if (!address || address->Path.ends_with('/')) return {};
    const std::string inside = address->Path.substr(address->Path.find_first_not_of('/'));
    // The empty result makes Send fail before any request is made.
    if (!engine::Resources::IsSafePath(inside)) return {};
    return std::string(cachePath) + "/" + inside;
}

CachedDownloadRequest::CachedDownloadRequest(const std::string& uri, std::string_view cachePath)
    : m_RemoteUri(uri)
    , m_LocalUri(CachePathOf(uri, cachePath)) {
    // A URL that can't be parsed stays as it was given, so that the failure can still be reported
    // with it.
    if (auto address = engine::ParsedUrl::Parse(uri)) m_RemoteUri = std::move(address->Text);
    m_TemporaryPath = Format("{0}/{1}", TEMPORARY_PATH, SlotIndex()); // two URLs may have the same cache path
}

CachedDownloadRequest::~CachedDownloadRequest() = default;

void CachedDownloadRequest::Send() {
    if (m_LocalUri.empty()) {
        m_Error = "the URL has no path in the cache";
        return Failed(*this);
    }
    std::error_code error;
    // With the error code, a file system error counts as "not cached" instead of throwing.
    if (std::filesystem::is_regular_file(Files::ResolvePath(m_LocalUri), error)) {
        m_LoadedFromCache = true;
        return Completed(*this);
    }
    m_Http = engine::HttpRequest::Make(m_RemoteUri);
    m_Http->IdleTimeout = 30;
    m_Http->MaxRedirects = 3;
    m_Http->MaxBytes = MAX_FILM_BYTES;
    m_Http->File = m_TemporaryPath;
    if (IsPicture(m_LocalUri)) m_Http->MaxBytes = MAX_PICTURE_BYTES;
    // Captures copies instead of this, so the check doesn't depend on the members of this object.
    m_Http->ProcessResponse = [file = Files::ResolvePath(m_TemporaryPath), isPicture = IsPicture(m_LocalUri)](
                                  auto) { isPicture ? CheckPicture(file) : CheckFilm(file); };
    m_Http->OnDone.Add(this, &CachedDownloadRequest::OnDone);
    m_Download.Begin(true);
    m_Response.Begin(true);
    // The arrival of the first bytes is polled once per frame, so the response time is only as
    // exact as a frame.
    UpdateRunner::UpdateCallback.Add(this, &CachedDownloadRequest::OnFrame);
    m_Http->Send();
}

void CachedDownloadRequest::OnFrame() {
    if (m_Http->ReceivedBytes() == 0) return;
    m_ResponseTime = Truncate(m_Response.End(true) * 1000);
    UpdateRunner::UpdateCallback.Remove(this, &CachedDownloadRequest::OnFrame);
}

void CachedDownloadRequest::OnDone(engine::HttpRequest& http) {
    // Still needed when the request ended before OnFrame had seen any bytes; the response time
    // then stays 0.
    UpdateRunner::UpdateCallback.Remove(this, &CachedDownloadRequest::OnFrame);
    m_Error = http.Error();
    m_ResponseCode = http.Status();
    // IsHttpError reads m_ResponseCode, which must be set by now. The status replaces any other
    // error text, for example with "HTTP 404".
    if (IsHttpError()) m_Error = "HTTP " + std::to_string(m_ResponseCode);
    if (!m_Error.empty()) return Failed(*this);
    const double seconds = m_Download.End(true);
    m_DownloadedBytes = http.ReceivedBytes();
    m_DownloadTime = Truncate(seconds * 1000);
    // Uses m_DownloadedBytes through KBsDownloaded, so that is set first. 3,000,000 bytes are 2929
    // KB; in 2 seconds that gives 1464 after truncation.
    if (seconds > 0) m_DataTransferSpeed = Truncate(double(KBsDownloaded()) / seconds);
    const auto server = http.ResponseHeaders().find("Server");
    if (server != http.ResponseHeaders().end()) m_SeverInfo = server->second;
    Completed(*this);
}

// The date format of HTTP: "Thu, 31 Jan 2024 13:05:09 GMT".
static constexpr const char* DATE_FORMAT = "%a, %d %b %Y %H:%M:%S GMT";

void CachedDownloadRequest::Save(const std::string& key, double time) {
    const auto seconds = time_t(time);
    tm date{};
    char text[64];
    // Written in UTC and in whole seconds; Load reads it back with timegm, because mktime would
    // shift it by the local time zone.
    std::strftime(text, sizeof(text), DATE_FORMAT, gmtime_r(&seconds, &date));
    engine::Preferences::SetText(ToBase64(key), text);
}

double CachedDownloadRequest::Load(const std::string& key, double defaultValue) {
    tm date{};
    const std::string text = engine::Preferences::GetText(ToBase64(key));
    // strptime returns null on a mismatch, else the first unread character. Only a text that
    // matches to its end is accepted; otherwise the default is returned.
    const char* end = strptime(text.c_str(), DATE_FORMAT, &date);
    return end && !*end ? double(timegm(&date)) : defaultValue;
}

bool CachedDownloadRequest::SaveToCache() {
    // A file from the cache has 0 downloaded bytes and no temporary file, so this returns false
    // for it.
    return m_DownloadedBytes > 0 && Files::Move(m_TemporaryPath, m_LocalUri);
}

} // namespace Plumo::PlumoNetwork
