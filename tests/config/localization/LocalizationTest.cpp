/*
 * Checks how a string id becomes text: from the built-in table, from the game's own tables, from
 * an update or from a download. The early cases write tables into a TextContent and then start the
 * game, while the download cases share LanguageServer, which adds a local web server. Results are
 * read through Text and through the changes that the Texts manager records, so a lost or repeated
 * language switch shows up as well.
 */
#include "config/localization/LocalizationText.h"
#include "engine/assets/Resources.h"
#include "engine/assets/Settings.h"
#include "RealTime.h"
#include "startup/update/ServerList.h"
#include "startup/update/VersionData.h"
#include "startup/update/WebHandler.h"
#include "TextContent.h"
#include "ui/widgets/hud/CountDowns.h"
#include "ui/widgets/text/FontSwitch.h"
#include "UpdateServer.h"

namespace morvane {

using enum SystemLanguage;

// Gives "-" for an id without a string, so that the checks can tell a missing string from an empty
// one.
static std::string Text(uint32_t id) { return ALocalizationManager::ToLocalization(id, "-"); }

TEST_CASE("strings: the built-in table is used before the game starts") {
    TempFolder folder;
    theFolders.persistent = folder / "player";
    // The last row lacks its id, so 7 cannot be found although both of its texts are there.
    theResources.replacements["language"] = "notes,,\n,,\n,,\nid,textCN,textEN\n5,五,five\n6,六,\n,七,seven\n";
    CHECK(Text(5) == "five");
    CHECK(Text(6) == ""); // Empty, but not missing.
    CHECK(Text(7) == "-");
    CHECK(!ALocalizationManager::FindLocalization(7));
    auto save = [](SystemLanguage language) {
        theSettings.Set("com.velmo3d.morvane_LUMO_CODE_LANGUAGE", static_cast<int>(language));
    };
    for (SystemLanguage language : {Chinese, ChineseSimplified}) {
        save(language);
        CHECK(Text(5) == "五");
    }
    // The table has no column for these two. With a fallback argument the lookup returns that
    // fallback, while FindLocalization and the form without a fallback return the English text.
    for (SystemLanguage language : {ChineseTraditional, Japanese}) {
        save(language);
        CHECK(Text(5) == "-");
        CHECK(*ALocalizationManager::FindLocalization(5) == "five");
        CHECK(ALocalizationManager::ToLocalization(5) == "five");
    }
}

TEST_CASE("strings: the game's languages extend the built-in table") {
    theResources.replacements["language"] = "notes,,\n,,\n,,\nid,textCN,textEN\n5,五,five\n6,六,six\n";
    for (bool isPacked : {true, false}) {
        TextContent content;
        content.WriteLanguage("language_English", "5,FIVE\n4294967295,last\n");
        content.WriteLanguage("language_Chinese", "5,伍\n");
        content.WriteLanguage("de.txt", "5,fünf\n"); // Named like a downloaded language.
        CHECK(Text(5) == "five");
        content.StartGame(isPacked);
        CHECK(Text(5) == "FIVE");
        // The game's table has no row for 6, so the built-in one answers.
        CHECK(Text(6) == "six");
        CHECK(Text(4294967295) == "last");

        std::string heard;
        // The subscription is filed under the address of content. Nothing here removes it, yet the
        // check after the loop expects none to be left once content is gone.
        ALocalizationManager::OnLanguageChangeEvent.Add(
            &content, [&](SystemLanguage language) { heard += std::string(NameOf(language)) + Text(5) + " "; });
        // Chinese is set twice but heard once, because choosing the current language again is no
        // change. French has no table, so 5 gives "-" and not the built-in text.
        for (SystemLanguage language : {Chinese, Chinese, ChineseSimplified, German, French, English})
            ALocalizationManager::SetLanguage(language);
        CHECK(heard == "Chinese伍 ChineseSimplified伍 Germanfünf French- EnglishFIVE ");
        CHECK(content.texts->changes == "伍 伍 fünf - FIVE ");
    }
    CHECK(ALocalizationManager::OnLanguageChangeEvent.IsEmpty());
}

TEST_CASE("strings: the table for Chinese also serves simplified Chinese, unless that has its own") {
    for (bool hasOwn : {false, true}) {
        CAPTURE(hasOwn);
        TextContent content;
        content.WriteLanguage("language_Chinese", "5,伍\n");
        if (hasOwn) content.WriteLanguage("language_ChineseSimplified", "5,五\n");
        content.StartGame();
        for (SystemLanguage language : {ChineseTraditional, ChineseSimplified})
            ALocalizationManager::SetLanguage(language);
        // Traditional Chinese gives "-" in both rounds, since the table for Chinese stands in only
        // for the simplified language.
        CHECK(content.texts->changes == (hasOwn ? "- 五 " : "- 伍 "));
    }
}

TEST_CASE("strings: a countdown speaks the new language at once, also while the game is paused") {
    TextContent content;
    content.WriteLanguage("language_English", "5,{0} left\n");
    content.WriteLanguage("language_German", "5,noch {0}\n");
    content.StartGame();
    SceneObject& label = Scenes::Active().Add("label");
    auto& timer = label.Add<CountDownTimer>();
    timer.UIText = &label.Add<UIText>();
    timer.SetStrFormat(5);
    timer.SetEndTime(100);

    // Half a second of the 100 has passed, and the remaining 99.5 are shown as 99 whole seconds,
    // 00:01:39.
    Engine::Step(0.5);
    CHECK(timer.UIText->GetText() == "00:01:39 left");
    ALocalizationManager::SetLanguage(German);
    // In a step of zero seconds the time left stays the same, so the label can change only because
    // of the language.
    Engine::Step(0);
    CHECK(timer.UIText->GetText() == "noch 00:01:39");
}

TEST_CASE("strings: an update replaces a language table, with either storage type") {
    for (bool isPacked : {true, false}) {
        CAPTURE(isPacked);
        TextContent content;
        content.Write("Assets/a.txt", "a");
        content.WriteLanguage("language_English", "5,shipped\n");
        // Packing between the two writes puts the first table into the shipped content and the
        // second into the update.
        content.Pack(isPacked);
        content.WriteLanguage("language_English", "5,updated\n");
        content.PackUpdate("1.0.1", isPacked);
        const std::string updates = content.folder / "persistent/updates/";
        WriteFileOrThrow(updates + "languages/en.txt", TextContent::Table("5,downloaded\n")); // An older download.

        content.Open(isPacked);
        content.Join();
        auto& texts = SmallFramework::AddLanguages<Texts>();
        texts.RefreshLanguage();
        CHECK(Text(5) == "updated");

        if (isPacked) continue;
        std::filesystem::remove(updates + "raws/Binarys/languages/language_English"); // By the player's system.
        texts.RefreshLanguage();
        // The fallback is the shipped table and not the older download, which is still in its
        // folder.
        CHECK(Text(5) == "shipped");
    }
}

namespace {
// Starts a game with English and German next to a web server, and finishes construction only when
// the game knows its download address. The member server is declared below the constructor but
// initialized before its body runs, so server.Url() can be written into server_list. The folder
// belongs to the base, which is built before the server and destroyed after it.
struct LanguageServer : TextContent {
    LanguageServer() {
        WriteLanguage("language_English", "5,five\n");
        WriteLanguage("language_German", "5,fünf\n");
        StartGame();
        Scenes::Persistent().Add("web").Add<WebHandler>();
        WriteFileOrThrow(
            folder / "web/login/server_list", R"({"canHotUp": true, "hotAddress": ")" + server.Url() + R"(hot"})");
        VersionData::Config config;
        config.serverUrls = {{"here", server.Url()}};
        VersionData::SetConfig(config);
        // The callback is empty because the wait below polls for the address itself.
        ServerList::ReqList({this, [](const std::string&, const UserData&) {}});
        REQUIRE(StepUntil([] { return !ServerList::GetHotAddress().empty(); }));
        // Drops the requests made so far, so that a test finds only its own in the log.
        server.TakeLog();
    }
    UpdateServer server{folder / "web"};
};
}

TEST_CASE("strings: a missing language is downloaded first") {
    LanguageServer content;
    WriteFileOrThrow(content.folder / "web/hot/languages/fr.txt", TextContent::Table("5,cinq\n"));
    CHECK(ALocalizationManager::NeedLoaddownCheck(French));
    CHECK(!ALocalizationManager::NeedLoaddownCheck(English));
    ALocalizationManager::SetLanguage(French);
    // This second call comes while the table is still on its way and must not cause another
    // request, as the single GET in the log shows.
    ALocalizationManager::SetLanguage(French);
    CHECK(Text(5) == "five");
    REQUIRE(StepUntil([] { return Text(5) != "five"; }));
    CHECK(Text(5) == "cinq");
    CHECK(content.texts->changes == "cinq ");
    CHECK(content.server.TakeLog() == "GET /hot/languages/fr.txt\n");
    ALocalizationManager::SetLanguage(English);
    CHECK(Text(5) == "five");
    // The table has been downloaded before, so this switch takes effect without a wait.
    ALocalizationManager::SetLanguage(French);
    CHECK(Text(5) == "cinq");
}

TEST_CASE("strings: the last language chosen counts, whatever is being downloaded") {
    LanguageServer content;
    for (std::string name : {"nl", "pt", "es", "it"})
        WriteFileOrThrow(content.folder / "web/hot/languages/" + name + ".txt", TextContent::Table("5," + name + "\n"));
    // Each case asks for first, which needs a download, and then for last before a step has run.
    // The named file still arrives, but only the switch to last may be recorded. In the first case
    // last is already current, so nothing changes. In the fourth the server has no Swedish table,
    // and the Italian one must arrive all the same.
    const struct {
        SystemLanguage first, last;
        const char *downloaded, *changes;
    } cases[] = {
        {Dutch, English, "nl", ""},
        {Portuguese, German, "pt", "fünf "},
        {Spanish, German, "es", "fünf "}, // This time its table has been read before.
        {Swedish, Italian, "it", "it "},
    };
    for (auto& test : cases) {
        CAPTURE(test.downloaded);
        ALocalizationManager::SetLanguage(English);
        // Cleared after the switch to English, because that switch can add an entry of its own.
        content.texts->changes = "";
        ALocalizationManager::SetLanguage(test.first);
        CHECK_FALSE(ALocalizationManager::NeedLoaddownCheck(German));
        ALocalizationManager::SetLanguage(test.last);

        const std::string file = content.folder / "persistent/updates/languages/" + test.downloaded + ".txt";
        REQUIRE(StepUntil([&] { return std::filesystem::exists(file); }));
        // Keeps stepping after the file has appeared, so that a late switch to it would be
        // noticed. The condition is never true, so the result is ignored.
        StepUntil([] { return false; }, 0.1);
        CHECK(content.texts->changes == test.changes);
    }
}

TEST_CASE("strings: a failed download is retried by the next language switch") {
    LanguageServer content;
    ALocalizationManager::SetLanguage(Polish);
    REQUIRE(StepUntil([&] { return content.log.Has("download failed"); }));
    CHECK(Text(5) == "five");

    // A network's login page is no table, whatever its status.
    WriteFileOrThrow(content.folder / "web/hot/languages/pl.txt", "<html>Log in</html>");
    // The language is set again in every step, because it takes a new switch to start the next
    // attempt.
    REQUIRE(StepUntil([&] {
        ALocalizationManager::SetLanguage(Polish);
        return content.log.Has("pl.txt is not a table");
    }));
    CHECK(Text(5) == "five");

    WriteFileOrThrow(content.folder / "web/hot/languages/pl.txt", TextContent::Table("5,pięć\n"));
    REQUIRE(StepUntil([] {
        ALocalizationManager::SetLanguage(Polish);
        return Text(5) == "pięć";
    }));

    ALocalizationManager::SetLanguage(Thai); // The game shuts down during this download.
}

TEST_CASE("strings: a damaged download is replaced before it is used, and at once if it is the current language") {
    LanguageServer content;
    auto publish = [&](const std::string& name) {
        WriteFileOrThrow(content.folder / "web/hot/languages/" + name + ".txt", TextContent::Table("5," + name + "\n"));
    };
    // Both files lie where finished downloads are kept but hold no table, so their presence alone
    // must not count.
    for (std::string name : {"tr", "vi"})
        WriteFileOrThrow(content.folder / "persistent/updates/languages/" + name + ".txt", "<html>Log in</html>");
    publish("tr");
    ALocalizationManager::SetLanguage(Turkish);
    CHECK(Text(5) == "five");
    REQUIRE(StepUntil([] { return Text(5) == "tr"; }));

    // Awake takes up the saved language as at a start of the game. RefreshLanguage returns false
    // because the stored file is damaged, and its replacement fails as well while vi.txt is not
    // published.
    theSettings.Set(ALocalizationManager::LUMO_LANGUAGE_KEY(), static_cast<int>(Vietnamese));
    content.texts->Awake();
    CHECK(!content.texts->RefreshLanguage());
    REQUIRE(StepUntil([&] { return content.log.Has("download failed"); }));

    publish("vi"); // At the next start, the server is up again.
    content.texts->Awake();
    CHECK(!content.texts->RefreshLanguage());
    REQUIRE(StepUntil([] { return Text(5) == "vi"; }));
    // Neither the damaged files nor the failed attempt were announced as a change.
    CHECK(content.texts->changes == "tr vi ");
}

TEST_CASE("localized texts: follow the language while they are active") {
    TextContent content;
    content.WriteLanguage("language_English", "5,five\n6,six\n7,\n");
    content.WriteLanguage("language_German", "5,fünf\n");
    content.StartGame();
    SceneObject& object = Scenes::Active().Add("title", false);
    auto& text = object.Add<UIText>();
    auto& title = object.Add<LocalizationText>();
    text.SetText("authored");
    auto shown = [&] { return text.GetText() + " "; };
    object.SetActive(true);
    std::string seen = shown(); // It has no id yet.
    title.UpdateLocalization(5);
    seen += shown();

    ALocalizationManager::SetLanguage(German); // It has not started yet.
    // Once it has started, the component shows the language that was chosen before.
    content.Run(1);
    seen += shown();
    for (const SystemLanguage language : {English, German}) {
        ALocalizationManager::SetLanguage(language);
        seen += shown();
    }
    title.UpdateLocalization(6); // German has no such string.
    seen += shown();

    object.SetActive(false);
    // An inactive text does not follow, so it still shows German. It has kept the id 6, and
    // activating it again brings up the English string.
    ALocalizationManager::SetLanguage(English);
    seen += shown();
    object.SetActive(true);
    seen += shown();
    title.UpdateLocalization(7);
    seen += shown();
    CHECK(seen == "authored five fünf five fünf fünf fünf six  ");
}

TEST_CASE("fonts: follow the language, where a text allows it") {
    TextContent content;
    std::string font;
    REQUIRE(ReadFile("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", font));
    // Both files have the same bytes, so only the font's name, which comes from the file, tells
    // which path was loaded.
    for (std::string name : {"Latin", "Greek"}) content.Write("Assets/Fonts/" + name + ".ttf", font);
    content.Write("Assets/Fonts/Broken.ttf", "no font");
    content.WriteLanguage("language_English", "1,Assets/Fonts/Latin.ttf\n");
    content.WriteLanguage("language_Greek", "1,Assets/Fonts/Greek.ttf\n");
    content.WriteLanguage("language_Thai", "1,Assets/Fonts/Broken.ttf\n");
    content.StartGame();
    auto addText = [&](bool isSwitched) {
        // The object is inactive at first, so that both fields are set before the component is
        // enabled.
        SceneObject& object = Scenes::Active().Add("text", false);
        auto& follower = object.Add<FontSwitch>();
        follower.text = &object.Add<UIText>();
        follower.bCheckFont = isSwitched;
        object.SetActive(true);
        return follower.text;
    };
    const Ref<UIText> text = addText(true), stubborn = addText(false);
    CHECK(&text->GetFont() == &Font::Default());
    // Starting the game has left the text with the default font. This call loads the one named by
    // string 1 of the current language.
    content.texts->UpdateFont();
    CHECK(text->GetFont().Name() == "Latin");
    // Thai names a file that is no font and French has no table, so the Greek font stays. Texts
    // added later get it too.
    for (SystemLanguage language : {Greek, Thai, French}) {
        ALocalizationManager::SetLanguage(language);
        content.Run(620);
        CHECK(text->GetFont().Name() == "Greek"); // The last font that loaded.
        CHECK(addText(true)->GetFont().Name() == "Greek");
    }
    CHECK(&stubborn->GetFont() == &Font::Default());
    CHECK(content.log.Has("Broken.ttf: no font"));
}

}
