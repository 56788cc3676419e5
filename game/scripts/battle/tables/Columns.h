#pragma once

#include <vector>

namespace morvane {

// Fills a list with one field of each row. The game's tables have rows where the battle wants parallel lists.
template<class Value, class Row, class Field>
void TakeColumn(std::vector<Value>& column, const std::vector<Row>& rows, Field Row::*field) {
    column.clear();
    for (const Row& row : rows) column.push_back(static_cast<Value>(row.*field));
}

}
