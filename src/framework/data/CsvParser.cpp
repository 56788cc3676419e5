/*
 * Splits CSV text into cells and answers lookups by line, column, title or key. LoadTableString
 * copies the text and pads it, and Reader then scans it in blocks of 64 bytes, storing each cell
 * as a start and a length within that copy. m_vCells holds the cells of the stored lines one after
 * another, and m_pItems holds where each line begins, with one more entry for the end. The typed
 * getters go through GetItem, which checks the range, so a line or column of -1 from a failed
 * lookup simply finds no cell.
 */
#include "framework/data/CsvParser.h"

#include "core/Logger.h"
#include "engine/base/Utf8.h"

#include <bit>

#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace morvane {

// One bit of a uint64_t stands for one byte of a block, so this can't grow without changing the
// mask type.
static constexpr size_t BlockSize = 64;

// Returns a bit for each separator, quote or line break in the block.
static uint64_t FindMarks(const char* block) {
    uint64_t marks = 0;
#ifdef __SSE2__
    for (size_t i = 0; i < BlockSize; i += 16) {
        __m128i part = _mm_loadu_si128(reinterpret_cast<const __m128i*>(block + i));
        auto are = [part](char c) { return _mm_cmpeq_epi8(part, _mm_set1_epi8(c)); };
        __m128i found = _mm_or_si128(_mm_or_si128(are(','), are('"')), _mm_or_si128(are('\n'), are('\r')));
        // Each part yields 16 bits, moved to its place in the block: a comma at offset 18 is bit 2
        // of the second part, and so bit 18.
        marks |= static_cast<uint64_t>(_mm_movemask_epi8(found)) << i;
    }
#else
    for (size_t i = 0; i < BlockSize; ++i) {
        char c = block[i];
        marks |= static_cast<uint64_t>(c == ',' || c == '"' || c == '\n' || c == '\r') << i;
    }
#endif
    return marks;
}

static bool IsBreak(char c) { return c == '\n' || c == '\r'; }

// Parses a table in one pass, jumping from one special character to the next. Quoted cells are unescaped in place.
class CsvParser::Reader {
public:
    // The size leaves out the padding, whose zeros match no mark. Thanks to the padding, reading a
    // whole block or the character after a mark stays inside the buffer.
    explicit Reader(CsvParser& table)
        : table(table), text(table.m_pContent.data()),
          size(static_cast<uint32_t>(table.m_pContent.size() - BlockSize)) {}

    bool Read() {
        for (uint32_t block = 0; block < size; block += BlockSize)
            for (uint64_t marks = FindMarks(text + block); marks; marks &= marks - 1) {
                uint32_t at = block + std::countr_zero(marks);
                // Passes over the second quote of a pair and the second character of a line break,
                // which were handled with the first.
                if (at < next) continue;
                if (text[at] == '"') TakeQuote(at);
                else if (!isQuoted) {
                    EndCell(at);
                    if (text[at] != ',' && !EndLine(at)) return false;
                }
            }
        return !isQuoted || Fail(quote, "has a quote that is never closed");
    }

private:
    void TakeQuote(uint32_t at) {
        ++quotes;
        // A doubled quote inside a quoted cell is a literal quote: the cell stays open, and the
        // pair adds one to the count.
        if (isQuoted && text[at + 1] == '"') next = at + 2;
        else {
            isQuoted = !isQuoted;
            quote = at;
        }
    }

    void EndCell(uint32_t at) {
        // Cells without quotes need no work and refer straight to the text.
        table.m_vCells.push_back(quotes == 0 ? Cell{start, at - start} : Unquote(start, at));
        start = at + 1;
        quotes = 0;
    }

    Cell Unquote(uint32_t from, uint32_t to) {
        // Two quotes at the ends are just the enclosing ones, so narrowing the range is enough:
        // "a,b" at 0 to 5 becomes start 1, length 3.
        if (quotes == 2 && text[from] == '"' && text[to - 1] == '"') return {from + 1, to - from - 2};

        // Otherwise the characters are moved left over the dropped quotes, which works in place
        // because kept never passes at. The cell "a""b" becomes a"b, with length 3.
        uint32_t kept = from;
        bool isInside = false;
        for (uint32_t at = from; at < to; ++at) {
            if (text[at] != '"') text[kept++] = text[at];
            else if (isInside && text[at + 1] == '"') text[kept++] = text[at++];
            else isInside = !isInside;
        }
        std::fill(text + kept, text + to, 0); // so that Fail does not count leftover line breaks
        return {from, kept - from};
    }

    bool EndLine(uint32_t at) {
        ++table.m_iLineCount;
        // Takes \r\n as one line break, by starting the next cell after both characters.
        if (IsBreak(text[at + 1])) start = next = at + 2;

        // The last entry of m_pItems is where the current line's cells begin.
        uint32_t first = table.m_pItems.back(), end = static_cast<uint32_t>(table.m_vCells.size());
        // CountCells gives 0 until the title line is stored, so that line and those before it can
        // have any width.
        int count = static_cast<int>(end - first), titles = table.CountCells(table.m_iTitleLine);
        // A line with a single cell, such as a blank one, is dropped again. Line indices therefore
        // count stored lines, not lines of the file.
        if (count == 1) table.m_vCells.pop_back();
        else table.m_pItems.push_back(end);
        // Longer lines are accepted; a line with fewer cells than titles fails the whole table.
        if (count == 1 || count >= titles) return true;
        return Fail(table.m_vCells[first].start,
            "has only " + std::to_string(count) + " of " + std::to_string(titles) + " cells");
    }

    bool Fail(uint32_t at, const std::string& what) {
        int line = 1;
        // Counts \r\n once, at its \n. The result is a line of the file, unlike the stored line
        // indices.
        for (uint32_t i = 0; i < at; ++i) line += text[i] == '\n' || (text[i] == '\r' && text[i + 1] != '\n');
        Logger::Error("line " + std::to_string(line) + " of a table " + what);
        return false;
    }

    CsvParser& table;
    char* text;
    const uint32_t size;
    uint32_t start = 0;  // where the current cell starts
    uint32_t next = 0;   // marks before this position are already handled
    uint32_t quotes = 0; // the quotes seen in the current cell
    uint32_t quote = 0;  // the position of the last opening or closing quote
    bool isQuoted = false;
};

bool CsvParser::LoadTableString(std::string_view text) {
    Clear();
    m_pContent.reserve(text.size() + 1 + BlockSize);
    m_pContent.assign(text);
    // A final line break lets the last line end in the same way as the others.
    if (!text.empty() && !IsBreak(m_pContent.back())) m_pContent += '\n';
    m_pContent.append(BlockSize, 0); // padding, so that the last block is complete

    m_pItems.push_back(0);
    if (!Reader(*this).Read()) {
        Clear();
        return false;
    }
    // With the title line at index 3, at least four lines must be stored.
    if (CountStored() <= m_iTitleLine) {
        Logger::Error("a table ends before its title line");
        return false;
    }

    m_iMaxColumn = CountCells(0);
    // The first line sets the table's width, so titles beyond it get no name. If a title occurs
    // twice, the later column wins.
    for (int column = 0; column < std::min(m_iMaxColumn, CountCells(m_iTitleLine)); ++column) {
        std::string_view name = GetString(m_iTitleLine, column);
        if (!name.empty()) m_NameColumnIndex[name] = column;
    }
    return true;
}

// Leaves m_pContent alone, so this does not cut off views that GetItem has returned.
void CsvParser::Clear() {
    m_vCells.clear();
    m_pItems.clear();
    m_NameColumnIndex.Clear();
    m_LineOfKey.Clear();
    m_iLineCount = m_iMaxColumn = m_iTitleColumn = 0;
    // Loading calls this first, so the titles are then expected in the fourth stored line.
    m_iTitleLine = 3;
}

void CsvParser::SetReadTitleColumn(int column) {
    m_iTitleColumn = column;
    // The index was built from the old column; the next lookup by key builds it again.
    m_LineOfKey.Clear();
}

int CsvParser::CountCells(int line) const {
    if (line < 0 || line + 1 >= static_cast<int>(m_pItems.size())) return 0;
    return static_cast<int>(m_pItems[line + 1] - m_pItems[line]);
}

// A missing cell gives no value, while an empty cell gives an empty view.
std::optional<std::string_view> CsvParser::GetItem(int line, int column) const {
    if (column < 0 || column >= CountCells(line)) return {};
    Cell cell = m_vCells[m_pItems[line] + column];
    return std::string_view(m_pContent).substr(cell.start, cell.length);
}

int CsvParser::GetStringColumn(int line, std::string_view column) const {
    const int* found = line < 0 ? nullptr : m_NameColumnIndex.Find(column);
    return found ? *found : -1;
}

std::string_view CsvParser::GetString(int line, std::string_view column) const {
    return GetString(line, GetStringColumn(line, column));
}

std::string_view CsvParser::GetString(std::string_view key, std::string_view column) const {
    // An unknown key gives line -1, for which GetStringColumn returns -1 as well.
    return GetString((*this)[key].m_iLineIdx, column);
}

CsvParser::TableLine CsvParser::operator[](std::string_view key) const {
    // The index is built at the first lookup, although the method is const, so that lookup must
    // not run on two threads at once. It covers every stored line, including the title line.
    if (m_LineOfKey.IsEmpty())
        for (int line = 0; line < CountStored(); ++line)
            if (auto cell = GetItem(line, m_iTitleColumn)) m_LineOfKey.Add(*cell, line);

    const int* found = m_LineOfKey.Find(key);
    return {this, found ? *found : -1};
}

// ---- Cells as numbers

template<class Read, class T> static bool ReadCell(std::optional<std::string_view> cell, T& value) {
    if (!cell) return false;

    auto number = ParseNumber<Read>(*cell);
    // Small unsigned types are limited to their range instead of wrapping: for a uint8_t, 300
    // becomes 255 and -5 becomes 0.
    constexpr bool isClamped = std::is_unsigned_v<T> && sizeof(T) < sizeof(int);
    if constexpr (isClamped) value = std::clamp<int>(number.value_or(0), 0, std::numeric_limits<T>::max());
    else value = static_cast<T>(number.value_or(0));
    return number.has_value();
}

bool CsvParser::Char(int line, int column, char16_t& value) const {
    auto cell = GetItem(line, column);
    if (!cell) return false;

    // TakeCharacter removes what it reads from this local view, so an empty rest means that the
    // cell held exactly one character.
    char32_t character = cell->empty() ? 0 : TakeCharacter(*cell);
    // A character above 0xFFFF does not fit into one char16_t, and so counts as a failure.
    bool isOne = character != 0 && character <= 0xFFFF && cell->empty();
    value = isOne ? static_cast<char16_t>(character) : 0;
    return isOne;
}

// Parses into a local first, so unlike the other number getters it keeps the old value when the
// cell is not a number.
bool CsvParser::Byte(int line, int column, uint8_t& value) const {
    uint8_t number;
    bool isNumber = ReadCell<int>(GetItem(line, column), number);
    if (isNumber) value = number;
    return isNumber;
}

bool CsvParser::Short(int line, int column, int16_t& value) const {
    return ReadCell<int16_t>(GetItem(line, column), value);
}
bool CsvParser::Word(int line, int column, uint16_t& value) const {
    return ReadCell<int16_t>(GetItem(line, column), value);
}
bool CsvParser::Int(int line, int column, int& value) const { return ReadCell<int>(GetItem(line, column), value); }
// Parsed as signed and then cast, so a cell of -1 becomes 4294967295.
bool CsvParser::UInt(int line, int column, uint32_t& value) const {
    return ReadCell<int>(GetItem(line, column), value);
}
bool CsvParser::Long(int line, int column, int64_t& value) const {
    return ReadCell<int64_t>(GetItem(line, column), value);
}
// Wraps negative cells like UInt, but at 64 bits.
bool CsvParser::DWord(int line, int column, uint64_t& value) const {
    return ReadCell<int64_t>(GetItem(line, column), value);
}
bool CsvParser::Float(int line, int column, float& value) const {
    return ReadCell<float>(GetItem(line, column), value);
}
bool CsvParser::Double(int line, int column, double& value) const {
    return ReadCell<double>(GetItem(line, column), value);
}

}
