#pragma once

#include "qdVerifierCore/src/engagement/qdvEngagementDrawing.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"
#include "qdverifiermath/Frame.h"

#include <array>
#include <cstdint>
#include <deque>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

namespace Verifier
{
/// Measures how the cutting part of a tool meets the material in each move, and reports it for every move that the host
/// handed in.
///
/// Contact is where a move left a new surface that the tool, at the end of the move, still moves into. Moves that are
/// short against the tool so tell all of a cut. The host can ask for the contact on the tool's own surface, move by
/// move, or for that in slices and rings of one thickness, for all moves while slicing is on.
class qdvEngagementTracking : public qdvAbstractNailCallback
{
public:
    using AngleIntervals = std::vector<std::vector<std::pair<float, float>>>;

    static constexpr float kNoPrecision = -3e38f;

    /// For moves that nobody asked about.
    static constexpr float kNotTracked = -std::numeric_limits<float>::infinity();

    /// On the surface of the tool. Angles count from the direction of motion to its left.
    struct SurfaceContact
    {
        float depth = 0; ///< from the tip to the highest contact
        float width = 0; ///< across the way
        float area = 0;
        std::vector<qdvToolSurface::TouchedAngles> angles;
        qdvToolSurface::Profile profile;

        AngleIntervals GetAngles() const; ///< for each line of the profile
    };

    /// In slices from the tip upwards, and in rings around the tip. Angles count from the left to the right, straight
    /// ahead is a quarter turn. Depth and volume are those of the whole way.
    struct SlicedContact
    {
        float depth = 0;
        float volume = 0;
        AngleIntervals byHeight;
        AngleIntervals byRadius;
    };

    explicit qdvEngagementTracking(const qdvSimulationList& simulationList) : m_simulationList(simulationList) {}

    /// The stock must live until the next one comes. Forgets all reports.
    void SetStock(const qdvWorkpiece& stock);

    /// Before the stock of another simulation comes: the slicing doesn't hold for that.
    void EndSimulation();

    /// The precision is the thickness of the slices and rings; without a sensible one it is the grid's. Shorter cuts of
    /// a nail than the minimum length don't count, in the innermost ring than the minimum bottom length.
    void StartSlicing(float precision, float minimumLength, float minimumBottomLength);
    void StopSlicing();
    bool IsSlicing() const { return m_isSlicing; }
    float GetPrecision() const { return m_precision; }
    float GetMinimumLength() const { return m_minimumLength; }
    float GetMinimumBottomLength() const { return m_minimumBottomLength; }
    float GetThickness() const { return m_precision > 0 ? m_precision : m_spacing; } ///< of the slices and rings

    /// Throws when the part, which shall be tracked, does other things than cut, and for an algorithm that doesn't
    /// exist.
    static void CheckBehavior(const VerifierUtil::qdvToolElementBehavior& flute);

    /// Every move that the host hands in, also one that is never simulated because it can't reach the stock.
    void AddMove(bool isOutsideStock, const qdvAdditionalMoveParameters& parameters);
    bool HasMovesToMeasure() const { return m_isSlicing || m_trackedMoveCount > 0; }
    void DiscardPendingMoves();

    void StartReport();

    /// That many more moves are simulated: the report tells of them, too.
    void Report(std::uint64_t count);

    /// One value for each move of the report.
    template <class Member, class T = std::decay_t<std::invoke_result_t<Member, const SurfaceContact&>>>
    std::vector<T> GetSurfaceContacts(Member member, const T& notTracked = {}) const
    {
        std::vector<T> values(m_reportCount, notTracked);
        for (const auto& [move, contact] : m_surfaceContacts)
            values[move] = std::invoke(member, contact);
        return values;
    }

    /// Of the last move that was tracked, or none. It is there also when the algorithm is one of those that only show
    /// what they find.
    const std::optional<SurfaceContact>& GetLastSurfaceContact() const { return m_lastSurfaceContact; }

    /// One for each move of the report while slicing is on, else none.
    const std::vector<SlicedContact>& GetSlicedContacts() const { return m_slicedContacts; }

    /// Writes the last sliced contact to the log.
    void LogLastContact() const;

    // From the simulation.
    void BeginMoves(std::uint64_t count) override;
    void BeginMove(
        const qdvToolMove& move, const qdvAdditionalMoveParameters& parameters, const qdvToolTrace& trace) override;
    void BeginToolElement(std::uint32_t elementId, std::int32_t elementType,
        const VerifierUtil::qdvToolElementBehavior& behavior) override;
    bool NeedsNails() const override { return m_surface != nullptr; }
    void BeginSegment(const qdvInterpolationInterval& interval, const MATH::Frame<float>& start,
        const MATH::Frame<float>& end) override;
    void NailChanged(std::uint32_t i, std::uint32_t j, const NailDirection& direction, const qdvNailChange& change,
        const qdvNailChange& second) override;
    void EndMove() override;

private:
    using Vector = qdvToolSurface::Vector;
    using Frame = MATH::Frame<float>;

    struct PendingMove
    {
        bool isOutsideStock;
        bool isTracked;
        std::int32_t toolIndex;
    };

    /// What the flute needs during a move.
    struct Surface
    {
        misc::qdAutoPointer<const qdvRevolvedToolElementProfileData> profile;
        qdvToolSurface surface;
        float bottomHeight; ///< below it is the bottom, with its rim
        float cornerRadius; ///< within it, low contacts belong to the bottom only
    };

    /// Null when the element isn't round. It is good until the next call.
    Surface* GetSurface(const qdvToolElementId& id);
    void FinishToolElement();

    float GetHeightWhenPassed(const Vector& point) const;
    Vector GetMotion(const Vector& point) const;
    bool NeedsWalls(float depth) const; ///< whether nails don't tell which ones a cut of that depth has left
    void SearchWalls();
    void AddContact(const qdvToolSurface::Contact& contact);
    void AddToSlices(const qdvToolSurface::Contact& contact, float cutLength);

    const qdvSimulationList& m_simulationList;
    const qdvWorkpiece* m_stock = nullptr;
    std::array<VerifierUtil::qdFieldCoordinateScaling, 3> m_scalings;
    float m_spacing = 1; ///< the largest of the grid
    float m_finestSpacing = 1;

    bool m_isSlicing = false;
    float m_precision = kNoPrecision;
    float m_minimumLength = 0;
    float m_minimumBottomLength = 0;

    // From the settings, for all moves of a call.
    bool m_tellsContacts = true;
    float m_contourTolerance = 0;

    std::deque<PendingMove> m_moves; ///< handed in and not yet reported
    std::uint64_t m_trackedMoveCount = 0;
    std::vector<std::pair<SurfaceContact, SlicedContact>> m_measured; ///< one for each simulated move
    std::uint64_t m_reportCount = 0;
    std::vector<std::pair<std::uint64_t, SurfaceContact>> m_surfaceContacts; ///< of the tracked moves in the report
    std::optional<SurfaceContact> m_lastSurfaceContact;
    std::vector<SlicedContact> m_slicedContacts;

    /// By their profiles and tolerances.
    std::map<std::pair<const qdvRevolvedToolElementProfileData*, float>, Surface> m_surfaces;

    // The current move.
    Surface* m_surface = nullptr; ///< of the element at work, if that is to be measured
    qdvToolElementId m_elementId;
    bool m_isRapid = false;
    std::optional<qdvGeneralLinearToolTrace> m_straightMove; ///< whose pieces only go or only turn
    bool m_touchesAtEnd = false; ///< what the segment at work leaves, the tool may touch at the end
    Frame m_fromTool;            ///< where the tool stands at the end, turned so that it moves towards +x
    Frame m_toTool;
    std::array<Vector, 3> m_axes;         ///< the directions of X, Y and Z in its frame
    Vector m_startInTool;                 ///< where its tip came from
    Vector m_turnBack;                    ///< to where its axis came from, as long as the angle
    std::optional<Vector> m_commonMotion; ///< of all points, unless the tool turns
    double m_removedVolume = 0;           ///< as far as somebody needs it
    float m_rightmost = 0;
    float m_leftmost = 0;
    std::vector<qdvToolSurface::TouchedAngles> m_angles;
    std::vector<qdvAngleSet> m_slices;
    std::vector<qdvAngleSet> m_rings;
    qdvEngagementDrawing m_drawing;
};
} // namespace Verifier
