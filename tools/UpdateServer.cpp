#include "UpdateServer.h"

#include "engine/base/Paths.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <ctime>
#include <deque>
#include <httplib.h>
#include <map>
#include <mutex>
#include <sys/stat.h>
#include <thread>
#include <utility>

struct UpdateServer::State {
    std::string folder;
    httplib::Server server;
    int port = 0;
    std::thread thread;

    std::mutex lock;
    std::map<std::string, std::deque<Fault>> faults; // by path
    std::string log;
    std::condition_variable stopping;
    bool isStopping = false;

    Fault Record(const httplib::Request& request);
    void Serve(const httplib::Request& request, httplib::Response& response);
    void SendPart(const std::string& contents, size_t first, size_t size, httplib::Response& response);
    void Send(std::string contents, const Fault& fault, httplib::Response& response);
    void WaitForStop() {
        std::unique_lock guard(lock);
        stopping.wait(guard, [this] { return isStopping; });
    }
};

UpdateServer::Fault UpdateServer::State::Record(const httplib::Request& request) {
    std::lock_guard guard(lock);
    log += request.method + " " + request.path;
    if (!request.ranges.empty()) log += " from " + std::to_string(request.ranges[0].first);
    if (request.has_header("If-Modified-Since")) log += " if newer";
    if (!request.body.empty()) log += ": " + request.body;
    log += '\n';

    auto& expected = faults[request.path];
    if (expected.empty()) return {};
    Fault fault = expected.front();
    expected.pop_front();
    return fault;
}

static std::string HttpDate(time_t time) {
    char text[64];
    tm parts{};
    std::strftime(text, sizeof text, "%a, %d %b %Y %H:%M:%S GMT", gmtime_r(&time, &parts));
    return text;
}

void UpdateServer::State::Serve(const httplib::Request& request, httplib::Response& response) {
    const Fault fault = Record(request);
    if (fault.isSilent) WaitForStop();
    if (fault.status) response.status = fault.status;
    if (!fault.text.empty() || fault.status) return response.set_content(fault.text, "text/plain");

    const std::string path = engine::JoinPath(folder, request.path.substr(1));
    std::string contents;
    if (path.empty() || !engine::ReadFile(path, contents)) {
        response.status = 404;
        return;
    }

    struct stat file {};
    stat(path.c_str(), &file);
    const std::string date = HttpDate(file.st_mtime);
    response.set_header("Last-Modified", date);
    const auto first = request.ranges.empty() ? 0 : static_cast<size_t>(std::max<ssize_t>(request.ranges[0].first, 0));
    if (request.get_header_value("If-Modified-Since") == date) response.status = 304;
    else if (first > 0 && first >= contents.size()) response.status = 416; // as real servers do
    else if (fault.rangeSize > 0 && !request.ranges.empty()) SendPart(contents, first, fault.rangeSize, response);
    else Send(std::move(contents), fault, response);
}

void UpdateServer::State::SendPart(
    const std::string& contents, size_t first, size_t size, httplib::Response& response) {
    response.status = 206;
    response.set_header("Content-Range",
        "bytes " + std::to_string(first) + "-" + std::to_string(first + size - 1) + "/" +
            std::to_string(contents.size()));
    response.set_chunked_content_provider(
        "application/octet-stream", [part = contents.substr(first, size)](size_t, httplib::DataSink& sink) {
            sink.write(part.data(), part.size());
            sink.done();
            return true;
        });
}

void UpdateServer::State::Send(std::string contents, const Fault& fault, httplib::Response& response) {
    const size_t length = contents.size();
    auto send = [this, fault, contents = std::move(contents), sent = int64_t{0}](
                    size_t offset, httplib::DataSink& sink) mutable {
        constexpr size_t PieceSize = 4096;
        size_t size = std::min(contents.size() - offset, PieceSize);
        if (fault.cutAfter >= 0) size = std::min(size, static_cast<size_t>(fault.cutAfter - sent));
        if (size > 0) {
            sent += static_cast<int64_t>(size);
            if (fault.speed > 0)
                std::this_thread::sleep_for(std::chrono::duration<double>(static_cast<double>(size) / fault.speed));
            return sink.write(contents.data() + offset, size);
        }

        if (offset == contents.size()) {
            sink.done();
            return true;
        }
        if (fault.isStalling) WaitForStop();
        return false;
    };

    constexpr const char* Type = "application/octet-stream";
    if (fault.hasNoLength) {
        response.status = 200; // Also to a request for a range.
        response.set_chunked_content_provider(Type, send);
    } else if (length == 0) response.set_content("", Type);
    else
        response.set_content_provider(length, Type,
            [send](size_t offset, size_t, httplib::DataSink& sink) mutable { return send(offset, sink); });
}

UpdateServer::UpdateServer(std::string folder, int port) : state(std::make_unique<State>()) {
    state->folder = std::move(folder);
    auto serve = [this](
                     const httplib::Request& request, httplib::Response& response) { state->Serve(request, response); };
    state->server.Get(".*", serve).Post(".*", serve).Put(".*", serve);

    constexpr const char* Host = "127.0.0.1";
    state->port = port == 0 ? state->server.bind_to_any_port(Host) : state->server.bind_to_port(Host, port) ? port : -1;
    if (state->port < 0) throw std::runtime_error("the update server cannot open a port");

    setenv("no_proxy", Host, true); // a proxy in the environment could not reach it
    state->thread = std::thread([this] { state->server.listen_after_bind(); });
    while (!state->server.is_running()) std::this_thread::yield();
}

UpdateServer::~UpdateServer() {
    {
        std::lock_guard guard(state->lock);
        state->isStopping = true;
    }
    state->stopping.notify_all();
    state->server.stop();
    state->thread.join();
}

std::string UpdateServer::Url() const { return "http://127.0.0.1:" + std::to_string(state->port) + "/"; }

void UpdateServer::Expect(const std::string& path, std::vector<Fault> faults) {
    std::lock_guard guard(state->lock);
    state->faults[path] = {faults.begin(), faults.end()};
}

std::string UpdateServer::TakeLog() {
    std::lock_guard guard(state->lock);
    return std::exchange(state->log, "");
}
