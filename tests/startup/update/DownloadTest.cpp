/*
 * Runs downloads against a local test server that can break, stall or answer wrongly, and checks
 * what is left on disk, which requests were sent and what is reported. The `Transfer` fixture
 * joins a temporary folder, the server and one download: `Publish` puts a version of the file on
 * the server, `Start` or `Run` fetches it, and `Partial` and `IsWhole` inspect the result. The
 * server's request log tells a resumed transfer from one that began again. Disk size and time-out
 * are process-wide settings, so a test that makes the disk small has to restore it.
 */
#include "DiskLimit.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "RealTime.h"
#include "startup/native/GameDelegate.h"
#include "startup/update/DownloadContent.h"
#include "startup/update/FileDownload.h"
#include "startup/update/UpdateDownloader.h"
#include "TempFolder.h"
#include "UpdateServer.h"

#include <csignal>
#include <doctest/doctest.h>
#include <random>
#include <sys/statvfs.h>
#include <sys/vfs.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace morvane;
using Error = HttpAsyDownload::ErrorCode;
using Faults = std::vector<UpdateServer::Fault>;

// Replaces the C library's function, so that a test can have a small disk. It holds the files of one folder.
static int64_t diskSize = -1; // in bytes; -1 for the real disk
// Its files count as the used space when `diskSize` is set. The folder must exist by the time of
// the call: the iterator would throw, and an exception that leaves a `noexcept` function ends the
// process.
static std::string diskFolder;
// Asks `statfs` for the real values, because a call to `statvfs` would end up here again. Fields
// that are not set below stay zero, so callers can rely on the available space but not on the
// capacity.
extern "C" int statvfs(const char* path, struct statvfs* disk) noexcept {
    struct statfs real {};
    if (statfs(path, &real) != 0) return -1;
    *disk = {};
    // With a block size of 1, the number of available blocks below is a number of bytes.
    disk->f_frsize = diskSize < 0 ? static_cast<unsigned long>(real.f_bsize) : 1;
    disk->f_bavail = real.f_bavail;
    if (diskSize < 0) return 0;

    // Counted anew at each call, so the simulated disk fills up while a download writes. The
    // result is cut off at 0, since the block count is unsigned and a negative value would become
    // a huge amount of free space.
    int64_t used = 0;
    for (auto& entry : std::filesystem::directory_iterator(diskFolder)) used += static_cast<int64_t>(entry.file_size());
    disk->f_bavail = static_cast<fsblkcnt_t>(std::max<int64_t>(diskSize - used, 0));
    return 0;
}

namespace {
// The same seed gives the same bytes, and different seeds give versions that a comparison can tell
// apart. Random data also shows if a piece is missing, repeated or taken from another version,
// which uniform data could hide.
std::string RandomBytes(size_t size, unsigned seed) {
    std::mt19937 random(seed);
    std::string bytes(size, ' ');
    for (char& byte : bytes) byte = static_cast<char>(random());
    return bytes;
}
std::string Md5(const std::string& text) { return GameDelegate::Md5(AsBytes(text)); }
// Returns "-" if the file cannot be read, so that a missing file differs from an empty one. Its
// size then is 1, not 0.
std::string Read(const std::string& path) {
    std::string contents;
    return engine::ReadFile(path, contents) ? contents : "-";
}

// The order of the members matters: the server needs `folder`, and the download needs the server's
// address. They are destroyed in reverse, so a download that is still running goes before the
// server and the folder. The constructor publishes a first version of 50'000 bytes. The remote
// name has a space in it, and the local name differs from it, so a mix-up of the two would show.
struct Transfer : Tracked {
    Transfer() {
        Publish(RandomBytes(50'000, 1));
        file.root = folder / "local";
        file.remoteName = "art/a b.pak";
        file.localName = "art/a.pak";
    }
    // Dates the file so that versions differ by full hours however fast they follow each other:
    // the first is 99 hours old, the second 98, and so on. With `isOlder` it is 200 hours old,
    // thus older than all of those, and `versions` does not change.
    void Publish(const std::string& bytes, bool isOlder = false) {
        contents = bytes;
        WriteFileOrThrow(folder / "server/art/a b.pak", contents);

        // Servers report modification times in whole seconds.
        const auto time =
            std::filesystem::file_time_type::clock::now() - std::chrono::hours(isOlder ? 200 : 100 - ++versions);
        std::filesystem::last_write_time(folder / "server/art/a b.pak", time);
    }
    // Begins a transfer without waiting for it. The faults apply to its requests in turn, an empty
    // one meaning a normal answer. If one of them makes the server go quiet, the time-out is
    // `patience`, to keep the test short; otherwise it is 20 seconds, so that a slow machine does
    // not cause a false time-out.
    void Start(const Faults& faults = {}) {
        bool isQuiet = false;
        for (auto& fault : faults) isQuiet = isQuiet || fault.isSilent || fault.isStalling;
        HttpAsyDownload::TIMEOUT_TIME = isQuiet ? patience : 20'000;
        server.Expect("/art/a b.pak", faults);
        // Drops the requests of earlier transfers, so that the next `TakeLog` shows those of this
        // one.
        server.TakeLog();
        calls = 0;
        download.Start(file, {this, [this](HttpAsyDownload&) { ++calls; }});
        // The callback must not run inside `Start`, before the caller can expect it.
        CHECK(calls == 0);
    }
    // Steps the engine until the transfer ends, and returns `Error::None` on success. Both
    // conditions are needed, as a failed transfer is not `isDone()`.
    Error Run(const Faults& faults = {}) {
        Start(faults);
        REQUIRE(StepUntil([&] { return download.isDone() || download.errorCode() != Error::None; }));
        return download.errorCode();
    }
    std::string Partial() { return Read(folder / "local/art/a.pak.download"); }
    // Compares with the version published last, and also requires that the partial file is gone.
    bool IsWhole() { return Read(folder / "local/art/a.pak") == contents && Partial() == "-"; }

    TempFolder folder;
    log::Capture log;
    // `calls` counts the callbacks since the last `Start`, including those that merely report
    // progress.
    int versions = 0, calls = 0, patience = 500; // `patience` is the time-out for a quiet server, in milliseconds.
    std::string contents;
    UpdateServer server{folder / "server"};
    HttpAsyDownload download{server.Url()};
    HttpAsyDownload::File file;
};
}

TEST_CASE("download: each server fault keeps or deletes the partial file, and the next transfer succeeds") {
    // A partial file ends with a stamp of 32 bytes after its content. The lengths in the table
    // leave it out.
    constexpr int Cut = 20'000, Stamp = 32;
    // A transfer that finds a partial file sends two requests: one for the file if it is newer,
    // then one for the rest. In "the rest breaks", the first is answered normally and the second
    // brings 20'000 bytes, which follow the 100 already there: 20'100 are left, in a file of
    // 20'132. If the file has changed, the first request already brings the new content, so the
    // 100 old bytes do not count.
    const struct {
        const char* name;
        int before; // Bytes left by an earlier transfer.
        Faults faults;
        Error error;
        int left;                // Bytes left by this transfer; -1 for no file.
        bool hasChanged = false; // The server's file changes after the earlier transfer.
    } cases[] = {
        {"status 404", 0, {{.status = 404}}, Error::NoResponse, -1},
        {"status 500, with a page", 0, {{.status = 500, .text = "<html>"}}, Error::NoResponse, -1},
        {"no response", 0, {{.isSilent = true}}, Error::TimeOut, -1},
        {"breaks at once", 0, {{.cutAfter = 0}}, Error::DownloadError, 0},
        {"breaks", 0, {{.cutAfter = Cut}}, Error::DownloadError, Cut},
        {"breaks, without a length", 0, {{.cutAfter = Cut, .hasNoLength = true}}, Error::DownloadError, Cut},
        {"falls silent", 0, {{.cutAfter = Cut, .isStalling = true}}, Error::DownloadError, Cut},

        {"no response to the conditional request", 100, {{.isSilent = true}}, Error::TimeOut, -1},
        {"status 500 to the conditional request", 100, {{.status = 500}}, Error::NoResponse, -1},
        {"the file has changed, and breaks", 100, {{.cutAfter = Cut}}, Error::DownloadError, Cut, true},
        {"status 500 to the rest", 100, {{}, {.status = 500}}, Error::NoResponse, -1},
        {"status 304 to the rest", 100, {{}, {.status = 304}}, Error::Abort, -1},
        {"no response to the range request", 100, {{}, {.isSilent = true}}, Error::TimeOut, -1},
        {"the rest breaks", 100, {{}, {.cutAfter = Cut}}, Error::DownloadError, 100 + Cut},
        {"only a part of the rest", 100, {{}, {.rangeSize = Cut}}, Error::DownloadError, 100 + Cut},
        {"the rest falls silent", 100, {{}, {.cutAfter = Cut, .isStalling = true}}, Error::DownloadError, 100 + Cut},
    };
    Transfer transfer;
    for (auto& test : cases) {
        CAPTURE(test.name);
        // Makes the partial file by a real transfer that breaks, so that it has a valid stamp.
        if (test.before) CHECK(transfer.Run({{.cutAfter = test.before}}) == Error::DownloadError);
        if (test.hasChanged) transfer.Publish(RandomBytes(50'000, 7));
        CHECK(transfer.Run(test.faults) == test.error);
        const std::string partial = transfer.Partial();
        if (test.left < 0) CHECK(partial == "-");
        else {
            CHECK(partial.size() == test.left + Stamp);
            // Compared with the current version: after a change, no bytes of the previous one may
            // remain at the start.
            CHECK(transfer.contents.starts_with(partial.substr(0, test.left)));
        }
        CHECK(Read(transfer.folder / "local/art/a.pak") == "-");

        CHECK(transfer.Run() == Error::None);
        CHECK(transfer.IsWhole());
        // The rest is requested exactly if there was content to keep. With 0 bytes left there is a
        // file, but nothing to resume; with -1 there is no file.
        CHECK((transfer.server.TakeLog().find("from " + std::to_string(test.left)) != std::string::npos) ==
            (test.left > 0));
        // Bytes from the earlier transfer count too. After "the rest breaks", this transfer
        // fetches just 29'900, but reports 50'000.
        CHECK(transfer.download.completeLength() == 50'000);
        CHECK(transfer.download.length() == 50'000);
        // All cases share one fixture, so the finished file has to go before the next case.
        std::filesystem::remove_all(transfer.folder / "local");
    }
}

TEST_CASE("download: the file may change between two transfers") {
    Transfer transfer;
    CHECK(transfer.Run({{.cutAfter = 20'000}}) == Error::DownloadError);
    // The new file is shorter than the 20'000 bytes kept from the old one, so neither these bytes
    // nor their length may be used.
    transfer.Publish(RandomBytes(10'000, 2));
    CHECK(transfer.Run() == Error::None);
    CHECK(transfer.IsWhole());

    // A server that has gone back to an older file may report it as unchanged; the range that it sends must not be
    // used.
    CHECK(transfer.Run({{.cutAfter = 5'000}}) == Error::DownloadError);
    transfer.Publish(RandomBytes(10'000, 8), true);
    // One failure is accepted here, but the attempt after it must succeed: a mismatch may cost a
    // transfer, yet must not block the file for good.
    if (transfer.Run() != Error::None) CHECK(transfer.Run() == Error::None);
    CHECK(transfer.IsWhole());

    // A server that cannot resume sends the whole file again.
    CHECK(transfer.Run({{.cutAfter = 5'000}}) == Error::DownloadError);
    // The first answer lets the download resume, and the second is the whole file instead of the
    // rest. The 5'000 bytes on disk must be replaced, not extended.
    CHECK(transfer.Run({{}, {.hasNoLength = true}}) == Error::None);
    CHECK(transfer.IsWhole());

    // A process killed in the middle of a write leaves no stamp, or data that merely looks like one.
    for (const std::string& left : {std::string(100, 'x'), std::string(100, '0'), std::string(100, '9')}) {
        WriteFileOrThrow(transfer.folder / "local/art/a.pak.download", left);
        CHECK(transfer.Run() == Error::None);
        CHECK(transfer.IsWhole());
        // A single plain request, neither conditional nor for a range, shows that the leftover was
        // ignored.
        CHECK(transfer.server.TakeLog() == "GET /art/a b.pak\n");
    }
}

TEST_CASE("download: a partial file is not resumed if the server dates it beyond all calendars") {
    TempFolder folder;
    for (int64_t time : {int64_t{1'700'000'000}, std::numeric_limits<int64_t>::max()}) {
        DownloadContent content(folder / "a");
        REQUIRE(content.Begin(0, time));
        REQUIRE(content.Write("part"));
        content.Keep();
        // Opens the same path again, as a later transfer would. The ordinary time gives back the 4
        // bytes of "part"; the extreme one gives 0, which means starting over.
        CHECK(DownloadContent(folder / "a").lastTimeCompletedLength() == (time == 1'700'000'000 ? 4 : 0));
    }
}

TEST_CASE("download: only a file of the expected size and digest replaces the old one") {
    Transfer transfer;
    // This version is installed first, so that the failures below have an old file to spare.
    const std::string old = transfer.contents;
    CHECK(transfer.Run() == Error::None);
    transfer.Publish(RandomBytes(50'000, 3));
    // The server's file has 50'000 bytes, so the sizes miss it by one in either direction. In the
    // last case the size is right, and the digest alone can reject the file.
    const struct {
        const char* name;
        int64_t size;
        std::string md5;
        UpdateServer::Fault fault;
    } cases[] = {
        {"smaller than expected", 50'001, "", {}},
        {"larger than expected", 49'999, "", {}},
        {"larger, without a length", 49'999, "", {.hasNoLength = true}},
        {"another digest", 50'000, Md5(old), {}},
    };
    for (auto& test : cases) {
        CAPTURE(test.name);
        transfer.file.size = test.size;
        transfer.file.md5 = test.md5;
        CHECK(transfer.Run({test.fault}) == Error::DownloadError);
        CHECK(Read(transfer.folder / "local/art/a.pak") == old);
        // Unlike after a broken connection, nothing is kept: resuming from wrong content could not
        // give the right file.
        CHECK(transfer.Partial() == "-");
    }
    transfer.file.size = 50'000;
    transfer.file.md5 = Md5(transfer.contents);
    CHECK(transfer.Run() == Error::None);
    CHECK(transfer.IsWhole());

    // Known to be whole, although the connection breaks before it ends.
    CHECK(transfer.Run({{.cutAfter = 50'000, .hasNoLength = true}}) == Error::None);
    CHECK(transfer.IsWhole());

    // An endless response must not fill the disk, but a package of unknown size may be large.
    transfer.Publish(std::string(HttpClient::MaxBodySize + 1, 'x'));
    // A size of -1 stands for unknown. The body is one byte over the limit, and without a digest
    // it is refused. With a digest the same body is accepted.
    transfer.file.size = -1;
    transfer.file.md5 = "";
    CHECK(transfer.Run({{.hasNoLength = true}}) == Error::DownloadError);
    CHECK(transfer.Partial() == "-");
    transfer.file.md5 = Md5(transfer.contents);
    CHECK(transfer.Run({{.hasNoLength = true}}) == Error::None);

    // The name leads out of the root folder and must be refused before anything is written. The
    // last check looks for a partial file without a name in the working directory.
    transfer.file.localName = "../out.pak";
    CHECK(transfer.Run() == Error::DownloadError);
    CHECK(!std::filesystem::exists(transfer.folder / "out.pak"));
    CHECK(!std::filesystem::exists(".download"));
}

TEST_CASE("download: a full disk is reported as such, and the transfer resumes once there is room") {
    Transfer transfer;
    {
        // The file needs 50'000 bytes, so the write fails on the way. The inner block lifts the
        // limit before the second attempt.
        DiskLimit limit(30'000);
        CHECK(transfer.Run() == Error::DownloadError);
    }
    CHECK(transfer.download.isDiskError());
    CHECK(transfer.log.Has("the disk may be full (" + transfer.server.Url() + "art/a%20b.pak)"));

    CHECK(transfer.Run() == Error::None);
    CHECK(!transfer.download.isDiskError());
    CHECK(transfer.IsWhole());
    // Shows that the second attempt continued. The offset is left open, as it depends on how much
    // was written before the failure.
    CHECK(transfer.server.TakeLog().find(" from ") != std::string::npos);
}

TEST_CASE("download: files that do not fit leave room for the player's saves, also if they are small or tried again") {
    constexpr int64_t ForSaves = 1 << 20;
    Transfer transfer;
    // Leaves 30'000 bytes beside the 1 MiB for saves, too little for the file of 50'000. The
    // server's own files lie in another folder and do not count.
    diskSize = ForSaves + 30'000;
    diskFolder = transfer.folder / "local/art";
    for (int attempt = 0; attempt < 3; ++attempt) {
        CHECK(transfer.Run() == Error::DownloadError);
        CHECK(transfer.download.isDiskError());
        // What did fit is kept for resuming, and repeated attempts must not eat into the reserve
        // bit by bit.
        CHECK(transfer.Partial().size() > 10'000);
        CHECK(std::filesystem::space(diskFolder).available >= ForSaves);
    }

    diskSize = 2 * ForSaves;
    CHECK(transfer.Run() == Error::None);
    CHECK(transfer.IsWhole());
    CHECK(transfer.server.TakeLog().find(" from ") != std::string::npos);

    // The finished file takes 50'000 of the 70'000 bytes beside the reserve. Four files of 4'000
    // bring that to 66'000. A fifth would take exactly the last 4'000, with no room for the stamp
    // of a partial file.
    diskSize = ForSaves + 70'000;
    transfer.Publish(RandomBytes(4'000, 2));
    for (int i = 0; i < 10; ++i) {
        transfer.file.localName = "art/" + std::to_string(i);
        CHECK((transfer.Run() == Error::None) == (i < 4));
    }
    CHECK(std::filesystem::space(diskFolder).available >= ForSaves);

    FileDownload list(transfer.server.Url(), diskFolder, "list", "art/a b.pak"); // may use some of that room
    list.Start();
    CHECK(StepUntil([&] { return list.isDone; }));
    // The setting is global. Left as it is, it would make later tests look into this test's
    // folder.
    diskSize = -1;
}

TEST_CASE("download: Abort and Cancel stop the transfer and report once") {
    Transfer transfer;
    const UpdateServer::Fault silent{.isSilent = true}, stalling{.cutAfter = 20'000, .isStalling = true};
    // Long enough that the time-out does not end a transfer before `Abort` or `Cancel` does.
    transfer.patience = 60'000;
    transfer.download.Abort(); // Nothing is running.
    CHECK(transfer.calls == 0);
    for (bool isAbort : {true, false})
        for (auto& fault : {silent, stalling}) {
            transfer.Start({fault});
            // A silent server gives no progress to wait for, so the arrival of the request in its
            // log has to do.
            REQUIRE(StepUntil([&] {
                return fault.isSilent ? !transfer.server.TakeLog().empty()
                                      : transfer.download.completeLength() == 20'000;
            }));
            // Progress may already have been reported, so the checks count from here. The report
            // on stopping must come within the call itself, before any engine step.
            const int calls = transfer.calls;
            if (isAbort) transfer.download.Abort();
            else transfer.download.Cancel();
            CHECK(transfer.calls == calls + 1);
            CHECK(transfer.download.errorCode() == (isAbort ? Error::Abort : Error::Cancel));
            // The round with `Cancel` and a silent server begins with the 20'000 bytes that the
            // aborted round before it left. They must be gone as well, since the conditional
            // request got no answer.
            CHECK((transfer.Partial() == "-") == fault.isSilent);
            CHECK(!transfer.download.isDone());
            engine::Engine::Step(0.01);
            CHECK(transfer.calls == calls + 1); // A report that was still queued is dropped.
        }
    // With no transfer running, `Cancel` leaves the download done, whereas the calls above that
    // stopped one did not.
    transfer.download.Cancel();
    CHECK(transfer.download.isDone());

    transfer.Start({stalling}); // Destroyed while it runs.
}

TEST_CASE("download: a second transfer to the same file fails, and leaves the first one alone") {
    Transfer transfer;
    transfer.patience = 60'000;
    transfer.Start({{.cutAfter = 20'000, .isStalling = true}});
    REQUIRE(StepUntil([&] { return transfer.download.completeLength() == 20'000; }));

    HttpAsyDownload second(transfer.server.Url());
    // Waits for the end of either outcome. It does not clear the server's log, so the requests of
    // the first transfer stay in it.
    auto runSecond = [&] {
        second.Start(transfer.file, nullptr);
        CHECK(StepUntil([&] { return !second.isRunning(); }));
        return second.errorCode();
    };
    CHECK(runSecond() == Error::DownloadError);
    CHECK(transfer.log.Has("art/a.pak is already being downloaded"));

    // Stopping the first transfer releases the file. The second then resumes from the 20'000 bytes
    // that the first one left.
    transfer.download.Abort();
    CHECK(runSecond() == Error::None);
    CHECK(transfer.IsWhole());
    CHECK(transfer.server.TakeLog().ends_with("from 20000\n"));
}

TEST_CASE("download: the callback of an aborted transfer may start or destroy the next one") {
    Transfer transfer;
    const UpdateServer::Fault stalling{.cutAfter = 20'000, .isStalling = true};
    // Static, so that the callbacks can reach it without a capture and destroy the object that is
    // calling them.
    static std::unique_ptr<FileDownload> download;
    for (bool isDestroyed : {false, true}) {
        transfer.server.Expect("/art/a b.pak", {stalling});
        download = std::make_unique<FileDownload>(transfer.server.Url(), transfer.folder / "local", "a", "art/a b.pak");
        // Progress reports pass through here too, and only a failure triggers the restart or the
        // destruction.
        download->OnDownloaded = {&transfer, [isDestroyed](FileDownload& failed) {
                                      if (!failed.isFailed()) return;
                                      if (isDestroyed) download = nullptr;
                                      else failed.Start();
                                  }};
        download->Start();
        REQUIRE(StepUntil([] { return download->completeSize == 20'000; }));
        // Starting again aborts the running transfer, whose callback runs inside this very call.
        // It either calls `Start` once more, nested in this one, or destroys the object, after
        // which this call must not touch it any more.
        download->Start();
        CHECK(!download == isDestroyed);
        if (isDestroyed) break;

        REQUIRE(StepUntil([] { return download->isDone; }));
        CHECK(Read(transfer.folder / "local/a") == transfer.contents);
    }
}

// Kills a child process at ten different moments. Two versions alternate, so that the target may
// hold the old or the new one, but never a mixture or a part.
TEST_CASE("a process killed during a download leaves only whole files under the target name") {
    Transfer transfer;
    constexpr size_t Size = 3'000'000;
    const std::string versions[] = {RandomBytes(Size, 4), RandomBytes(Size, 5)};
    for (int round = 0; round < 10; ++round) {
        transfer.Publish(versions[round % 2]);
        const pid_t child = fork();
        if (child == 0) {
            transfer.Run();
            // Leaves without running destructors, so the child does not tear down the fixture that
            // the parent still uses.
            _exit(0);
        }
        // The last rounds kill the child about when the file is complete.
        const size_t deadline = Size / 8 * static_cast<size_t>(round);
        bool hasEnded = false;
        while (!hasEnded && transfer.Partial().size() < std::min(deadline, Size)) {
            usleep(100);
            // Nonzero means that the child has ended and been collected. Its process number must
            // then not be signalled, as it may belong to another process. This also ends the loop
            // if the partial file was renamed before the size was seen.
            hasEnded = waitpid(child, nullptr, WNOHANG) != 0;
        }
        if (!hasEnded) {
            kill(child, SIGKILL);
            // Waits until the child is really gone, so that nothing writes while the files are
            // checked.
            waitpid(child, nullptr, 0);
        }
        const std::string file = Read(transfer.folder / "local/art/a.pak");
        CHECK((file == "-" || file == versions[0] || file == versions[1]));
        if (hasEnded) CHECK(file == transfer.contents);
    }
    CHECK(transfer.Run() == Error::None);
    CHECK(transfer.IsWhole());
}

TEST_CASE("download: a transfer is resumed also if its process was killed") {
    Transfer transfer;
    transfer.patience = 60'000;
    transfer.Start({{.cutAfter = 20'000, .isStalling = true}});
    REQUIRE(StepUntil([&] { return transfer.download.completeLength() == 20'000; }));
    // The stamp must already be there while the transfer runs, since a killed process has no
    // chance to add it.
    const std::string left = transfer.Partial(); // As it is in the middle of the transfer.
    transfer.download.Abort();
    // Puts back the file as the kill would have left it, in place of the one that `Abort` closed
    // properly.
    WriteFileOrThrow(transfer.folder / "local/art/a.pak.download", left);

    CHECK(transfer.Run() == Error::None);
    CHECK(transfer.IsWhole());
    CHECK(transfer.server.TakeLog().ends_with("from 20000\n"));

    // Killed after the last byte, but before the file had its name.
    transfer.file.size = 50'000;
    // The whole content followed by the stamp from above. The request starts at 49'999, the last
    // byte, because a range that starts at the end of the file, at 50'000, could not be satisfied.
    WriteFileOrThrow(transfer.folder / "local/art/a.pak.download", transfer.contents + left.substr(20'000));
    CHECK(transfer.Run() == Error::None);
    CHECK(transfer.IsWhole());
    CHECK(transfer.server.TakeLog().ends_with("from 49999\n"));
}

TEST_CASE("download: the queue stops at a failure and continues with the remaining items") {
    Transfer transfer;
    UpdateDownloader::Items items;
    for (const char* name : {"a", "b/c", "d"}) {
        const std::string contents = RandomBytes(10'000, static_cast<unsigned>(*name));
        WriteFileOrThrow(transfer.folder / "server/" + name, contents);
        items.push_back({name, name, Md5(contents), 10'000, {}});
    }
    UpdateDownloader downloader(transfer.server.Url());
    auto run = [&] { REQUIRE(StepUntil([&] { return downloader.isDone() || downloader.isFailed(); })); };
    transfer.server.Expect("/b/c", {{.cutAfter = 5'000}});
    downloader.Start(transfer.folder / "local", items);
    CHECK(downloader.totalSize() == 30'000);
    run();
    CHECK(downloader.errorCode() == UpdateDownloader::ErrorCode::DownloadFailed);
    REQUIRE(downloader.failedDownloads().size() == 1);
    CHECK(downloader.failedDownloads()[0].abName == "b/c");
    // The 10'000 bytes of "a" and the 5'000 of "b/c" that arrived before the break.
    CHECK(downloader.completedSize() == 15'000);
    CHECK(downloader.completeDownloads().size() == 1);
    // "d" was not requested, as the queue stops at the failure.
    CHECK(transfer.server.TakeLog() == "GET /a\nGET /b/c\n");

    // Holds the failed item and the one that was not reached. The log below shows that the first
    // resumes at 5'000 and that "a" is not fetched again.
    const auto remaining = downloader.unCompleteDownloads();
    downloader.Start(transfer.folder / "local", {remaining.begin(), remaining.end()});
    CHECK(!downloader.isFailed());
    run();
    CHECK(downloader.isDone());
    CHECK(downloader.completedSize() == downloader.totalSize());
    CHECK(transfer.server.TakeLog() == "GET /b/c if newer\nGET /b/c from 5000\nGET /d\n");
    for (auto& item : items) CHECK(Md5(Read(transfer.folder / "local/" + item.abName)) == item.md5);

    transfer.server.Expect("/a", {{.isSilent = true}});
    downloader.Start(transfer.folder / "local", items);
    CHECK(downloader.IsDownLoading("a"));
    downloader.Cancel();
    CHECK(downloader.isFailed());
    // An empty list is done at once, without an engine step, and clears the failure of the
    // cancelled run.
    downloader.Start(transfer.folder / "local", {});
    CHECK(downloader.isDone());
}

TEST_CASE("download: a single file's progress can be polled") {
    Transfer transfer;
    FileDownload download(transfer.server.Url(), transfer.folder / "local", "list.json", "art/a b.pak");
    int calls = 0;
    auto run = [&](const Faults& faults) {
        transfer.server.Expect("/art/a b.pak", faults);
        download.OnDownloaded = {&transfer, [&calls](FileDownload&) { ++calls; }};
        download.Start();
        // `Start` must clear the outcome of the previous run at once, or the wait below would end
        // on an old result.
        CHECK(!download.isDone);
        CHECK(!download.isFailed());
        REQUIRE(StepUntil([&] { return download.isDone || download.isFailed(); }));
    };
    run({{.hasNoLength = true}});
    CHECK(download.isDone);
    CHECK(calls > 0);
    CHECK(download.completeSize == 50'000);
    CHECK(Read(transfer.folder / "local/list.json") == transfer.contents);
    run({{.status = 404}});
    CHECK(download.errorCode == Error::NoResponse);
    // `Reset` clears the error without starting a transfer.
    download.Reset(transfer.server.Url(), transfer.folder / "local", "art/a b.pak");
    CHECK(!download.isFailed());
    run({});
    CHECK(download.totalSize == 50'000);
}
