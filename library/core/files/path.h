#pragma once

#include "core/text/string_list.h"

// Paths as text, with '/' as separator. Nothing here touches the disk.
ZString ZGetPathDirectory(const ZString& path);
ZString ZGetFileName(const ZString& path);
// The name without its extension.
ZString ZGetFileTitle(const ZString& path);
ZString ZGetExtension(const ZString& path);
ZString ZRemoveExtension(const ZString& path);
ZString ZChangeExtension(const ZString& path, const ZString& extension);
ZString ZAddExtension(const ZString& path, const ZString& extension);
ZString ZGetRelativePath(const ZString& path, const ZString& base);
// Resolves leading ".." steps of the relative path against the base.
ZString ZCombinePath(const ZString& base, const ZString& relative);
