/*
 * Checks the version of a stream and reads small composite values by means of the simpler reads of
 * the class and its base. What a stream holds depends on its version: fields it lacks aren't read,
 * and retired ones still are, because the next value begins right behind them.
 */
#include "cadio/qdBICadcamTypes.h"

#include "cadio/moves/qdMoveAttributeValues.h"
#include "meshes/qd3dLine.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
qdBICadcamTypes::qdBICadcamTypes(misc::qdBinInputStream& stream, std::uint32_t version,
    const misc::qdBasicTypesFormat& format, std::uint32_t firstVersion)
    : qdBIBasicTypes(stream, format), m_version(version)
{
    if (version >= firstVersion && version <= kLastVersion)
        return;
    const misc::qdException details(
        0, L"binary log file version doesn't match logger supported versions.\nVersion read: " +
               misc::ToString(version) + L", version known: " + misc::ToString(firstVersion) + L" to " +
               misc::ToString(kLastVersion) + L". Cannot process this file.");
    throw qdcadcamException(Error::UnknownVersion, &details);
}

void qdBICadcamTypes::Read(misc::qdstring& text)
{
    std::wstring wide;
    ReadNarrowOrWide(wide);
    text = std::move(wide);
}

void qdBICadcamTypes::Read(qd3dLine<float>& line)
{
    line.SetStartPoint(Read<qdTPoint3d<float>>());
    line.SetEndPoint(Read<qdTPoint3d<float>>());
}

void qdBICadcamTypes::Read(KnotVectors& knots)
{
    // Both counts stand ahead of both lists, so the reader for a vector, which expects a count
    // right before its values, doesn't fit.
    const std::size_t uCount = ReadSize();
    const std::size_t vCount = ReadSize();
    if (uCount == 0 || vCount == 0)
        throw qdcadcamException(Error::NoKnots);
    knots.u = ReadMany<double>(uCount);
    knots.v = ReadMany<double>(vCount);
}

void qdBICadcamTypes::Read(qdMovePairValue& value)
{
    Read(value.first, value.second);
}

void qdBICadcamTypes::Read(qdMoveLatePairValue& value)
{
    Read(value.first);
    ReadSince(2045, value.second);
}

void qdBICadcamTypes::Read(qdMoveFourFlagsValue& value)
{
    constexpr std::uint32_t kFirstWithFlags = 2035;
    if (Has(kFirstWithFlags))
        return Read(value.flags);
    // The old number is read only to get past it; of the flags, just the one at index 3 is set.
    Read<double>();
    value.flags[3] = true;
}

void qdBICadcamTypes::Read(qdMoveFlagSetValue& value)
{
    constexpr std::uint32_t kFirstWithoutNumbers = 2027;
    auto& flags = value.flags;
    // In the stream flags 6 and 7 come before 4 and 5. Version 2026, for example, has 0 to 3, then
    // 6 and 7, then five numbers to skip, and leaves 4 and 5 alone.
    Read(value.number, flags[0], flags[1], flags[2], flags[3]);
    ReadSince(2025, flags[6], flags[7]);
    if (!Has(kFirstWithoutNumbers))
        Read<std::array<double, 5>>();
    ReadSince(2037, flags[4], flags[5]);
}

void qdBICadcamTypes::Read(qdMoveAdaptiveRoughReport& report)
{
    report.SetDirection(Read<std::int32_t>());
}

void qdBICadcamTypes::CheckMatrixSize(std::size_t rows, std::size_t columns)
{
    if (rows == 0 || columns == 0)
        throw qdcadcamException(Error::EmptyMatrix);
}
} // namespace cadcam
