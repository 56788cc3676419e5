/*
 * Converts values to and from bytes by following their type descriptions. Records walk their
 * fields, and lists and optionals their elements, recursing until a plain value is reached.
 * Reading knows two forms, which differ in field order and in the signedness of enums and counts;
 * writing produces only the Container form. No field names are stored, so reader and writer must
 * agree on order and widths.
 */
#include "actionevent/RecordBytes.h"

#include "actionevent/ActionStatePropertyData.h"
#include "actionevent/SpawnSplineData.h"
#include "core/Logger.h"

namespace morvane {

using V = ValueType;

// Calls `visit` for the fields that this form has, in its order.
template<class Visit> static void ForEachField(const FieldTable& table, RecordForm form, Visit visit) {
    const Field *first = table.fields.data(), *own = first + table.inherited, *end = first + table.fields.size();
    auto pass = [&](const Field* field, const Field* last, int leftOut) {
        for (; field < last; ++field)
            if (!(field->marks & leftOut)) visit(*field);
    };

    // With two inherited fields and three own ones, the Event form visits 0, 1, 2, 3, 4 and the
    // other form 2, 3, 4, 0, 1.
    if (form == RecordForm::Event) return pass(first, end, IsUnsaved);
    pass(own, end, IsUnsaved | IsOutsideContainers);
    pass(first, own, IsUnsaved | IsOutsideContainers);
}

template<class T> static void Store(void* value, T number) { std::memcpy(value, &number, sizeof number); }

// Integers and reals alike move as raw bits: a float arrives as the uint32 with the same four
// bytes, without conversion.
static void ReadNumberBytes(BinaryUtil& reader, uint32_t size, void* value) {
    if (size == 4) Store(value, reader.ToUint32());
    else if (size == 2) Store(value, reader.ToUshort());
    else Store(value, reader.ToByte());
}

static void ReadEnumBytes(BinaryUtil& reader, RecordForm form, uint32_t size, void* value) {
    // Enums take two bytes whatever their size in memory. For a four-byte enum, 0xFFFF becomes -1
    // in the Event form and 65535 in the other.
    int32_t number = form == RecordForm::Event ? reader.ToShort() : reader.ToUshort();
    if (size == 4) Store(value, number);
    else Store(value, static_cast<uint8_t>(number));
}

static void ReadListBytes(BinaryUtil& reader, RecordForm form, const V& type, void* list) {
    int count = form == RecordForm::Event ? reader.ToUshort() : reader.ToShort();
    if (count <= 0) return;

    int ready = 0;
    V::Elements elements = type.elements(list, 0);
    for (int i = 0; i < count && !reader.IsShort(); ++i) {
        // For a count of 1000 the list grows to 64, 128, 256, 512 and then 1000. `elements` is
        // fetched anew each time, as growing may move the storage.
        if (i == ready) { // a long list grows as it is read, since its count is untrusted
            ready = std::min(count, std::max(64, 2 * ready));
            elements = type.elements(list, ready);
        }
        ReadBytes(reader, form, *type.element, elements[i]);
        // Input that ends within an element cuts the list back to the `i` complete ones, dropping
        // the unused room as well.
        if (reader.IsShort()) type.elements(list, i);
    }
    type.Finish(list);
}

void ReadBytes(BinaryUtil& reader, RecordForm form, const FieldTable& fields, void* record) {
    ForEachField(fields, form, [&](const Field& field) { ReadBytes(reader, form, *field.type, field.In(record)); });
}

void ReadBytes(BinaryUtil& reader, RecordForm form, const V& type, void* value) {
    switch (type.kind) {
    case V::Bool: *static_cast<bool*>(value) = reader.ToBool(); break;
    case V::Int:
    case V::Real: ReadNumberBytes(reader, type.size, value); break;
    case V::Enum: ReadEnumBytes(reader, form, type.size, value); break;
    case V::Text: *static_cast<std::string*>(value) = reader.ToString(); break;
    case V::Shared: *static_cast<SharedCurve*>(value) = reader.ToCurve(); break;
    case V::List: ReadListBytes(reader, form, type, value); break;
    case V::Optional: { // an element of a list, or a list that is unset when empty
        void* held = type.elements(value, 1).first;
        ReadBytes(reader, form, *type.element, held);
        if (type.element->kind == V::List && type.element->ElementsOf(held).count == 0) type.elements(value, 0);
        break;
    }
    // Two record types read themselves in the Event form; in the other form they go by their field
    // tables like the rest.
    case V::Record:
        if (form == RecordForm::Event && IsRecordOf<ActionStatePropertyData>(type))
            static_cast<ActionStatePropertyData*>(value)->Read(reader);
        else if (form == RecordForm::Event && IsRecordOf<SpawnSplineData>(type))
            static_cast<SpawnSplineData*>(value)->Read(reader);
        else ReadBytes(reader, form, type.fields(), value);
        break;
    default: assert(!"a field of this kind has no such form");
    }
}

static void WriteListBytes(BinaryUtil& writer, const V& type, const void* list) {
    V::Elements elements = type.ElementsOf(list);
    std::vector<const void*> present; // null elements have no binary form
    // Nulls are dropped before the count is written, because the count must equal the number of
    // elements that follow.
    for (size_t i = 0; i < elements.count; ++i)
        if (type.element->kind != V::Optional || type.element->ElementsOf(elements[i]).count)
            present.push_back(elements[i]);
    // The count is a signed short: 40000 would be read back as -25536, which ReadListBytes takes
    // for an empty list.
    if (present.size() > INT16_MAX) {
        Logger::Error("a list of " + std::to_string(present.size()) + " values does not fit into a record and was cut");
        present.resize(INT16_MAX);
    }

    writer.WriteShort(static_cast<int16_t>(present.size()));
    for (const void* element : present) WriteBytes(writer, *type.element, element);
}

void WriteBytes(BinaryUtil& writer, const V& type, const void* value) {
    switch (type.kind) {
    case V::Bool:
    case V::Int:
    case V::Real: writer.WriteBuffer({static_cast<const char*>(value), type.size}); break;
    case V::Enum: {
        uint16_t number = 0;
        // Only the low two bytes are kept; a one-byte enum leaves the upper byte zero.
        std::memcpy(&number, value, std::min(type.size, 2u));
        writer.WriteUshort(number);
        break;
    }
    case V::Text: writer.WriteString(*static_cast<const std::string*>(value)); break;
    case V::Shared: writer.WriteCurve(static_cast<const SharedCurve*>(value)->get()); break;
    case V::List: WriteListBytes(writer, type, value); break;
    case V::Optional: {
        V::Elements held = type.ElementsOf(value);
        // An unset list is written as a count of zero, which ReadBytes turns back into an unset
        // one. Null list elements do not get here, since WriteListBytes has removed them.
        if (held.count) WriteBytes(writer, *type.element, held.first);
        else writer.WriteShort(0); // an unset list
        break;
    }
    case V::Record:
        ForEachField(type.fields(), RecordForm::Container,
            [&](const Field& field) { WriteBytes(writer, *field.type, field.In(value)); });
        break;
    default: assert(!"a field of this kind has no such form");
    }
}

}
