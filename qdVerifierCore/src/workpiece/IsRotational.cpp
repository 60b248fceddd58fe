#include "qdVerifierCore/src/workpiece/IsRotational.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <limits>
#include <vector>

namespace Verifier
{
namespace
{
using Scaling = qdvBoard::Scaling;

/// Checks the nails across the axis that stand in one plane. If the material is round, it consists of rings there: each
/// nail enters and leaves a ring at the same radius, and all nails between the first and the last one meet it. The
/// functions count what contradicts this.
class Slice
{
public:
    Slice(const Scaling& across, float base, float tolerance) : m_across(across), m_base(base), m_tolerance(tolerance)
    {
    }

    void Begin() { m_rings.clear(); }

    /// Adds the next nail of the plane. Returns how many nails contradict.
    std::int64_t Add(std::int32_t line, const qdvBoard::Points& nail)
    {
        std::int64_t failures = 0;
        const float beside = m_across.GetCoordinate(line);
        for (std::size_t i = 0; i < nail.size() / 2; ++i) // from the outermost ring inwards
        {
            const float radius = std::hypot(m_base + nail[i].height, beside);
            const float oppositeRadius = std::hypot(m_base + nail[nail.size() - 1 - i].height, beside);
            failures += std::abs(radius - oppositeRadius) > m_tolerance;
            if (i == m_rings.size())
            {
                failures += CountMissingLines(radius, beside);
                m_rings.push_back({radius, line});
                continue;
            }
            failures += std::abs(radius - m_rings[i].radius) > m_tolerance;
            failures += line - m_rings[i].lastLine - 1;
            m_rings[i].lastLine = line;
        }
        return failures;
    }

    std::int64_t End() const
    {
        std::int64_t failures = 0;
        for (const Ring& ring : m_rings)
            failures += CountMissingLines(ring.radius, m_across.GetCoordinate(ring.lastLine));
        return failures;
    }

private:
    struct Ring
    {
        float radius;
        std::int32_t lastLine;
    };

    /// How many lines should meet a ring but don't, between its outer end and the outermost line that meets it.
    std::int64_t CountMissingLines(float radius, float beside) const
    {
        constexpr float kAllowed = 2;
        const float missing = (std::abs(radius - std::abs(beside)) - m_tolerance) / m_across.spacing;
        return missing > kAllowed ? static_cast<std::int64_t>(std::min(missing, 1e9f)) : 0;
    }

    const Scaling& m_across;
    float m_base;
    float m_tolerance;
    std::vector<Ring> m_rings;
};

/// How much may contradict in a round stock.
struct Forgiven
{
    float share;  ///< share of the nails that may contradict
    float radius; ///< how far a point may be from its radius
};

bool IsRotational(const qdvBoard& board, bool isAxisFirst, const Forgiven& forgiven)
{
    const Scaling& along = isAxisFirst ? board.GetFirstAxis() : board.GetSecondAxis();
    const Scaling& across = isAxisFirst ? board.GetSecondAxis() : board.GetFirstAxis();
    const auto nailCount = static_cast<float>(along.count + 1) * static_cast<float>(across.count + 1);
    const auto allowed = static_cast<std::int64_t>(forgiven.share * nailCount);

    Slice slice(across, board.GetBase(), forgiven.radius);
    std::int64_t failures = 0;
    bool hasMaterial = false;
    qdvBoard::Room room;
    for (std::int32_t a = 0; a < along.count; ++a)
    {
        slice.Begin();
        for (std::int32_t b = 0; b < across.count; ++b)
        {
            const auto nail = board.ReadNail(isAxisFirst ? board.GetIndex(a, b) : board.GetIndex(b, a), room);
            if (nail.empty())
                continue;
            hasMaterial = true;
            failures += slice.Add(b, nail);
            if (failures > allowed)
                return false;
        }
        failures += slice.End();
    }
    return hasMaterial && failures <= allowed;
}

/// Checks nails along the axis: when the stock turns, each gets to a place between others, which must have similar
/// material.
class TurningNails
{
public:
    TurningNails(const qdvBoard& board, float tolerance)
        : m_board(board),
          m_reach(1.5f * std::max(board.GetFirstAxis().spacing, board.GetSecondAxis().spacing) + tolerance)
    {
        qdvBoard::Room room;
        for (std::size_t nail = 0; nail < board.GetNailCount(); ++nail)
        {
            m_amounts.push_back(Measure(board.ReadNail(nail, room)));
            for (const int i : {0, 1})
                m_largest[i] = std::max(m_largest[i], m_amounts.back()[i]);
        }
    }

    bool HaveMaterial() const { return m_largest[0] > 0; }

    /// Whether the amount of material on a nail lies between those of the nails around its place after a turn.
    bool IsLikeOthersAfterTurn(std::int32_t i, std::int32_t j) const
    {
        // Cosines and sines of 20, 32 and 65 degrees, for one nail after another. At least one of these turns shows
        // that a polygon or a ring of holes isn't round.
        constexpr cadcam::qdTPoint2d<float> kTurns[] = {{0.9397f, 0.3420f}, {0.8480f, 0.5299f}, {0.4226f, 0.9063f}};
        constexpr float kShareOfLargest = 1e-3f;
        const float x = m_board.GetFirstAxis().GetCoordinate(i);
        const float y = m_board.GetSecondAxis().GetCoordinate(j);
        const auto& [cosine, sine] = kTurns[(i + j) % std::size(kTurns)];
        const Range<std::int32_t> columns = FindLines(m_board.GetFirstAxis(), cosine * x - sine * y);
        const Range<std::int32_t> rows = FindLines(m_board.GetSecondAxis(), sine * x + cosine * y);
        const bool isAtBorder = columns.first <= 0 || columns.last + 1 >= m_board.GetFirstAxis().count ||
                                rows.first <= 0 || rows.last + 1 >= m_board.GetSecondAxis().count;
        Amount least = isAtBorder ? Amount() : m_largest; // outside of the grid there is no material
        Amount most{};
        for (std::int32_t row = rows.first; row <= rows.last; ++row)
            for (std::int32_t column = columns.first; column <= columns.last; ++column)
                for (const int k : {0, 1})
                {
                    const float other = m_amounts[m_board.GetIndex(column, row)][k];
                    least[k] = std::min(least[k], other);
                    most[k] = std::max(most[k], other);
                }
        const Amount& own = m_amounts[m_board.GetIndex(i, j)];
        return std::ranges::all_of(std::array{0, 1},
            [&](int k)
            {
                const float rounding = kShareOfLargest * m_largest[k];
                return own[k] >= least[k] - rounding && own[k] <= most[k] + rounding;
            });
    }

private:
    /// The total length of the material, and its moment, which depends on its height.
    using Amount = std::array<float, 2>;

    static Amount Measure(const qdvBoard::Points& nail)
    {
        Amount amount{};
        for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
        {
            const float length = nail[i + 1].height - nail[i].height;
            amount[0] += length;
            amount[1] += length * (nail[i].height + nail[i + 1].height) / 2;
        }
        return amount;
    }

    Range<std::int32_t> FindLines(const Scaling& axis, float place) const
    {
        return SI::FindLines(axis, {place - m_reach, place + m_reach});
    }

    const qdvBoard& m_board;
    const float m_reach; ///< so large that there are lines on both sides of a place
    std::vector<Amount> m_amounts;
    Amount m_largest{};
};

bool IsRotationalAlong(const qdvBoard& board, const Forgiven& forgiven)
{
    const TurningNails nails(board, forgiven.radius);
    auto allowed = static_cast<std::int64_t>(forgiven.share * static_cast<float>(board.GetNailCount()));
    for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
        for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
            if (!nails.IsLikeOthersAfterTurn(i, j) && allowed-- == 0)
                return false;
    return nails.HaveMaterial();
}

/// Checks thin discs, which begin and end between two nails across the axis and are only met by nails along it. A disc
/// is round if all nails at distances between its innermost and its outermost nail meet it.
bool HasRoundDiscs(const qdvBoard& board, const Scaling& along)
{
    struct Disc
    {
        float inner = std::numeric_limits<float>::max();
        float outer = 0;
        std::ptrdiff_t count = 0;
    };
    std::vector<Disc> discs(along.count + 1);
    const auto findDisc = [&](const auto& point) -> Disc&
    {
        const float place = (board.GetBase() + point.height - along.start) / along.spacing;
        return discs[static_cast<std::size_t>(std::clamp(place + 1, 0.0f, static_cast<float>(along.count)))];
    };
    std::vector<float> radii;
    qdvBoard::Room room;
    for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
        for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
        {
            radii.push_back(std::hypot(board.GetFirstAxis().GetCoordinate(i), board.GetSecondAxis().GetCoordinate(j)));
            const auto nail = board.ReadNail(board.GetIndex(i, j), room);
            for (std::size_t k = 0; k + 1 < nail.size(); k += 2)
                if (Disc& disc = findDisc(nail[k]); &disc == &findDisc(nail[k + 1]))
                    disc = {std::min(disc.inner, radii.back()), std::max(disc.outer, radii.back()), disc.count + 1};
        }
    std::erase_if(discs, [](const Disc& disc) { return disc.count == 0; });
    if (!discs.empty())
        std::ranges::sort(radii);
    return std::ranges::all_of(discs,
        [&](const Disc& disc)
        {
            const auto first = std::ranges::lower_bound(radii, disc.inner);
            return std::ranges::upper_bound(first, radii.end(), disc.outer) - first <= disc.count;
        });
}
} // namespace

bool IsRotational(const qdvWorkpiece& stock, VerifierUtil::TurningRotaryAxis axis, Roundness roundness)
{
    if (axis < VerifierUtil::X_AXIS || axis > VerifierUtil::Z_AXIS)
        misc::ThrowException("Unknown turning axis in IsRotational!");
    const auto coordinate = static_cast<std::uint32_t>(axis);
    const bool isExact = roundness == Roundness::Exact;
    const float share = isExact ? 0 : std::clamp(qdDebugSettings::GetRotationalFailingNails(), 0.0f, 1.0f);
    const auto getForgiven = [&](const Scaling& across) -> Forgiven
    {
        constexpr float kOfLength = 0.001f;
        constexpr float kOfFacets = 0.005f; // so far the middle of a 24th of a circle lies nearer to its centre
        constexpr float kOfPrecision = 0.05f;
        const float radius = isExact ? kOfPrecision * stock.GetPrecision()
                                     : (roundness == Roundness::Faceted ? kOfFacets : kOfLength) * across.length;
        return {share, std::max(stock.GetEpsilon(), radius)};
    };
    bool hasBoardAcross = false;
    const qdvBoard* boardAlong = nullptr;
    const Scaling* along = nullptr;
    for (const qdvBoard* const board : stock.GetBoards())
    {
        if (board->GetDirection() == coordinate)
        {
            boardAlong = board;
            continue;
        }
        hasBoardAcross = true;
        const bool isAxisFirst = (board->GetDirection() + 1) % 3 == coordinate;
        along = isAxisFirst ? &board->GetFirstAxis() : &board->GetSecondAxis();
        if (!IsRotational(
                *board, isAxisFirst, getForgiven(isAxisFirst ? board->GetSecondAxis() : board->GetFirstAxis())))
            return false;
    }
    if (!hasBoardAcross)
        return !isExact && boardAlong && IsRotationalAlong(*boardAlong, getForgiven(boardAlong->GetFirstAxis()));
    return !isExact || !boardAlong || HasRoundDiscs(*boardAlong, *along);
}
} // namespace Verifier
