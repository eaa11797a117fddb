#pragma once

#include <set>
#include <string>

#include "gui/controls/control.h"
#include "gui/raster/bitmap.h"

// The pictures of one manual page, all cut from one screenshot of the window. They replace the files of an
// earlier run; nothing is deleted.
class ZDocumentationImages {
public:
    // The page's folder ends with '/'.
    ZDocumentationImages(ZControl& window, const ZString& pageFolder);

    // Each writes a file into a subfolder of the page's folder and answers the link to it. Without a system
    // window there is no screenshot, and no file is written.
    ZString Save(const ZControl& control, const char* folder);
    ZString Save(const ZControl& captioned, int captionButtonIndex, const char* folder);

private:
    ZString Write(const ZBitmap& image, const ZString& name, const char* folder);
    ZBitmap Cut(const ZControl& control) const;

    const ZString root;
    ZBitmap photograph;
    std::set<std::string> writtenPaths;
};
