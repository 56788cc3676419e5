/*
 * Holds SortUtility's quicksort to the exact order of a plain recursive one, including the order
 * of equal elements, which a mere sortedness check would miss. Cards and Text turn text into cards
 * and back, so whole orders compare as strings. Fixed rows and seeded random lists are matched
 * with known or reference orders; the later cases cover direction, ranges, pointers and long
 * sorted input.
 */
#include "core/SortUtility.h"

#include <algorithm>
#include <doctest/doctest.h>
#include <memory>
#include <random>
#include <string>

using namespace morvane;

namespace {
struct Card {
    int rank;
    char suit;
    int CompareTo(int type, const Card& other) const { return type == 0 ? rank - other.rank : suit - other.suit; }
};

std::vector<Card> Cards(std::string_view text) { // "2a 1b"
    std::vector<Card> cards;
    // Three characters make a card, so ranks written this way are single digits, and the last card
    // needs no space after it.
    for (size_t i = 0; i < text.size(); i += 3) cards.push_back({text[i] - '0', text[i + 1]});
    return cards;
}
std::string Text(const std::vector<Card>& cards) {
    std::string text;
    for (auto& card : cards) text += (text.empty() ? "" : " ") + std::to_string(card.rank) + card.suit;
    return text;
}

// The plain recursive algorithm, as a reference.
void SortPlainly(std::vector<Card>& cards, int low, int end) {
    if (end <= low) return;
    int left = low - 1, right = end;
    // A pair is swapped only if it is out of order. The loop below would also swap equal ones: for
    // "1a 1b" both scans stop at 0, and the pivot then moves to the front.
    if (end - low == 1) {
        if (cards[low].rank > cards[end].rank) std::swap(cards[low], cards[end]);
        return;
    }
    int pivot = cards[end].rank;
    // Both scans stop at ranks equal to the pivot, which decides where equal cards go. "2a 1b 2c
    // 1d 2e 1f" with pivot 1f first swaps 2a and 1d, then puts 1f at index 1.
    for (;;) {
        while (left < end)
            if (cards[++left].rank >= pivot) break;
        while (right > low)
            if (cards[--right].rank <= pivot) break;
        if (left >= right) break;
        std::swap(cards[left], cards[right]);
    }
    std::swap(cards[left], cards[end]);
    SortPlainly(cards, low, left - 1);
    SortPlainly(cards, left + 1, end);
}
}

TEST_CASE("equal elements end in the same order as in the reference sort") {
    struct Row {
        const char *given, *up;
    };
    for (auto [given, up] : {Row{"2a 1b 2c 1d 2e 1f", "1d 1f 1b 2e 2c 2a"},
             {"3a 1b 3c 2d 3e 1f 2g", "1f 1b 2d 2g 3a 3c 3e"}, {"1a 1b", "1a 1b"}, {"7a", "7a"}}) {
        auto cards = Cards(given);
        SortUtility::QuickSortUp(cards, 0);
        CHECK(Text(cards) == up);
    }
    std::mt19937 random(6);
    for (int i = 0; i < 20000; ++i) {
        std::vector<Card> cards(random() % 40);
        int ranks = random() % 40 + 1;
        for (auto& card : cards) card = {static_cast<int>(random() % ranks), static_cast<char>('a' + random() % 26)};
        auto plain = cards;
        SortPlainly(plain, 0, static_cast<int>(plain.size()) - 1);
        SortUtility::QuickSortUp(cards, 0);
        REQUIRE(Text(cards) == Text(plain));
    }
}

TEST_CASE("sorting by key and direction and range") {
    auto cards = Cards("3c 1b 2a");
    SortUtility::QuickSortDown(cards, 0);
    CHECK(Text(cards) == "3c 2a 1b");
    SortUtility::QuickSortUp(cards, 1);
    CHECK(Text(cards) == "2a 1b 3c");
    SortUtility::QuickSortDown(cards, 1, 1);
    CHECK(Text(cards) == "2a 3c 1b");
    // A start below 0 leaves the list as it was, though its cards are out of order.
    SortUtility::QuickSortUp(cards, 0, -2, 2);
    CHECK(Text(cards) == "2a 3c 1b");

    for (auto tooShort : {std::vector<Card>(), Cards("1a"), Cards("1a 2b")}) {
        std::string before = Text(tooShort);
        SortUtility::QuickSortUp(tooShort, 0, 0, 5);
        CHECK(Text(tooShort) == before);
    }

    std::vector<std::unique_ptr<Card>> hand;
    for (auto& card : cards) hand.push_back(std::make_unique<Card>(card));
    SortUtility::QuickSortUp(hand, 0);
    CHECK(hand[0]->rank == 1);
}

// With the last element as pivot, sorted input loses one element per call, so SortPlainly's way
// would nest 200000 calls deep and compare about 20 billion times.
TEST_CASE("a long list in order neither overflows the stack nor takes long") {
    std::vector<int> numbers(200000);
    for (int i = 0; i < 200000; ++i) numbers[i] = i;
    SortUtility::QuickSort(numbers, [](int a, int b) { return a - b; });
    CHECK(std::ranges::is_sorted(numbers));
    std::ranges::reverse(numbers.begin(), numbers.begin() + 5000);
    SortUtility::QuickSort(
        numbers, [](int a, int b) { return a - b; }, 0, 4999);
    CHECK(std::ranges::is_sorted(numbers));
}
