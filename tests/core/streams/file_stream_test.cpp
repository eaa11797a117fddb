#include "core/streams/file_stream.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "core/text/formatter.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"

namespace {

namespace fs = std::filesystem;

class FileStreamTest : public testing::Test {
protected:
    FileStreamTest() { fs::create_directory(folder); }
    ~FileStreamTest() override { fs::remove_all(folder); }

    ZString Path(const char* name) const { return ZString::FromUTF8((folder / name).string()); }
    void Put(const char* name, const std::string& contents) const {
        std::ofstream(folder / name) << contents;
    }
    std::string Get(const char* name) const {
        std::stringstream contents;
        contents << std::ifstream(folder / name).rdbuf();
        return contents.str();
    }
    ptrdiff_t FileCount() const {
        return std::distance(fs::directory_iterator(folder), fs::directory_iterator());
    }

    const fs::path folder = fs::temp_directory_path() / "z\u0159stream";
};

TEST_F(FileStreamTest, ReadsAndWritesInTurn) {
    Put("file", "0123456789");
    ZStdFileStream stream(Path("file"), ZFileMode::ReadWrite);
    char read[4];
    ASSERT_EQ(stream.Read(read, 4), 4);
    stream.Write("xy", 2);
    ASSERT_EQ(stream.Read(read, 2), 2);
    EXPECT_EQ(std::string(read, 2), "67");
    stream.Seek(-1, ZSeekOrigin::End);
    EXPECT_EQ(stream.GetPosition(), 9);
    EXPECT_FALSE(stream.IsEnd());
    stream.Truncate();
    EXPECT_TRUE(stream.IsEnd());
    EXPECT_EQ(stream.Read(read, 1), 0);
    stream.Write("z", 1);
    EXPECT_EQ(stream.GetSize(), 10);
    stream.Close();
    EXPECT_FALSE(stream.IsOpen());
    EXPECT_EQ(Get("file"), "0123xy678z");
    EXPECT_EQ(ThrownMessage([&] { stream.Read(read, 1); }), "File stream is not initialized.");
    stream.Open({}, ZFileMode::Read);
    EXPECT_EQ(stream.Read(read, 4), 4);
}

TEST_F(FileStreamTest, SaysWhatFailed) {
    const auto message = [](const char* text, const ZString& name) { return ZFormat(text, name); };
    const ZString missing = Path("no/file");
    EXPECT_EQ(ThrownMessage([&] { ZStdFileStream(missing, ZFileMode::Read); }),
              message("File \"{0}\" could not be opened. Make sure it exists.", missing));
    EXPECT_EQ(ThrownMessage([&] { ZStdFileStream(Path(""), ZFileMode::Read); }),
              message("File \"{0}\" could not be opened. Make sure it exists.", Path("")));
    EXPECT_EQ(
        ThrownMessage([&] { ZStdFileStream(missing, ZFileMode::Create); }),
        message(
            "File \"{0}\" could not be created. Make sure there is no write-protected file already existing.",
            missing));
    // The byte is still buffered, so writing it fails only when the file is closed.
    ZStdFileStream full("/dev/full", ZFileMode::ReadWrite);
    full.Write("x", 1);
    EXPECT_EQ(ThrownMessage([&] { full.Close(); }),
              message("Error writing to file \"{0}\". Probably disk full.", "/dev/full"));
}

// The pipe has no writer, so a blocking open would never return.
TEST_F(FileStreamTest, NeverWaitsForAPipeOrADevice) {
    ASSERT_EQ(mkfifo((folder / "pipe").c_str(), 0600), 0);
    for (const ZString& endless : {Path("pipe"), ZString("/dev/zero")})
        EXPECT_EQ(ThrownMessage([&] { ZStdFileStream(endless, ZFileMode::Read); }),
                  ZFormat("File \"{0}\" could not be opened. Make sure it exists.", endless));
}

TEST_F(FileStreamTest, CopiesButNeverOntoItself) {
    const std::string contents(100000, 'c');
    Put("file", contents);
    fs::create_symlink("file", folder / "link");
    ZCopyFile(Path("file"), Path("file"));
    ZCopyFile(Path("file"), Path("link"));
    ZCopyFile(Path("link"), Path("file"));
    EXPECT_EQ(Get("file"), contents);
    ZCopyFile(Path("file"), Path("copy"));
    EXPECT_EQ(Get("copy"), contents);
    EXPECT_EQ(FileCount(), 3);
}

TEST_F(FileStreamTest, ReplacesTheFileBehindALink) {
    Put("file", "old");
    fs::permissions(folder / "file", fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink("file", folder / "link");
    ZReplaceFile(Path("link"), "new", 3);
    EXPECT_TRUE(fs::is_symlink(folder / "link"));
    EXPECT_EQ(Get("file"), "new");
    EXPECT_EQ(fs::status(folder / "file").permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_EQ(FileCount(), 2);
}

// With a limit on file sizes (RLIMIT_FSIZE), writing fails as on a full disk.
TEST_F(FileStreamTest, KeepsTheOldFileWhenReplacingFails) {
    Put("file", "old");
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit small{1000, limit.rlim_max};
    const auto oldHandler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    const std::string contents(5000, 'n');
    // A short file fails only when it is flushed.
    std::vector<ZString> messages;
    for (const int size : {5000, 2000})
        messages.push_back(ThrownMessage([&] { ZReplaceFile(Path("file"), contents.data(), size); }));
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, oldHandler);

    for (const ZString& message : messages)
        EXPECT_EQ(message, ZFormat("Error writing to file \"{0}\". Probably disk full.", Path("file")));
    EXPECT_EQ(Get("file"), "old");
    EXPECT_EQ(FileCount(), 1);
}

}  // namespace
