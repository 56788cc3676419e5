/*
 * Looks up how many integers a record has, and how many of them a query must give, in one table
 * keyed by id.
 */
#include "ai/AIUtil.h"

#include "engine/base/OrderedMap.h"

namespace morvane::AIUtil {

namespace {

struct ArgvCounts {
    int all = 0, required = 0;
};

engine::OrderedMap<int, ArgvCounts> MakeCountTable() {
    struct Row {
        int all, required;
        std::vector<int> ids;
    };
    // Each row joins the ids that share both counts: {2, 1, {3, ...}} gives id 3 two integers, one
    // of them required. An id belongs in a single row, and its required count is at most the full
    // one.
    const Row rows[] = {
        {1, 0, {5, 6, 10, 13, 30, 31, 40, 51}},
        {1, 1, {12, 5000, 5007, 5008}},
        {2, 0, {4, 57, 300, 5010, 5011}},
        {2, 1, {3, 14, 15, 32, 50, 201, 402, 403, 404, 5002, 5014, 5016}},
        {2, 2, {5001, 5005, 5006, 5009}},
        {3, 0, {1, 301, 302, 321}},
        {3, 2, {2, 9, 55, 416, 5015}},
        {3, 3, {54, 411, 412, 5003, 5004, 5012}},
        {4, 0, {52, 58}},
        {4, 2, {417, 422, 423}},
        {4, 3, {59, 315, 316}},
        {4, 4, {107, 408}},
        {5, 0, {111, 320, 322}},
        {5, 2, {102}},
        {5, 3, {426}},
        {5, 4, {110, 313, 413, 421}},
        {5, 5, {319, 407}},
        {6, 0, {53, 112, 400, 401, 424}},
        {6, 2, {415}},
        {6, 5, {56, 427}},
        {6, 6, {409, 410}},
        {7, 0, {100, 101, 103, 104}},
        {7, 6, {418, 419, 425}},
        {8, 0, {105, 106, 108, 109, 202, 5013}},
        {8, 4, {405, 406}},
        {8, 8, {420}},
        {9, 0, {200, 203}},
        {10, 0, {414}},
        {15, 0, {310}},
        {16, 0, {312, 314}},
        {17, 0, {317, 318}},
        {18, 0, {311}},
    };

    engine::OrderedMap<int, ArgvCounts> table;
    for (const Row& row : rows)
        for (int id : row.ids) table.Add(id, {row.all, row.required});
    return table;
}

}

int GetTypeArgvCount(int type, bool bMustReq) {
    // Built on the first call and kept for later ones. An id without a row, such as 7, is no error
    // and counts 0.
    static const auto table = MakeCountTable();
    const ArgvCounts* counts = table.Find(type);
    if (!counts) return 0;
    return bMustReq ? counts->required : counts->all;
}

}
