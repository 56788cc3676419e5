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

// The cursor through which all binary records are read and written. Numbers are little-endian, texts are a 16-bit count
// of bytes and UTF-8, vectors and colours are their numbers in a row.
//
//     BinaryUtil reader(bytes);                      BinaryUtil writer;
//     int version = reader.ToInt32();                writer.WriteInt32(version);
//     std::string name = reader.ToString();          writer.WriteString(name);
//                                                    WriteFile(path, writer.GetBuffer());
//
// Reading never fails: what is no longer there reads as a default and leaves the cursor where it is.
class BinaryUtil {
public:
    BinaryUtil() = default; // an empty writer
    explicit BinaryUtil(std::string_view bytes) { Set(bytes); }

    // Reads from these bytes, which must outlive the reader. With a key, reads a deciphered copy.
    void Set(std::string_view bytes, std::string_view key = {});

    bool IsValid(int size = 0) const; // whether there is anything, and as much as `size` left
    std::string_view GetBuffer() const { return Bytes().substr(0, cursor); } // what was read or written so far
    bool IsShort() const { return isShort; } // whether something was read that is no longer there
    int GetCur() const { return static_cast<int>(cursor); }
    void Seek(int cur); // stays where it is if there is no such byte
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
    // An empty text reads as the default too. The count is used up even if fewer bytes follow.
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
    void WriteString(std::string_view value); // cut to 65535 bytes
    void WriteColor(const Color& value);      // a byte a channel
    void WriteVector2(const Vector2& value) { Write(value); }
    void WriteVector2Int(const Vector2Int& value) { Write(value); }
    void WriteVector3(const Vector3& value) { Write(value); }
    void WriteVector3Int(const Vector3Int& value) { Write(value); }
    void WriteVector4(const Vector4& value) { Write(value); }
    void WriteQuaternion(const Quaternion& value) { Write(value); }
    void WriteCurve(const AnimationCurve* value); // cut to 32767 keys
    void WriteBuffer(std::string_view bytes);

    // Applies a repeating key to what was written; a second time restores it. It hides nothing from anyone who looks.
    void Encrypt(std::string_view key);
    bool SaveTo(const std::string& strFile) const;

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

    std::string_view attached; // somebody else's bytes, if isAttached
    std::string written;
    size_t cursor = 0; // never beyond the end
    bool isAttached = false;
    bool isShort = false;
};

}
