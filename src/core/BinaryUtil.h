#pragma once

#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/math/Matrix.h"

#include <cstring>
#include <memory>
#include <string>
#include <string_view>

namespace morvane {

// A cursor that reads and writes binary records. Numbers are little-endian, a string is a 16-bit byte count followed by
// UTF-8, and a vector is its components in sequence.
//
//     BinaryUtil reader(bytes);                      BinaryUtil writer;
//     int version = reader.ToInt32();                writer.WriteInt32(version);
//     std::string name = reader.ToString();          writer.WriteString(name);
//                                                    WriteFile(path, writer.GetBuffer());
//
// Reading never fails: a read past the end returns a default value and does not move the cursor.
class BinaryUtil {
public:
    BinaryUtil() = default; // an empty writer
    explicit BinaryUtil(std::string_view bytes) { Set(bytes); }

    // Starts reading `bytes`, which must outlive the reader. With a key, reads a decrypted copy instead.
    void Set(std::string_view bytes, std::string_view key = {});

    bool IsValid(int size = 0) const; // true if the buffer is not empty and `size` bytes remain
    std::string_view GetBuffer() const { return Bytes().substr(0, cursor); } // the bytes before the cursor
    bool IsShort() const { return isShort; }                                 // true once a read has gone past the end
    int GetCur() const { return static_cast<int>(cursor); }
    void Seek(int cur); // ignored if out of range; only a writer can seek to its end
    void SeekBegin() { cursor = 0; }
    void SeekEnd() { cursor = Bytes().size(); }

    bool ToBool(bool def = false) { return Read<uint8_t>(def) != 0; }
    uint8_t ToByte(uint8_t def = 0) { return Read(def); }
    char16_t ToChar(char16_t def = ' ') { return Read(def); }
    int16_t ToShort(int16_t def = 0) { return Read(def); }
    uint16_t ToUshort(uint16_t def = 0) { return Read(def); }
    int32_t ToInt32(int32_t def = 0) { return Read(def); }
    uint32_t ToUint32(uint32_t def = 0) { return Read(def); }
    int64_t ToInt64(int64_t def = 0) { return Read(def); }
    uint64_t ToUint64(uint64_t def = 0) { return Read(def); }
    float ToFloat(float def = 0) { return Read(def); }
    double ToDouble(double def = 0) { return Read(def); }
    // An empty string also returns `def`. The count is consumed even if too few bytes follow it.
    std::string ToString(std::string_view def = {});
    Color ToColor(); // white if it is missing
    Vector2 ToVec2() { return Read(Vector2()); }
    Vector2Int ToVec2Int() { return Read(Vector2Int()); }
    Vector3 ToVec3() { return Read(Vector3()); }
    Vector3Int ToVec3Int() { return Read(Vector3Int()); }
    Vector4 ToVec4() { return Read(Vector4()); }
    Quaternion ToQuaternion() { return Read(Quaternion()); }
    std::shared_ptr<const AnimationCurve> ToCurve(); // null if it has no keys

    void WriteBool(bool value) { Write<uint8_t>(value); }
    void WriteByte(uint8_t value) { Write(value); }
    void WriteChar(char16_t value) { Write(value); }
    void WriteShort(int16_t value) { Write(value); }
    void WriteUshort(uint16_t value) { Write(value); }
    void WriteInt32(int32_t value) { Write(value); }
    void WriteUint32(uint32_t value) { Write(value); }
    void WriteInt64(int64_t value) { Write(value); }
    void WriteUint64(uint64_t value) { Write(value); }
    void WriteFloat(float value) { Write(value); }
    void WriteDouble(double value) { Write(value); }
    void WriteString(std::string_view value); // truncated to 65535 bytes
    void WriteColor(const Color& value);      // one byte per channel
    void WriteVector2(const Vector2& value) { Write(value); }
    void WriteVector2Int(const Vector2Int& value) { Write(value); }
    void WriteVector3(const Vector3& value) { Write(value); }
    void WriteVector3Int(const Vector3Int& value) { Write(value); }
    void WriteVector4(const Vector4& value) { Write(value); }
    void WriteQuaternion(const Quaternion& value) { Write(value); }
    void WriteCurve(const AnimationCurve* value);              // truncated to 32767 keys
    void WriteBuffer(std::string_view bytes, int length = -1); // all bytes unless `length` is positive
    void WriteBuffers(std::string_view bytes, int size = -1) { WriteBuffer(bytes, size); }

    // XORs the written bytes with a repeating key; a second call restores them. This is obfuscation, not security.
    void Encrypt(std::string_view key);
    [[nodiscard]] bool SaveTo(const std::string& strFile) const;

private:
    bool Has(size_t size) {
        bool isThere = size <= Bytes().size() - cursor;
        isShort |= !isThere;
        return isThere;
    }
    std::string_view Bytes() const { return isAttached ? attached : std::string_view(written); }

    template<class T> T Read(T value) {
        static_assert(std::is_trivially_copyable_v<T>);
        if (!Has(sizeof(T))) return value;
        std::memcpy(&value, Bytes().data() + cursor, sizeof(T));
        cursor += sizeof(T);
        return value;
    }
    template<class T> void Write(const T& value) {
        static_assert(std::is_trivially_copyable_v<T>);
        WriteBuffer({reinterpret_cast<const char*>(&value), sizeof(T)});
    }

    std::string_view attached; // the caller's bytes, while isAttached
    std::string written;
    size_t cursor = 0; // never beyond the end
    bool isAttached = false;
    bool isWriter = true; // false from Set until the next write
    bool isShort = false;
};

}
