#include "geometry2d/qdCadcamRhinoDump.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"

#include <ostream>

namespace cadcam
{
namespace
{
std::ostream& operator<<(std::ostream& output, const qdTPoint2d<double>& point)
{
    return output << point.x << ',' << point.y << ",0";
}

class qdContourSerializeVisitor : public qd2dElementVisitor<double>
{
public:
    explicit qdContourSerializeVisitor(std::ostream& output) : m_output(output) {}
    using qd2dElementVisitor::Visit;

    void Visit(const qd2dLine<double>& line) override
    {
        WriteCommand("_Points", line.GetStartPoint(), line.GetEndPoint());
        WriteCommand("_Lines", line.GetStartPoint(), line.GetEndPoint());
    }
    void Visit(const qd2dArc<double>& arc) override
    {
        WriteCommand("_Arc", arc.GetCenter(), arc.GetStartPoint(), arc.GetSweepAngle());
    }
    void Visit(const qd2dPoint<double>& point) override { WriteCommand("_Points", point.GetPoint()); }

private:
    void WriteCommand(const char* command, const auto&... arguments)
    {
        m_output << command << '\n';
        ((m_output << arguments << '\n'), ...);
        m_output << "_enter\n";
    }

    std::ostream& m_output;
};
} // namespace

template <class T>
void qdCadcamRhinoDump<T>::DumpContour(const qd2dContour<T>& contour, std::ostream& output)
{
    qdContourSerializeVisitor visitor(output);
    contour.AcceptVisitor(visitor);
}

template class qdCadcamRhinoDump<double>;
} // namespace cadcam
