#include "tools/profiles/qdRevolvedProfileNormalization.h"

#include "foundation/qdNotBuiltYet.h"
#include "geometry2d/qd2dLine.h"

#include <algorithm>

namespace cadcam::qdRevolvedProfileNormalization
{
namespace
{
using Element = qd2dContour<double>::Element;

Element MakeLine(const qdTPoint2d<double>& start, const qdTPoint2d<double>& end)
{
    return misc::MakeAutoPointer<qd2dLine<double>>(start, end);
}
} // namespace

qd2dContour<double> ToNormedProfile(const qd2dContour<double>& profile, double tolerance)
{
    if (profile.IsEmpty())
        return {};

    const auto risesOffAxis = [&](const Element& element)
    {
        const auto start = element->GetStartPoint();
        const auto end = element->GetEndPoint();
        return DynamicCast<qd2dLine<double>>(element) && start.x > tolerance && end.x > tolerance &&
               end.y > start.y + tolerance;
    };
    if (!profile.IsValid(0) || !std::ranges::all_of(profile.GetElements(), risesOffAxis))
        QD_NOT_BUILT_YET("a profile that doesn't rise all the way beside the axis");

    const auto start = profile.GetStartPoint();
    const auto end = profile.GetEndPoint();
    qd2dContour<double> normed = profile;
    normed.GetElements().push_front(MakeLine({0, start.y}, start));
    normed.AddGeometry(MakeLine(end, {0, end.y}));
    return normed;
}
} // namespace cadcam::qdRevolvedProfileNormalization
