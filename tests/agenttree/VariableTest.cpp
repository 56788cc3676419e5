/*
 * Runs the Variable operations on values written as text and checks which variable changes and to
 * what. The first test takes each row of a table, builds its variables with MakeVariable, lets
 * Apply turn the operation text into a method call, and compares the printed values before and
 * after. A second table lists the operand types that each operation accepts, and another test
 * tries every pair of plain kinds against it. The remaining tests cover scalars applied to
 * vectors, the order given by CompareTo, quaternion interpolation, and lists that share their
 * elements.
 */
#include "MakeVariable.h"

#include "engine/base/Log.h"

#include <cmath>
#include <set>

using namespace morvane;
using namespace morvane::AT;

namespace {

using Two = void (Variable::*)(const Variable*, Variable*);
// These operations have the same signature, an operand and a refTo, so one call through a member
// pointer can serve them all. A new operation of this shape needs only an entry here.
const std::map<std::string_view, Two> twoOperands = {{"+", &Variable::AddTo}, {"-", &Variable::SubTo},
    {"*", &Variable::MulTo}, {"/", &Variable::DevTo}, {"min", &Variable::Min}, {"max", &Variable::Max}};

// "clamp LOW | HIGH", "lerp OTHER | 0.5", "reverse", "= OTHER", "+ OTHER", "add ITEM", "item INDEX"
void Apply(Variable& self, std::string_view operation, Variable* refTo) {
    // Both positions are capped at the text's size because substr throws when it starts beyond the
    // end. For "reverse" no space is found, so space becomes 7 and rest starts at min(8, 7) = 7,
    // which is an empty string.
    size_t space = std::min(operation.find(' '), operation.size());
    std::string_view name = operation.substr(0, space), rest = operation.substr(std::min(space + 1, operation.size()));
    // The separator is three characters long, hence the + 3 below. In "Int 20 | Int 300" it is
    // found at 6 and last starts at 9. Without a separator bar is npos, and substr(0, bar) then
    // yields the whole rest as the operand.
    size_t bar = rest.find(" | ");
    std::string_view last = bar == rest.npos ? "" : rest.substr(bar + 3);
    if (name == "reverse") return self.Reverse();
    // The parsed number is dereferenced without a check, so a row must have a valid integer here.
    // This returns before the operand is built, since an index such as "0" has no type name for
    // MakeVariable to read.
    if (name == "item") return self.GetListItem(*ParseNumber<int>(rest), refTo);
    // The variable is owned here until Apply returns, because the operations below receive only a
    // raw pointer. "none" passes a null operand instead.
    auto other = rest.starts_with("none") ? nullptr : MakeVariable(rest.substr(0, bar));
    // "=" and "add" have no refTo parameter, so they can only change self. For clamp, the variable
    // made for the high bound is a temporary that lives until the end of the full expression, so
    // its pointer is valid during the call. A name not handled by this chain goes to
    // twoOperands.at, which throws std::out_of_range if it is unknown.
    if (name == "=") self.EqualTo(other.get());
    else if (name == "add") self.AddToList(other.get());
    else if (name == "lerp") self.Lerp(other.get(), *ParseNumber<float>(last), refTo);
    else if (name == "clamp") self.Clamp(other.get(), last == "none" ? nullptr : MakeVariable(last).get(), refTo);
    else (self.*twoOperands.at(name))(other.get(), refTo);
}

// One row of the first test. The variables are written as MakeVariable reads them, a type name
// followed by a value, with "const " in front for a constant one.
struct Case {
    std::string self, operation, refTo; // refTo: empty for null
    // At most one variable may change per row. The prefix names it, and the value after it is
    // written without a type, since Normal takes that from self or refTo.
    std::string result;                 // what has changed: "self 5" or "refTo 5"; "" if nothing has
};
// Some results traced: 200 + 100 = 300 wraps to 300 - 256 = 44 in a Byte, and -5 becomes 251. A
// Long compared as a float loses 16777217, which rounds to 16777216. Clamp tests the low bound
// first and does not test the replaced value again, so with bounds 1 and 0 the value -5 gives 1
// while 5 gives 0. A zero component in a vector divisor leaves that component of refTo alone,
// hence [3, 9, 2], while a scalar zero copies self to refTo.
const Case cases[] = {
    // Integers wrap at their size, and division truncates toward zero.
    {"Byte 200", "+ Byte 100", "", "self 44"},
    {"Byte 7", "/ Byte 2", "", "self 3"},
    {"Byte 7", "/ Byte 0", "", ""},
    {"Byte 0", "reverse", "", "self 255"},
    {"Byte 9", "min Int -5", "", "self 251"},
    {"Byte 9", "clamp Int 20 | Int 300", "", "self 20"},
    {"Byte 10", "lerp Byte 21 | 0.5", "", "self 15"},
    {"Int 2147483647", "+ Int 1", "", "self -2147483648"},
    {"Int -2147483648", "/ Int -1", "Int 0", "refTo -2147483648"},
    {"Int -2147483648", "reverse", "", ""},
    {"Int -7", "/ Int 2", "", "self -3"},
    {"Int 5", "- Int 3", "Int 9", "refTo 2"},
    {"Int 5", "- Int 3", "const Int 9", ""},
    {"Int 5", "- Int 3", "Float 9", "self 2"},
    {"const Int 5", "- Int 3", "", ""},
    {"const Int 5", "- Int 3", "Int 9", "refTo 2"},
    {"Int 5", "+ Float 3", "", ""},
    {"Int 5", "= Byte 3", "", ""},
    {"Int 10", "lerp Float 20.9 | 0.5", "", "self 15"},
    {"Int 10", "lerp Float 20.9 | 7", "", "self 20"},
    {"Int 10", "lerp Int 20 | 0.5", "", ""},
    {"Int 10", "lerp Float 1e30 | 1", "", "self 2147483647"},
    {"Int 10", "clamp Int 1 | Byte 5", "", ""},
    {"Int 10", "clamp Int 1 | none", "", ""},
    {"Int 10", "clamp Int 7 | Int 3", "", "self 3"},
    // A Long can write to an Int, ignores a constant refTo only in sums, and is compared and interpolated as a float.
    {"Long 0", "= Int -3", "", "self -3"},
    {"Long 4294967296", "+ Long 5", "Int 0", "refTo 5"},
    {"Long 4", "+ Long 5", "const Float 0", "self 9"},
    {"Long 4", "- Long 5", "const Float 0", ""},
    {"Long 16777217", "min Long 16777219", "", "self 16777216"},
    {"Long 9", "min Int 5", "Float 0", ""},
    {"Long 9", "min Int 5", "Int 0", "refTo 5"},
    {"Long 9", "clamp Byte 1 | Byte 5", "Float 0", "self 5"},
    {"Long 9", "lerp Float 10 | 0.5", "Float 0", "refTo 9.5"},
    {"Long -9223372036854775808", "/ Long -1", "Int 5", "refTo 0"},
    {"Float 1", "/ Float -0", "", ""},
    {"Float 3", "max Int 4", "", "self 4"},
    {"Float 3", "clamp Byte 5 | Byte 7", "", "self 5"},
    {"Bool true", "reverse", "", "self false"},
    {"String \"ab\"", "+ String \"cd\"", "", "self \"abcd\""},
    {"String \"ab\"", "+ String null", "String null", "refTo \"ab\""},
    // Vectors accept their own type, or a scalar for all components.
    {"Vector3 [1, 2, 3]", "+ Vector3 [1, 1, 1]", "Float 0", "self [2, 3, 4]"},
    {"Vector3 [1, 2, 3]", "+ Vector3 [1, 1, 1]", "const Vector3 [0, 0, 0]", ""},
    {"Vector3 [6, 6, 6]", "/ Vector3 [2, 0, 3]", "Vector3 [9, 9, 9]", "refTo [3, 9, 2]"},
    {"Vector3 [6, 6, 6]", "/ Float 0", "Vector3 [9, 9, 9]", "refTo [6, 6, 6]"},
    {"Vector2Int [7, -7]", "/ Float 0.5", "", "self [0, 0]"},
    {"Vector2Int [7, -7]", "/ Float 2.9", "", "self [3, -3]"},
    {"Vector3Int [7, -7, 1]", "/ Int -3", "", "self [-2, 2, 0]"},
    {"Vector2 [3, 4]", "/ Float 0.5", "", "self [6, 8]"},
    {"Vector2 [3, 4]", "* Int 3", "", "self [9, 12]"},
    {"Vector2 [3, 4]", "* Long 3", "", ""},
    {"Vector2 [3, 4]", "min Float 1", "", ""},
    {"Vector2 [3, 4]", "max Vector2 [5, 1]", "", "self [5, 4]"},
    {"Vector2Int [-2147483648, 5]", "reverse", "", "self [-2147483648, -5]"},
    {"Vector3 [5, -5, 0.5]", "clamp Float 0 | Float 1", "", "self [1, 0, 0.5]"},
    {"Vector3 [5, -5, 0.5]", "clamp Float 1 | Float 0", "", "self [0, 1, 1]"},
    {"Vector2Int [5, -5]", "clamp Float 0.5 | Float 2.5", "", "self [2, 0]"},
    {"Vector2 [0, 2]", "lerp Vector2 [1, 4] | 1.5", "", "self [1, 4]"},
    {"Vector2Int [0, 2]", "lerp Vector2Int [1, 4] | 1", "", ""},
    {"Quaternion [0, 0, 0, 1]", "+ Quaternion [0, 0, 0, 1]", "", "self [0, 0, 0, 2]"},
    {"Vector4 [1, 2, 3, 4]", "* Quaternion [2, 2, 2, 2]", "Vector4 []", "refTo [2, 4, 6, 8]"},
    {"Vector4 [1, 2, 3, 4]", "* Quaternion [2, 2, 2, 2]", "Quaternion []", "self [2, 4, 6, 8]"},
    {"Vector4 [1, 2, 3, 4]", "/ Quaternion [2, 2, 2, 2]", "", ""},
    {"Color [0.25, 0.5, 0.75, 1]", "reverse", "", "self [0.75, 0.5, 0.25, 0]"},
    {"Color [2, -1, 0.5, 3]", "clamp Float 0 | Float 1", "", "self [1, 0, 0.5, 1]"},
    // Lists: element by element, with conversions between numbers.
    {"IntList [1, -2, -2147483648]", "reverse", "", "self [-1, 2, -2147483648]"},
    {"ByteList [0, 200]", "reverse", "", "self [255, 55]"},
    {"BoolList [1, 0]", "reverse", "", "self [0, 1]"},
    {"IntList null", "reverse", "", ""},
    {"FloatList [-1, 0.5, 3]", "clamp Float 0 | Float 1", "", "self [0, 0.5, 1]"},
    {"FloatList [-1, 0.5, 3]", "clamp Float 1 | Float 0", "", "self [1, 1, 0]"},
    {"FloatList [-1, 0.5]", "clamp Float 0 | Float 1", "FloatList [0]", ""},
    {"FloatList [-1, 0.5]", "clamp Float 0 | Float 1", "Float 7", "self [0, 0.5]"},
    {"LongList [16777217]", "clamp Long 0 | Long 1099511627776", "", "self [16777216]"},
    {"Vector2List [[5, -5]]", "clamp Vector2List [[0, 0]] | Vector2List [[1, 1]]", "", "self [[1, 0]]"},
    {"Vector2List [[5, -5]]", "clamp Vector2 [0, 0] | Vector2 [1, 1]", "", ""},
    {"Vector2List [[5, -5]]", "clamp Vector2List [] | Vector2List [[1, 1]]", "", ""},
    {"IntList [0, 10]", "lerp IntList [10, 20] | 0.55", "", "self [5, 15]"},
    {"IntList [0, 10]", "lerp IntList [10, 20] | 2", "IntList [0, 0]", "refTo [10, 20]"},
    {"IntList [0, 10]", "lerp IntList [10, 20] | 2", "FloatList [0, 0]", ""},
    {"IntList [0, 10]", "lerp IntList [10] | 0.5", "", ""},
    {"IntList [7]", "add Int 7", "", "self [7, 7]"},
    {"ByteList []", "add Int 300", "", "self [44]"},
    {"FloatList []", "add Byte 200", "", "self [200]"},
    {"ColorList []", "add Vector4 [1, 2, 3, 4]", "", "self [[1, 2, 3, 4]]"},
    {"IntList []", "add Float 1", "", ""},
    {"IntList null", "add Int 7", "", ""},
    {"const IntList []", "add Int 7", "", ""},
    {"StringList [\"a\"]", "add String null", "", "self [\"a\", null]"},
    {"LongList [4294967301]", "item 0", "Int 0", "refTo 5"},
    {"FloatList [-2.7]", "item 0", "Int 0", "refTo -2"},
    {"FloatList [-2.7]", "item 0", "Byte 0", "refTo 254"},
    {"FloatList [-2.5]", "item 0", "const Float 0", "refTo -2.5"},
    {"QuaternionList [[1, 2, 3, 4]]", "item 0", "Vector4 []", "refTo [1, 2, 3, 4]"},
    {"IntList [1]", "item 1", "Int 9", ""},
    {"IntList [1]", "item -1", "Int 9", ""},
    // A curve is read at the time given.
    {"Curve {\"keys\": [[0, 5]]}", "lerp Curve {} | 1", "Float 0", "refTo 5"},
    {"Curve {\"keys\": [[0, 5]]}", "lerp Curve {} | 1", "Int 0", ""},
    {"CurveList [{\"keys\": [[0, 5]]}, null]", "lerp none | 1", "FloatList [1, 2]", "refTo [5, 2]"},
};

// Returns the type name and value of a variable string, normalized by ValueText.
std::string Normal(std::string_view kindOf, std::string_view value) {
    // The 6 is the length of "const ". It has to go first, or the search for a space below would
    // take "const" as the type name.
    if (kindOf.starts_with("const ")) kindOf.remove_prefix(6);
    // Only the type name is kept from the row and joined to the expected value, so "const Int 9"
    // and "2" give "Int 2". Parsing and printing the expectation like the real value makes spacing
    // irrelevant: a row may say [2, 3, 4] although ValueText prints lists without spaces.
    return ValueText(*MakeVariable(std::string(kindOf.substr(0, kindOf.find(' '))) + " " + std::string(value)));
}

}

TEST_CASE("Value operations write the expected result to the expected variable") {
    log::Capture silence;
    for (const Case& c : cases) {
        // All rows share the same checks, so doctest needs these captured texts to show which row
        // has failed.
        CAPTURE(c.self);
        CAPTURE(c.operation);
        auto self = MakeVariable(c.self), refTo = c.refTo.empty() ? nullptr : MakeVariable(c.refTo);
        // The texts are taken before Apply, which changes the variables in place.
        std::string selfBefore = ValueText(*self), refBefore = refTo ? ValueText(*refTo) : "";
        Apply(*self, c.operation, refTo.get());
        std::string_view result = c.result;
        // Both variables are compared in each row that has a refTo: the one named in the result
        // with its new value, the other with its earlier text. A write that goes to the wrong
        // variable, or to both, therefore fails too.
        CHECK_EQ(ValueText(*self), result.starts_with("self ") ? Normal(c.self, result.substr(5)) : selfBefore);
        if (refTo)
            CHECK_EQ(ValueText(*refTo), result.starts_with("refTo ") ? Normal(c.refTo, result.substr(6)) : refBefore);
    }
}

TEST_CASE("A scalar applies itself to each component of a vector") {
    auto vector = MakeVariable("Vector2Int [7, -9]");
    // Here the scalar is the receiver and the vector passed in is what changes. The Float divisor
    // is cut to 2 for an integer vector, so [7, -9] becomes [3, -4], truncated toward zero.
    MakeVariable("Float 2.9")->VarDev(*vector);
    MakeVariable("Long 4294967297")->VarAdd(*vector); // only the low 32 bits count
    // Division by zero leaves the vector as it was after the sum, [3 + 1, -4 + 1] = [4, -3].
    MakeVariable("Int 0")->VarDev(*vector);
    CHECK(VariableAs<VariableVector2Int>(vector.get())->mValue == Vector2Int{4, -3});
}

TEST_CASE("CompareTo orders numbers and strings and tests other values for equality") {
    struct {
        std::string a, b;
        // 1 and -1 stand for any result of that sign, while other numbers must match exactly. Byte
        // 3 against Int 5 must give the difference -2, and Long 4294967301 against 0 gives 5, the
        // low 32 bits of the difference.
        int order;
    } const rows[] = {
        {"Bool true", "Int 5", 0},
        {"Bool true", "Int 0", 1},
        {"Byte 3", "Int 5", -2},
        {"Int 3", "Float 3", 1},
        {"Long 4294967301", "Long 0", 5},
        {"Float 1", "Float 1.005", 0},
        {"Float 1", "Float 1.02", -1},
        {"Float 1.02", "Float 1", 1},
        {"Float \"nan\"", "Float 1", 1},
        {"String \"a\"", "String \"b\"", -1},
        {"String null", "String null", 1},
        {"Vector3 [1, 2, 3]", "Vector3 [1.005, 2, 3]", 0},
        {"Vector3 [1, 2, 3]", "Vector3 [1.02, 2, 3]", 1},
        {"Vector3 [1, 2, 3]", "Vector2 [1, 2]", 1},
        {"Vector2 [\"nan\", 2]", "Vector2 [1, 2]", 0},
        {"Color [\"nan\", 2]", "Color [1, 2]", 1},
        {"FloatList [1]", "FloatList [1.005]", 0},
        {"FloatList [1]", "FloatList [1, 2]", 1},
        {"FloatList []", "FloatList []", 0},
        {"FloatList null", "FloatList null", 1},
        {"ByteList [3, 200]", "ByteList [3, 10]", 190},
        {"ByteList [3, 10]", "ByteList [3, 200]", -190},
        {"LongList [4294967296]", "LongList [0]", 1},
        {"StringList [null]", "StringList [null]", 1},
        {"StringList [\"b\"]", "StringList [\"a\"]", 1},
        {"Curve {\"keys\": [[0, 1]]}", "Curve {\"keys\": [[0, 1], [1, 2]]}", 0},
        {"Curve {\"keys\": [[0, 1], [1, 2]]}", "Curve {\"keys\": [[0, 1]]}", 1},
        {"CurveList [{\"keys\": [[0, 1]]}]", "CurveList [{\"keys\": [[0, 1], [1, 2]]}]", 1},
    };
    for (auto& row : rows) {
        CAPTURE(row.a);
        CAPTURE(row.b);
        int order = MakeVariable(row.a)->CompareTo(MakeVariable(row.b).get());
        // Reduces the result to its sign only for rows that expect 1 or -1, so a type that returns
        // a larger difference still passes those rows.
        CHECK_EQ(row.order == -1 || row.order == 1 ? (order > 0) - (order < 0) : order, row.order);
    }
    CHECK_EQ(MakeVariable("Int 3")->CompareTo(nullptr), 1);
}

namespace {

// The operand types that each operation accepts, by class name. "self" is the variable's own type.
struct Accepted {
    // Several names separated by spaces share one row. "self" in a column then means the same type
    // as the variable, not any type of the row: a Vector2 does not accept a Vector3.
    const char* kinds;
    // An empty string means that no operand has an effect. The order of these members is the order
    // of the columns in the table below.
    const char *assign, *add, *divide, *minMax, *clamp, *lerp, *append;
};
const Accepted accepted[] = {
    {"Bool", "self", "", "", "", "", "", ""},
    {"Byte", "self", "self", "self", "Byte Int", "Byte Int", "self", ""},
    {"Int", "self", "self", "self", "Byte Int", "Byte Int", "Float", ""},
    {"Long", "Byte Int Long", "self", "self", "Byte Int Long", "Byte Int Long", "Float", ""},
    {"Float", "self", "self", "self", "Byte Int Float", "Byte Int Float", "self", ""},
    {"Vector2 Vector3 Color", "self", "self Byte Int Float", "self Byte Int Float", "self", "self Byte Int Float",
        "self", ""},
    {"Vector2Int Vector3Int", "self", "self Byte Int Float", "self Byte Int Float", "self", "self Byte Int Float", "",
        ""},
    {"Vector4 Quaternion", "self", "Vector4 Quaternion Byte Int Float", "self Byte Int Float", "self",
        "self Byte Int Float", "self", ""},
    {"String", "self", "self", "", "", "", "", ""},
    {"Curve", "self", "", "", "", "", "", ""},
    {"BoolList", "self", "", "", "", "", "", "Bool"},
    {"ByteList", "self", "", "", "", "Byte", "self", "Byte Int"},
    {"IntList", "self", "", "", "", "Int", "self", "Byte Int"},
    {"LongList", "self", "", "", "", "Long", "self", "Byte Int Long"},
    {"FloatList", "self", "", "", "", "Float", "self", "Byte Int Float"},
    {"Vector2List", "self", "", "", "", "self", "self", "Vector2"},
    {"Vector3List", "self", "", "", "", "self", "self", "Vector3"},
    {"Vector2IntList", "self", "", "", "", "self", "", "Vector2Int"},
    {"Vector3IntList", "self", "", "", "", "self", "", "Vector3Int"},
    {"Vector4List QuaternionList", "self", "", "", "", "self", "self", "Vector4 Quaternion"},
    {"ColorList", "self", "", "", "", "self", "self", "Color Vector4"},
    {"StringList", "self", "", "", "", "", "", "String"},
    {"CurveList", "self", "", "", "", "", "", "Curve"},
};
bool Lists(std::string_view names, std::string_view name) {
    // The added spaces make only whole names match, so "Int" is not found in "Vector2Int", nor
    // "Vector2" in "Vector2List".
    return (" " + std::string(names) + " ").find(" " + std::string(name) + " ") != std::string::npos;
}

// Values that differ enough for every operation to have an effect; those with `isOther` are larger.
std::string Sample(const std::string& name, bool isOther) {
    bool isList = name.ends_with("List");
    // A list is built from its element type, whose name is what remains without the four letters
    // of "List". "Vector3List" gives the element [3, 4, 7] and finally "Vector3List [[3, 4, 7]]".
    std::string single = isList ? name.substr(0, name.size() - 4) : name, digit = isOther ? "7" : "3", value = digit;
    if (single == "Bool") value = isOther ? "true" : "false";
    if (single == "String") value = "\"" + digit + "\"";
    if (single == "Curve") value = "{\"keys\": [[0, " + digit + "]]}";
    if (single.starts_with("Vector") || single == "Quaternion" || single == "Color") {
        // The digit follows the six letters of "Vector", so this reads 2 from both "Vector2" and
        // "Vector2Int". Quaternion and Color have four components.
        int size = single.starts_with("Vector") ? single[6] - '0' : 4;
        value = "[" + digit;
        for (int i = 1; i < size; ++i) value += ", " + std::to_string((isOther ? 7 : 3) + i * i);
        value += "]";
    }
    return name + " " + (isList ? "[" + value + "]" : value);
}

}

TEST_CASE("An operation has an effect exactly if it accepts the operand's type") {
    log::Capture silence;
    std::vector<std::string> names;
// AT_VARIABLE_KINDS applies the macro to each kind, so a kind added there joins this test by
// itself.
#define KIND(Name) names.push_back(#Name);
    AT_VARIABLE_KINDS(KIND)
#undef KIND
    std::erase_if(names, [](const std::string& name) { // these hold no plain values
        return name.starts_with("User") || name.starts_with("ScriptRef") || name.starts_with("Object") ||
            name == "Delegate";
    });
    int pairs = 0;
    for (const std::string& name : names)
        for (const std::string& otherName : names) {
            CAPTURE(name);
            CAPTURE(otherName);
            const Accepted* rule = nullptr;
            for (auto& one : accepted)
                if (Lists(one.kinds, name)) rule = &one;
            // Stops the test when a kind has no row, before rule is dereferenced. A new plain kind
            // needs a row in accepted and a higher count at the end.
            REQUIRE(rule);
            ++pairs;
            auto other = MakeVariable(Sample(otherName, true));
            std::string otherBefore = ValueText(*other);
            // Runs one operation on a fresh variable and on a constant twin, which must keep its
            // value, and tells whether the first one changed. Fresh variables matter because
            // EqualTo makes lists share their elements, so a later write through a reused self
            // could reach other.
            auto changes = [&](auto work) {
                auto self = MakeVariable(Sample(name, false)), constant = MakeVariable("const " + Sample(name, false));
                std::string before = ValueText(*self);
                work(*self);
                work(*constant);
                CHECK_EQ(ValueText(*constant), before);
                return ValueText(*self) != before;
            };
            auto takes = [&](const char* kinds) {
                return Lists(kinds, otherName) || (Lists(kinds, "self") && name == otherName);
            };
            CHECK_EQ(changes([&](Variable& self) { self.EqualTo(other.get()); }), takes(rule->assign));
            CHECK_EQ(changes([&](Variable& self) { self.AddTo(other.get(), nullptr); }), takes(rule->add));
            // Integers change as well, since 3 / 7 truncates to 0.
            CHECK_EQ(changes([&](Variable& self) { self.DevTo(other.get(), nullptr); }), takes(rule->divide));
            // Max is used for the minMax column because other is the larger sample; Min would keep
            // self and look like a refused type.
            CHECK_EQ(changes([&](Variable& self) { self.Max(other.get(), nullptr); }), takes(rule->minMax));
            // With the same variable as both bounds, an accepted value has to move to it, 3 to 7
            // for example.
            CHECK_EQ(
                changes([&](Variable& self) { self.Clamp(other.get(), other.get(), nullptr); }), takes(rule->clamp));
            CHECK_EQ(changes([&](Variable& self) { self.Lerp(other.get(), 0.5f, nullptr); }), takes(rule->lerp));
            CHECK_EQ(changes([&](Variable& self) { self.AddToList(other.get()); }), takes(rule->append));
            // One operand serves all the calls above, so it must come through them unchanged.
            CHECK_EQ(ValueText(*other), otherBefore);
        }
    // Guards against kinds dropping out unnoticed, through the macro or the filter above, which
    // would leave fewer pairs to check.
    CHECK_EQ(pairs, 28 * 28);
}

TEST_CASE("A reversed or interpolated quaternion stays normalized") {
    VariableQuaternion a = Quaternion::Euler(10, 20, 30), b = Quaternion::Euler(10, 80, 30), between;
    // The result goes to between, so a keeps its value for the checks that follow. Only the second
    // angle differs between a and b, and halfway from 20 to 80 is 50.
    a.Lerp(&b, 0.5f, &between);
    CHECK(Angle(between.mValue, Quaternion::Euler(10, 50, 30)) < 1);
    a.Slerp(&b, 0.25f, &between);
    CHECK(Angle(a.mValue, between.mValue) == doctest::Approx(Angle(a.mValue, b.mValue) / 4).epsilon(0.01));
    // Comes last because it changes a in place. The expected angles are each 180 greater: 10, 20
    // and 30 become 190, 200 and 210.
    a.Reverse();
    CHECK(Angle(a.mValue, Quaternion::Euler(190, 200, 210)) < 0.1f);
}

TEST_CASE("Lists are shared until they are copied") {
    // The steps of this test build on one another: a and b hold the same vector from EqualTo on,
    // while Copy gives copy its own, so their order matters.
    VariableIntList a{std::make_shared<std::vector<int>>(std::initializer_list<int>{1, 2})}, b, copy;
    VariableInt three = 3;
    b.EqualTo(&a);
    copy.Copy(a, false);
    b.AddToList(&three);
    CHECK_EQ(ValueText(a), "[1,2,3]");
    CHECK_EQ(ValueText(copy), "[1,2]");
    CHECK_EQ(a.IndexofList(&three), 2);
    // The target is also both operands, so the old elements must be read in full before they are
    // replaced. The check reads b, which shows that the shared vector was rewritten in place and
    // not exchanged for a new one.
    a.SetUnion(&a, &a); // with itself
    CHECK_EQ(ValueText(b), "[1,2,3,1,2,3]");
    // The target is also the second operand here. Removing one 1 and one 2 from [1, 2, 3, 1, 2, 3]
    // leaves [3, 1, 2, 3].
    copy.SetCull(&a, &copy); // removes one occurrence of each
    CHECK_EQ(ValueText(copy), "[3,1,2,3]");
    // Both operands are the same vector as the target, so each element finds its match and nothing
    // remains.
    a.SetCull(&a, &b);
    CHECK_EQ(ValueText(b), "[]");
    // Copies the pointer and not the elements, so the 3 added next also appears in mValueDef and
    // Reset cannot bring back the empty list.
    a.mValueDef = a.mValue;
    a.AddToList(&three);
    a.Reset(); // the authored list is the same object
    CHECK_EQ(ValueText(a), "[3]");
}
