/*
 * Turns a contour into a command script: each element goes to the callback for its kind, which
 * writes a command, its arguments and a closing entry, one a line.
 */
#include "geometry2d/qdCadcamRhinoDump.h"

#include "geometry2d/ForEachElement.h"

#include <ostream>

namespace cadcam
{
namespace
{
std::ostream& operator<<(std::ostream& output, const qdTPoint2d<double>& point)
{
    // The third coordinate puts everything into the plane z = 0: (1.5, 2) becomes 1.5,2,0.
    return output << point.x << ',' << point.y << ",0";
}

void WriteCommand(std::ostream& output, const char* command, const auto&... arguments)
{
    output << command << '\n';
    ((output << arguments << '\n'), ...);
    // Ends the input, as a command like _Points accepts any number of points.
    output << "_enter\n";
}
} // namespace

template <class T>
void qdCadcamRhinoDump<T>::DumpContour(const qd2dContour<T>& contour, std::ostream& output)
{
    ForEachElement(
        contour,
        [&](const qd2dLine<T>& line)
        {
            // The ends are drawn as points too, which shows where one line stops and the next
            // begins.
            WriteCommand(output, "_Points", line.GetStartPoint(), line.GetEndPoint());
            WriteCommand(output, "_Lines", line.GetStartPoint(), line.GetEndPoint());
        },
        [&](const qd2dArc<T>& arc)
        { WriteCommand(output, "_Arc", arc.GetCenter(), arc.GetStartPoint(), arc.GetSweepAngle()); },
        [&](const qd2dPoint<T>& point) { WriteCommand(output, "_Points", point.GetPoint()); });
}

template class qdCadcamRhinoDump<double>;
} // namespace cadcam
