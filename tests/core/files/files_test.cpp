#include "core/files/files.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>

#include "core/files/dynamic_library.h"
#include "tests/support/empty_home.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"

namespace {

namespace fs = std::filesystem;

ZString Text(const fs::path& path) {
    return ZString::FromUTF8(path.string());
}

std::string ReadFile(const fs::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

void WriteFile(const fs::path& path, const std::string& text) {
    fs::create_directories(path.parent_path());
    std::ofstream(path) << text;
}

// A folder of its own for each test.
class Files : public testing::Test {
protected:
    Files() { fs::create_directories(root); }
    ~Files() override { fs::remove_all(root); }

    ZStringList List(ZFileListRequest request) const {
        request.path = Text(root);
        request.base = request.path;
        ZStringList result;
        ZGetFileList(request, result);
        result.Sort();
        return result;
    }

    const fs::path root = fs::canonical(fs::temp_directory_path()) / "tést folder";
};

}  // namespace

TEST_F(Files, NormalizesPaths) {
    const ZString current = ZGetCurrentDirectory();
    EXPECT_EQ(ZNormalizePath("/x/"), "/x");
    EXPECT_EQ(ZNormalizePath("/"), "/");
    EXPECT_EQ(ZNormalizePath(""), "");
    EXPECT_EQ(ZNormalizePath("a\\b"), ZCombinePath(current, "a/b"));
}

TEST_F(Files, KnowsTheSystemsFolders) {
    EXPECT_EQ(ZGetSystemPath(ZSystemPath::UserData), Text(std::getenv("XDG_CONFIG_HOME")));
    EXPECT_EQ(ZGetSystemPath(ZSystemPath::Temporary), Text(std::getenv("TMPDIR")));
    EXPECT_EQ(ZGetSystemPath(ZSystemPath::SharedData), "/usr/share");
}

TEST(UserFolders, AreWhereTheDesktopHasPutThem) {
    const EmptyHome settings;
    const ZString home = ZString::FromUTF8(std::getenv("HOME"));
    EXPECT_EQ(ZGetSystemPath(ZSystemPath::Documents), home);
    EXPECT_EQ(ZGetSystemPath(ZSystemPath::Desktop), home + "/Desktop");

    settings.Write("user-dirs.dirs", R"(XDG_DOCUMENTS_DIR="/earlier"
  XDG_DOCUMENTS_DIR="$HOME/My \"texts\"/"
# XDG_DOCUMENTS_DIR="/remark"
XDG_DESKTOP_DIR="/srv/desk"
XDG_DESKTOP_DIR="relative"
)");
    EXPECT_EQ(ZGetSystemPath(ZSystemPath::Documents), home + "/My \"texts\"");
    EXPECT_EQ(ZGetSystemPath(ZSystemPath::SharedDocuments), home + "/My \"texts\"");
    EXPECT_EQ(ZGetSystemPath(ZSystemPath::Desktop), "/srv/desk");
}

TEST_F(Files, CreatesRenamesAndDeletes) {
    const ZString deep = Text(root / "a/b/c");
    ZCreatePath(deep);
    ZCreatePath(deep);
    EXPECT_TRUE(ZDirectoryExists(deep));

    WriteFile(root / "one", "1");
    WriteFile(root / "two", "2");
    const ZString one = Text(root / "one"), two = Text(root / "two");
    ZRenameFile(one, one);
    EXPECT_THROW(ZRenameFile(one, two), ZException);
    EXPECT_EQ(ReadFile(root / "one") + ReadFile(root / "two"), "12");
    ZRenameFile(one, Text(root / "öne"));
    EXPECT_EQ(ReadFile(root / "öne"), "1");

    EXPECT_THROW(ZRemoveDirectory(Text(root / "a")), ZException);
    EXPECT_THROW(ZCreatePath(Text(root / "two/x")), ZException);
    EXPECT_EQ(ThrownMessage([&] { ZDeleteFile(one); }),
              "Could not delete file \"" + one + "\". No such file or directory");
}

TEST_F(Files, DeletesTreesButNeverWhatLinksLeadTo) {
    WriteFile(root / "precious/file", "!");
    WriteFile(root / "tree/x/.hidden", "");
    WriteFile(root / "tree/..odd", "");
    fs::create_directory_symlink(root / "precious", root / "tree/link");
    fs::create_directory_symlink(root / "nowhere", root / "tree/dangling");

    EXPECT_THROW(ZDeleteDirectoryTree(Text(root / "tree/link/"), true), ZException);
    ZDeleteDirectoryTree(Text(root / "tree"), true);
    EXPECT_TRUE(fs::is_empty(root / "tree"));
    ZDeleteDirectoryTree(Text(root / "tree"), false);
    EXPECT_FALSE(fs::exists(root / "tree"));
    EXPECT_EQ(ReadFile(root / "precious/file"), "!");
}

// Without their invalid bytes these names would be ".." and "": the parent folder and the folder itself.
TEST_F(Files, TreeWalksNeverFollowANameThatIsNoUTF8) {
    WriteFile(root / "above/precious", "!");
    const fs::path tree = root / "above/tree";
    for (const char* const name : {"..\xFF", "\xFF\xFE"}) {
        WriteFile(tree / name / "file", "");
        EXPECT_THROW(ZDeleteDirectoryTree(Text(tree), false), ZException);
        EXPECT_THROW(ZCopy(Text(tree), Text(root / "above/tree copy")), ZException);
        fs::remove_all(root / "above/tree copy");
        EXPECT_EQ(List({.includeDirectories = false, .recursive = true}), ZStringList{"above/precious"});
        fs::remove_all(tree);
    }
}

TEST_F(Files, CopiesTrees) {
    WriteFile(root / "from/sub/file", "text");
    WriteFile(root / "from/back\\slash/file", "text");
    fs::create_directory_symlink("sub", root / "from/link");
    const ZString from = Text(root / "from");
    for (int times = 0; times < 2; ++times) ZCopy(from, Text(root / "to"));
    EXPECT_EQ(ReadFile(root / "to/sub/file"), "text");
    EXPECT_EQ(ReadFile(root / "to/back\\slash/file"), "text");
    EXPECT_EQ(fs::read_symlink(root / "to/link"), "sub");

    ZCopy(from, from);
    EXPECT_EQ(ReadFile(root / "from/link/file"), "text");
    EXPECT_THROW(ZCopy(from, Text(root / "from/sub/new")), ZException);
}

// Runs in a child process with the test's folder as its root (chroot): a missing guard destroys nothing else.
TEST_F(Files, RefusesToDeleteOrCopyTheRoot) {
    WriteFile(root / "folder/file", "text");
    const auto tryEverything = [&] {
        const bool mayEnter = geteuid() == 0 || unshare(CLONE_NEWUSER) == 0;
        if (!mayEnter || chroot(root.c_str()) != 0 || chdir("/") != 0) std::_Exit(0);
        int refused = 0;
        const auto expectRefusal = [&refused](const auto& action) {
            try {
                action();
            } catch (const ZException&) {
                ++refused;
            }
        };
        for (const ZString path : {"", "/", "//", "/folder/.."}) {
            expectRefusal([&] { ZDeleteDirectoryTree(path, true); });
            expectRefusal([&] { ZCopy(path, "/copy"); });
            expectRefusal([&] { ZCopy("/folder", path); });
        }
        std::_Exit(refused == 12 ? 0 : 1);
    };
    EXPECT_EXIT(tryEverything(), testing::ExitedWithCode(0), "");
    EXPECT_EQ(ReadFile(root / "folder/file"), "text");
}

TEST_F(Files, ListsWhatIsAskedFor) {
    WriteFile(root / "B.XML", "");
    WriteFile(root / "a.txt", "");
    WriteFile(root / "sub/c.xml", "");
    WriteFile(root / "sub/d", "");
    fs::create_directory_symlink(root, root / "sub/loop");

    const auto expect = [](const ZStringList& list, const char* joined) {
        EXPECT_EQ(list.Join(" "), joined);
    };
    ZFileFilter xml;
    xml.extensions.Add("xml");
    const ZList<ZFileFilter> onlyXml = {xml}, all = {xml, ZFileFilter{}};
    expect(List({}), "a.txt B.XML");
    expect(List({.includeDirectories = true}), "a.txt B.XML sub");
    expect(List({.includeDirectories = true, .includeFiles = false, .recursive = true}), "sub sub/loop");
    expect(List({.recursive = true, .filters = &onlyXml}), "B.XML sub/c.xml");
    expect(List({.recursive = true, .filters = &all}), "a.txt B.XML sub/c.xml sub/d");
    expect(List({.recursive = true,
                 .listDirectory = [](const ZString& path) { return ZGetFileName(path) != "sub"; }}),
           "a.txt B.XML");

    ZStringList roots;
    ZGetFileList({.includeDirectories = true}, roots);
    expect(roots, "/");
    EXPECT_THROW(ZFileLister(Text(root / "a.txt"), true, true), ZException);
}

// Programs are scripts that write down how they were called.
TEST_F(Files, RunsProgramsAndOpensDocuments) {
    const auto writeProgram = [&](const std::string& name, const std::string& script) {
        WriteFile(root / "bin" / name, "#!/bin/sh\n" + script);
        chmod((root / "bin" / name).c_str(), 0755);
    };
    const std::string log = root / "log";
    writeProgram("ztool", "printf '%s|' \"$PWD\" \"$@\" > '" + log + "'\nexit 3\n");
    writeProgram("xdg-open",
                 "printf '%s' \"$1\" > '" + log + ".part'\nmv '" + log + ".part' '" + log + "'\n");
    const std::string path = std::getenv("PATH");
    setenv("PATH", ((root / "bin").string() + ":" + path).c_str(), 1);

    const ZString before = ZGetCurrentDirectory();
    ZStringList arguments;
    arguments.Add("a b; exit");
    arguments.Add("$HOME");
    EXPECT_EQ(ZRunFile("ztool", &arguments, Text(root), true), 3);
    EXPECT_EQ(ReadFile(log), root.string() + "|a b; exit|$HOME|");
    EXPECT_EQ(ZGetCurrentDirectory(), before);

    WriteFile(root / "-notes.txt", "");
    EXPECT_EQ(ZRunFile("-notes.txt", nullptr, Text(root), true), 0);
    EXPECT_EQ(ReadFile(log), root / "-notes.txt");
    EXPECT_THROW(ZRunFile("no such thing", nullptr, {}, true), ZException);

    const auto getOpened = [&](const auto& open) {
        fs::remove(log);
        open();
        while (!fs::exists(log)) std::this_thread::yield();
        return ReadFile(log);
    };
    EXPECT_EQ(getOpened([] { ZOpenURL("example.org/a"); }), "http://example.org/a");
    EXPECT_EQ(getOpened([] { ZOpenURL("https://example.org"); }), "https://example.org");
    EXPECT_EQ(getOpened([] { ZOpenMailClient("a@example.org", u"Für & wider"); }),
              "mailto:a@example.org?subject=F%C3%BCr%20%26%20wider");
    setenv("PATH", path.c_str(), 1);
}

TEST_F(Files, LoadsLibraries) {
    ZDynamicLibrary library;
    EXPECT_THROW(library.GetFunction<double(double)>("cos"), ZException);
    EXPECT_THROW(library.Load("/no/such/library.so"), ZException);
    library.Load("libm.so.6");
    EXPECT_EQ(library.GetFunction<double(double)>("cos")(0), 1);
    EXPECT_EQ(library.GetFunction<void()>("no such function"), nullptr);
}
