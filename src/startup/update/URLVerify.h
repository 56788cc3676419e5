#pragma once

#include "core/Engine.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class HttpTask;
}

namespace morvane {

// Probes a list of URLs on a worker thread and finds the first that is reachable. Each gets five seconds.
class URLVerify {
public:
    explicit URLVerify(std::vector<std::string> list);
    ~URLVerify();

    void Start(); // With an empty list the probe never finishes.
    void Abort(); // Finishes the probe without a result.

    bool isDone() const;
    std::string curURL() const; // Valid once done; empty if no URL responded.

    static bool OnVerify(const std::string& url); // Blocks. Returns whether a HEAD request gets status 200.

private:
    std::vector<std::string> m_UrlGroup;
    std::string m_strFound;
    bool m_bAborted = false;
    std::unique_ptr<HttpTask> m_Thread;
};

}
