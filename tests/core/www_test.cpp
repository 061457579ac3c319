#include "core/web/www.h"

#include "core/web/www_transcoder.h"
#include "engine/graphics/texture.h"
#include "engine/objects/errors.h"
#include "engine/objects/runtime.h"
#include "loopback_server.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace PlumoStudios::Core::Compatibility::LegacyWrappers;

TEST(WWW, SendsRequestsAndReadsResponses) {
    LoopbackServer server([](const LoopbackServer::Request& request) {
        const std::string lamp = request.Headers.contains("x-lamp") ? request.Headers.at("x-lamp") : "none";
        const bool isHost = request.Headers.at("host") == "elsewhere";
        return LoopbackServer::Ok(request.Method + " " + request.Body + " " + lamp + (isHost ? "!" : "") +
                                      " \xE9",
                                  "Content-Type: text/plain; charset=\"ISO-8859-1\"\r\n");
    });
    engine::Runtime runtime;
    WWW page(server.Url(), "data", {{"X-Lamp", "on"}, {"Host", "elsewhere"}});
    EXPECT_THROW(page.text(), engine::InvalidOperation);
    for (int frame = 0; frame < 300 && !page.isDone(); ++frame) runtime.Frame();
    EXPECT_EQ(page.error(), "");
    EXPECT_EQ(page.text(), "POST data on é");
    EXPECT_NE(page.responseHeadersString().find("Content-Type: text/plain"), std::string::npos);
    EXPECT_THROW(page.audioClip(), engine::NotSupported);
    page.InitWWW(server.Url(), {}, {"X-Lamp", "off"});
    EXPECT_FALSE(page.isDone()) << "it sends another request";
    page.Dispose();
    EXPECT_TRUE(page.isDone());
    EXPECT_EQ(page.text(), "");
}

TEST(WWW, DownloadsPictures) {
    TemporaryContent files;
    engine::Picture(3, 2).Save(files.Folder() + "/lamp.png");
    std::stringstream picture;
    picture << std::ifstream(files.Folder() + "/lamp.png").rdbuf();
    LoopbackServer server([&](const LoopbackServer::Request& request) {
        return LoopbackServer::Ok(request.Path == "/lamp"   ? picture.str()
                                  : request.Path == "/none" ? ""
                                                            : "no picture",
                                  "Content-Type: text/plain; charset=nonsense\r\n");
    });
    engine::Runtime runtime;
    const auto get = [&](const char* path) {
        auto page = std::make_unique<WWW>(server.Url(path));
        for (int frame = 0; frame < 300 && !page->isDone(); ++frame) runtime.Frame();
        return page;
    };
    EXPECT_EQ(get("/lamp")->GetTexture()->Width(), 3);
    const auto old = engine::Texture::Create(engine::Picture(1, 1));
    get("/lamp")->LoadImageIntoTexture(old.get());
    EXPECT_EQ(old->Width(), 3);
    EXPECT_GT(get("/lamp")->bytesDownloaded(), 0u);
    EXPECT_FALSE(get("/none")->GetTexture());
    const auto page = get("/text");
    EXPECT_THROW(page->GetTexture(), std::runtime_error);
    EXPECT_EQ(page->text(), "no picture") << "of an unknown encoding";
}

TEST(WWW, EscapesTexts) {
    EXPECT_EQ(WWW::EscapeURL("a b&cé"), "a+b%26c%c3%a9");
    EXPECT_EQ(WWWTranscoder::QPEncode("a é"), "a_=C3=A9");
    EXPECT_EQ(WWWTranscoder::QPDecode("a_=C3=A9"), "a é");
    for (const auto& [text, expected] :
         {std::pair{"plain é", "plain é"}, {"%4", "%4"}, {"%zz41", "?41"}, {"a+%C3%A9", "a é"}})
        EXPECT_EQ(WWW::UnEscapeURL(text), expected);
    EXPECT_EQ(WWW::EscapeURL("é", "ISO-8859-1"), "%e9");
    EXPECT_EQ(WWW::UnEscapeURL("%e9", "ISO-8859-1"), "é");
    EXPECT_THROW(WWW::EscapeURL("é", "nonsense"), engine::ArgumentError);
    EXPECT_FALSE(WWWTranscoder::SevenBitClean("a\tb"));
    WWWForm form;
    form.AddField("name", "Tobik & Mirra");
    form.AddField("stars", "7");
    EXPECT_EQ(form.data(), "name=Tobik+%26+Mirra&stars=7");
}

TEST(WWW, ParsesAndChecksHeaders) {
    auto headers = WWW::ParseHTTPHeaderString("HTTP/1.1 200 OK\r\nA: 1\r\nno header\r\na: b: c\r\n");
    EXPECT_EQ(headers, (engine::HttpHeaders{{"STATUS", "HTTP/1.1 200 OK"}, {"A", "b: c"}}));
    EXPECT_EQ(WWW::ExpandHeaders({"A", "1", "B", "2", "A", "3"}),
              (engine::HttpHeaders{{"A", "3"}, {"B", "2"}}));
    EXPECT_EQ(WWW::FlattenedHeadersFrom({{"A", "1"}}), (std::vector<std::string>{"A", "1"}));
    WWW::CheckSecurityOnHeaders({{"X-Lamp", "on"}});
    for (const auto& [name, value] :
         {std::pair{"host", "x"}, {"Sec-Fetch", "x"}, {"X Lamp", "x"}, {"X", "a\r\nHost: b"}})
        EXPECT_THROW(WWW::CheckSecurityOnHeaders({{name, value}}), engine::ArgumentError) << name;
}
