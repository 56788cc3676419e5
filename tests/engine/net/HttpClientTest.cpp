#include "engine/base/Paths.h"
#include "engine/net/HttpTask.h"
#include "TempFolder.h"
#include "UpdateServer.h"

#include <chrono>
#include <doctest/doctest.h>

using namespace engine;

namespace {
struct Fixture {
    Fixture() { WriteFileOrThrow(folder / "a b.txt", "0123456789"); }
    HttpRequest Request(const std::string& path = "/a b.txt") {
        HttpRequest request;
        request.url = server.Url() + HttpClient::EscapePath(path.substr(1));
        return request;
    }
    TempFolder folder;
    UpdateServer server{folder / ""};
};
}

TEST_CASE("web: how an exchange ends") {
    using R = HttpResponse;
    const struct {
        const char* name;
        UpdateServer::Fault fault;
        R::Result result;
        int status;
        const char* body;
        int64_t length;
    } cases[] = {
        {"well", {}, R::Complete, 200, "0123456789", 10},
        {"without a length", {.hasNoLength = true}, R::Complete, 200, "0123456789", -1},
        {"an error page", {.status = 500, .text = "sorry"}, R::Complete, 500, "sorry", 5},
        {"an empty answer", {.status = 204}, R::Complete, 204, "", 0},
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
        if (test.fault.isSilent || test.fault.isStalling) request.idleTimeout = 0.5;
        HttpResponse answer = client.Exchange(request);
        CHECK(answer.result == test.result);
        CHECK(answer.status == test.status);
        CHECK(answer.body == test.body);
        CHECK(answer.length == test.length);
        CHECK(answer.error.empty() == (test.result == R::Complete));
    }
    HttpRequest request = fixture.Request();
    for (const char* url : {"http://127.0.0.1:1/", "file:///etc/passwd", "http://", ""}) {
        CAPTURE(url);
        request.url = url;
        CHECK(HttpClient().Exchange(request).result == R::NotSent);
    }
}

TEST_CASE("web: what is asked") {
    Fixture fixture;
    HttpClient client;
    const HttpResponse whole = client.Exchange(fixture.Request());

    HttpRequest rest = fixture.Request();
    rest.rangeStart = 7;
    HttpResponse answer = client.Exchange(rest);
    CHECK(answer.status == 206);
    CHECK(answer.rangeStart == 7);
    CHECK(answer.body == "789");

    HttpRequest newer = fixture.Request();
    newer.modifiedSince = whole.lastModified;
    CHECK(client.Exchange(newer).status == 304);

    HttpRequest head = fixture.Request();
    head.method = "HEAD";
    answer = client.Exchange(head);
    CHECK(answer.length == 10);
    CHECK(answer.body.empty());

    HttpRequest put = fixture.Request();
    put.method = "PUT";
    put.body = "{}";
    put.contentType = "application/json";
    CHECK(client.Exchange(put).status == 200);
    CHECK(fixture.server.TakeLog() ==
        "GET /a b.txt\nGET /a b.txt from 7\nGET /a b.txt if newer\nHEAD /a b.txt\nPUT /a b.txt: {}\n");
}

TEST_CASE("web: answers have limits") {
    Fixture fixture;
    WriteFileOrThrow(fixture.folder / "large", std::string(HttpClient::MaxBodySize + 1, 'x'));
    HttpResponse answer = HttpClient().Exchange(fixture.Request("/large"));
    CHECK(answer.result == HttpResponse::Broken);
    CHECK(answer.body.size() <= HttpClient::MaxBodySize);
}

TEST_CASE("web: a task ends at once when nobody wants it any more") {
    Fixture fixture;
    fixture.server.Expect("/a b.txt", {{.isSilent = true}});
    HttpRequest request = fixture.Request();
    request.idleTimeout = 60;
    const auto start = std::chrono::steady_clock::now();
    HttpResponse answer;
    {
        HttpTask task([&](HttpClient& client) { answer = client.Exchange(request); });
        while (fixture.server.TakeLog().empty()) std::this_thread::yield();
        CHECK(HttpTask::UnderWay() == 1);
        CHECK(!task.IsDone());
    }
    CHECK(HttpTask::UnderWay() == 0);
    CHECK(answer.result == HttpResponse::Cancelled);
    CHECK(std::chrono::steady_clock::now() - start < std::chrono::seconds(20));
}
