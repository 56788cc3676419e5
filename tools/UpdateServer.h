#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// A loopback web server for tests and the sample game. It serves a folder, such as the server list and updates, and can
// inject faults:
//
//     UpdateServer server(folder / "server");
//     server.Expect("/art.pak", {{.cutAfter = 1000}, {.status = 500}});      // the next two requests for it
//     HttpAsyDownload download(server.Url());
class UpdateServer {
public:
    // How to mishandle one request.
    struct Fault {
        int64_t cutAfter = -1;    // Closes the connection after this many bytes of the file.
        bool isStalling = false;  // With cutAfter: stays open and silent instead of closing.
        bool isSilent = false;    // Never responds.
        int speed = 0;            // Bytes per second; 0 is unlimited.
        bool hasNoLength = false; // Sends no Content-Length and ignores ranges.
        size_t rangeSize = 0;     // Sends only this many bytes of a range, and no Content-Length.
        int status = 0;           // Responds with this status instead of the file.
        std::string text = {};    // Responds with this body instead of the file.
    };

    explicit UpdateServer(std::string folder, int port = 0); // Port 0 picks a free port.
    ~UpdateServer();

    std::string Url() const; // Ends in a slash.
    void Expect(const std::string& path, std::vector<Fault> faults);
    // Returns and clears the request log, one line per request: "GET /art.pak from 968".
    std::string TakeLog();

private:
    struct State;
    std::unique_ptr<State> state;
};
