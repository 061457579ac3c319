// Downloads over real connections: caching, invalid URLs and responses, and that no file outside the cache folder is changed.
#include "engine/graphics/texture.h"
#include "engine/host/device.h"
#include "other_games/downloads/content_provider.h"
#include "servers/file_server.h"
#include "services/saving/test_installation.h"
#include "services/telemetry/telemetry_service.h"
#include "small_film.h"
#include "user/network_configuration.h"
#include "user/network_service.h"

#include <gtest/gtest.h>
#include <turbojpeg.h>

using namespace Plumo::PlumoNetwork;
using Provider = PlumoNetworkContentProvider;
using engine::Files;
using engine::Texture;
using eFault = FileServer::eFault;

namespace {

// Every Run of a test starts a new runtime on the same installation, so what one run leaves in the
// cache folder is there for the next, while objects in memory are gone. The pictures come from
// m_Served through m_Server.
class DownloadsTest : public testing::Test {
protected:
    // Picture i is 16 + i pixels wide, so a width identifies it: "7" has 23. The three other files
    // lie outside the cache folder and serve as witnesses that nothing there is changed.
    DownloadsTest() {
        for (int i = 0; i < 20; ++i) AddPicture(std::to_string(i), 16 + i);
        Files::Write("album", "drawings");
        Files::Write("files/SaveManager/stars", "seven");
        Files::Write("DataServerClient/1.0/Help", "help");
    }

    void AddPicture(const std::string& name, int size) {
        m_Served.Write("prod/" + name + ".png", "");
        engine::Picture(size, size, {200, 100, 50, 255}).Save(m_Served.Folder() + "/prod/" + name + ".png");
    }
    std::string Address(const std::string& name) const { return m_Server.Url("/prod/" + name + ".png"); }

    // One run of the game, with the URL of the content server.
    void Run(const std::function<void()>& play, const std::string& base = "{prod}") {
        // This runtime is local and m_Runtime points to it, so Download may be called only from
        // within play.
        engine::Runtime runtime(m_Installation.Options());
        m_Runtime = &runtime;
        // Counting restarts with the run, which lets a test expect exactly 1 after its first
        // batch.
        m_Ended = 0;
        Plumo::SaveManager::Instance();
        PlumoNetworkService service;
        service.LoadProfile();
        service.Initialize("TST");
        // A default argument can't refer to m_Server, so the marker "{prod}" stands for its
        // address. An empty base is therefore passed on as it is. The name of a file takes the
        // place of {0}.
        PlumoNetworkService::Configuration()->BaseURI = base == "{prod}" ? m_Server.Url("/prod/{0}") : base;
        play();
    }
    struct EndCounter : engine::Object {
        explicit EndCounter(int& count)
            : Count(count) {}
        void Add() { ++Count; }
        int& Count;
    };
    // Downloads a batch and waits for its end, with a timeout.
    void Download(const std::vector<std::string>& addresses) {
        // The counter is the target of the callback and must live until the batch has ended; it
        // writes to m_Ended, which outlives it.
        EndCounter counter(m_Ended);
        const int before = m_Ended;
        Provider::Download(addresses, {&counter, &EndCounter::Add}, false);
        // A batch that has ended within the call above needs no frame. One that never ends stops
        // the loop after 1200 frames, and the check below fails instead of the test hanging.
        for (int frame = 0; frame < 1200 && m_Ended == before; ++frame) m_Runtime->Frame();
        ASSERT_EQ(m_Ended, before + 1);
    }
    // A missing texture gives -1, which can't be confused with the width of a picture.
    int WidthOf(const std::string& name) {
        const auto texture = Provider::GetTextureForUri(name + ".png");
        return texture ? texture->Width() : -1;
    }

    // The order of these members matters: m_Server takes its folder from m_Served, which has to be
    // constructed first and destroyed later.
    TemporaryContent m_Served;
    FileServer m_Server{m_Served.Folder()};
    TestInstallation m_Installation;
    engine::Runtime* m_Runtime = nullptr; // the one that is running
    int m_Ended = 0;                      // batches
};

} // namespace

TEST_F(DownloadsTest, PicturesAreDownloadedOnceAndCached) {
    std::vector<std::string> all;
    for (int i = 0; i < 20; ++i) all.push_back(Address(std::to_string(i)));
    all.push_back(all.front()); // used by two apps
    // Slow answers make the downloads overlap; otherwise the number of parallel connections
    // checked below would say little.
    m_Server.InjectFault(eFault::DELAYED);
    Run([&] {
        Download(all);
        // There are 21 addresses but 20 requests, because the repeated one is fetched once. Taking
        // the requests also empties the list, on which the last check of the second run relies.
        EXPECT_EQ(m_Server.TakeRequests().size(), 20u);
        EXPECT_LE(m_Server.MaxParallel(), 6);
        EXPECT_GE(m_Server.MaxParallel(), 3);
        EXPECT_EQ(WidthOf("7"), 23);
        // The first texture is still held when the second is requested, so equal pointers show
        // that both calls share one object.
        const auto held = Provider::GetTextureForUri("7.png");
        EXPECT_EQ(Provider::GetTextureForUri("7.png"), held);
        EXPECT_EQ(WidthOf("unknown"), -1);
    });
    // From here on the server can't deliver anything, so whatever the second run shows must come
    // from the disk.
    m_Server.InjectFault(eFault::DROPS_CONNECTION);
    Run([&] {
        EXPECT_EQ(WidthOf("8"), 24) << "from the cache, before it is requested in this run";
        // The helper above would draw frames until the batch ended. Calling the provider directly
        // shows that the end is reported within the call.
        EndCounter counter(m_Ended);
        Provider::Download(all, {&counter, &EndCounter::Add}, false);
        EXPECT_EQ(m_Ended, 1) << "cached files need no frame";
        EXPECT_EQ(WidthOf("7"), 23);
        const engine::Color32 color = Provider::GetTextureForUri("7.png")->Pixels().At(3, 3);
        EXPECT_EQ(color.r, 200);
        EXPECT_TRUE(m_Server.TakeRequests().empty());
    });
}

TEST_F(DownloadsTest, FailedDownloadsAreRetried) {
    const struct {
        eFault Fault;
        bool IsServed;
    } CASES[] = {{eFault::TRUNCATED, false},
                 {eFault::NO_CONTENT_LENGTH, false},
                 {eFault::BUSY, false},
                 {eFault::DROPS_CONNECTION, false},
                 {eFault::REDIRECTED, true}};
    // Each fault gets a picture of its own, so no case finds a file cached by an earlier one. Of
    // these faults, a redirection alone still delivers the picture.
    for (int i = 0; const auto& [fault, isServed] : CASES) {
        const std::string name = std::to_string(i++);
        m_Server.InjectFault(fault);
        Run([&] {
            Download({Address(name)});
            EXPECT_EQ(WidthOf(name) > 0, isServed) << name;
            EXPECT_EQ(Files::Exists("PlumoNetwork/prod/" + name + ".png"), isServed) << name;
        });
        // The same address is requested again in a new run, now without a fault, so a failure must
        // not have left anything that prevents the retry.
        m_Server.InjectFault(eFault::NONE);
        Run([&] {
            Download({Address(name)});
            // The counter was already raised when the name was made. In the third case the name is
            // "2", i is 3, and the width is 16 + 3 - 1 = 18.
            EXPECT_EQ(WidthOf(name), 16 + i - 1);
        });
    }
    EXPECT_TRUE(Files::List("PlumoNetwork/.arriving").empty());
}

TEST_F(DownloadsTest, InvalidFilesAreNotCached) {
    const std::vector<unsigned char> grey(40 * 30);
    unsigned char* photo = nullptr;
    unsigned long size = 0;
    const tjhandle writer = tjInitCompress();
    // A pitch of 0 means that rows aren't padded. As photo is null, the library allocates the
    // buffer, which has to be released with tjFree after its bytes have been written.
    tjCompress2(writer, grey.data(), 40, 0, 30, TJPF_GRAY, &photo, &size, TJSAMP_GRAY, 90, 0);
    m_Served.Write("prod/photo.jpg", {reinterpret_cast<char*>(photo), size});
    tjFree(photo);
    tjDestroy(writer);
    // A film may be larger than any picture.
    ASSERT_TRUE(MakeSmallFilm(m_Served.Folder() + "/prod/film.mp4"));
    // The bytes are appended, so the beginning of the film stays intact. The temporary stream is
    // closed at the end of this statement, before the server reads the file.
    std::ofstream(m_Served.Folder() + "/prod/film.mp4", std::ios::app) << std::string(9'000'000, 'x');
    m_Served.Write("prod/page.mp4", "<html>Please sign in</html>");
    m_Served.Write("prod/page.png", "<html>Please sign in</html>");
    m_Served.Write("prod/large.png", std::string(9'000'000, 'x'));
    AddPicture("huge", 2100); // few bytes, but more pixels than are ever shown
    Run([&] {
        const std::string folder = m_Server.Url("/prod/");
        Download({folder + "photo.jpg", folder + "film.mp4", folder + "page.mp4", folder + "page.png",
                  folder + "large.png", folder + "huge.png"});
        // The film is larger than large.png and is kept, so the limit that refuses the picture
        // doesn't apply to it. The web pages are refused whatever their extension.
        EXPECT_EQ(Files::List("PlumoNetwork"),
                  (std::vector<std::string>{"PlumoNetwork/prod/film.mp4", "PlumoNetwork/prod/photo.jpg"}));
        const auto texture = Provider::GetTextureForUri("photo.jpg");
        ASSERT_TRUE(texture);
        EXPECT_EQ(texture->Width(), 40);
        EXPECT_EQ(texture->Height(), 30);
    });
}

TEST_F(DownloadsTest, UnusedFilesAreDeletedOnceAllModulesHaveReported) {
    Run([&] {
        Download({Address("1"), Address("2"), Address("3")});
        m_Served.Write("prod/deep/4.png", "");
        Files::Write("PlumoNetwork/prod/deep/4.png", "kept");
        // Two modules announce themselves, so two reports are due. After the first, all four files
        // must remain, since the other module may still need some.
        Provider::RequiresCachedAssetCleanup();
        Provider::RequiresCachedAssetCleanup();
        Provider::QueueCachedAssetsCleanup({Address("1")});
        EXPECT_EQ(Files::List("PlumoNetwork").size(), 4u);
        Provider::QueueCachedAssetsCleanup({Address("2")});
        // Pictures 1 and 2 were named in different reports and both stay; 3 was in neither and
        // goes. The file in the subfolder stays although nobody reported it.
        EXPECT_EQ(Files::List("PlumoNetwork"),
                  (std::vector<std::string>{"PlumoNetwork/prod/1.png", "PlumoNetwork/prod/2.png",
                                            "PlumoNetwork/prod/deep/4.png"}));
    });
}

TEST_F(DownloadsTest, NothingIsCachedOnAFullDisk) {
    Run([&] {
        // Exactly the required minimum is already too little, and so is the -1 set below. The next
        // run succeeds without a reset, so the value holds for this run only.
        engine::Device::Edit().FreeBytes = Provider::MIN_REQUIRED_SPACE;
        Download({Address("1")});
        engine::Device::Edit().FreeBytes = -1;
        Download({Address("2")});
        EXPECT_TRUE(Files::List("PlumoNetwork").empty());
        EXPECT_EQ(WidthOf("1"), -1) << "there is no texture instead of a black one";
    });
    Run([&] {
        Download({Address("1")});
        EXPECT_EQ(WidthOf("1"), 17);
    });
}

TEST_F(DownloadsTest, UrlsCannotLeaveTheCacheFolder) {
    const std::string host = m_Server.Url("");
    const std::vector<std::string> HOSTILE = {"",
                                              "no address",
                                              "http://",
                                              host,
                                              host + "/",
                                              host + "/prod/",
                                              host + "/../files/SaveManager/stars",
                                              host + "/%2e%2e/files/SaveManager/stars",
                                              host + "/prod/%2e%2e%2f%2e%2e%2f%2e%2e%2falbum",
                                              host + "/..%5c..%5calbum",
                                              host + "/prod/a%00b.png",
                                              host + "/prod/" + std::string(5000, 'x'),
                                              "file:///etc/passwd",
                                              "http://example.com/prod/1.png",
                                              "gopher://" + host.substr(7) + "/prod/1.png"};
    // The server really offers files at these paths, with other contents, so a download that
    // landed outside the cache would turn "drawings" or "seven" into "none".
    for (const char* path : {"album", "files/SaveManager/stars"}) m_Served.Write(path, "none");
    // Maps paths to contents, so that new, missing and changed files all make a difference. Files
    // excluded here can change unnoticed.
    const auto outside = [] {
        std::map<std::string, std::string> files;
        for (const std::string& file : Files::List(""))
            if (!file.starts_with("PlumoNetwork/") && !file.starts_with(TestInstallation::FILE) &&
                file != "preferences")
                files[file] = *Files::Read(file);
        return files;
    };
    Run([&] {
        const auto before = outside();
        Download(HOSTILE);
        // Cleaning up deletes files, so it has to resist the same addresses as downloading does.
        for (const std::string& uri : HOSTILE) Provider::QueueCachedAssetsCleanup({uri});
        EXPECT_EQ(outside(), before);
        Download({}); // an empty batch ends, too, and the next one isn't blocked
        Download({Address("1")});
        EXPECT_EQ(WidthOf("1"), 17);
    });
    // Now the reported address is valid and the base URL is the odd one. Some bases point to
    // folders with the game's own files, where a cleanup would find something to delete.
    for (const std::string& base :
         {host + "/{0}", host + "/files/SaveManager/{0}", host + "/../{0}", host + "/%2e%2e/{0}",
          host + "/%2e%2e/DataServerClient/1.0/{0}", std::string("{0}"), std::string()})
        Run(
            [&] {
                const auto before = outside();
                Provider::QueueCachedAssetsCleanup({Address("1")});
                EXPECT_EQ(outside(), before) << base;
            },
            base);
    // Every one of the seven runs reported this picture as used, so it outlasts them all.
    EXPECT_TRUE(Files::Exists("PlumoNetwork/prod/1.png"));
}

TEST_F(DownloadsTest, TimesAreSavedByUrl) {
    constexpr double MOMENT = 1706706309; // a Wednesday at 13:05:09
    const std::string address = Address("0");
    Run([&] {
        EXPECT_EQ(CachedDownloadRequest::Load(address, 7), 7);
        // The fraction is cut off, not rounded: 1706706309.9 is loaded as 1706706309 in the next
        // run.
        CachedDownloadRequest::Save(address, MOMENT + 0.9);
    });
    Run([&] {
        EXPECT_EQ(CachedDownloadRequest::Load(address, 7), MOMENT);
        // Another address still gives the default that is passed in, here 7.
        EXPECT_EQ(CachedDownloadRequest::Load(Address("1"), 7), 7);
    });
}
