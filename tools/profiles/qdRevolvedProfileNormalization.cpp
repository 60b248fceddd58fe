#include "tools/profiles/qdRevolvedProfileNormalization.h"

#include "foundation/qdstring.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/split/qd2dContourSplit.h"
#include "tools/profiles/qdProfileElements.h"
#include "tools/profiles/qdRevolvedProfileCleaning.h"
#include "tools/profiles/qdRevolvedProfileComposition.h"
#include "tools/profiles/qdRevolvedProfileSegments.h"
#include "tools/profiles/qdRevolvedProfileValidation.h"

#include <algorithm>
#include <cmath>

namespace cadcam::qdRevolvedProfileNormalization
{
namespace
{
using namespace qdRevolvedProfileValidation;
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;

constexpr double kEpsilon = 1e-12;

/// Adds the parts one by one; false when one of them doesn't fit.
bool ComposeFromParts(Contour& profile, std::vector<Contour>& parts, double tolerance)
{
    profile = {};
    bool isComplete = true;
    for (Contour& part : parts)
        isComplete &= qdRevolvedProfileComposition::AddToCompositeProfile(profile, part, tolerance);
    return isComplete;
}

void WarnOfSmallProfile(const Contour& profile, double tolerance)
{
    const auto box = profile.GetBoundingBox();
    if (box.GetHeight() <= tolerance || box.GetMaxX() <= tolerance)
        misc::WriteDebugLine(nullptr, L"cadcam::qdRevolvedProfileNormalization::NormalizeProfile:\t"
                                      L"Warning: degenerated input profile with size below tolerance !!");
}

/// What lies right of the axis or on it.
Contour ClipAtAxis(const Contour& profile)
{
    constexpr double kRepairTolerance = 1e-5;
    const auto box = profile.GetBoundingBox();
    const qd2dLine<double> axis({0, box.GetMinY() - 1}, {0, box.GetMaxY() + 1});
    Contour left;
    Contour right;
    intersect::qd2dContourSplit<double>(left, right, axis, intersect::ImpossibleSplitOption::AddToSecond)
        .Visit(profile);
    if (!right.IsValid(0) && profile.IsValid(0))
        RepairProfile(right, kRepairTolerance);
    return right;
}

bool StartsAndEndsOnAxis(const Contour& profile)
{
    return std::abs(profile.GetStartPoint().x) <= kEpsilon && std::abs(profile.GetEndPoint().x) <= kEpsilon;
}

/// Counter-clockwise round what lies between the profile and the axis.
void OrientAlongAxis(Contour& profile)
{
    Contour closed = profile;
    closed.AddGeometry(MakeProfileLine(profile.GetEndPoint(), profile.GetStartPoint()));
    if (!IsContourCounterClockwise(closed))
        profile.Reverse();
}

void FixOrientation(Contour& profile)
{
    if (profile.IsEmpty())
        return;
    if (profile.IsClosed())
        OrientContour(profile, false);
    else if (StartsAndEndsOnAxis(profile))
        OrientAlongAxis(profile);
    else if (profile.IsValid(0) && IsDescendingInPositiveX(profile))
        profile.Reverse();
}

void RemoveAxisLines(Contour& profile, double tolerance)
{
    if (!HasLineOnAxis(profile, tolerance))
        return;
    const auto isOnAxis = [tolerance](const Contour::Element& element) { return IsLineOnAxis(*element, tolerance); };
    if (profile.GetElements().remove_if(isOnAxis) == 0)
        return;

    std::vector<Contour> parts = SplitIntoParts(profile, tolerance);
    if (parts.size() == 1)
        return CloseGapsInPlace(profile, tolerance);

    profile = {};
    bool isComplete = true;
    for (Contour& part : parts)
    {
        SnapEndsToZero(part, tolerance);
        isComplete &= qdRevolvedProfileComposition::AddToCompositeProfile(profile, part, tolerance);
    }
    if (!isComplete)
        RepairProfile(profile, tolerance);
}

/// Counter-clockwise round a body, only the way round a hollow leads down from the axis to the axis.
bool HasHollowOnAxis(const Contour& profile, double tolerance)
{
    Contour sides = profile;
    sides.GetElements().remove_if(
        [tolerance](const Contour::Element& element) { return IsLineOnAxis(*element, tolerance); });
    return std::ranges::any_of(SplitIntoParts(sides, tolerance),
        [tolerance](const Contour& part) { return part.GetEndPoint().y < part.GetStartPoint().y - tolerance; });
}

/// A profile round a hollow on the axis stays closed: lines on the axis lead there and back.
void OpenAtAxis(Contour& profile, double tolerance)
{
    if (profile.IsEmpty() || !profile.IsClosed() || std::abs(profile.GetBoundingBox().GetMaxX()) <= kEpsilon ||
        HasHollowOnAxis(profile, tolerance))
        return;
    StartAtAxis(profile, tolerance);
    RemoveAxisLines(profile, tolerance);
    SnapEndsToZero(profile, tolerance);
    RemoveOverlappingLines(profile, tolerance);
}

void CompleteProfile(Contour& profile, double tolerance)
{
    const bool isClosed = profile.GetStartPoint() == profile.GetEndPoint();
    if (isClosed)
        RotateToLowerLeftStart(profile, tolerance);
    else
        CompleteOpenProfile(profile, tolerance);

    if (!HasLineOnAxis(profile, tolerance))
        return;
    if (isClosed)
        OpenAtAxis(profile, tolerance);
    else
        RemoveAxisLines(profile, tolerance);
}
} // namespace

Contour ToNormedProfile(const Contour& profile, double tolerance)
{
    Contour normed = profile;
    if (!Normalize(normed, tolerance))
        misc::WriteDebugLine(nullptr, L"cadcam::qdRevolvedProfileNormalization::ToNormedProfile:\t"
                                      L"Warning: the profile could not be normalized !!");
    return normed;
}

bool Normalize(Contour& profile, double tolerance)
{
    if (IsSelfIntersecting(profile))
        misc::WriteDebugLine(nullptr,
            L"cadcam::qdRevolvedProfileNormalization::Normalize:\tWarning: input profile is self intersecting !!");
    const bool isNormed = NormalizeProfile(profile, tolerance);
    if (!IsSelfIntersecting(profile))
        return isNormed;
    misc::WriteDebugLine(nullptr,
        L"cadcam::qdRevolvedProfileNormalization::Normalize:\tWarning: returning self intersecting profile !!");
    return false;
}

bool NormalizeProfile(Contour& profile, double tolerance)
{
    if (profile.IsEmpty())
        return true;
    WarnOfSmallProfile(profile, tolerance);

    if (IsDegenerated(profile, tolerance))
    {
        if (ContainsPoint(profile))
            profile = ConnectPoints(profile);
        RepairProfile(profile, tolerance);
    }
    CleanProfile(profile, tolerance);
    if (profile.IsEmpty())
        return true;

    if (HasNegativeX(profile, tolerance))
    {
        if (profile.GetStartPoint() == profile.GetEndPoint())
            RotateToLowerLeftStart(profile, tolerance);
        profile = ClipAtAxis(profile);
        if (IsDegenerated(profile, tolerance))
            RepairProfile(profile, tolerance);
        if (profile.IsEmpty())
            return true;
    }

    if (IsClockwise(profile))
        FixOrientation(profile);
    CompleteProfile(profile, tolerance);
    return IsNotDegenerated(profile, tolerance);
}

bool RepairProfile(Contour& profile, double tolerance)
{
    if (profile.IsEmpty())
        return true;
    if (profile.IsValid(0) && IsNotDegenerated(profile, tolerance))
        return true;
    if (!profile.IsValid(tolerance))
        AlignSegments(profile, tolerance);
    if (profile.IsValid(tolerance))
    {
        CloseGapsInPlace(profile, tolerance);
        return true;
    }

    Contour bridged = qd2dContourGapCloser::CloseGaps(profile, tolerance, true);
    if (!IsSelfIntersecting(bridged))
    {
        profile = std::move(bridged);
        return true;
    }

    std::vector<Contour> parts = SplitIntoParts(profile, tolerance);
    if (parts.size() != 1)
        return ComposeFromParts(profile, parts, tolerance);
    CloseGapsInPlace(profile, tolerance);
    return true;
}

void CompleteOpenProfile(Contour& profile, double tolerance)
{
    if (profile.IsEmpty())
        return;
    const Point start = profile.GetStartPoint();
    const Point end = profile.GetEndPoint();
    if (ArePointsWithin(start, end, tolerance))
        return;

    if (std::abs(start.y - end.y) <= tolerance)
    {
        profile.AddGeometry(MakeProfileLine(end, start));
        RotateToLowerLeftStart(profile, tolerance);
        if (HasLineOnAxis(profile, tolerance))
            OpenAtAxis(profile, tolerance);
        return;
    }

    if (std::abs(start.x) > tolerance)
        profile.GetElements().push_front(MakeProfileLine({0, start.y}, start));
    if (std::abs(end.x) > tolerance)
        profile.AddGeometry(MakeProfileLine(end, {0, end.y}));
    SnapEndsToZero(profile, tolerance);
    CleanProfile(profile, tolerance);
}

void SnapEndsToZero(Contour& profile, double tolerance)
{
    if (profile.IsEmpty())
        return;
    const auto snap = [tolerance](double value) { return std::abs(value) <= tolerance ? 0 : value; };
    const Point start = profile.GetStartPoint();
    const Point end = profile.GetEndPoint();
    const Point snappedStart{snap(start.x), snap(start.y)};
    const Point snappedEnd{snap(end.x), snap(end.y)};
    if (snappedStart == start && snappedEnd == end)
        return;
    profile.GetElements().push_front(misc::MakeAutoPointer<qd2dPoint<double>>(snappedStart));
    profile.AddGeometry(misc::MakeAutoPointer<qd2dPoint<double>>(snappedEnd));
    CloseGapsInPlace(profile, tolerance);
}

bool AddProfile(Contour& composite, const Contour& profile, double tolerance)
{
    if (composite.IsEmpty())
        composite = Contour(profile); // assigned alone it would share the elements that change now
    else if (!profile.IsEmpty())
    {
        Contour added = profile;
        for (Contour* part : {&composite, &added})
            if (!IsNormalized(*part, tolerance))
                Normalize(*part, tolerance);
        if (!qdRevolvedProfileComposition::AddToCompositeProfile(composite, added, tolerance))
            return false;
    }
    return Normalize(composite, tolerance);
}
} // namespace cadcam::qdRevolvedProfileNormalization
