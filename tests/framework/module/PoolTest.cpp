/*
 * Checks which records the pools hand out again after a release, and that a singleton is
 * constructed once under concurrent first calls. Cycle numbers six records, releases them in order
 * and reads the numbers back, which shows both capacity and order of reuse.
 */
#include "framework/module/ObjectPool.h"
#include "framework/module/Singleton.h"

#include <doctest/doctest.h>
#include <thread>

using namespace morvane;

namespace {
struct Record {
    int number = 0;
};
struct Lonely : Singleton<Lonely> {
    static inline std::atomic<int> made = 0;
    Lonely() {
        // Keeps the constructor busy long enough for the other threads to arrive while the
        // instance is still being made.
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        ++made;
    }
};

// Releases records 1 to 6 and lists the ones that Get returns; 0 stands for a new record.
template<class P> std::vector<int> Cycle(P&& pool) {
    std::vector<Record*> records;
    for (int i = 1; i <= 6; ++i) {
        records.push_back(pool.Get());
        records.back()->number = i;
    }
    for (Record* record : records) pool.Release(record);
    std::vector<int> numbers;
    // The reference overwrites the old pointer, so the loop below deletes the records just
    // obtained, not the ones given back.
    for (Record*& record : records) {
        record = pool.Get();
        numbers.push_back(record->number);
    }
    for (Record* record : records) delete record;
    return numbers;
}
}

TEST_CASE("pools: keep their capacity and their order of reuse") {
    using Numbers = std::vector<int>;
    // With room for four, records 5 and 6 are discarded. The stack returns the last one kept
    // first, so 4 leads and two new records follow.
    CHECK(Cycle(ObjectStackPool<Record>(4, EPoolType::Discard)) == Numbers{4, 3, 2, 1, 0, 0});
    CHECK(Cycle(ObjectStackPool<Record>(4, EPoolType::GrowUp)) == Numbers{6, 5, 4, 3, 2, 1});
    // This pool is a queue: the record released first comes back first.
    CHECK(Cycle(ObjectPool<Record>(4, EPoolType::Discard)) == Numbers{1, 2, 3, 4, 0, 0});
    CHECK(Cycle(ObjectPool<Record>(4, EPoolType::GrowUp)) == Numbers{1, 2, 3, 4, 5, 6});
}

TEST_CASE("pools: a record released twice is held once") {
    ObjectPool<Record> pool(4, EPoolType::Discard);
    ObjectSetPool<Record> set(4, EPoolType::Discard);
    Record *a = pool.Get(), *b = set.Get();
    pool.Release(a, true);
    pool.Release(a, true);
    set.Release(b);
    set.Release(b);
    Record *a1 = pool.Get(), *a2 = pool.Get(), *b1 = set.Get(), *b2 = set.Get();
    // If a record were held twice, two calls of Get would return the same pointer and the loop
    // below would delete it twice.
    CHECK((a1 == a && a2 != a && b1 == b && b2 != b));
    for (Record* record : {a1, a2, b1, b2}) delete record;
}

TEST_CASE("singletons: concurrent first calls get the same instance") {
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i) threads.emplace_back([] { Lonely::getInstance(); });
    for (auto& thread : threads) thread.join();
    CHECK(Lonely::made == 1);
}
