#include "cadio/moves/qdBIMoves.h"

#include "cadio/moves/qd6axMove.h"
#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
namespace
{
using Point = qdCNCMove::Point;

/// The two versions from which on all records are different.
constexpr std::uint32_t kSecondLayout = 5;
constexpr std::uint32_t kThirdLayout = 7;

/// What a move begins with.
enum class Kind : std::int32_t
{
    PositionOnly,
    FiveAxis,
    ThreeAxis,
    SixAxis,
    MarkedFiveAxis
};
} // namespace

auto qdBIMoves::ReadMove() -> MovePointer
{
    switch (m_reader.Read<Kind>())
    {
    case Kind::PositionOnly:
    {
        if (m_reader.Has(kThirdLayout))
            break;
        const auto move = misc::MakeAutoPointer<qd3axMove>();
        move->SetPosition(m_reader.Read<Point>());
        return move;
    }
    case Kind::ThreeAxis:
    {
        if (!m_reader.Has(kSecondLayout))
            break;
        const auto move = misc::MakeAutoPointer<qd3axMove>();
        ReadLocation(*move);
        return move;
    }
    case Kind::FiveAxis:
    {
        const auto move = misc::MakeAutoPointer<qd5axMove>();
        ReadTiltedLocation(*move);
        return move;
    }
    case Kind::MarkedFiveAxis:
    {
        const auto move = misc::MakeAutoPointer<qd5axMarkedMove>();
        ReadTiltedLocation(*move);
        return move;
    }
    case Kind::SixAxis:
    {
        const auto move = misc::MakeAutoPointer<qd6axMove>();
        ReadTiltedLocation(*move);
        if (m_reader.Has(kSecondLayout))
            m_reader.Read(move->angle);
        return move;
    }
    }
    constexpr std::uint32_t kUnknownMoveType = 2637;
    throw qdcadcamException(kUnknownMoveType);
}

auto qdBIMoves::ReadMoves() -> std::vector<MovePointer>
{
    std::vector<MovePointer> moves;
    for (auto count = m_reader.Read<std::uint32_t>(); count > 0; --count)
        moves.push_back(ReadMove());
    return moves;
}

void qdBIMoves::CheckRecordVersion(std::int32_t expected)
{
    constexpr std::uint32_t kUnknownVersion = 2335;
    if (m_reader.Read<std::int32_t>() != expected)
        throw qdcadcamException(kUnknownVersion);
}

/// Orientation and path value came later.
void qdBIMoves::ReadLocation(qdCNCMove& move)
{
    constexpr std::uint32_t kFirstWithoutSpare = 80;
    constexpr std::uint32_t kFirstWithPathValue = 175;
    if (!m_reader.Has(kThirdLayout))
        CheckRecordVersion(0);
    move.SetPosition(m_reader.Read<Point>());
    m_reader.Read(move.endPointValue);
    m_reader.Read(move.endPointFlag);
    if (!m_reader.Has(kFirstWithoutSpare))
        m_reader.Read<std::int32_t>();
    m_reader.Read(move.code);
    if (m_reader.Has(kThirdLayout))
        move.SetOrientation(m_reader.Read<Point>());
    if (m_reader.Has(kFirstWithPathValue))
        m_reader.Read(move.pathValue);
}

void qdBIMoves::ReadTiltedLocation(qd5axMove& move)
{
    constexpr std::uint32_t kFirstWithIdentifier = 91;
    const bool isThirdLayout = m_reader.Has(kThirdLayout);
    if (m_reader.Has(kSecondLayout) && !isThirdLayout)
        CheckRecordVersion(2);
    ReadLocation(move);
    if (!isThirdLayout)
        move.SetOrientation(m_reader.Read<Point>());
    if (!m_reader.Read<bool>())
        return;
    auto& data = move.auxiliaryData.emplace();
    m_reader.Read(data.point);
    m_reader.Read(data.direction);
    if (m_reader.Has(kFirstWithIdentifier))
        data.identifier = m_reader.ReadSize();
}
} // namespace cadcam
