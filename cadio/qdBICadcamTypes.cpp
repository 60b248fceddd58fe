#include "cadio/qdBICadcamTypes.h"

#include "cadio/CheckStreamVersion.h"
#include "cadio/moves/qdMoveAttributeValues.h"
#include "meshes/qd3dLine.h"
#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
qdBICadcamTypes::qdBICadcamTypes(
    misc::qdBinInputStream& stream, std::uint32_t version, const misc::qdBasicTypesFormat& format)
    : qdBIBasicTypes(stream, format), m_version(version)
{
    constexpr std::uint32_t kFirstVersion = 3;
    CheckStreamVersion(version, kFirstVersion);
}

void qdBICadcamTypes::Read(misc::qdstring& text)
{
    std::wstring wide;
    ReadNarrowOrWide(wide);
    text = std::move(wide);
}

void qdBICadcamTypes::Read(qdTPoint2d<double>& point)
{
    Read(point.x);
    Read(point.y);
}

void qdBICadcamTypes::Read(qdTPoint3d<float>& point)
{
    Read(point.x);
    Read(point.y);
    Read(point.z);
}

void qdBICadcamTypes::Read(qdTPoint3d<double>& point)
{
    Read(point.x);
    Read(point.y);
    Read(point.z);
}

void qdBICadcamTypes::Read(qd3dLine<float>& line)
{
    line.SetStartPoint(Read<qdTPoint3d<float>>());
    line.SetEndPoint(Read<qdTPoint3d<float>>());
}

void qdBICadcamTypes::Read(KnotVectors& knots)
{
    constexpr std::uint32_t kNoKnots = 2252;
    const std::size_t uCount = ReadSize();
    const std::size_t vCount = ReadSize();
    if (uCount == 0 || vCount == 0)
        throw qdcadcamException(kNoKnots);
    knots.u = ReadMany<double>(uCount);
    knots.v = ReadMany<double>(vCount);
}

void qdBICadcamTypes::Read(qdMovePairValue& value)
{
    Read(value.first);
    Read(value.second);
}

void qdBICadcamTypes::Read(qdMoveLatePairValue& value)
{
    constexpr std::uint32_t kFirstWithSecond = 2045;
    Read(value.first);
    if (Has(kFirstWithSecond))
        Read(value.second);
}

void qdBICadcamTypes::Read(qdMoveFourFlagsValue& value)
{
    constexpr std::uint32_t kFirstWithFlags = 2035;
    if (Has(kFirstWithFlags))
    {
        Read(value.flags);
        return;
    }
    Read<double>();
    value.flags[3] = true;
}

void qdBICadcamTypes::Read(qdMoveFlagSetValue& value)
{
    constexpr std::uint32_t kFirstWithLastFlags = 2025;
    constexpr std::uint32_t kFirstWithoutNumbers = 2027;
    constexpr std::uint32_t kFirstWithAllFlags = 2037;
    auto& flags = value.flags;
    Read(value.number);
    for (int i = 0; i < 4; ++i)
        Read(flags[i]);
    if (Has(kFirstWithLastFlags))
    {
        Read(flags[6]);
        Read(flags[7]);
    }
    if (!Has(kFirstWithoutNumbers))
        Read<std::array<double, 5>>();
    if (Has(kFirstWithAllFlags))
    {
        Read(flags[4]);
        Read(flags[5]);
    }
}

void qdBICadcamTypes::Read(qdMoveAdaptiveRoughReport& report)
{
    report.SetDirection(Read<std::int32_t>());
}

void qdBICadcamTypes::CheckMatrixSize(std::size_t rows, std::size_t columns)
{
    constexpr std::uint32_t kEmptyMatrix = 2350;
    if (rows == 0 || columns == 0)
        throw qdcadcamException(kEmptyMatrix);
}
} // namespace cadcam
