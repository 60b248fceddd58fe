#pragma once

#include "geometry2d/qd2dContour.h"

#include <iosfwd>

namespace cadcam
{
template <class T>
class qdCadcamRhinoDump
{
public:
    /// Writes the contour as commands that draw it when they are pasted into the Rhino modeller. Numbers come in the
    /// stream's own format.
    static void DumpContour(const qd2dContour<T>& contour, std::ostream& output);
};
} // namespace cadcam
