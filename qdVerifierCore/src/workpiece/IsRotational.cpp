#include "qdVerifierCore/src/workpiece/IsRotational.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdverifiermath/Range.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <span>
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

/// Checks nails along the axis. They stand in rings around it that are much narrower than the nails are apart. If the
/// material is round, each nail has as much of it as the nails of some ring nearby have on average. Beside flats,
/// corners and holes, rings average over nails that have more and nails that have less.
class NailRings
{
public:
    explicit NailRings(const qdvBoard& board)
        : m_width(std::max(board.GetFirstAxis().spacing, board.GetSecondAxis().spacing) / kRingsPerSpacing),
          m_length(board.GetLength())
    {
        const Scaling& first = board.GetFirstAxis();
        const Scaling& second = board.GetSecondAxis();
        const float border =
            std::min({-first.start, -second.start, first.start + first.length, second.start + second.length});
        if (border < m_width)
            return; // the axis is no more than a side of the stock
        std::vector<std::int32_t> counts;
        qdvBoard::Room room;
        m_nails.reserve(board.GetNailCount());
        for (std::int32_t j = 0; j < second.count; ++j)
            for (std::int32_t i = 0; i < first.count; ++i)
            {
                const float radius = std::hypot(first.GetCoordinate(i), second.GetCoordinate(j));
                const auto ring = static_cast<std::size_t>(radius / m_width);
                const float amount = Measure(board.ReadNail(board.GetIndex(i, j), room));
                m_nails.push_back({ring, amount});
                counts.resize(std::max(counts.size(), ring + 1));
                m_averages.resize(counts.size());
                ++counts[ring];
                if (static_cast<float>(ring) * m_width <= border) // others leave the grid, and there is no material
                    m_averages[ring] += amount;
            }
        for (std::size_t i = counts.size(); i-- > 0;) // a ring without nails is like the next one outwards
            m_averages[i] = counts[i] > 0 ? m_averages[i] / counts[i] : m_averages[i + 1];
    }

    bool HaveMaterial() const
    {
        return std::ranges::any_of(m_nails, [](const Nail& nail) { return nail.amount > 0; });
    }

    /// How many nails have more or less material than all rings nearby: those at most a nail distance and the tolerance
    /// away.
    std::int64_t CountFailures(float tolerance) const
    {
        const auto reach = static_cast<std::size_t>(kRingsPerSpacing - 1 + tolerance / m_width);
        std::vector<Range<double>> expected;
        for (std::size_t ring = 0; ring < m_averages.size(); ++ring)
            expected.push_back(
                FindAmounts(ring - std::min(ring, reach), std::min(ring + reach + 1, m_averages.size())));
        return std::ranges::count_if(m_nails, [&](const Nail& nail)
            { return nail.amount < expected[nail.ring].first || nail.amount > expected[nail.ring].last; });
    }

private:
    static constexpr float kRingsPerSpacing = 4;

    struct Nail
    {
        std::size_t ring;
        float amount;
    };

    /// The length of a nail's material. What is higher counts more, so that it matters where the material is.
    float Measure(const qdvBoard::Points& nail) const
    {
        float amount = 0;
        for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
        {
            const float middle = (nail[i].height + nail[i + 1].height) / 2;
            amount += (nail[i + 1].height - nail[i].height) * (1 + middle / m_length);
        }
        return amount;
    }

    /// Between which amounts nails can be that stand within some rings.
    Range<double> FindAmounts(std::size_t firstRing, std::size_t endRing) const
    {
        // A sharp ridge reaches above the average of its ring, by so much of the difference between the rings.
        constexpr double kRidge = 1.0 / 8;
        constexpr double kRounding = 1e-3; // share of the stock's length
        const auto [least, most] = std::ranges::minmax(std::span(m_averages).subspan(firstRing, endRing - firstRing));
        const double margin = kRidge * (most - least) + kRounding * m_length;
        return {least - margin, most + margin};
    }

    const float m_width;  ///< of a ring
    const float m_length; ///< of the nails
    std::vector<Nail> m_nails;
    std::vector<double> m_averages; ///< of the rings
};

bool IsRotationalAlong(const qdvBoard& board, const Forgiven& forgiven)
{
    const NailRings rings(board);
    const auto allowed = static_cast<std::int64_t>(forgiven.share * static_cast<float>(board.GetNailCount()));
    return rings.HaveMaterial() && rings.CountFailures(forgiven.radius) <= allowed;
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
