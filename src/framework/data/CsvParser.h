#pragma once

#include "engine/base/OrderedMap.h"
#include "framework/data/TableItem.h"

#include <optional>

namespace morvane {

// Reads a comma-separated table: three lines of notes, the title line with the names of the columns, then the data.
//
//     CsvParser table;
//     if (!table.LoadTableString(text)) return false;
//     for (int line = table.GetTitleLine() + 1; line < table.GetLineCount(); ++line)
//         Add(table[line]["id"].Int(), table[line]["name"].String());
//
// A quoted cell may contain separators and line breaks, and a doubled quote in it stands for one quote. Lines without a
// separator are counted but not stored, so later lines move up. The parser owns all returned text, which is valid until
// the next load.
class CsvParser {
public:
    using TableItem = morvane::TableItem;

    struct TableLine {
        const CsvParser* m_pTable = nullptr;
        int m_iLineIdx = -1; // -1: no line; all cells are missing

        void SetLine(const CsvParser* table, int lineIdx) { *this = {table, lineIdx}; }
        TableItem operator[](int column) const { return m_pTable->GetString(m_iLineIdx, column); }
        TableItem operator[](std::string_view column) const { return m_pTable->GetString(m_iLineIdx, column); }
    };

    CsvParser() = default;
    CsvParser(const CsvParser&) = delete;

    // For a damaged table, logs the line, clears the parser and returns false.
    [[nodiscard]] bool LoadTableString(std::string_view text);
    void Clear();
    bool IsLoaded() const { return m_iMaxColumn > 0; }

    int GetLineCount() const { return m_iLineCount; }
    int GetMaxColumn() const { return m_iMaxColumn; } // the columns of the first line
    int GetTitleLine() const { return m_iTitleLine; }
    void SetTitleLine(int line) { m_iTitleLine = line; }
    int GetReadTitleColumn() const { return m_iTitleColumn; } // the key column for line lookups
    void SetReadTitleColumn(int column);

    // Searching is not supported: these return false or 0.
    bool FindPosByString(std::string_view /*text*/, int& /*line*/, int& /*row*/) const { return false; }
    int FindLineByString(std::string_view /*text*/) const { return 0; }
    int FindRowByString(std::string_view /*text*/) const { return 0; }

    // Missing lines, columns and cells read as empty strings.
    TableLine operator[](int line) const { return {this, line}; }
    TableLine operator[](std::string_view key) const; // the first line with that key
    std::string_view GetString(int line, int column) const { return GetItem(line, column).value_or(""); }
    std::string_view GetString(int line, std::string_view column) const;
    std::string_view GetString(std::string_view key, std::string_view column) const;
    std::optional<std::string_view> GetItem(int line, int column) const;
    int GetStringColumn(int line, std::string_view column) const; // -1 if not found

    // These return false for a missing cell (`value` is unchanged) or an invalid number (`value` becomes 0). Unsigned
    // types are parsed as signed: Byte and Word are then clamped, UInt and DWord keep the bits.
    bool Char(int line, int column, char16_t& value) const;
    bool Byte(int line, int column, uint8_t& value) const; // an invalid number leaves `value` unchanged
    bool Short(int line, int column, int16_t& value) const;
    bool Word(int line, int column, uint16_t& value) const;
    bool Int(int line, int column, int& value) const;
    bool UInt(int line, int column, uint32_t& value) const;
    bool Long(int line, int column, int64_t& value) const;
    bool DWord(int line, int column, uint64_t& value) const;
    bool Float(int line, int column, float& value) const;
    bool Double(int line, int column, double& value) const;

private:
    struct Cell {
        uint32_t start, length;
    };
    class Reader;

    int CountStored() const { return m_pItems.empty() ? 0 : static_cast<int>(m_pItems.size()) - 1; }
    int CountCells(int line) const;

    std::string m_pContent;
    std::vector<Cell> m_vCells;     // of all lines
    std::vector<uint32_t> m_pItems; // the index of each stored line's first cell, then the end
    OrderedMap<std::string_view, int> m_NameColumnIndex;
    mutable OrderedMap<std::string_view, int> m_LineOfKey; // built on first use
    int m_iLineCount = 0, m_iMaxColumn = 0;
    int m_iTitleLine = 0, m_iTitleColumn = 0;
};

}
