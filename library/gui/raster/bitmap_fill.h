#pragma once

// How a part of a bitmap covers an area of another size. HPattern repeats it across and stretches it down,
// VPattern does the opposite.
enum class ZBitmapFill { Stretch, HPattern, VPattern, Pattern };

// A nine-patch: the corners of the bitmap keep their size, the edges and the centre fill the rest.
struct ZBitmapFrame {
    int cornerWidth = 0;
    int cornerHeight = 0;
    ZBitmapFill centre = ZBitmapFill::Stretch;
    ZBitmapFill horizontalEdges = ZBitmapFill::Stretch;  // top and bottom
    ZBitmapFill verticalEdges = ZBitmapFill::Stretch;
};
