#include "core/BinaryUtil.h"
#include "core/Logger.h"
#include "engine/base/Paths.h"
#include "engine/base/Utf8.h"

#include <bit>
#include <utility>

namespace morvane {

static_assert(std::endian::native == std::endian::little, "numbers are copied as they lie in memory");
static_assert(sizeof(Vector3) == 12 && sizeof(Quaternion) == 16, "vectors are copied as a whole");

static void ApplyKey(std::string& bytes, size_t size, std::string_view key) {
    for (size_t i = 0; i < size && !key.empty(); ++i) bytes[i] ^= key[i % key.size()];
}

void BinaryUtil::Set(std::string_view bytes, std::string_view key) {
    cursor = 0;
    isShort = false;
    isWriter = false;
    isAttached = key.empty();
    attached = isAttached ? bytes : std::string_view();
    written = isAttached ? std::string_view() : bytes;
    ApplyKey(written, written.size(), key);
}

bool BinaryUtil::IsValid(int size) const {
    size_t total = Bytes().size();
    return total > 0 && std::cmp_less_equal(size, total - cursor);
}

void BinaryUtil::Seek(int cur) {
    size_t limit = Bytes().size() + (isWriter ? 1 : 0);
    if (cur >= 0 && std::cmp_less(cur, limit)) cursor = cur;
}

std::string BinaryUtil::ToString(std::string_view def) {
    size_t count = ToUshort();
    if (!Has(count) || count == 0) return std::string(def);

    std::string text = ValidUtf8(Bytes().substr(cursor, count));
    cursor += count;
    return text;
}

Color BinaryUtil::ToColor() { return Color::FromArgb(ToUint32(0xffffffff)); }

std::shared_ptr<const AnimationCurve> BinaryUtil::ToCurve() {
    int count = ToShort();
    if (count <= 0) return nullptr;

    auto curve = std::make_shared<AnimationCurve>();
    for (int i = 0; i < count; ++i) {
        Keyframe key;
        for (float* part : {&key.time, &key.value, &key.inTangent, &key.outTangent, &key.inWeight, &key.outWeight})
            *part = ToFloat();
        key.weightedMode = static_cast<WeightedMode>(ToByte() & 3);
        curve->AddKey(key);
    }
    return curve;
}

void BinaryUtil::WriteString(std::string_view value) {
    size_t count = value.size();
    if (count > UINT16_MAX) {
        Logger::Error("a string of " + std::to_string(count) + " bytes does not fit into a record and was truncated");
        count = UINT16_MAX;
        while (count > 0 && (value[count] & 0xc0) == 0x80) --count; // do not split a UTF-8 character
    }

    WriteUshort(static_cast<uint16_t>(count));
    WriteBuffer(value.substr(0, count));
}

void BinaryUtil::WriteColor(const Color& value) {
    auto channel = [](float part, int shift) { return static_cast<uint32_t>(Clamp01(part) * 255) << shift; };
    WriteUint32(channel(value.a, 24) | channel(value.r, 16) | channel(value.g, 8) | channel(value.b, 0));
}

void BinaryUtil::WriteCurve(const AnimationCurve* value) {
    size_t count = value ? value->keys.size() : 0;
    if (count > INT16_MAX) {
        Logger::Error("a curve of " + std::to_string(count) + " keys does not fit into a record and was truncated");
        count = INT16_MAX;
    }

    WriteShort(static_cast<int16_t>(count));
    for (size_t i = 0; i < count; ++i) {
        const Keyframe& key = value->keys[i];
        for (float part : {key.time, key.value, key.inTangent, key.outTangent, key.inWeight, key.outWeight})
            WriteFloat(part);
        WriteByte(static_cast<uint8_t>(key.weightedMode));
    }
}

void BinaryUtil::WriteBuffer(std::string_view bytes, int length) {
    if (length > 0) bytes = bytes.substr(0, length);

    if (isAttached) { // copy first: the caller's bytes are never modified
        written = attached;
        isAttached = false;
    }
    isWriter = true;

    written.replace(cursor, bytes.size(), bytes);
    cursor += bytes.size();
}

void BinaryUtil::Encrypt(std::string_view key) { ApplyKey(written, isAttached ? 0 : cursor, key); }

bool BinaryUtil::SaveTo(const std::string& strFile) const {
    return !strFile.empty() && WriteFile(strFile, GetBuffer());
}

}
