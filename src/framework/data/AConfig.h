#pragma once

namespace morvane {

// A record of settings that lower layers pass on without knowing its class.
class AConfig {
public:
    virtual ~AConfig() = default;
    virtual void Init() = 0;
    virtual void Apply() = 0;
};

}
