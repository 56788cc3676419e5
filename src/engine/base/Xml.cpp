/*
 * Converts between XML and values whose layout a ValueType describes at run time. ReadXml parses a
 * copy of the text, insists on a single root element, and lets XmlReader walk the nodes and the
 * type together, storing straight into the target; a failed read may therefore leave it partly
 * filled. The innermost failure records the problem and its offset, and the callers add where it
 * happened as they return. WriteXml builds a document in the same shape and appends its text to
 * the output.
 */
#include "engine/base/Xml.h"

#include <pugixml.hpp>

namespace engine {

namespace {

class XmlReader {
public:
    // `text` is the buffer in which the document was parsed; error offsets are relative to it.
    XmlReader(const char* text, const LinkReference& link) : text(text), link(link) {}

    bool Read(const ValueType& type, void* value, pugi::xml_node node, size_t depth = 0) {
        // Plain values are still accepted at the limit, because they don't recurse.
        if (depth == MaxNesting && !IsPlain(type)) return Fail("nested too deeply", node);
        if (IsPlain(type)) {
            pugi::xml_attribute attribute = node.attribute("value");
            return attribute ? ReadAttribute(type, value, attribute) : Fail("expected the attribute \"value\"", node);
        }
        if (type.kind == ValueType::Record) return ReadRecord(type.fields(), value, node, depth);
        if (type.kind == ValueType::Map) return ReadMap(type, value, node, depth);

        // Each child node counts, whatever its name. The type may offer less room than asked for:
        // three nodes for two places fail before anything is read into them.
        size_t count = std::distance(node.begin(), node.end());
        auto elements = type.elements(value, count);
        if (count > elements.count) return Fail("too many values: at most " + std::to_string(elements.count), node);
        size_t i = 0;
        // `i` has already advanced when a read fails, so the error names element i - 1.
        for (pugi::xml_node item : node)
            if (!Read(*type.element, elements[i++], item, depth + 1)) return error.In(i - 1);
        type.Finish(value);
        return true;
    }

    FieldError error;
    size_t offset = 0; // where the error occurred

private:
    // Unknown names and unsaved fields are skipped without an error, and a field that the node
    // doesn't mention keeps its value. A plain field may be an attribute or a child element with a
    // "value" attribute; other fields must be child elements.
    bool ReadRecord(const FieldTable& table, void* owner, pugi::xml_node node, size_t depth) {
        size_t next = 0;
        for (pugi::xml_attribute attribute : node.attributes()) {
            const Field* field = table.Find(attribute.name(), next);
            if (!field || !field->IsSaved()) continue;
            if (!ReadAttribute(*field->type, field->In(owner), attribute)) return error.In(field->name);
        }

        for (pugi::xml_node child : node) {
            const Field* field = table.Find(child.name(), next);
            if (!field || !field->IsSaved()) continue;
            if (!Read(*field->type, field->In(owner), child, depth + 1)) return error.In(field->name);
        }
        return true;
    }

    bool ReadMap(const ValueType& type, void* map, pugi::xml_node node, size_t depth) {
        // Old entries go first, so the map ends up with just those of the text.
        type.clear(map);
        for (pugi::xml_node item : node) {
            pugi::xml_attribute name = item.attribute("key");
            if (!name) return Fail("expected the attribute \"key\"", item);
            MapKey key(*type.key);
            // No entry exists yet, so this error is passed on without the name of one.
            if (!ReadAttribute(*type.key, key.Get(), name)) return false;

            // A plain entry sits beside its key, as in <item key="a" value="5"/>; others have a
            // "value" child. If that child is missing, the null node has no attributes or
            // children, so a record stays as inserted.
            pugi::xml_node entry = IsPlain(*type.element) ? item : item.child("value");
            if (!Read(*type.element, type.insert(map, key.Get()), entry, depth + 1))
                return error.InEntry(*type.key, key.Get());
        }
        return true;
    }

    // The document is parsed in place, so attribute names point into the buffer, and subtracting
    // `text` gives the offset of the error.
    bool ReadAttribute(const ValueType& type, void* value, pugi::xml_attribute attribute) {
        if (!IsPlain(type)) return Fail("expected an element", attribute.name() - text);
        std::string problem = ReadPlain(type, attribute.value(), value, link);
        return problem.empty() || Fail(problem, attribute.name() - text);
    }

    bool Fail(const std::string& problem, pugi::xml_node node) { return Fail(problem, node.offset_debug()); }
    // The result is false in each case, so that callers can report and return in one expression.
    bool Fail(const std::string& problem, ptrdiff_t where) {
        error.problem = problem;
        offset = where;
        return false;
    }

    const char* text;
    const LinkReference& link;
};

void WriteXmlAttribute(const ValueType& type, const void* value, pugi::xml_node node, std::string_view name) {
    std::string text;
    WritePlain(type, value, text);
    // pugixml needs a zero-terminated name and copies it, so a temporary string is enough.
    node.append_attribute(std::string(name).c_str()) = text.c_str();
}

void WriteXmlElement(const ValueType& type, const void* value, pugi::xml_node node) {
    if (IsPlain(type)) return WriteXmlAttribute(type, value, node, "value");
    switch (type.kind) {
    case ValueType::Record:
        for (auto& field : type.fields().fields) {
            // What is left out here stays unchanged in the target when the result is read back.
            if (!field.IsSaved() || field.type->kind == ValueType::Reference) continue;
            if (IsPlain(*field.type)) WriteXmlAttribute(*field.type, field.In(value), node, field.name);
            else WriteXmlElement(*field.type, field.In(value), node.append_child(std::string(field.name).c_str()));
        }
        break;
    case ValueType::Map: {
        // The null key asks `next` for the first entry; after that, the key marks the position in
        // the map.
        const void *key = nullptr, *entry;
        while (type.next(value, key, entry)) {
            pugi::xml_node item = node.append_child("item");
            WriteXmlAttribute(*type.key, key, item, "key");
            // Must match the two forms that ReadMap expects.
            WriteXmlElement(*type.element, entry, IsPlain(*type.element) ? item : item.append_child("value"));
        }
        break;
    }
    default: {
        // The name "item" is free to change for lists, since Read ignores it, and ReadMap doesn't
        // check it either.
        auto elements = type.ElementsOf(value);
        for (size_t i = 0; i < elements.count; ++i)
            WriteXmlElement(*type.element, elements[i], node.append_child("item"));
    }
    }
}

}

std::string ReadXml(std::string_view text, const ValueType& type, void* target, const LinkReference& link) {
    // The parser decodes in place and overlooks a stray last character, so give it a copy with a line break added.
    std::string copy = std::string(text) + '\n';
    auto fail = [&](FieldError error, size_t offset) {
        TextPlace place;
        // Counts in the original text, because parsing changes the copy. Offsets agree, as the
        // copy differs only by the character added at its end.
        place.Pass(text.substr(0, offset));
        return error.Text(place.Text());
    };
    // Names and values are later used as zero-terminated strings, which a zero byte would cut
    // short.
    if (size_t zero = text.find('\0'); zero != text.npos) return fail({{}, "a zero byte"}, zero);

    pugi::xml_document document;
    // Keeps nodes outside the root, to reject them.
    constexpr unsigned flags = pugi::parse_default | pugi::parse_fragment;
    auto parsed = document.load_buffer_inplace(copy.data(), copy.size(), flags, pugi::encoding_utf8);
    if (!parsed) return fail({{}, parsed.description()}, parsed.offset);

    pugi::xml_node root = document.first_child();
    // Comments, the declaration and blank text yield no nodes under these flags, so they may
    // surround the root. Other text before it fails here, as does a document without any element.
    if (root.type() != pugi::node_element) return fail({{}, "expected an element"}, 0);
    if (pugi::xml_node other = root.next_sibling()) return fail({{}, "more than one element"}, text.size());

    XmlReader reader(copy.data(), link);
    if (reader.Read(type, target, root)) return {};
    return fail(reader.error, reader.offset);
}

void WriteXml(const ValueType& type, const void* value, std::string_view name, std::string& text) {
    pugi::xml_document document;
    WriteXmlElement(type, value, document.append_child(std::string(name).c_str()));

    struct Writer : pugi::xml_writer {
        std::string& text;
        explicit Writer(std::string& text) : text(text) {}
        // pugixml may deliver the output in several chunks, so each one is appended.
        void write(const void* data, size_t size) override { text.append(static_cast<const char*>(data), size); }
    } writer(text);
    document.save(writer, "    ", pugi::format_indent | pugi::format_no_declaration, pugi::encoding_utf8);
}

}
