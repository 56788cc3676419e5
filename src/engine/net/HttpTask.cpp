#include "engine/net/HttpTask.h"

namespace engine {

HttpTask::HttpTask(std::function<void(HttpClient&)> work) {
    ++underWay;
    thread = std::thread([this, work = std::move(work)] {
        work(client);
        isDone = true;
        --underWay;
    });
}

HttpTask::~HttpTask() {
    client.Cancel();
    thread.join();
}

}
