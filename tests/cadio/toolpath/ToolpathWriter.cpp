/*
 * Turns a toolpath into the bytes of a given version by walking its passes, slices and sections
 * and letting the visitor methods write each section and fit. Everything is appended to m_bytes,
 * so the order of the calls is the order of the record, and m_version decides which fields appear.
 * Move attributes and markers follow the passes; they name their moves by index and by path value.
 */
#include "tests/cadio/toolpath/ToolpathWriter.h"

#include "cadio/toolpath/qdTPHelixFit.h"
#include "qdVerifierGeom/qdTCSijkGetter.h"

#include <cmath>
#include <numbers>

namespace cadcam
{
std::string ToolpathWriter::Write(const qdTPToolpath& toolpath, std::uint32_t version)
{
    ToolpathWriter writer(version);
    writer.WritePasses(toolpath);
    if (version >= 283)
        writer.WriteMarkers(toolpath);
    if (version >= 1000)
        writer.WriteMoveAttributes(toolpath);
    return writer.m_bytes;
}

void ToolpathWriter::WritePasses(const qdTPToolpath& toolpath)
{
    // The oldest layout has one count and a flat row of moves, so the units and the borders
    // between passes, slices and sections are lost.
    if (m_version < 32)
    {
        PutCount(toolpath);
        for (const auto& move : toolpath)
            Put(move);
        return;
    }
    if (m_version >= 117)
        Put(toolpath.units);
    PutCount(toolpath.GetChildren());
    for (const auto& pass : toolpath.GetChildren())
    {
        PutCount(pass->GetChildren());
        for (const auto& slice : pass->GetChildren())
        {
            PutCount(slice->GetChildren());
            for (const auto& section : slice->GetChildren())
                section->AcceptVisitor(*this);
        }
    }
}

void ToolpathWriter::WriteMarkers(const qdTPToolpath& toolpath)
{
    std::uint64_t groups = 0;
    // The number of groups is known only after the loop but stands before them. So the groups are
    // gathered in an emptied m_bytes and joined to the earlier bytes at the end.
    const std::string before = std::exchange(m_bytes, {});
    for (const auto& move : toolpath)
    {
        const auto* const notes = toolpath.FindNotes(move);
        if (!notes || notes->markers.empty())
            continue;
        ++groups;
        // The path value tells the reader which move the group belongs to, so moves with markers
        // need distinct ones.
        Put(std::uint64_t{notes->markers.size()}, move->pathValue);
        for (const auto& marker : notes->markers)
            Put(marker->value, marker->kind);
    }
    m_bytes = before + ToBytes(groups) + m_bytes;
}

void ToolpathWriter::WriteMoveAttributes(const qdTPToolpath& toolpath)
{
    std::uint64_t count = 0;
    std::int32_t index = 0;
    const std::string before = std::exchange(m_bytes, {});
    for (const auto& move : toolpath)
    {
        const auto* const notes = toolpath.FindNotes(move);
        if (notes && notes->attributes)
        {
            ++count;
            Put(index, *notes->attributes);
        }
        // Counts moves without attributes, too, since the index is a position among all moves.
        // Attributes on the second and third move give true, 2, 1, ..., 2, ...; if there are none,
        // a single false is written without a count.
        ++index;
    }
    m_bytes = before + (count > 0 ? ToBytes(true, count) + m_bytes : ToBytes(false));
}

void ToolpathWriter::PutOne(const qdTPMoveAttributes& attributes)
{
    Put(attributes.pair, attributes.latePair, attributes.firstNumber, attributes.isMarked, attributes.secondNumber);
    if (m_version >= 1097)
        Put(attributes.fourFlags);
    if (m_version >= 2020)
        Put(attributes.flagSet);
    if (m_version >= 2049)
        Put(attributes.adaptiveRoughReport);
}

void ToolpathWriter::PutOne(const qdMoveLatePairValue& value)
{
    Put(value.first);
    if (m_version >= 2045)
        Put(value.second);
}

void ToolpathWriter::PutOne(const qdMoveFourFlagsValue& value)
{
    // Older versions have a double in this place, so the flags are lost but the 8 bytes must be
    // there.
    if (m_version >= 2035)
        Put(value.flags);
    else
        Put(0.0);
}

void ToolpathWriter::PutOne(const qdMoveFlagSetValue& value)
{
    // The flags are not stored in the order of their indices: 6 and 7 come before 4 and 5, which
    // were added last. Versions 2025 and 2026 have both 6 and 7 and the five doubles.
    const auto& flags = value.flags;
    Put(value.number, flags[0], flags[1], flags[2], flags[3]);
    if (m_version >= 2025)
        Put(flags[6], flags[7]);
    if (m_version < 2027)
        Put(std::array<double, 5>());
    if (m_version >= 2037)
        Put(flags[4], flags[5]);
}

void ToolpathWriter::Visit(const qdTPContour& contour)
{
    Put(0);
    WriteFits(contour);
    WriteAttributes(contour);
}

void ToolpathWriter::Visit(const qdTPLink& link)
{
    Put(1);
    WriteFits(link);
    if (m_version >= 72)
        Put(link.kind);
    WriteAttributes(link);
}

void ToolpathWriter::WriteFits(const qdTPSection& section)
{
    // Before 359 neither the number of fits nor the type of a polyline is stored, so a section
    // must have exactly one fit, a polyline, to be readable.
    if (m_version >= 359)
        PutCount(section.GetChildren());
    for (const auto& fit : section.GetChildren())
        fit->AcceptVisitor(*this);
}

void ToolpathWriter::WriteAttributes(const qdTPSection& section)
{
    if (m_version < 280)
        return;
    Put(std::uint64_t{section.attributes.size()});
    // The size before each value lets a reader skip identifiers that it does not know. The double
    // 2.5 under 28 becomes 28, 8, 2.5.
    for (const auto& [identifier, attribute] : section.attributes)
        std::visit([&](const auto& value) { Put(identifier, std::uint64_t{sizeof value}, value); }, attribute);
}

void ToolpathWriter::Visit(const qdTPPolyLineFit& fit)
{
    if (m_version >= 359)
        Put(0);
    WriteMoves(fit);
}

void ToolpathWriter::Visit(const qdTPHelixFit& fit)
{
    Put(1);
    WriteMoves(fit);
    Put(fit.GetStartMove());

    const auto& base = fit.GetHelix().GetBase();
    geoDef::qdTCSijkGetter<double> axes;
    fit.GetHelix().GetCoordSystem()->Accept(axes);
    // Older versions keep just the axis and the bulge, the tangent of a quarter of the sweep,
    // which is 1 for half a turn. The reader has to work out the rest from the moves.
    if (m_version >= 536)
        Put(base.radius, base.risePerRadian, base.sweepAngle, axes.origin, axes.i, axes.j, axes.k);
    else
        Put(axes.k, std::tan(base.sweepAngle / 4));

    const double degrees = fit.GetTolerance().angle;
    const double radians = degrees * std::numbers::pi / 180;
    // The angle is a cosine before 377, radians in 377 alone and degrees afterwards: 60 degrees
    // are stored as 0.5, 1.0472 or 60.
    Put(fit.GetTolerance().distance, m_version < 377 ? std::cos(radians) : m_version == 377 ? radians : degrees);
}

void ToolpathWriter::WriteMoves(const qdTPSectionFit& fit)
{
    PutCount(fit);
    for (const auto& move : fit)
        Put(move);
}

void ToolpathWriter::PutOne(const qdTPSectionFit::MovePointer& move)
{
    // The 2 is the type of a three-axis move, the only one written here.
    Put(2, move->GetPosition(), move->endPointValue, move->endPointFlag);
    if (m_version < 80)
        Put(0);
    Put(move->code, move->GetOrientation());
    if (m_version >= 175)
        Put(move->pathValue);
}
} // namespace cadcam
