#include "geometry2d/qd2dTextOutput.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"

namespace cadcam
{
namespace
{
class ElementWriter : public qd2dElementVisitor<double>
{
public:
    explicit ElementWriter(const misc::qdTxtOutput& output) : m_output(output) {}
    using qd2dElementVisitor::Visit;

    void Visit(const qd2dContour<double>& contour) override { m_output << contour; }
    void Visit(const qd2dArc<double>& arc) override
    {
        m_output << "class cadcam::qd2dArc\n";
        m_output << "GetCenter     = " << arc.GetCenter() << "\n";
        m_output << "GetRadius     = " << arc.GetRadius() << "\n";
        m_output << "GetStartAngle = " << arc.GetStartAngle() << "\n";
        m_output << "GetSweepAngle = " << arc.GetSweepAngle() << "\n";
    }
    void Visit(const qd2dLine<double>& line) override
    {
        m_output << "class cadcam::qd2dLine\n";
        m_output << "GetStartPoint  = " << line.GetStartPoint() << "\n";
        m_output << "GetEndPoint    = " << line.GetEndPoint() << "\n";
        m_output << "GetLength      = " << line.GetLength() << "\n";
        m_output << "GetBoundingBox = " << line.GetBoundingBox() << "\n";
    }
    void Visit(const qd2dPoint<double>& point) override { m_output << point.GetPoint(); }

private:
    const misc::qdTxtOutput& m_output;
};
} // namespace

const misc::qdTxtOutput& operator<<(const misc::qdTxtOutput& output, const qdTPoint2d<double>& point)
{
    output << "class cadcam::qdTPoint2d\n";
    output << "x                  = " << point.x << "\n";
    return output << "y                  = " << point.y << "\n";
}

const misc::qdTxtOutput& operator<<(const misc::qdTxtOutput& output, const qd2dBoundingBox<double>& box)
{
    output << "class cadcam::qd2dBoundingBox\n";
    output << "GetBottomLeftCorner = " << box.GetBottomLeftCorner() << "\n";
    output << "GetTopRightCorner   = " << box.GetTopRightCorner() << "\n";
    output << "GetWidth            = " << box.GetWidth() << "\n";
    output << "GetHeight           = " << box.GetHeight() << "\n";
    output << "GetDiagonalLength   = " << box.GetDiagonalLength() << "\n";
    output << "IsLine              = " << box.IsLine() << "\n";
    output << "GetMinX             = " << box.GetMinX() << "\n";
    output << "GetMinY             = " << box.GetMinY() << "\n";
    output << "GetMaxX             = " << box.GetMaxX() << "\n";
    output << "GetMaxY             = " << box.GetMaxY() << "\n";
    return output << "IsInitialized       = " << box.IsInitialized() << "\n";
}

const misc::qdTxtOutput& operator<<(const misc::qdTxtOutput& output, const qd2dContour<double>& contour)
{
    output << "class cadcam::qd2dContour\n";
    ElementWriter writer(output);
    for (const auto& element : contour.GetElements())
        static_cast<const qd2dGeometry<double>&>(*element).AcceptVisitor(writer);
    return output << "class cadcam::qd2dContour end\n";
}
} // namespace cadcam
