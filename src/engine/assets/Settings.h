#pragma once

#include "engine/base/Fields.h"

namespace engine {

// A persistent key-value store for integers, floats and strings. Every change is written to disk before the call
// returns. A key holds one value; reading it as another type returns the fallback.
class Settings {
public:
    int GetInt(const std::string& key, int fallback = 0) { return Get(Loaded().integers, key, fallback); }
    float GetFloat(const std::string& key, float fallback = 0) { return Get(Loaded().fractions, key, fallback); }
    std::string GetText(const std::string& key, const std::string& fallback = {}) {
        return Get(Loaded().texts, key, fallback);
    }
    bool Has(const std::string& key);

    void Set(const std::string& key, int value) { Set(&Values::integers, key, value); }
    void Set(const std::string& key, float value) { Set(&Values::fractions, key, value); }
    void Set(const std::string& key, const std::string& value) { Set(&Values::texts, key, value); }
    void Remove(const std::string& key);
    void Clear();

private:
    template<class T> using Map = std::map<std::string, T>;
    struct Values {
        Map<int> integers;
        Map<float> fractions;
        Map<std::string> texts;
        FIELDS(integers, fractions, texts)
    };

    template<class T> static T Get(const Map<T>& map, const std::string& key, const T& fallback) {
        auto found = map.find(key);
        return found == map.end() ? fallback : found->second;
    }
    template<class T> void Set(Map<T> Values::*map, const std::string& key, const T& value);
    Values& Loaded(); // reloads the values if the persistent folder has changed
    void Erase(const std::string& key);
    void Save();

    Values values;
    std::string folder; // the folder that `values` was loaded from
};
extern Settings theSettings;

}
