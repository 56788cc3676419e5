#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// Serves a folder to programs on this machine, as the game's servers would: the list of servers, updates. Tests and the
// sample game use it, and have it misbehave:
//
//     UpdateServer server(folder / "server");
//     server.Expect("/art.pak", {{.cutAfter = 1000}, {.status = 500}});      // the next two requests for it
//     HttpAsyDownload download(server.Url());
class UpdateServer {
public:
    // How one request is answered.
    struct Fault {
        int64_t cutAfter = -1;    // so many bytes of the file, then the connection breaks,
        bool isStalling = false;  // or stays open in silence
        bool isSilent = false;    // there is no answer at all
        int speed = 0;            // bytes a second; 0: as fast as can be
        bool hasNoLength = false; // the file's length is not told beforehand, and parts of it can't be had
        int status = 0;           // instead of the file's
        std::string text = {};    // instead of the file
    };

    explicit UpdateServer(std::string folder, int port = 0); // 0: any that is free
    ~UpdateServer();

    std::string Url() const; // ends in a slash
    void Expect(const std::string& path, std::vector<Fault> faults);
    // What was asked so far, a line a request: "GET /art.pak from 968". Forgets it.
    std::string TakeLog();

private:
    struct State;
    std::unique_ptr<State> state;
};
