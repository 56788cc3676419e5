#pragma once

#include "core/Engine.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

// Base of the agents' configuration records. Their FIELDS name the parameters that fill them.
struct ISDKConfig {
    virtual ~ISDKConfig() = default;
};

// One entry of the SDK settings: the parameters of one SDK.
struct SDKParam {
    struct Param {
        std::string label, strValue;
        int nValue = 0;
        FIELDS(label, strValue, nValue)
    };

    std::string sdkName;
    std::vector<Param> Params;
    FIELDS(sdkName, Params)

    // Of the first parameter with that label; empty or 0 if there is none.
    std::string GetString(std::string_view label) const;
    int GetInt(std::string_view label) const;

    // Strings take their parameter's string, flags its integer, and references the host or its object.
    template<class Config> Config Read(Component* host) const {
        Config config;
        Fill(FieldsOf<Config>(), &config, host);
        return config;
    }

private:
    void Fill(const FieldTable& table, void* config, Component* host) const;
};

// Says which SDKs start, and with which parameters. It ships unenciphered, so it must hold no secret or password.
class SDKSetting : public DataAsset {
    TYPE(SDKSetting, DataAsset)
public:
    std::vector<SDKParam> Params;

    const SDKParam* GetSDK(std::string_view key) const; // null if there is no such entry

    FIELDS(Params)
};

}
