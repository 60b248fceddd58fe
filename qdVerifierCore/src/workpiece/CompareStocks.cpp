/*
 * Compares two stocks and reports the worst difference found. `CompareStocks` first requires equal
 * grids, since it then reads the nails of both stocks by the same board and index. `CompareNails`
 * pairs the points of two nails by their order, and `ComparePoints` checks heights, normals and,
 * unless the settings ignore them, move numbers, collision marks and gouge data. Their results
 * gather in `Findings`, whose status can only get worse. The turning spindle's state comes last,
 * and the result carries a text only if the stocks are different.
 */
#include "qdVerifierCore/src/workpiece/CompareStocks.h"

#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>
#include <concepts>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Points = qdvBoard::Points;
using Result = VerifierUtil::DebugCompareStockResult;
using Scaling = VerifierUtil::qdFieldCoordinateScaling;
using Settings = VerifierUtil::DebugCompareStockSettings;
using Status = Result::Status;

std::string ToText(std::integral auto number)
{
    return std::to_string(number);
}

std::string ToText(double number, std::uint16_t decimals = 6)
{
    return misc::ToString(number, decimals).ToUtf8();
}

std::string ToText(const Point& point)
{
    constexpr std::uint16_t kDecimals = 9;
    return std::string("[") + ToText(point.x, kDecimals) + "," + ToText(point.y, kDecimals) + "," +
           ToText(point.z, kDecimals) + "]";
}

template <class T>
std::string FormatUnequal(const T& a, const T& b)
{
    return ToText(a) + " != " + ToText(b);
}

// Overload resolution prefers this to the template for points, which adds the distance between
// them.
std::string FormatUnequal(const Point& a, const Point& b)
{
    return ToText(a) + " != " + ToText(b) + " dist " + ToText(Length(a - b));
}

/// What was found so far.
struct Findings
{
    Status status = Status::Identical;
    std::string text;

    // Relies on the order of `Status`: Identical, then WithinTolerance, then Different. A later,
    // milder finding adds its text but leaves the status.
    void Add(Status found, const std::string& description)
    {
        status = std::max(status, found);
        text += (text.empty() ? "" : "; ") + description;
    }
};

// Returns the first difference, or an empty text if there is none. The values must match exactly,
// as only then do equal indices mean equal places.
std::string CompareAxes(const Scaling& a, const Scaling& b)
{
    if (a.count != b.count)
        return "Different index-count: " + FormatUnequal(a.count, b.count);
    if (a.spacing != b.spacing)
        return "Different grid-precision: " + FormatUnequal(a.spacing, b.spacing);
    if (a.start != b.start)
        return "Different grid-origin: " + FormatUnequal(a.start, b.start);
    return {};
}

std::string CompareGrids(const qdvWorkpiece& first, const qdvWorkpiece& second)
{
    if (first.GetRepresentation() != second.GetRepresentation())
        return "Different workpiece-types!";
    for (int axis = 0; axis < 3; ++axis)
    {
        // The z-size is compared just in the last round, so differences along X or Y are reported
        // before it.
        if (const float a = first.GetSize().z, b = second.GetSize().z; axis == 2 && a != b)
            return "Workpiece-nail-grids have different z-heights: " + FormatUnequal(a, b);
        if (const std::string text = CompareAxes(first.GetScaling()[axis], second.GetScaling()[axis]); !text.empty())
            return std::string("Workpiece-nail-grids have different transformations: different at ") + "XYZ"[axis] +
                   ": " + text;
    }
    return {};
}

float GetHeightTolerance(const qdvWorkpiece& stock, const Settings& settings)
{
    // The tolerance grows with the largest absolute coordinate, not with the size of the box: for
    // one from -10 to 50 and a relative tolerance of 0.00001 it is 0.0005.
    const auto& [low, high] = stock.GetStockBox();
    return settings.relativeTolerance * std::max({std::abs(low.x), std::abs(low.y), std::abs(low.z), std::abs(high.x),
                                            std::abs(high.y), std::abs(high.z)});
}

void CompareNormals(const Point& a, const Point& b, float angleTolerance, Findings& findings)
{
    if (a == b)
        return;
    // A zero normal has no direction, so it must be caught before `Normalized` and the angle.
    if (Length(a) <= Math::Epsilon() || Length(b) <= Math::Epsilon())
        return findings.Add(Status::Different, "different nail-normals (one normal is zero): " + FormatUnequal(a, b));
    // Rounding can push the product of two unit vectors slightly beyond 1, where `acos` would give
    // NaN.
    const double cosine = std::clamp<double>(Dot(Normalized(a), Normalized(b)), -1, 1);
    const double angle = std::acos(cosine);
    // Normals that differ only in length, such as (0,0,1) and (0,0,2), have angle 0 and still
    // count as within tolerance, not as identical.
    findings.Add(angle > angleTolerance + Math::Epsilon<double>() ? Status::Different : Status::WithinTolerance,
        "different nail-normals, angle: " + ToText(angle) + ", normalized normals: " +
            FormatUnequal(Normalized(a), Normalized(b)) + ", normals: " + FormatUnequal(a, b));
}

std::string DescribeDeviation(const qdvVertexData& data)
{
    if (data.gougeExcess == qdvVertexData::kNone)
        return "undefined";
    return data.HasDeviation() ? ToText(data.GetDeviation()) : "neutral";
}

void CompareDeviations(const qdvVertexData& a, const qdvVertexData& b, Findings& findings)
{
    // With a deviation on both sides, value and target are compared apart, so that the text names
    // which one differs. Otherwise the raw values decide, which also tells undefined from neutral.
    if (a.HasDeviation() && b.HasDeviation())
    {
        if (a.GetDeviation() != b.GetDeviation())
            findings.Add(
                Status::Different, "Different deviation: " + FormatUnequal(a.GetDeviation(), b.GetDeviation()));
        if (a.GetDeviationTarget() != b.GetDeviationTarget())
            findings.Add(Status::Different,
                "Different target id: " + FormatUnequal(a.GetDeviationTarget(), b.GetDeviationTarget()));
    }
    else if (a.gougeExcess != b.gougeExcess)
        findings.Add(
            Status::Different, "Different gouge value: " + DescribeDeviation(a) + " != " + DescribeDeviation(b));
}

void CompareExtraValues(const qdvVertexData& a, const qdvVertexData& b, Findings& findings)
{
    // Comparing the texts leaves out `extraValue` where its flag isn't set: two points without the
    // flag are equal, whatever the field holds.
    const auto describe = [](const qdvVertexData& data)
    { return data.flags & qdvVertexData::FlagExtraValue ? std::to_string(data.extraValue) : "undefined"; };
    if (describe(a) != describe(b))
        findings.Add(Status::Different, "Different additional value: " + describe(a) + " != " + describe(b));
}

Findings ComparePoints(
    const qdvSurfaceElement& a, const qdvSurfaceElement& b, const Settings& settings, float heightTolerance)
{
    Findings findings;
    // Any unequal height leaves a finding, so a nail counts as identical only if its heights match
    // exactly. The tolerance just decides how severe the finding is.
    if (a.height != b.height)
        findings.Add(std::abs(a.height - b.height) <= heightTolerance ? Status::WithinTolerance : Status::Different,
            " different heights: " + FormatUnequal(a.height, b.height));
    CompareNormals(a.data.normal, b.data.normal, settings.angleTolerance, findings);
    if (!settings.ignoreMoveNumbers && a.data.GetMove() != b.data.GetMove())
        findings.Add(Status::Different, "Different move-numbers: " + FormatUnequal(a.data.GetMove(), b.data.GetMove()));
    const auto isMarked = [](const qdvVertexData& data) { return data.flags & qdvVertexData::FlagMarked ? 1 : 0; };
    if (!settings.ignoreCollisionStatus && isMarked(a.data) != isMarked(b.data))
        findings.Add(
            Status::Different, "Different move-collision-status: " + FormatUnequal(isMarked(a.data), isMarked(b.data)));
    // This skips the additional value as well as the deviations.
    if (settings.ignoreGougeData)
        return findings;
    CompareDeviations(a.data, b.data, findings);
    CompareExtraValues(a.data, b.data, findings);
    return findings;
}

Findings CompareNails(Points a, Points b, const Settings& settings, float heightTolerance)
{
    Findings findings;
    // Points are paired by their order, so with different numbers of them one missing point would
    // shift all later pairs. Only the numbers are reported then.
    if (a.size() != b.size())
        return {Status::Different, "Different number of dexel-intersections: " + FormatUnequal(a.size(), b.size())};
    for (std::size_t i = 0; i < a.size(); ++i)
        if (const Findings ofPoint = ComparePoints(a[i], b[i], settings, heightTolerance);
            ofPoint.status != Status::Identical)
            findings.Add(ofPoint.status,
                "intersection number " + std::to_string(i) +
                    (ofPoint.status == Status::Different ? " different: " : " in tolerance: ") + ofPoint.text);
    return findings;
}

/// Red where a nail differs, green where it does so within the tolerance.
void DrawNails(const qdvBoard& board, std::int32_t i, std::int32_t j, Points first, Points second, Status status)
{
    using Group = qdvDebugDrawGroup;
    constexpr float kPointSize = 3;
    Group& group = Group::Get("StockCompare");
    const Group::Color& color = status == Status::Different ? Group::kRed : Group::kGreen;
    const auto toPlace = [&](float height) { return board.ToStock(i, j, height); };
    if (first.size() != second.size())
    {
        // As the sizes differ, the longer nail has at least one point, so `front` and `back` exist
        // even if the other nail is empty. The line spans it from its first to its last point.
        const Points longer = first.size() > second.size() ? first : second;
        group.AddLine(toPlace(longer.front().height), toPlace(longer.back().height), color, kPointSize);
        group.AddText(toPlace(longer.front().height),
            std::to_wstring(first.size()) + L"!=" + std::to_wstring(second.size()), color);
        return;
    }
    for (std::size_t point = 0; point < first.size(); ++point)
    {
        group.AddPoint(toPlace(first[point].height), kPointSize, color);
        // Points that differ in something other than height get just the mark above, as a line
        // between them would have no length.
        if (first[point].height != second[point].height)
            group.AddLine(toPlace(first[point].height), toPlace(second[point].height), color);
    }
}

Findings CompareTurning(const qdvTurningSpindleState& a, const qdvTurningSpindleState& b)
{
    if (a.IsOn() != b.IsOn())
        return {Status::Different, " Different turning spindle states!"};
    // The axis matters only while the spindle is on; from here on both states are the same.
    if (a.IsOn() && a.GetTurningAxis() != b.GetTurningAxis())
        return {Status::Different, " Different turning axes!"};
    return {};
}
} // namespace

Result CompareStocks(
    const qdvWorkpiece& first, const qdvWorkpiece& second, const Settings& settings, bool drawsDifferences)
{
    // Clearing comes before the grids are compared, so that an early return leaves no drawing of a
    // former comparison.
    if (drawsDifferences)
        qdvDebugDrawGroup::Get("StockCompare").Clear();
    // The loops below take the number of boards, the nail counts and the indices from `first`
    // alone and use them for `second` too, so unequal grids must end here.
    if (const std::string text = CompareGrids(first, second); !text.empty())
        return {Status::Different, text};

    const float heightTolerance = GetHeightTolerance(first, settings);
    Findings worst;
    std::array<std::size_t, 3> counts{}; // number of nails with each status
    // One room for each stock, as both nails are in use at the same time.
    qdvBoard::Room room;
    qdvBoard::Room otherRoom;
    for (std::size_t k = 0; k < first.GetBoards().size(); ++k)
    {
        const qdvBoard& board = *first.GetBoards()[k];
        for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
            for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
            {
                const auto nail = board.ReadNail(board.GetIndex(i, j), room);
                const auto other = second.GetBoards()[k]->ReadNail(board.GetIndex(i, j), otherRoom);
                const Findings found = CompareNails(nail, other, settings, heightTolerance);
                ++counts[static_cast<std::size_t>(found.status)];
                // The strict comparison keeps the first nail of the worst status: a nail within
                // tolerance gives way to the first different one, and later different ones change
                // nothing.
                if (found.status > worst.status)
                    worst = found;
                if (found.status == Status::Identical)
                    continue;
                const float x = board.GetFirstAxis().GetCoordinate(i);
                const float y = board.GetSecondAxis().GetCoordinate(j);
                LogLine() << "XYZ"[board.GetDirection()] << ": (" << i << "," << j << ") - (" << x << "," << y << ") "
                          << found.text.c_str();
                if (drawsDifferences)
                    DrawNails(board, i, j, nail, other, found.status);
            }
    }
    LogLine() << "Comparison done: " << counts[1] << " nails within tolerance, " << counts[2] << " different nails";

    // The spindle is no nail, so it isn't in the counts logged above. Its text follows that of the
    // worst nail, and it can make the result different even if all nails are identical.
    const Findings turning = CompareTurning(first.GetSpindleState(), second.GetSpindleState());
    if (turning.status != Status::Identical)
        worst.Add(turning.status, turning.text);
    // Differences within tolerance show only in the status here; their descriptions went to the
    // log.
    return {worst.status, worst.status == Status::Different ? worst.text : std::string()};
}
} // namespace Verifier
