/*
 * Builds a toolpath from a binary stream, from the top down: units, passes, slices, sections, fits
 * and moves, with one method for each level. The stream has no index, so the order of the reads is
 * the format, and one read too many or too few shifts all that follows. Version checks choose
 * between the layouts, and old layouts end up in the same tree as new ones. Markers and move
 * attributes come last, because they refer to moves that must already be in the tree.
 */
#include "cadio/toolpath/qdBIToolpath.h"

#include "foundation/qdmeasuresException.h"
#include "qdVerifierGeom/qdTijkCoordSystem3d.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
/// The versions in which something came.
enum Since : std::uint32_t
{
    kPasses = 32,
    kLinkKinds = 72,
    kUnits = 117,
    kSectionAttributes = 280,
    kMarkers = 283,
    kFits = 359,
    kAnglesInRadians = 377, // cosines before
    kAnglesInDegrees = 378,
    kHelices = 536, // an axis and a bulge before
    kMoveAttributes = 1000,
    kFourFlags = 1097,
    kFlagSets = 2020,
    kAdaptiveRoughReports = 2049
};

// The stream holds these numbers, so their order must stay: a contour is 0, a link 1.
enum class SectionKind : std::int32_t
{
    Contour,
    Link
};

enum class FitKind : std::int32_t
{
    PolyLine,
    Helix
};

[[noreturn]] void ThrowUnknownSection()
{
    throw qdcadcamException(Error::UnknownToolpathSection);
}
} // namespace

qdTPToolpath qdBIToolpath::ReadToolpath(Units defaultUnits)
{
    qdTPToolpath toolpath;
    toolpath.units = Has(kUnits) ? ReadUnits() : defaultUnits;
    // Files without passes hold one flat row of moves. The first one added brings a pass, a slice,
    // a contour and a polyline fit, and the others join it there.
    if (Has(kPasses))
        Repeat([&] { toolpath.AddChild(ReadPass()); });
    else
        for (const auto& move : ReadMoves())
            toolpath.AddMoveAtEnd(move);
    if (Has(kMarkers))
        ReadMarkers(toolpath);
    if (Has(kMoveAttributes))
        ReadMoveAttributes(toolpath);
    return toolpath;
}

auto qdBIToolpath::ReadUnits() -> Units
{
    const auto units = Read<Units>();
    // The number comes straight from the stream and can be one that the enumeration doesn't have.
    if (units != Units::Metric && units != Units::Inch)
        throw qdmeasuresException(qdmeasuresException::UnknownUnits);
    return units;
}

misc::qdAutoPointer<qdTPPass> qdBIToolpath::ReadPass()
{
    const auto pass = misc::MakeAutoPointer<qdTPPass>();
    Repeat([&] { pass->AddChild(ReadSlice()); });
    return pass;
}

misc::qdAutoPointer<qdTPSlice> qdBIToolpath::ReadSlice()
{
    const auto slice = misc::MakeAutoPointer<qdTPSlice>();
    Repeat([&] { slice->AddChild(ReadSection()); });
    return slice;
}

misc::qdAutoPointer<qdTPSection> qdBIToolpath::ReadSection()
{
    // Any other number leaves the switch and throws. A section doesn't tell its size, so an
    // unknown one could not be skipped.
    switch (Read<SectionKind>())
    {
    case SectionKind::Contour:
    {
        const auto contour = misc::MakeAutoPointer<qdTPContour>();
        ReadFits(*contour);
        contour->attributes = ReadSectionAttributes();
        return contour;
    }
    case SectionKind::Link:
    {
        const auto link = misc::MakeAutoPointer<qdTPLink>();
        ReadFits(*link);
        // The kind stands between the fits and the attributes, so it has to be read here.
        ReadSince(kLinkKinds, link->kind);
        link->attributes = ReadSectionAttributes();
        return link;
    }
    }
    ThrowUnknownSection();
}

/// Attributes stand in ascending order and tell their size, so that what isn't known can be skipped.
qdTPSection::Attributes qdBIToolpath::ReadSectionAttributes()
{
    constexpr std::int32_t kLastIdentifier = 40;
    qdTPSection::Attributes attributes;
    if (!Has(kSectionAttributes))
        return attributes;
    std::int32_t previous = 0;
    for (std::size_t count = ReadSize(); count > 0; --count)
    {
        const auto identifier = Read<std::int32_t>();
        std::size_t size = ReadSize();
        // With the identifiers 9, 12, 12 and 41, the first two are read. The second 12 doesn't
        // ascend and 41 is above the last known one, so their bytes are skipped by size.
        if (identifier > previous && identifier <= kLastIdentifier)
        {
            attributes[identifier] = ReadSectionAttribute(identifier);
            previous = identifier;
            continue;
        }
        for (; size > 0; --size)
            Read<char>();
    }
    return attributes;
}

// The type chosen here decides how many bytes are taken, so it must match what the file holds for
// that number. The caller lets only 1 to 40 through, and those without a case are flags.
qdTPSection::Attribute qdBIToolpath::ReadSectionAttribute(std::int32_t identifier)
{
    switch (identifier)
    {
    case 9:
    case 10:
    case 11:
    case 12:
    case 13:
    case 14:
        return Read<std::int32_t>();
    case 18:
    case 19:
    case 30:
        return Read<std::uint32_t>();
    case 28:
    case 38:
        return Read<double>();
    default:
        return Read<bool>();
    }
}

void qdBIToolpath::ReadFits(qdTPSection& section)
{
    // Before there were fits, a section was a single row of moves. It becomes one polyline fit.
    if (Has(kFits))
        Repeat([&] { section.AddChild(ReadFit()); });
    else
        section.AddChild(ReadPolyLineFit());
}

misc::qdAutoPointer<qdTPSectionFit> qdBIToolpath::ReadFit()
{
    switch (Read<FitKind>())
    {
    case FitKind::PolyLine:
        return ReadPolyLineFit();
    case FitKind::Helix:
        return ReadHelixFit();
    }
    ThrowUnknownSection();
}

qdTPSectionFit::Moves qdBIToolpath::ReadMovesOfFit()
{
    const auto moves = ReadMoves();
    return {moves.begin(), moves.end()};
}

misc::qdAutoPointer<qdTPSectionFit> qdBIToolpath::ReadPolyLineFit()
{
    return misc::MakeAutoPointer<qdTPPolyLineFit>(ReadMovesOfFit());
}

misc::qdAutoPointer<qdTPSectionFit> qdBIToolpath::ReadHelixFit()
{
    // The moves on the helix stand before the move that it starts from.
    const qdTPSectionFit::Moves moves = ReadMovesOfFit();
    const auto startMove = ReadMove();
    if (!Has(kHelices))
    {
        // Axis and bulge get variables of their own, because C++ leaves open in which order
        // arguments are evaluated. Only one argument below may read from the stream.
        const auto axis = Read<qdTPoint3d<double>>();
        const auto bulge = Read<double>();
        return misc::MakeAutoPointer<qdTPHelixFit>(startMove, axis, bulge, ReadTolerance(), moves);
    }
    const auto [radius, risePerRadian, sweepAngle] = Read<std::array<double, 3>>();
    const auto [origin, i, j, k] = Read<std::array<qdTPoint3d<double>, 4>>();
    const qdTPHelixFit::Helix helix({radius, risePerRadian, sweepAngle},
        misc::MakeAutoPointer<geoDef::qdTijkCoordSystem3d<double>>(origin, i, j, k));
    return misc::MakeAutoPointer<qdTPHelixFit>(startMove, helix, ReadTolerance(), moves);
}

qdTPHelixFit::Tolerance qdBIToolpath::ReadTolerance()
{
    const auto distance = Read<double>();
    double angle = Read<double>();
    // The two steps build on each other: a cosine of 0.5 becomes 1.047 radians and then 60
    // degrees. Version 377 needs only the second step, later ones neither.
    if (!Has(kAnglesInRadians))
        angle = std::acos(angle);
    if (!Has(kAnglesInDegrees))
        angle *= 180 / std::numbers::pi;
    return {distance, angle};
}

/// Markers stand in groups, each for the next move with a certain path value.
void qdBIToolpath::ReadMarkers(qdTPToolpath& toolpath)
{
    constexpr std::int32_t kObsoleteKind = 4;
    auto position = toolpath.begin();
    for (std::size_t groups = ReadMarkerSize(); groups > 0; --groups)
    {
        std::size_t count = ReadMarkerSize();
        const auto pathValue = Read<double>();
        // The search goes on from the last move found, so the groups must follow the order of the
        // moves. With path values 0, 5, 5 and 9, groups for 5 and 9 find the second and the fourth
        // move, while a group for 5 after that finds nothing and throws. The values are compared
        // exactly.
        position =
            std::find_if(position, toolpath.end(), [&](const auto& move) { return move->pathValue == pathValue; });
        if (position == toolpath.end())
            misc::ThrowException("Error in markers deserialization: marker not found!");
        for (; count > 0; --count)
        {
            // Braces make the two reads happen from left to right, which parentheses would not
            // promise. An obsolete marker is read as well, to get past its bytes.
            const qdMoveMarker marker{ReadMarkerSize(), Read<std::int32_t>()};
            if (marker.kind != kObsoleteKind)
                toolpath.GetNotes(*position).markers.push_back(misc::MakeAutoPointer<qdMoveMarker>(marker));
        }
    }
}

std::size_t qdBIToolpath::ReadMarkerSize()
{
    // Whatever goes wrong with a size is reported as a marker error, with the first exception
    // handed on.
    try
    {
        return ReadSize();
    }
    catch (const misc::qdException& exception)
    {
        throw qdcadcamException(Error::MarkersNotRead, &exception);
    }
}

void qdBIToolpath::ReadMoveAttributes(qdTPToolpath& toolpath)
{
    if (!Read<bool>())
        return;
    auto position = toolpath.begin();
    std::int64_t index = 0;
    for (std::size_t count = ReadSize(); count > 0; --count)
    {
        const auto wantedIndex = Read<std::int32_t>();
        // Position and index move together and only forwards: for the indices 2 and 5 the loop
        // takes two steps, then three. An index given twice stays on its move, and the later
        // attributes replace the earlier ones.
        for (; position != toolpath.end() && index != wantedIndex; ++index)
            ++position;
        if (position == toolpath.end()) // also when the indices don't ascend
            throw qdcadcamException(Error::IndexOutOfBounds);
        toolpath.GetNotes(*position).attributes = ReadAttributesOfMove();
    }
}

qdTPMoveAttributes qdBIToolpath::ReadAttributesOfMove()
{
    qdTPMoveAttributes attributes;
    // The order is that of the file. What later versions added follows at the end, oldest first.
    Read(attributes.pair, attributes.latePair, attributes.firstNumber, attributes.isMarked, attributes.secondNumber);
    ReadSince(kFourFlags, attributes.fourFlags);
    ReadSince(kFlagSets, attributes.flagSet);
    ReadSince(kAdaptiveRoughReports, attributes.adaptiveRoughReport);
    return attributes;
}

qd3dPolyLine<double> qdBIToolpath::ReadPolyLine()
{
    qd3dPolyLine<double>::Points points;
    for (std::size_t count = ReadSize(); count > 0; --count)
    {
        const auto point = Read<qdTPoint3d<double>>();
        // The distance counts from the last point kept, not the last one read. With steps of 0.6
        // kRounding in one direction, the second point is dropped, but the third is 1.2 kRounding
        // away and stays, so small steps can't add up to a lost stretch.
        const bool isRepeated = !points.empty() && Length(point - points.back()) <= kRounding;
        if (!isRepeated)
            points.push_back(point);
    }
    return qd3dPolyLine<double>(std::move(points));
}
} // namespace cadcam
