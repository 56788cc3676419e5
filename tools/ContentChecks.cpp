#include "ContentChecks.h"

#include "ContentPacker.h"
#include "engine/assets/AssetKinds.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/filesystem/UpdateFolder.h"

#include <algorithm>
#include <rapidjson/error/en.h>
#include <rapidjson/memorystream.h>
#include <rapidjson/reader.h>

namespace morvane {

namespace {
// Follows a JSON text through the types that it is meant for, and stops at a key that a record does not have.
struct KeyChecker : rapidjson::BaseReaderHandler<rapidjson::UTF8<>, KeyChecker> {
    const ValueType* expected = nullptr; // The type of the next value; null accepts anything.
    std::vector<const ValueType*> open;  // The types of the enclosing objects and arrays.
    std::string problem;

    bool StartObject() { return StartArray(); }
    bool StartArray() {
        open.push_back(expected);
        return ExpectElement();
    }
    bool EndObject(rapidjson::SizeType count) { return EndArray(count); }
    bool EndArray(rapidjson::SizeType) {
        open.pop_back();
        return ExpectElement();
    }
    bool ExpectElement() {
        expected = !open.empty() && open.back() ? open.back()->element : nullptr;
        return true;
    }

    bool Key(const char* text, rapidjson::SizeType length, bool) {
        if (!open.back() || open.back()->kind != ValueType::Record) return true;

        const std::string_view name(text, length);
        const auto& fields = open.back()->fields().fields;
        const auto field = std::ranges::find(fields, name, &Field::name);
        if (field != fields.end()) expected = field->type;
        else problem = "unknown key \"" + std::string(name) + "\"";
        return problem.empty();
    }
};

// The part of a scene object that says how the host reads content.
struct HostObject {
    struct HostComponent {
        std::string type;
        EFileSystemType eFileStreamType = EFileSystemType::EncrptyPak;
        FIELDS(type, eFileStreamType)
    };
    std::vector<HostComponent> components;
    std::vector<HostObject> children;
    FIELDS(components, children)

    bool ReadsPackages() const {
        auto reads = [](auto& one) {
            return one.type == "FrameworkMain" && one.eFileStreamType == EFileSystemType::EncrptyPak;
        };
        return std::ranges::any_of(components, reads) || std::ranges::any_of(children, &HostObject::ReadsPackages);
    }
};
}

// Checks the syntax and, if a type is given, the keys.
static std::string CheckJson(std::string_view text, const ValueType* type = nullptr) {
    if (text.starts_with("\xef\xbb\xbf")) text.remove_prefix(3);
    KeyChecker checker;
    checker.expected = type;
    rapidjson::MemoryStream stream(text.data(), text.size());
    const rapidjson::ParseResult result = rapidjson::Reader().Parse<rapidjson::kParseIterativeFlag>(stream, checker);
    if (!result.IsError()) return {};

    TextPlace place;
    place.Pass(text.substr(0, result.Offset()));
    return place.Text() + ": " +
        (checker.problem.empty() ? rapidjson::GetParseError_En(result.Code()) : checker.problem);
}

static bool IsJson(std::string_view path, std::string_view contents) {
    for (auto* ending : {".json", ".prefab", ".scene", ".asset", ".mat", ".shader", ".mesh"})
        if (path.ends_with(ending)) return true;

    // The other imported kinds are binary or JSON. Plain text and bytes may hold anything.
    const std::string_view kind = AssetKind::OfFile(path).name;
    return kind != "text" && kind != "bytes" && contents.starts_with('{');
}

std::string CheckSyntax(std::string_view path, std::string_view contents) {
    return IsJson(path, contents) ? CheckJson(contents) : "";
}

// A game with packages reads them whatever its host says, so only plain bundles can be missed.
std::string CheckStorage(std::string_view hostScene, bool isPacked) {
    HostObject scene;
    if (isPacked || !FromJson(hostScene, scene.children).empty() || !scene.ReadsPackages()) return {};
    return "FrameworkMain needs \"eFileStreamType\": 1 to read plain bundles, which a packageSize of 0 writes";
}

static bool IsVersion(std::string_view text) {
    constexpr size_t MaxDigits = 9;
    size_t digits = 0;
    for (char c : text) {
        if (c == '.' && digits > 0) digits = 0;
        else if (c < '0' || c > '9' || ++digits > MaxDigits) return false;
    }
    return digits > 0;
}

std::string ReadPackSettings(std::string_view text, PackSettings& settings) {
    if (std::string problem = CheckJson(text, &valueType<PackSettings>); !problem.empty()) return problem;
    if (std::string problem = FromJson(text, settings); !problem.empty()) return problem;

    if (!IsVersion(settings.version))
        return "the version \"" + settings.version + "\" must be numbers separated by dots, such as \"1.0.0\"";
    if (settings.packageSize < 0) return "packageSize must not be negative";
    if (settings.serverUrls.empty() || settings.serverUrls.size() > 255) return "serverUrls must list 1 to 255 servers";
    for (auto& [name, members] : settings.bundles)
        if (!UpdateFolder::IsValidName(name)) return "\"" + name + "\" is not a valid bundle name";
    return {};
}

}
