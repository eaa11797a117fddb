#include "core/files/path.h"

#include <gtest/gtest.h>

#include "tests/support/print.h"

TEST(Path, TakesNamesApart) {
    const struct {
        const char *path, *directory, *name, *title, *extension, *withoutExtension, *asXml;
    } cases[] = {
        {"C:\\a/b", "C:", "a/b", "a/b", "", "C:\\a/b", "C:\\a/b.xml"},
        {"name.txt", "", "name.txt", "name", "txt", "name", "name.xml"},
        {"/x.y/file", "/x.y", "file", "file", "", "/x.y/file", "/x.y/file.xml"},
        {"/a.b/archive.tar.gz", "/a.b", "archive.tar.gz", "archive.tar", "gz", "/a.b/archive.tar",
         "/a.b/archive.tar.xml"},
        {"/top", "", "top", "top", "", "/top", "/top.xml"},
    };
    for (const auto& [path, directory, name, title, extension, withoutExtension, asXml] : cases) {
        SCOPED_TRACE(path);
        EXPECT_EQ(ZGetPathDirectory(path), directory);
        EXPECT_EQ(ZGetFileName(path), name);
        EXPECT_EQ(ZGetFileTitle(path), title);
        EXPECT_EQ(ZGetExtension(path), extension);
        EXPECT_EQ(ZRemoveExtension(path), withoutExtension);
        EXPECT_EQ(ZChangeExtension(path, "xml"), asXml);
    }
}

TEST(Path, Combines) {
    const struct {
        const char *base, *relative, *result;
    } cases[] = {
        {"/a/b", "../c", "/a/c"}, {"..", "..", "../.."}, {"a", "../../b", "../b"}, {"/a", "..", "/"},
        {"/", "/x", "/x"},        {"/a/", "b", "/a/b"},  {"", "../x", "../x"},     {"/a", "", "/a"},
        {"/", "..", "/.."},       {"a..", "../b", "b"},  {"/a", "..b", "/a/..b"},  {"x/a../", "..", "x/"},
    };
    for (const auto& [base, relative, result] : cases)
        EXPECT_EQ(ZCombinePath(base, relative), result) << base << " + " << relative;
}

TEST(Path, IsRelativeToItsBase) {
    const struct {
        const char *path, *base, *result;
    } cases[] = {
        {"/data/presets/a.xml", "/data/styles", "../presets/a.xml"},
        {"/data/presets/a.xml", "/data", "presets/a.xml"},
        {"/data", "/data", ""},
        {"/x", "/y", "../x"},
        {"/x/a", "/", "x/a"},
        {"/", "/x/a/", "../.."},
        {"/x/a", "x", "/x/a"},
        {"/data/Styles/a", "/data/styles", "../Styles/a"},
    };
    for (const auto& [path, base, result] : cases) EXPECT_EQ(ZGetRelativePath(path, base), result) << path;
}
