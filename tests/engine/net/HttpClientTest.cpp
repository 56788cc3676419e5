/*
 * Runs HttpClient against servers in the same process and checks what reaches each side. Fixture
 * serves a temporary folder through UpdateServer, which can be told to answer with a fault and
 * logs the requests it receives. The redirect case needs its own httplib server, with handlers
 * that tell POST from GET. The last case runs an exchange in an HttpTask and destroys the task
 * while the server is silent.
 */
#include "engine/base/Paths.h"
#include "engine/net/HttpTask.h"
#include "TempFolder.h"
#include "UpdateServer.h"

#include <chrono>
#include <doctest/doctest.h>
#include <httplib.h>

using namespace engine;

namespace {
struct Fixture {
    // The space in the name makes each default request depend on escaping. The ten bytes are the
    // length expected in the cases below.
    Fixture() { WriteFileOrThrow(folder / "a b.txt", "0123456789"); }
    HttpRequest Request(const std::string& path = "/a b.txt") {
        HttpRequest request;
        request.url = server.Url() + HttpClient::EscapePath(path.substr(1));
        return request;
    }
    // Must be declared before the server, which is built from its path and has to be destroyed
    // first.
    TempFolder folder;
    UpdateServer server{folder / ""};
};
}

TEST_CASE("HTTP: each server fault gives its result") {
    using R = HttpResponse;
    // A length of -1 means that the server announced none, and a status of 0 that no response
    // arrived. Bytes received before a failure stay in the body.
    const struct {
        const char* name;
        UpdateServer::Fault fault;
        R::Result result;
        int status;
        const char* body;
        int64_t length;
    } cases[] = {
        {"no fault", {}, R::Complete, 200, "0123456789", 10},
        {"without a length", {.hasNoLength = true}, R::Complete, 200, "0123456789", -1},
        {"an error page", {.status = 500, .text = "sorry"}, R::Complete, 500, "sorry", 5},
        {"an empty response", {.status = 204}, R::Complete, 204, "", 0},
        {"broken", {.cutAfter = 4}, R::Broken, 200, "0123", 10},
        {"broken without a length", {.cutAfter = 4, .hasNoLength = true}, R::Broken, 200, "0123", -1},
        {"silence half-way", {.cutAfter = 4, .isStalling = true}, R::TimedOut, 200, "0123", 10},
        {"silence", {.isSilent = true}, R::TimedOut, 0, "", -1},
    };
    Fixture fixture;
    for (auto& test : cases) {
        CAPTURE(test.name);
        fixture.server.Expect("/a b.txt", {test.fault});
        HttpClient client;
        HttpRequest request = fixture.Request();
        // Only the cases in which the server falls silent wait for the timeout, so they get a
        // short one. The others keep the default and cannot fail on it by being a little slow.
        if (test.fault.isSilent || test.fault.isStalling) request.idleTimeout = 0.5;
        HttpResponse response = client.Exchange(request);
        CHECK(response.result == test.result);
        CHECK(response.status == test.status);
        CHECK(response.body == test.body);
        CHECK(response.length == test.length);
        // An error text accompanies each result but Complete. A status of 500 is still a complete
        // exchange and has none.
        CHECK(response.error.empty() == (test.result == R::Complete));
    }
    HttpRequest request = fixture.Request();
    for (const char* url : {"http://127.0.0.1:1/", "file:///etc/passwd", "http://", ""}) {
        CAPTURE(url);
        request.url = url;
        CHECK(HttpClient().Exchange(request).result == R::NotSent);
    }
}

TEST_CASE("HTTP: ranges, conditions and methods reach the server") {
    Fixture fixture;
    HttpClient client;
    // Supplies the modification time used below, and is the first line of the log.
    const HttpResponse whole = client.Exchange(fixture.Request());

    HttpRequest rest = fixture.Request();
    // Skips seven of the ten bytes, which leaves "789".
    rest.rangeStart = 7;
    HttpResponse response = client.Exchange(rest);
    CHECK(response.status == 206);
    CHECK(response.rangeStart == 7);
    CHECK(response.body == "789");

    HttpRequest newer = fixture.Request();
    newer.modifiedSince = whole.lastModified;
    CHECK(client.Exchange(newer).status == 304);

    HttpRequest head = fixture.Request();
    head.method = "HEAD";
    response = client.Exchange(head);
    // HEAD still reports the length of the file, though no body follows.
    CHECK(response.length == 10);
    CHECK(response.body.empty());

    HttpRequest put = fixture.Request();
    put.method = "PUT";
    put.body = "{}";
    put.contentType = "application/json";
    CHECK(client.Exchange(put).status == 200);
    // The log must match exactly, so an exchange added above, or a request sent twice, fails here.
    CHECK(fixture.server.TakeLog() ==
        "GET /a b.txt\nGET /a b.txt from 7\nGET /a b.txt if newer\nHEAD /a b.txt\nPUT /a b.txt: {}\n");
}

TEST_CASE("HTTP: a POST that is redirected to another page becomes a GET") {
    httplib::Server server;
    server.Post("/login", [](auto&, httplib::Response& response) { response.set_redirect("/home", 303); });
    // Registered for GET only, so the text can't come back if the client repeats its POST.
    server.Get("/home", [](auto&, httplib::Response& response) { response.set_content("welcome", "text/plain"); });
    const int port = server.bind_to_any_port("127.0.0.1");
    // Listening blocks until stop() is called, so it needs a thread. The port is bound before that
    // and is already known.
    std::thread listening([&] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();

    HttpRequest login;
    login.url = "http://127.0.0.1:" + std::to_string(port) + "/login";
    login.method = "POST";
    login.body = "name=a";
    // A CHECK lets the test go on to stop() and join(). An exception here would destroy a running
    // thread and end the program.
    CHECK(HttpClient().Exchange(login).body == "welcome");
    server.stop();
    listening.join();
}

TEST_CASE("HTTP: an oversized body is cut off") {
    Fixture fixture;
    // One byte more than the client accepts.
    WriteFileOrThrow(fixture.folder / "large", std::string(HttpClient::MaxBodySize + 1, 'x'));
    HttpResponse response = HttpClient().Exchange(fixture.Request("/large"));
    CHECK(response.result == HttpResponse::Broken);
    CHECK(response.body.size() <= HttpClient::MaxBodySize);
}

TEST_CASE("HTTP: destroying a task cancels its exchange at once") {
    Fixture fixture;
    fixture.server.Expect("/a b.txt", {{.isSilent = true}});
    HttpRequest request = fixture.Request();
    request.idleTimeout = 60;
    const auto start = std::chrono::steady_clock::now();
    // The task writes to this from its own thread, so it must outlive the task, as must the
    // request.
    HttpResponse response;
    {
        // The loop below waits until the server has logged the request, so that there is an
        // exchange to cancel.
        HttpTask task([&](HttpClient& client) { response = client.Exchange(request); });
        while (fixture.server.TakeLog().empty()) std::this_thread::yield();
        CHECK(HttpTask::UnderWay() == 1);
        CHECK(!task.IsDone());
    }
    // The destructor has to wait for the exchange to end, or reading the response here would be a
    // race.
    CHECK(HttpTask::UnderWay() == 0);
    CHECK(response.result == HttpResponse::Cancelled);
    // Well below the idle timeout of 60 seconds, so a timeout can't pass for a cancellation.
    CHECK(std::chrono::steady_clock::now() - start < std::chrono::seconds(20));
}
