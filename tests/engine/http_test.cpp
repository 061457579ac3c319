/*
 * Sends HTTP requests, chiefly to servers on this machine, and checks answers, errors, limits,
 * downloads into files, lifetimes and certificates. `Serve` turns the path of a request into an
 * answer or a deliberate fault. `Finish` sends a request and runs frames until it is done, after
 * which the test reads its status, error and body. The response itself is processed on a network
 * thread, so without frames a test would not see the end of a transfer.
 */
#include "engine/host/http.h"
#include "log_capture.h"

#include "engine/host/files.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "loopback_server.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

std::string Serve(const LoopbackServer::Request& request) {
    if (request.Path == "/echo") {
        std::string type = "none";
        // The test sets "Content-Type" and finds it here in small letters: the server stores names
        // that way.
        if (request.Headers.contains("content-type")) type = request.Headers.at("content-type");
        return LoopbackServer::Ok(request.Method + " " + type + " " + request.Body, "X-Answer: yes\r\n");
    }
    if (request.Path == "/large") return LoopbackServer::Ok(std::string(20'000'000, 'x'));
    if (request.Path == "/missing") return "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\ngone";
    // "X-Old" and the body "old" belong to the redirect alone, so they betray it if they get into
    // the final response.
    if (request.Path == "/moved")
        return "HTTP/1.1 302 Found\r\nLocation: /echo\r\nX-Old: 1\r\nContent-Length: 3\r\n\r\nold";
    if (request.Path == "/to-file")
        return "HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n";
    if (request.Method == "TLS") { // sends "hello request" records without end
        std::string hellos;
        for (int i = 0; i < 2000; ++i) hellos += std::string("\x16\x03\x03\x00\x01\x00", 6);
        return hellos;
    }
    // Promises 100 bytes and delivers 4.
    if (request.Path == "/half") return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf";
    // Unknown paths such as "/hangs-up" get no response at all, which the client sees as a network
    // error with status -1.
    return {};
}

class Asker : public Component {
public:
    static void Describe(Type<Asker>& type) { type.Inherits<Component>(); }
    Routine Ask(std::string url) {
        m_Request = HttpRequest::Make(url);
        m_Request->Send();
        // Made from the bare pointer, so it is `m_Request` that keeps the request alive while the
        // routine waits.
        const Ref<HttpRequest> done = m_Request.get();
        co_await done;
        m_Heard = m_Request->ResponseBody();
    }
    std::shared_ptr<HttpRequest> m_Request;
    std::string m_Heard;
};
REGISTER_TYPE(Asker)

class HttpTest : public testing::Test {
protected:
    // Sends a request and runs frames until it is done. A request that never ends fails after 1200 frames.
    void Finish(HttpRequest& request) {
        request.Send();
        for (int frame = 0; frame < 1200 && !request.IsDone(); ++frame) m_Runtime.Frame();
        // A failed assertion leaves just this helper; the test that called it goes on.
        ASSERT_TRUE(request.IsDone());
    }
    const std::thread::id m_Main = std::this_thread::get_id();
    Runtime m_Runtime;
    LoopbackServer m_Server{Serve};
};

} // namespace

TEST_F(HttpTest, MethodsHeadersAndBodiesArrive) {
    // The third body has a zero byte inside, so lengths are given: "PUT none " has 9 characters,
    // and 3 more make 12.
    const struct {
        const char *Method, *Type;
        std::string Body, Seen;
    } CASES[] = {
        {"GET", "", "", "GET none "},
        {"POST", "application/json", "{\"a\":1}", "POST application/json {\"a\":1}"},
        {"PUT", "", std::string("a\0b", 3), std::string("PUT none a\0b", 12)},
        {"POST", "", std::string(2'000'000, 'y'), "POST none " + std::string(2'000'000, 'y')},
    };
    for (const auto& test : CASES) {
        const auto request = HttpRequest::Make(m_Server.Url("/echo"), test.Method, test.Body);
        if (*test.Type) request->Headers["Content-Type"] = test.Type;
        // There is no status before a response.
        EXPECT_EQ(request->Status(), -1);
        Finish(*request);
        EXPECT_EQ(request->Status(), 200) << request->Error();
        // Compared as a truth value, so that a failure prints 80 characters and not two million.
        EXPECT_TRUE(request->ResponseBody() == test.Seen)
            << test.Method << " " << request->ResponseBody().substr(0, 80);
        EXPECT_EQ(request->ResponseHeaders().at("x-answer"), "yes") << "names are case-insensitive";
    }
}

TEST_F(HttpTest, FailuresSetStatusAndError) {
    // A status that arrived stays even when the transfer fails afterwards: the refused redirect
    // keeps 302, and the half response keeps 200 with the 4 bytes received. The https address is
    // made by cutting the 4 letters of "http" off the server's own.
    const struct {
        std::string Url;
        int Status;
        bool IsNetworkError, IsHttpError;
        const char* Answer;
    } CASES[] = {
        {m_Server.Url("/missing"), 404, false, true, "gone"},
        {m_Server.Url("/moved"), 200, false, false, "GET none "},
        {m_Server.Url("/to-file"), 302, true, false, ""},
        {m_Server.Url("/half"), 200, true, false, "half"},
        {m_Server.Url("/hangs-up"), -1, true, false, ""},
        {"https" + m_Server.Url("/").substr(4), -1, true, false, ""}, // its handshake never ends
        {"http://127.0.0.1:1/", -1, true, false, ""},                 // no server listens there
        {"file:///etc/passwd", -1, true, false, ""},
        {"no address", -1, true, false, ""},
    };
    for (const auto& test : CASES) {
        const auto request = HttpRequest::Make(test.Url);
        // Lets "/moved" reach its target, while the redirect to a file must be refused all the
        // same.
        request->MaxRedirects = 3;
        int ends = 0;
        request->OnDone.Add(Callback<HttpRequest&>(request.get(), [&](HttpRequest&) { ++ends; }));
        Finish(*request);
        EXPECT_EQ(ends, 1) << test.Url;
        EXPECT_EQ(request->Status(), test.Status) << test.Url;
        EXPECT_EQ(request->IsNetworkError(), test.IsNetworkError) << test.Url << " " << request->Error();
        EXPECT_EQ(request->IsHttpError(), test.IsHttpError) << test.Url;
        EXPECT_EQ(request->ResponseBody(), test.Answer) << test.Url;
        EXPECT_FALSE(request->ResponseHeaders().contains("x-old")) << "headers are the last response's";
    }
    // Plain http to another host has to be refused for its protocol. Names under .invalid don't
    // exist, so a request that was let through would fail as well, and only the message tells the
    // two apart. The search leaves out the first letter to match either case.
    const auto clear = HttpRequest::Make("http://example.invalid/");
    Finish(*clear);
    EXPECT_NE(clear->Error().find("rotocol"), std::string::npos)
        << "not refused for its protocol: " << clear->Error();
    const auto request = HttpRequest::Make(m_Server.Url("/echo"));
    // Written as it stands, the line break in this value would begin a second header.
    request->Headers["X-Name"] = "a\r\nX-Other: b";
    Finish(*request);
    EXPECT_TRUE(request->IsNetworkError()) << "a header can't smuggle in another";
}

TEST_F(HttpTest, ProgressGrowsAndAnAbortEndsItOnce) {
    const auto request = HttpRequest::Make(m_Server.Url("/large"));
    int ends = 0;
    float last = 0;
    request->OnDone.Add(Callback<HttpRequest&>(request.get(), [&](HttpRequest&) { ++ends; }));
    request->Send();
    // Waits for the first bytes, so that the abort hits a transfer under way.
    for (int frame = 0; frame < 1200 && request->DownloadProgress() == 0; ++frame) m_Runtime.Frame();
    last = request->DownloadProgress();
    EXPECT_GT(last, 0);
    request->Abort();
    // The second abort must not call the handlers again; the frames that follow give a late call
    // time to show.
    request->Abort();
    m_Runtime.Frames(3);
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(request->IsNetworkError());

    const auto whole = HttpRequest::Make(m_Server.Url("/large"));
    Finish(*whole);
    EXPECT_EQ(whole->ResponseBody().size(), 20'000'000u);
    EXPECT_EQ(whole->DownloadProgress(), 1);
}

TEST_F(HttpTest, ResponsesHaveLimitsAndAreProcessedOnTheNetworkThread) {
    const auto long_ = HttpRequest::Make(m_Server.Url("/large"));
    long_->MaxBytes = 1'000'000;
    Finish(*long_);
    EXPECT_EQ(long_->Error(), "the response is too long");

    const auto moved = HttpRequest::Make(m_Server.Url("/moved"));
    // `MaxRedirects` is left at its default here, and the redirect itself is the result.
    Finish(*moved);
    EXPECT_EQ(moved->Status(), 302) << "redirects are followed only when allowed";

    const auto processed = HttpRequest::Make(m_Server.Url("/echo"));
    std::string seen;
    processed->ProcessResponse = [&](std::string_view response) {
        seen = response;
        EXPECT_NE(std::this_thread::get_id(), m_Main);
        // An exception thrown on the network thread must not leave it; its text becomes the
        // request's error.
        throw FormatError("no soap");
    };
    Finish(*processed);
    EXPECT_EQ(seen, "GET none ");
    EXPECT_EQ(processed->Error(), "no soap");
}

TEST_F(HttpTest, AFileGetsTheWholeResponseOrIsDeleted) {
    // `Size` is the length expected on the disk. "/moved" gives 9, the length of "GET none ", so
    // the redirect's own body must not be in the file. The last path leads out of the data folder
    // and is refused.
    const struct {
        const char *Path, *File;
        size_t MaxBytes, Size; // 0: there is no file
    } CASES[] = {{"/large", "films/a", size_t(64e6), 20'000'000},
                 {"/moved", "films/b", 100, 9},
                 {"/large", "films/c", 1'000'000, 0},
                 {"/half", "films/d", 100, 0},
                 {"/missing", "films/e", 100, 0},
                 {"/echo", "../films", 100, 0}};
    for (const auto& [path, file, maxBytes, size] : CASES) {
        const auto request = HttpRequest::Make(m_Server.Url(path));
        request->File = file;
        request->MaxBytes = maxBytes;
        request->MaxRedirects = 1;
        Finish(*request);
        EXPECT_EQ(request->ResponseBody(), "");
        // An error and a missing file go together: a response that failed leaves no partial file
        // behind.
        EXPECT_EQ(request->IsNetworkError() || request->IsHttpError(), size == 0) << file << request->Error();
        // Character 6 is the letter after "films/". For "../films" it is the m, and "films/m" does
        // not exist either.
        EXPECT_EQ(Files::Exists(std::string("films/") + file[6]), size > 0) << file;
        if (size > 0) {
            EXPECT_EQ(Files::Read(file)->size(), size);
        }
    }
}

TEST_F(HttpTest, TimeInTheQueueDoesNotCountForTheTimeout) {
    const LoopbackServer slow([](const LoopbackServer::Request& request) {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        return Serve(request);
    });
    std::vector<std::shared_ptr<HttpRequest>> requests;
    // One after another, 30 answers of 0.3 s take 9 s, and even 6 at a time take 1.5 s. Requests
    // that wait for their turn would pass the limit of 1 s if it counted from `Send`.
    for (int i = 0; i < 30; ++i) {
        requests.push_back(HttpRequest::Make(slow.Url("/echo")));
        requests.back()->IdleTimeout = 1;
        // The last one is sent by `Finish`.
        if (i < 29) requests.back()->Send();
    }
    Finish(*requests.back());
    for (const auto& request : requests) EXPECT_EQ(request->Error(), "");
}

TEST_F(HttpTest, ARequestMayBeDestroyedAtAnyTime) {
    auto request = HttpRequest::Make(m_Server.Url("/large"));
    request->Send();
    m_Runtime.Frames(2);
    request.reset();
    // Gives data that is still on its way the chance to arrive for a request that is gone.
    m_Runtime.Frames(2);

    auto inItsEnd = HttpRequest::Make(m_Server.Url("/echo"));
    // The handler destroys the request that is calling it, so the request must not use its own
    // members after the call.
    inItsEnd->OnDone.Add(Callback<HttpRequest&>(inItsEnd.get(), [&](HttpRequest&) { inItsEnd.reset(); }));
    inItsEnd->Send();
    for (int frame = 0; frame < 600 && inItsEnd; ++frame) m_Runtime.Frame();
    EXPECT_EQ(inItsEnd, nullptr);
}

TEST_F(HttpTest, AHandlerMayDestroyTheRequestAndThrow) {
    LogCapture log;
    const std::string address = m_Server.Url("/some/longer/path");
    auto request = HttpRequest::Make(address);
    request->OnDone.Add(Callback<HttpRequest&>(request.get(), [&](HttpRequest&) {
        request.reset();
        throw FormatError("no soap");
    }));
    // The query is added after `Make`, and the log line expected below shows the address without
    // it.
    request->Url += "?id=secret";
    request->Send();
    request->Abort();
    // No frame has run: `Abort` calls the handler at once. The exception is logged instead of
    // reaching the caller, with an address that had to outlive the request.
    EXPECT_EQ(log.Take(), "exception: " + address + ": no soap\n");
}

TEST_F(HttpTest, ARoutineCanWaitForIt) {
    Asker& asker = SceneObject::Create("Asker").AddComponent<Asker>();
    asker.StartRoutine(asker.Ask(m_Server.Url("/echo")));
    for (int frame = 0; frame < 600 && asker.m_Heard.empty(); ++frame) m_Runtime.Frame();
    EXPECT_EQ(asker.m_Heard, "GET none ");
}

TEST_F(HttpTest, TheCertificateHookDecidesInPlaceOfTheSystem) {
    const LoopbackServer server(Serve, true);
    // -1 sets no hook, and the system's own check refuses the server; 0 and 1 are the hook's
    // refusal and consent.
    for (const int verdict : {-1, 0, 1}) {
        const auto request = HttpRequest::Make(server.Url("/echo"));
        std::string seen;
        if (verdict >= 0)
            request->AcceptsCertificate = [&](std::string_view certificate) {
                seen = certificate;
                return verdict == 1;
            };
        Finish(*request);
        EXPECT_EQ(request->Status(), verdict == 1 ? 200 : -1) << verdict << " " << request->Error();
        // The hook receives exactly the server's certificate, and without a hook nothing is
        // recorded.
        EXPECT_EQ(seen, verdict >= 0 ? server.Certificate() : std::string());
    }
}

// Virtual time passes as fast as its work, but a server's response takes real time.
TEST_F(HttpTest, VirtualTimeKeepsToRealTimeWhileOneIsOpen) {
    const LoopbackServer slow([](const LoopbackServer::Request& request) {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        return Serve(request);
    });
    const double begin = Clock::Now();
    // The temporary pointer lives until the end of the whole statement, so the request lasts as
    // long as `Finish` needs it.
    Finish(*HttpRequest::Make(slow.Url("/echo")));
    const double passed = Clock::Now() - begin;
    // The answer takes 0.3 s of real time; frames running unchecked would pile up many virtual
    // seconds meanwhile.
    EXPECT_LT(passed, 3) << "virtual time outran real time";
    EXPECT_GT(passed, 0.05);
}
