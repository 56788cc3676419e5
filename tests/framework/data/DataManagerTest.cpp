/*
 * Checks how a data manager loads the tables listed in a config. Tables overrides the manager's
 * hooks to append a word for each call, so one string shows the order of parsing, mapping and
 * completion. TableContent writes the assets, starts the loader and registers the manager; a test
 * then calls Init and runs frames until loading is done. Progress and completion depend on
 * m_nLoadCnt, which the parser or the test itself raises. Bundle reference counts show what is
 * still held afterwards.
 */
#include "framework/data/ADataManager.h"

#include "Loader.h"

namespace morvane {

namespace {
// Joins the names of all data lines, which are those after the title line, so that a test can tell
// which file a table came from.
class ItemTable : public Data_Base {
    TYPE(ItemTable, Data_Base)
public:
    std::string names;
    bool LoadData(const std::string& text, CsvParser& parser) override {
        if (!parser.LoadTableString(text)) return false;
        for (int line = parser.GetTitleLine() + 1; line < parser.GetLineCount(); ++line)
            names += parser[line]["name"].String();
        return true;
    }
};
REGISTER(ItemTable)
class HeroTable : public ItemTable {
    // Adds nothing but its own type, under which GetCsv finds it separately from ItemTable.
    TYPE(HeroTable, ItemTable)
};
REGISTER(HeroTable)

class Tables : public ADataManager {
    TYPE(Tables, ADataManager)
public:
    std::string calls;
    // If set, parsing does not count a table as loaded, and the test has to do so.
    bool countsLater = false;
    // The id of the table whose parsing throws. 0 means none, as the entry with id 0 is skipped
    // before it gets here.
    int damaged = 0;
    using ADataManager::CheckLoaded;
    using ADataManager::m_nLoadCnt;

protected:
    void OnAwake() override { calls += "awake "; }
    std::unique_ptr<Data_Base> Parser(CsvParser& parser, int index, TextAsset* asset, EDataType type) override {
        calls += std::to_string(index) + " ";
        // Counted before anything can fail, so that a table which throws or returns null does not
        // hold up completion.
        if (!countsLater) ++m_nLoadCnt;
        // "x" is no number, so this throws.
        if (index == damaged) TableItem("x").IntArray();
        // The entry with id 3 has no asset and ends here, counted but without a table.
        if (type != EDataType::Csv || !asset) return nullptr;
        // Ids 1 and 2 share a class, while 12 gets its own.
        std::unique_ptr<ItemTable> table(index < 10 ? Create<ItemTable>() : Create<HeroTable>());
        table->LoadData(asset->text, parser);
        return table;
    }
    void Mapping() override { calls += "mapping "; }
    void OnParserOver() override { calls += "over "; }
};
REGISTER(Tables)

struct TableContent : Loader {
    // The argument is pasted into the config's JSON as the list of common assets, so its strings
    // need their quotes.
    explicit TableContent(const std::string& common = "") {
        for (std::string name : {"sword", "shield", "hero"})
            Write("Assets/Tables/" + name + ".csv", "notes,\nnotes,\nnotes,\nid,name\n1," + name + "\n");
        Write("Assets/Common/Sky.txt", "blue");
        Write("Assets/Config/Csv.asset", R"({"type": "ACsvConfig", "CommonAssets": [)" + common + R"(], "Assets": [
            {"nHash": 1, "type": 2, "Asset": "asset:Assets/Tables/sword.csv"},
            {"nHash": 2, "type": 2, "Asset": "asset:Assets/Tables/shield.csv"},
            {"nHash": 0, "Asset": "asset:Assets/Tables/shield.csv"},
            {"nHash": 3, "type": 3},
            {"nHash": 12, "type": 2, "Asset": "asset:Assets/Tables/hero.csv"}]})");
        Start(true);
        manager = ModuleManager::mainFramework()->RegisterModule<Tables>();
        // The callback is static and captures this fixture, so each new fixture has to replace it.
        ADataManager::OnLoaded = [this] { manager->calls += "loaded "; };
    }
    // Counts the bundles that are still referenced, not all known ones.
    int BundleCount() {
        int count = 0;
        for (auto& [name, bundle] : files->AssetBundles()) count += bundle->refCnt > 0;
        return count;
    }
    Tables* manager = nullptr;
};
}

TEST_CASE("tables: load over several frames and report completion once") {
    TableContent content(R"("Assets/Common/Sky.txt", "")");
    Tables& tables = *content.manager;
    CHECK(tables.Progress() == 1);
    REQUIRE(tables.Init("Assets/Config/Csv.asset"));
    std::vector<float> steps;
    for (int frame = 0; frame < 12; ++frame) {
        content.Run(1);
        // Records a value only when it changes, which leaves the distinct steps of the progress.
        if (steps.empty() || steps.back() != tables.Progress()) steps.push_back(tables.Progress());
    }
    CHECK(tables.calls == "awake 1 2 3 12 mapping over loaded ");
    CHECK(steps.size() > 2);
    // The first value is left out, since it may still be the 1 that an idle manager reports.
    CHECK(std::is_sorted(steps.begin() + 1, steps.end()));
    CHECK(tables.Progress() == 1);
    CHECK(tables.GetCsv<ItemTable>()->names == "shield"); // the later table of a class wins
    CHECK(tables.GetCsv<ItemTable>()->GetHashID() == 2);
    CHECK(tables.GetCsv<HeroTable>()->names == "hero");
    CHECK(content.BundleCount() == 1); // the common asset's bundle
    CHECK(log::BreakCount() == 1);     // the table with id 0
    // Once everything is loaded, another Init just reports "over" again; it parses nothing and
    // does not repeat "loaded".
    REQUIRE(tables.Init("Assets/Config/Csv.asset"));
    CHECK(tables.calls == "awake 1 2 3 12 mapping over loaded over ");
}

TEST_CASE("tables: loading ends when the last one has been counted") {
    TableContent content;
    Tables& tables = *content.manager;
    tables.countsLater = true;
    REQUIRE(tables.Init("Assets/Config/Csv.asset"));
    content.Run(12);
    // All tables are parsed, but neither mapping nor completion may follow until they are counted.
    CHECK(tables.calls == "awake 1 2 3 12 ");
    for (int count = 1; count <= 4; ++count) {
        // The skipped entry already counts as one of five, so progress starts at 1 / 5, and the
        // fourth table completes it.
        CHECK(tables.Progress() == count / 5.0f); // one was skipped
        ++tables.m_nLoadCnt;
        tables.CheckLoaded();
    }
    CHECK(tables.calls == "awake 1 2 3 12 mapping over loaded ");
    CHECK(content.BundleCount() == 0);
}

TEST_CASE("tables: one with a bad cell is logged and skipped") {
    TableContent content;
    Tables& tables = *content.manager;
    tables.damaged = 2;
    REQUIRE(tables.Init("Assets/Config/Csv.asset"));
    content.Run(12);
    CHECK(tables.calls == "awake 1 2 3 12 mapping over loaded ");
    CHECK(tables.Progress() == 1);
    // Table 2 would have replaced table 1, which has the same class; as it failed, the first one
    // stays.
    CHECK(tables.GetCsv<ItemTable>()->names == "sword");
    CHECK(content.log.Has("error: table shield: a table holds 'x' where a number belongs"));
}

TEST_CASE("tables: a missing list of tables is logged") {
    TableContent content;
    // Init still succeeds, because the file is only looked for while frames run.
    REQUIRE(content.manager->Init("Assets/Config/Other.asset"));
    content.Run(12);
    CHECK(content.log.Has("Assets/Config/Other.asset"));
}

// Three requests in a row must lead to one pass of parsing and one report. The common asset is
// listed twice, which must not disturb the count.
TEST_CASE("tables: a second Init replaces the pending one and completion is reported once") {
    TableContent content(R"("Assets/Common/Sky.txt", "Assets/Common/Sky.txt")");
    Tables& tables = *content.manager;
    REQUIRE(tables.Init("Assets/Config/Csv.asset"));
    std::ignore = tables.Init("Assets/Config/Other.asset"); // does not exist
    REQUIRE(tables.Init("Assets/Config/Csv.asset"));
    content.Run(12);
    CHECK(tables.calls == "awake 1 2 3 12 mapping over loaded ");
    CHECK(tables.Progress() == 1);
}

TEST_CASE("tables: destroying the manager in the middle of loading releases the config") {
    TableContent content;
    // Keeps loading unfinished after all tables are parsed, so the manager is destroyed while it
    // waits.
    content.manager->countsLater = true;
    REQUIRE(content.manager->Init("Assets/Config/Csv.asset"));
    content.Run(12);
    ModuleManager::mainFramework()->UnRegisterModule(Tables::type);
    CHECK(content.BundleCount() == 0);
    CHECK(content.BundleCount() == 0);
}

}
