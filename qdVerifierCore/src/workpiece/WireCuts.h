#pragma once

#include "qdVerifierGeom/OrderedBoxes.h"
#include "qdverifiermath/Range.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace Verifier
{
/// The position of a wire, given by two points on it.
struct WirePosition
{
    using Vector = cadcam::qdTPoint3d<double>;

    Vector first;
    Vector second;

    Vector GetWire() const { return second - first; }
    Vector GetPoint(double share) const { return first + GetWire() * share; }
    WirePosition GetPart(const Range<double>& shares) const { return {GetPoint(shares.first), GetPoint(shares.last)}; }
    bool operator==(const WirePosition&) const = default;
};

/// The movement of a wire: both points move straight, and so does every other point of the wire.
struct WireWay
{
    WirePosition start;
    WirePosition end;

    WirePosition At(double time) const
    {
        return {start.first + (end.first - start.first) * time, start.second + (end.second - start.second) * time};
    }
    bool operator==(const WireWay&) const = default;
};

/// Where wires have gone through a stock. Their slits may be narrower than the distance of the nails, which then can't
/// tell how the walls run on around a corner. But no wall runs through the middle of a slit.
class WireCuts
{
public:
    using Vector = WirePosition::Vector;

    bool IsEmpty() const { return m_count == 0; }

    void Add(const WireWay& way, double radius);

    /// Forgets the slits in a space to which material was added.
    void Fill(const OrderedBoxes::Box& space);

    /// The number of the last slit, by which this state can be found again; 0 if there are none.
    std::uint64_t GetState() const { return m_count == 0 ? 0 : m_numbers[m_count - 1]; }

    /// Goes back, or forward again. If other slits have come meanwhile, all are forgotten.
    void GoTo(std::uint64_t state);

    /// Whether a wire's middle has come between the ends of a line, which may have bends.
    bool HavePassed(std::span<const cadcam::qdTPoint3d<float>> line) const;

    /// Whether a wire has removed the material at a place.
    bool HaveTaken(const cadcam::qdTPoint3d<float>& place) const;

    /// Places in a space that lie just behind where a wire began or stopped. If no other slit is there, that is a tab.
    std::vector<cadcam::qdTPoint3d<float>> FindPlacesBehind(const OrderedBoxes::Box& space) const;

private:
    struct Slit
    {
        WireWay way;       ///< so short that the wire sweeps nearly a plane
        double radius = 0; ///< of the wire; 0 if material was added instead

        bool operator==(const Slit&) const = default;
    };

    void DropTakenBack();
    bool IsKnown(const Slit& slit, const OrderedBoxes::Box& box) const;
    void Append(const Slit& slit, const OrderedBoxes::Box& box);

    std::vector<Slit> m_slits;
    std::vector<std::uint64_t> m_numbers; ///< of the slits; none is given again
    OrderedBoxes m_boxes;                 ///< around what each of them has taken
    std::size_t m_count = 0;              ///< of those that count now
    std::uint64_t m_lastNumber = 0;
};
} // namespace Verifier
