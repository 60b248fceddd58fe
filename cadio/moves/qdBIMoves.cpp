/*
 * Reads moves, each of which begins with a number for its kind, and creates the matching class.
 * Moves that can tilt share `ReadTiltedLocation`, which in turn calls `ReadLocation` for what all
 * but the position-only moves have. Three layouts, told apart by the file's version, decide where
 * the orientation stands and which record versions have to be checked on the way.
 */
#include "cadio/moves/qdBIMoves.h"

#include "cadio/moves/qd6axMove.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
namespace
{
using Point = qdCNCMove::Point;

/// The two versions from which on all records are different.
constexpr std::uint32_t kSecondLayout = 5;
// Versions 5 and 6 thus have the second layout, and everything from 7 on has the third.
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
    switch (Read<Kind>())
    {
    case Kind::PositionOnly:
    {
        // This kind ended with version 6, while `ThreeAxis` began with 5. Outside its versions a
        // kind leaves the switch and counts as unknown.
        if (Has(kThirdLayout))
            break;
        const auto move = misc::MakeAutoPointer<qd3axMove>();
        move->SetPosition(Read<Point>());
        return move;
    }
    case Kind::ThreeAxis:
    {
        if (!Has(kSecondLayout))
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
        // Must come after the location: setting an orientation recomputes an angle that is already
        // defined, which would change the stored one. Before version 5 the angle stays undefined.
        ReadSince(kSecondLayout, move->angle);
        return move;
    }
    }
    throw qdcadcamException(Error::UnknownMoveType);
}

auto qdBIMoves::ReadMoves() -> std::vector<MovePointer>
{
    std::vector<MovePointer> moves;
    for (auto count = Read<std::uint32_t>(); count > 0; --count)
        moves.push_back(ReadMove());
    return moves;
}

void qdBIMoves::CheckRecordVersion(std::int32_t expected)
{
    if (Read<std::int32_t>() != expected)
        throw qdcadcamException(Error::UnknownVersion);
}

/// Orientation and path value came later.
void qdBIMoves::ReadLocation(qdCNCMove& move)
{
    constexpr std::uint32_t kFirstWithoutSpare = 80;
    if (!Has(kThirdLayout))
        CheckRecordVersion(0);
    move.SetPosition(Read<Point>());
    Read(move.endPointValue, move.endPointFlag);
    // The spare number is read and dropped to keep the stream in step.
    if (!Has(kFirstWithoutSpare))
        Read<std::int32_t>();
    Read(move.code);
    if (Has(kThirdLayout))
        move.SetOrientation(Read<Point>());
    ReadSince(175, move.pathValue);
}

void qdBIMoves::ReadTiltedLocation(qd5axMove& move)
{
    constexpr std::uint32_t kFirstWithIdentifier = 91;
    const bool isThirdLayout = Has(kThirdLayout);
    // Only versions 5 and 6 put a record version of their own before that of the location, so a
    // tilted move there begins with 2 and then 0. Older files have just the 0, later ones neither.
    if (Has(kSecondLayout) && !isThirdLayout)
        CheckRecordVersion(2);
    ReadLocation(move);
    // Before version 7 the orientation follows the whole location; from then on `ReadLocation` has
    // read it already.
    if (!isThirdLayout)
        move.SetOrientation(Read<Point>());
    if (!Read<bool>())
        return;
    auto& data = move.auxiliaryData.emplace();
    Read(data.point, data.direction);
    if (Has(kFirstWithIdentifier))
        data.identifier = ReadSize();
}
} // namespace cadcam
