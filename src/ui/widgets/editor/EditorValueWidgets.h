#pragma once

#include "engine/math/Shapes.h"
#include "ui/widgets/editor/EditorBasicWidgets.h"

namespace morvane {

struct RectInt {
    int x = 0, y = 0, width = 0, height = 0;
    bool operator==(const RectInt&) const = default;
};

// Base of the widgets that edit one to four numbers. Their prefabs list a text "Label" and the input fields "0" to "3".
// Every change of a field calls back with all values as a Variable1 to Variable4, also during construction and from the
// setters. A text that is no number reads as 0.
class EditorNumbers : public EditorWidget {
public:
    void OnWidgetCallback() const; // sends the current values
    void OnWidgetCallback(const std::string&) const { OnWidgetCallback(); }

protected:
    template<class T> using Numbers = std::array<T, 4>;

    template<class T>
    EditorNumbers(UIRect* parent, EditorWidgetType kind, const std::string& label, const Numbers<T>& values,
        const EditorValueCallback& callback);
    template<class T> Numbers<T> Read() const;                    // all 0 if a field is missing
    template<class T> void Write(const Numbers<T>& values) const; // does nothing if a field is missing

private:
    explicit EditorNumbers(EditorBinding& binding);
    int FieldCount() const;
    bool HasAllFields() const;
    template<class T> void WriteFields(const Numbers<T>& values) const;
};

// Unlike the others, it does not call back while its text is no number.
class EditorValue : public EditorNumbers {
public:
    EditorValue(UIRect* parent, const std::string& label, int v, const EditorValueCallback& callback)
        : EditorNumbers(parent, EditorWidgetType::Value, label, Numbers<int>{v}, callback) {}
    EditorValue(UIRect* parent, const std::string& label, float v, const EditorValueCallback& callback)
        : EditorNumbers(parent, EditorWidgetType::Value, label, Numbers<float>{v}, callback) {}

    int intValue() const { return Read<int>()[0]; }
    void intValue(int v) const { Write<int>({v}); }
    float floatValue() const { return Read<float>()[0]; }
    void floatValue(float v) const { Write<float>({v}); }
};

class EditorValue2 : public EditorNumbers {
public:
    EditorValue2(UIRect* parent, const std::string& label, const Vector2Int& v, const EditorValueCallback& callback)
        : EditorNumbers(parent, EditorWidgetType::Value2, label, Numbers<int>{v.x, v.y}, callback) {}
    EditorValue2(UIRect* parent, const std::string& label, const Vector2& v, const EditorValueCallback& callback)
        : EditorNumbers(parent, EditorWidgetType::Value2, label, Numbers<float>{v.x, v.y}, callback) {}

    Vector2Int intValue() const;
    void intValue(const Vector2Int& v) const { Write<int>({v.x, v.y}); }
    Vector2 floatValue() const;
    void floatValue(const Vector2& v) const { Write<float>({v.x, v.y}); }
};

class EditorValue3 : public EditorNumbers {
public:
    EditorValue3(UIRect* parent, const std::string& label, const Vector3Int& v, const EditorValueCallback& callback)
        : EditorNumbers(parent, EditorWidgetType::Value3, label, Numbers<int>{v.x, v.y, v.z}, callback) {}
    EditorValue3(UIRect* parent, const std::string& label, const Vector3& v, const EditorValueCallback& callback)
        : EditorNumbers(parent, EditorWidgetType::Value3, label, Numbers<float>{v.x, v.y, v.z}, callback) {}

    Vector3Int intValue() const;
    void intValue(const Vector3Int& v) const { Write<int>({v.x, v.y, v.z}); }
    Vector3 floatValue() const;
    void floatValue(const Vector3& v) const { Write<float>({v.x, v.y, v.z}); }
};

class EditorValue4 : public EditorNumbers {
public:
    EditorValue4(UIRect* parent, const std::string& label, const Vector4& v, const EditorValueCallback& callback)
        : EditorNumbers(parent, EditorWidgetType::Value4, label, Numbers<float>{v.x, v.y, v.z, v.w}, callback) {}
    EditorValue4(UIRect* parent, const std::string& label, const Rect& v, const EditorValueCallback& callback)
        : EditorValue4(parent, label, Vector4{v.x, v.y, v.width, v.height}, callback) {}
    EditorValue4(UIRect* parent, const std::string& label, const RectInt& v, const EditorValueCallback& callback)
        : EditorNumbers(parent, EditorWidgetType::Value4, label, Numbers<int>{v.x, v.y, v.width, v.height}, callback) {}

    Vector4 floatValue() const;
    void floatValue(const Vector4& v) const { Write<float>({v.x, v.y, v.z, v.w}); }
    Rect rectValue() const;
    void rectValue(const Rect& v) const { Write<float>({v.x, v.y, v.width, v.height}); }
    RectInt rectIntValue() const;
    void rectIntValue(const RectInt& v) const { Write<int>({v.x, v.y, v.width, v.height}); }
};

}
