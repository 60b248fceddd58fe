#include "cadio/toolpath/qdBIToolpath.h"

#include "foundation/qdmeasuresException.h"
#include "qdVerifierGeom/qdTijkCoordSystem3d.h"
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
    constexpr std::uint32_t kUnknownSection = 2253;
    throw qdcadcamException(kUnknownSection);
}
} // namespace

qdTPToolpath qdBIToolpath::ReadToolpath(Units defaultUnits)
{
    qdTPToolpath toolpath;
    toolpath.units = m_reader.Has(kUnits) ? ReadUnits() : defaultUnits;
    if (m_reader.Has(kPasses))
        Repeat([&] { toolpath.AddChild(ReadPass()); });
    else
        for (const auto& move : m_moves.ReadMoves())
            toolpath.AddMoveAtEnd(move);
    if (m_reader.Has(kMarkers))
        ReadMarkers(toolpath);
    if (m_reader.Has(kMoveAttributes))
        ReadMoveAttributes(toolpath);
    return toolpath;
}

auto qdBIToolpath::ReadUnits() -> Units
{
    constexpr std::uint32_t kUnknownUnits = 2141;
    const auto units = m_reader.Read<Units>();
    if (units != Units::Metric && units != Units::Inch)
        throw qdmeasuresException(kUnknownUnits);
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
    switch (m_reader.Read<SectionKind>())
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
        if (m_reader.Has(kLinkKinds))
            m_reader.Read(link->kind);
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
    if (!m_reader.Has(kSectionAttributes))
        return attributes;
    std::int32_t previous = 0;
    for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
    {
        const auto identifier = m_reader.Read<std::int32_t>();
        std::size_t size = m_reader.ReadSize();
        if (identifier > previous && identifier <= kLastIdentifier)
        {
            attributes[identifier] = ReadSectionAttribute(identifier);
            previous = identifier;
            continue;
        }
        for (; size > 0; --size)
            m_reader.Read<char>();
    }
    return attributes;
}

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
        return m_reader.Read<std::int32_t>();
    case 18:
    case 19:
    case 30:
        return m_reader.Read<std::uint32_t>();
    case 28:
    case 38:
        return m_reader.Read<double>();
    default:
        return m_reader.Read<bool>();
    }
}

void qdBIToolpath::ReadFits(qdTPSection& section)
{
    if (m_reader.Has(kFits))
        Repeat([&] { section.AddChild(ReadFit()); });
    else
        section.AddChild(ReadPolyLineFit());
}

misc::qdAutoPointer<qdTPSectionFit> qdBIToolpath::ReadFit()
{
    switch (m_reader.Read<FitKind>())
    {
    case FitKind::PolyLine:
        return ReadPolyLineFit();
    case FitKind::Helix:
        return ReadHelixFit();
    }
    ThrowUnknownSection();
}

qdTPSectionFit::Moves qdBIToolpath::ReadMoves()
{
    const auto moves = m_moves.ReadMoves();
    return {moves.begin(), moves.end()};
}

misc::qdAutoPointer<qdTPSectionFit> qdBIToolpath::ReadPolyLineFit()
{
    return misc::MakeAutoPointer<qdTPPolyLineFit>(ReadMoves());
}

misc::qdAutoPointer<qdTPSectionFit> qdBIToolpath::ReadHelixFit()
{
    const qdTPSectionFit::Moves moves = ReadMoves();
    const auto startMove = m_moves.ReadMove();
    if (!m_reader.Has(kHelices))
    {
        const auto axis = m_reader.Read<qdTPoint3d<double>>();
        const auto bulge = m_reader.Read<double>();
        return misc::MakeAutoPointer<qdTPHelixFit>(startMove, axis, bulge, ReadTolerance(), moves);
    }
    const auto [radius, risePerRadian, sweepAngle] = m_reader.Read<std::array<double, 3>>();
    const auto [origin, i, j, k] = m_reader.Read<std::array<qdTPoint3d<double>, 4>>();
    const qdTPHelixFit::Helix helix({radius, risePerRadian, sweepAngle},
        misc::MakeAutoPointer<geoDef::qdTijkCoordSystem3d<double>>(origin, i, j, k));
    return misc::MakeAutoPointer<qdTPHelixFit>(startMove, helix, ReadTolerance(), moves);
}

qdTPHelixFit::Tolerance qdBIToolpath::ReadTolerance()
{
    const auto distance = m_reader.Read<double>();
    double angle = m_reader.Read<double>();
    if (!m_reader.Has(kAnglesInRadians))
        angle = std::acos(angle);
    if (!m_reader.Has(kAnglesInDegrees))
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
        const auto pathValue = m_reader.Read<double>();
        position =
            std::find_if(position, toolpath.end(), [&](const auto& move) { return move->pathValue == pathValue; });
        if (position == toolpath.end())
            misc::ThrowException("Error in markers deserialization: marker not found!");
        for (; count > 0; --count)
        {
            const qdMoveMarker marker{ReadMarkerSize(), m_reader.Read<std::int32_t>()};
            if (marker.kind != kObsoleteKind)
                toolpath.GetNotes(*position).markers.push_back(misc::MakeAutoPointer<qdMoveMarker>(marker));
        }
    }
}

std::size_t qdBIToolpath::ReadMarkerSize()
{
    constexpr std::uint32_t kMarkersNotRead = 2249;
    try
    {
        return m_reader.ReadSize();
    }
    catch (const misc::qdException& exception)
    {
        throw qdcadcamException(kMarkersNotRead, &exception);
    }
}

void qdBIToolpath::ReadMoveAttributes(qdTPToolpath& toolpath)
{
    constexpr std::uint32_t kOutOfBounds = 2052;
    if (!m_reader.Read<bool>())
        return;
    auto position = toolpath.begin();
    std::int64_t index = 0;
    for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
    {
        const auto wantedIndex = m_reader.Read<std::int32_t>();
        for (; position != toolpath.end() && index != wantedIndex; ++index)
            ++position;
        if (position == toolpath.end()) // also when the indices don't ascend
            throw qdcadcamException(kOutOfBounds);
        toolpath.GetNotes(*position).attributes = ReadAttributesOfMove();
    }
}

qdTPMoveAttributes qdBIToolpath::ReadAttributesOfMove()
{
    qdTPMoveAttributes attributes;
    m_reader.Read(attributes.pair);
    m_reader.Read(attributes.latePair);
    m_reader.Read(attributes.firstNumber);
    m_reader.Read(attributes.isMarked);
    m_reader.Read(attributes.secondNumber);
    if (m_reader.Has(kFourFlags))
        m_reader.Read(attributes.fourFlags);
    if (m_reader.Has(kFlagSets))
        m_reader.Read(attributes.flagSet);
    if (m_reader.Has(kAdaptiveRoughReports))
        m_reader.Read(attributes.adaptiveRoughReport);
    return attributes;
}

qd3dPolyLine<double> qdBIToolpath::ReadPolyLine()
{
    constexpr double kSamePlace = 1e-12;
    qd3dPolyLine<double>::Points points;
    for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
    {
        const auto point = m_reader.Read<qdTPoint3d<double>>();
        const bool isRepeated = !points.empty() && Length(point - points.back()) <= kSamePlace;
        if (!isRepeated)
            points.push_back(point);
    }
    return qd3dPolyLine<double>(std::move(points));
}
} // namespace cadcam
