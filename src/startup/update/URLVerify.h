#pragma once

#include "core/Engine.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class HttpTask;
}

namespace morvane {

// Finds out which of some servers can be reached: the first that answers well, within five seconds each.
class URLVerify {
public:
    explicit URLVerify(std::vector<std::string> list);
    ~URLVerify();

    void Start(); // an empty list is never done
    void Abort(); // then it is done, without a result

    bool isDone() const;
    std::string curURL() const; // once it is done; empty if none answers

private:
    std::vector<std::string> m_UrlGroup;
    std::string m_strFound;
    bool m_bAborted = false;
    std::unique_ptr<HttpTask> m_Thread;
};

}
