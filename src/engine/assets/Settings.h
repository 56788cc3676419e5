#pragma once

#include "engine/base/Fields.h"

namespace engine {

// Small values that outlive the program, each under a key: whole numbers, fractions and texts. A change is on disk when
// the call returns. A key holds one value; asked for as another kind, it answers the fallback.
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
    Values& Loaded(); // what the persistent folder holds, which may have changed
    void Save();

    Values values;
    std::string folder; // where they were read from
};
extern Settings theSettings;

}
