#include "core/files/path.h"

namespace {

// Paths from Windows have backslashes. In a path with one, '/' does not count as a separator.
int FindLastSeparator(const ZString& path) {
    const int backslash = path.FindLastChar(u'\\');
    return backslash >= 0 ? backslash : path.FindLastChar(u'/');
}

bool BeginsWithStepUp(const ZString& path) {
    return path.Length() >= 2 && path[0] == u'.' && path[1] == u'.' &&
           (path.Length() == 2 || path[2] == u'/');
}

// Whether the last step of a path that ends with '/' is "..", which another ".." cannot cancel.
bool EndsWithStepUp(const ZString& folder) {
    const int length = folder.Length();
    return length >= 3 && folder[length - 2] == u'.' && folder[length - 3] == u'.' &&
           (length == 3 || folder[length - 4] == u'/');
}

// The root is the first step of an absolute path.
ZStringList SplitIntoSteps(const ZString& path) {
    ZStringList steps;
    path.SplitByChar(u'/', steps);
    std::erase(steps, ZString());
    if (path.FindChar(u'/') == 0) steps.InsertAt(0, "/");
    return steps;
}

}  // namespace

ZString ZGetPathDirectory(const ZString& path) {
    const int separator = FindLastSeparator(path);
    return separator < 0 ? ZString() : path.SubString(0, separator);
}

ZString ZGetFileName(const ZString& path) {
    return path.SubString(FindLastSeparator(path) + 1);
}

ZString ZGetFileTitle(const ZString& path) {
    const ZString name = ZGetFileName(path);
    const int dot = name.FindLastChar(u'.');
    return dot < 0 ? name : name.SubString(0, dot);
}

ZString ZGetExtension(const ZString& path) {
    const ZString name = ZGetFileName(path);
    const int dot = name.FindLastChar(u'.');
    return dot < 0 ? ZString() : name.SubString(dot + 1);
}

ZString ZRemoveExtension(const ZString& path) {
    const int length = ZGetExtension(path).Length();
    return length ? path.SubString(0, path.Length() - length - 1) : path;
}

ZString ZChangeExtension(const ZString& path, const ZString& extension) {
    const int dot = path.FindLastChar(u'.');
    return ZAddExtension(dot > FindLastSeparator(path) ? path.SubString(0, dot) : path, extension);
}

ZString ZAddExtension(const ZString& path, const ZString& extension) {
    return path + "." + extension;
}

ZString ZGetRelativePath(const ZString& path, const ZString& base) {
    if (path == base) return {};
    const ZStringList steps = SplitIntoSteps(path), baseSteps = SplitIntoSteps(base);

    int common = 0;
    while (common < std::min(steps.Count(), baseSteps.Count()) && steps[common] == baseSteps[common])
        ++common;
    if (common == 0) return path;

    ZString result;
    for (int i = common; i < baseSteps.Count(); ++i) result = ZCombinePath(result, "..");
    for (int i = common; i < steps.Count(); ++i) result = ZCombinePath(result, steps[i]);
    return result;
}

ZString ZCombinePath(const ZString& base, const ZString& relative) {
    if (base.IsEmpty()) return relative;
    if (relative.IsEmpty()) return base;

    ZString folder = base;
    if (folder[folder.Length() - 1] != u'/') folder.AppendChar(u'/');
    ZString rest = relative[0] == u'/' ? relative.SubString(1) : relative;
    while (folder.Length() > 1 && BeginsWithStepUp(rest) && !EndsWithStepUp(folder)) {
        rest = rest.SubString(3);
        folder = folder.SubString(0, folder.FindLastChar(u'/', folder.Length() - 2) + 1);
    }
    return folder + rest;
}
