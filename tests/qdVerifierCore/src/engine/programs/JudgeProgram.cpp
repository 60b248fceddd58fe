/*
 * Judges whether the engine has simulated a program rightly, by comparing its nails, collision
 * reports and chunks with what the moves' own geometry says. `Judge` runs the program, then looks
 * at the last move's report, the nails and finally the chunks, and gives the first fault as text,
 * or an empty string. Places too near a surface are left undecided, so that rounding isn't taken
 * for a fault. `FindFaultInChange` needs no such truth at first: it compares two runs of nearly
 * the same program, and asks two judges only when their outcomes differ.
 */
#include "tests/qdVerifierCore/src/engine/programs/JudgeProgram.h"

#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <sstream>
#include <vector>

namespace Verifier::Programs
{
namespace
{
constexpr double kStep = 0.5; ///< along nails
// Below all material; searches along the nails of a height field begin or end here.
constexpr double kFarBelow = -2 * kSize;

// The tolerance has a sign in many methods: positive ones make a claim easy to accept, negative
// ones demand clear proof. A report that was made is tested with the first, a missing one with the
// second.
class Judge
{
public:
    /// Surfaces may be off by the tolerance.
    Judge(const Program& program, double tolerance = kTolerance) : m_program(program), m_tolerance(tolerance) {}

    // The order matters: looking at chunks deletes one from the engine, so the nails are read and
    // judged before.
    std::string FindFault() const
    {
        // The checks of the report take the last move, which has to exist.
        if (m_program.moves.empty())
            return {};
        qdvRecordedEngine engine;
        const Program::Reports reports = m_program.Simulate(engine, L"4");
        qdvRecordedEngine onOneThread;
        // Only buffered programs run a second time, on one thread. Others are compared with their
        // own reports, which can't differ.
        if (const Program::Reports others = m_program.isBuffered ? m_program.Simulate(onOneThread, L"1") : reports;
            others.text != reports.text)
            return "reports that depend on the number of threads:\n" + reports.text + "with one:\n" + others.text;
        if (const std::string fault = FindFaultInReport(reports.last, reports.precision); !fault.empty())
            return fault;
        const std::vector<Nail> nails = ReadNails(engine, m_program.origin);
        const std::string fault = FindFaultInNails(nails);
        return fault.empty() ? FindFaultInChunks(engine, nails) : fault;
    }

    /// Whether a twin has other nails, and both are right there: tools just touch or just miss these.
    bool DiffersWhereTouched(const Judge& twin) const
    {
        // Each program gets its own engine, on one thread.
        const auto simulate = [](const Judge& judge)
        {
            qdvRecordedEngine engine;
            judge.m_program.Simulate(engine, L"1");
            return ReadNails(engine, judge.m_program.origin);
        };
        const std::vector<Nail> nails = simulate(*this);
        const std::vector<Nail> twins = simulate(twin);
        // Nails with different numbers of ends are never equal, however close the ends are.
        const auto isSame = [&](double height, double other) { return std::abs(height - other) < m_tolerance; };
        std::vector<Nail> differing;
        std::vector<Nail> differingTwins;
        // Nails are paired by their index.
        for (std::size_t i = 0; i < std::min(nails.size(), twins.size()); ++i)
            if (!std::ranges::equal(nails[i].points, twins[i].points, isSame))
            {
                differing.push_back(nails[i]);
                differingTwins.push_back(twins[i]);
            }
        // Without differing nails the answer is no, so a fault that the nails don't explain stays
        // a fault. Each set is judged by its own program.
        return !differing.empty() && FindFaultInNails(differing).empty() &&
               twin.FindFaultInNails(differingTwins).empty();
    }

private:
    /// Whether there must be material at a place; nothing near a surface.
    std::optional<bool> FindMaterial(const Vector& place) const { return m_program.FindMaterial(place, m_tolerance); }

    /// Whether others than the part have taken a place by then; in doubt not, or yes when the tolerance is negative.
    bool IsTaken(const Vector& place, const Nail& nail, double tolerance, Parts part, double time) const
    {
        // Only the last move counts, as the nails show the stock before it.
        const Move& move = m_program.moves.back();
        // In the strict case, parts that merely look count as well, not just those that change the
        // stock.
        const Parts others = (tolerance < 0 ? kAllParts : move.setup->changing) & ~part; // who only looks may report it
        const auto isPassed = [&](double height)
        {
            Vector there = place;
            there[nail.direction] = height;
            // With a tolerance of 0.5 another part must come 0.5 deep into the place to have taken
            // it; with -0.1 it is enough to pass within 0.1.
            return move.ComesNearer(there, -tolerance, others, time);
        };
        const double height = place[nail.direction];
        if (m_program.model != VerifierUtil::QDV_FM_FIELD)
            return isPassed(height);
        // In the lenient case both the place and the top of its nail must have been passed, so
        // that material is surely gone.
        if (tolerance > 0)
            return isPassed(height) && isPassed(nail.points[1]);
        // In the strict case any cut further down will do, so the search goes on far below the
        // stock.
        for (double below = height; below >= kFarBelow; below -= kStep) // nothing stays above what cuts a height field
            if (isPassed(below))
                return true;
        return false;
    }

    /// Whether the last move has to report something; in doubt yes, or not when the tolerance is negative.
    bool Meets(const Nail& nail, double tolerance, Parts flag) const
    {
        const Move& move = m_program.moves.back();
        // Flags above the holder's are those of parts that come too close. Shifting them back
        // gives the part itself, and the safety distance is added to the reach.
        const bool isNear = flag > kHolder;
        const Parts part = isNear ? flag >> kToProximity : flag;
        const double distance = isNear ? kSafetyDistance + tolerance : tolerance;
        const bool isField = m_program.model == VerifierUtil::QDV_FM_FIELD;
        // Ends come in pairs, each with material between them. From 2 to 6, a tolerance of 0.5
        // tries 1.5, 2 and so on up to 6.5, while -0.1 tries 2.1, 2.6 and so on up to 5.6. A
        // lenient search in a height field starts far below instead. `height` refers into `place`,
        // so the loop moves the place itself.
        Vector place = nail.foot;
        double& height = place[nail.direction];
        for (std::size_t i = 0; i + 1 < nail.points.size(); i += 2)
            for (height = isField && tolerance > 0 ? kFarBelow : nail.points[i] - tolerance;
                 height <= nail.points[i + 1] + tolerance; height += kStep)
                if (const std::optional<double> time = move.FindTime(place, distance, part))
                {
                    // While something turns, all parts are everywhere at once, and none comes before another. Of
                    // several that cut, each goes its whole way before the next one does, and in a height field also
                    // before those that only look.
                    const bool isOrdered = !move.setup->spindle &&
                                           !(move.setup->changing > kFlute && (isField || move.setup->changing & part));
                    // Without a known order, the lenient case assumes that nothing was taken yet
                    // (0), and the strict one that others may have taken the place at any time of
                    // the move (1).
                    const double latest = isOrdered ? *time : tolerance > 0 ? 0 : 1;
                    const Point2 seenFromTool = move.getPose(*time).Locate(place);
                    // Excuses a missing warning when another part, other than the flute, is closer
                    // to the place than the one in question.
                    const bool isHidden = isNear && tolerance < 0 &&
                                          move.setup->tool->GetDistance(seenFromTool, kAllParts & ~kFlute & ~part) <
                                              move.setup->tool->GetDistance(seenFromTool, part);
                    if (!isHidden && (latest == 0 || !IsTaken(place, nail, tolerance, part, latest)))
                        return true;
                }
        return false;
    }

    /// Compares what the last move has hit with the stock before it.
    std::string FindFaultInReport(const VerifierUtil::VerificationResult& result, double precision) const
    {
        const Move& move = m_program.moves.back();
        // Looks at both ends of the move, since the tool may tilt on the way.
        const bool isUpright = move.getPose(0).axis.z > 0 && move.getPose(1).axis.z > 0;
        // A height field can't have what is left below a tool that leans down.
        if (move.change || move.setup->adds || (m_program.model == VerifierUtil::QDV_FM_FIELD && !isUpright))
            return {};
        // In rapid moves the parts that otherwise cut are checked, too.
        const Parts checked = move.setup->checked | (move.isRapid ? move.setup->changing : 0);
        // Tested before the return below, so that a report is a fault even if nothing is checked.
        if (result.collisionFlags & ~checked)
            return "a collision of a part that isn't checked";
        if (checked == 0)
            return {};
        // The same program without its last move gives the stock which that move met. The
        // precision is the one from the report, so that the nails stand as they did then.
        Program before = m_program;
        before.moves.pop_back();
        before.pause = Pause::None;
        before.precision = precision;
        qdvRecordedEngine engine;
        before.Simulate(engine, L"1");
        const std::vector<Nail> nails = ReadNails(engine, m_program.origin);
        constexpr double kForgivenTurns = 0.1; // in nail distances: what turns is swept less exactly
        // At a precision of 1, a part may go unreported up to a depth of 0.1, or of `kTolerance`
        // if that is more.
        const double deepest = std::max(kTolerance, kForgivenTurns * precision);
        // Goes through the parts from flute to holder, and then through the same parts as warnings
        // of closeness.
        for (Parts flag = kFlute; flag <= kHolder << kToProximity; flag <<= 1)
        {
            const bool isReported = result.collisionFlags & flag;
            // If the engine says that there may be a collision, a missing flag proves nothing.
            if (!(checked & flag) || (!isReported && result.maybeCollision))
                continue;
            // A report needs some material within 0.5 to be believed; a missing one is a fault
            // only if something lies deeper than `deepest`. In both cases the answer of `Meets`
            // has to equal the report.
            const double tolerance = isReported ? kStep : -deepest;
            if (std::ranges::any_of(nails, [&](const Nail& nail) { return Meets(nail, tolerance, flag); }) !=
                isReported)
                return (isReported ? "a false report of " : "no report of ") + Print(flag);
        }
        return {};
    }

    // Looks at the ends, at the middles between them and at some heights far apart. The index only
    // shifts the latter.
    std::string FindFaultInNail(const Nail& nail, std::size_t index) const
    {
        const auto& [start, direction, points] = nail;
        Vector foot = start;
        const auto tell = [&](const char* fault)
        { return fault + (" at " + Print(foot)) + " on a nail along " + "XYZ"[direction]; };
        // Refers into `foot`, so setting it moves the place that is looked at and printed.
        double& height = foot[direction];
        std::vector<double> heights;
        double last = 0;
        for (const double point : points)
        {
            height = point;
            // Asks whether there is an answer at all, not whether it is yes: at a true surface the
            // place is undecided, so either answer means that no surface belongs here.
            if (FindMaterial(foot))
                return tell("a surface where there should be none");
            // For ends at 2 and 6 this gives 1 and 4: one place before the material and one within
            // it.
            heights.push_back((last + point) / 2); // what a single nail has or lacks is mostly short
            last = point;
        }
        constexpr double kFarStep = 2.1;
        constexpr int kNeighbours = 4; // share the heights
        // Nail 0 is tried at 1.05, 9.45 and so on, nail 1 at 3.15, 11.55 and so on, so four nails
        // together cover steps of 2.1 at a quarter of the cost.
        for (double far = kFarStep * (0.5 + index % kNeighbours); far < kSize; far += kFarStep * kNeighbours)
            heights.push_back(far);
        for (const double each : heights)
        {
            height = each;
            const bool isThere = nail.HasMaterial(height);
            // An undecided place equals neither true nor false and so never counts as a fault.
            if (FindMaterial(foot) == !isThere)
                return tell(isThere ? "material where there should be none" : "no material where there should be some");
        }
        return {};
    }

    std::string FindFaultInNails(const std::vector<Nail>& nails) const
    {
        return m_program.model == VerifierUtil::QDV_FM_FIELD ? FindFaultInField(nails) : FindFaultInBoards(nails);
    }

    std::string FindFaultInBoards(const std::vector<Nail>& nails) const
    {
        for (std::size_t i = 0; i < nails.size(); ++i)
            if (std::string fault = FindFaultInNail(nails[i], i); !fault.empty())
                return fault;
        return {};
    }

    /// A chunk goes whole, from all nails that cross in it, and leaves the others whole.
    std::string FindFaultInChunks(qdvEngine& engine, const std::vector<Nail>& nails) const
    {
        std::vector<int> ids;
        // With a single chunk there would be nothing left to compare.
        if (engine.GetChunks(ids) < 2)
            return {};
        engine.DeleteChunk(ids.back());
        const std::vector<Nail> rest = ReadNails(engine, m_program.origin);
        for (std::size_t i = 0; i < nails.size(); ++i)
        {
            const Nail& nail = nails[i];
            // Deleting takes whole stretches, so an end that wasn't there before means that one
            // was cut in the middle. The ends are compared exactly, and have to be sorted for this
            // search.
            for (const double point : rest[i].points)
                if (!std::ranges::binary_search(nail.points, point))
                    return "a piece of a chunk at " + Print(nail.foot);
            for (std::size_t j = 0; j < i; ++j)
            {
                const Nail& other = nails[j];
                // Directions are 0, 1 and 2, so this is the axis that neither nail follows: for 0
                // and 2 it is 1. Nails cross only if they have the same place on it.
                const int common = 3 - nail.direction - other.direction;
                if (nail.direction == other.direction || nail.foot[common] != other.foot[common])
                    continue;
                Vector crossing = nail.foot;
                double& height = crossing[nail.direction];
                height = other.foot[nail.direction];
                // Where two nails cross in sure material, both must have kept it or both lost it.
                // The height on the other nail is this one's foot along the other's direction.
                if (rest[i].HasMaterial(height) != rest[j].HasMaterial(nail.foot[other.direction]) &&
                    FindMaterial(crossing) == true)
                    return "a chunk that is only half gone at " + Print(nail.foot) + " and " + Print(other.foot);
            }
        }
        return {};
    }

    /// What is above a tool goes, too.
    std::string FindFaultInField(const std::vector<Nail>& nails) const
    {
        for (const Nail& nail : nails)
        {
            Vector place = nail.foot;
            const double top = nail.points[1];
            // Changes `place`, so the messages below print the last height that was tried.
            const auto isCut = [&](double height, double distance)
            {
                place.z = height;
                return std::ranges::any_of(
                    m_program.moves, [&](const Move& move) { return move.ComesNearer(place, distance); });
            };
            constexpr double kLowest = -1e4;
            // A nail with its full height was never cut and needs no tool to explain it.
            bool isTouched = top == kSize;
            // Above 0 the loop runs once, at the top itself. A nail that is cut down to 0 may owe
            // that to a tool far below, so the search goes 0, -0.5, -1.01 and on with growing
            // steps. The distance grows with them, which leaves no gaps.
            for (double height = top, step = kStep; !isTouched && height >= (top > 0 ? top : kLowest);
                 height -= step, step *= 1.02)
                isTouched = isCut(height, top > 0 ? m_tolerance : step);
            if (!isTouched)
                return "a cut that no tool made, to " + Print(place);
            // Starts a tolerance below the top, and demands that a tool went as deep into the
            // place as the tolerance.
            for (double height = top - m_tolerance; height > 0; height -= kStep)
                if (isCut(height, -m_tolerance))
                    return "material that a tool has cut, at " + Print(place);
        }
        return {};
    }

    // Only a reference: the program has to outlive its judge.
    const Program& m_program;
    double m_tolerance;
};
} // namespace

std::string FindFault(const Program& program)
{
    return Judge(program).FindFault();
}

// `reach` is how far the disturbance moves places. Returns an empty string if the outcomes agree
// closely enough, or if the difference comes from tools that just touch nails.
std::string FindFaultInChange(const Program& program, const Program& disturbed, double reach)
{
    constexpr double kHardlyAnything = 1e-3; // in nail distances: so far nails stand beside what touches their lines
    // At a finest precision of 0.5, changes of 0.0005 or more aren't judged, as nails may rightly
    // change sides then.
    if (reach >= kHardlyAnything * program.GetFinestPrecision())
        return {};

    struct Outcome
    {
        double volume;
        std::size_t pieces;
        std::size_t largePieces; ///< others come and go with a single nail
        Parts collisions;
        double precision; ///< at the end
    };
    const auto simulate = [](const Program& made, float tolerance) -> Outcome
    {
        qdvRecordedEngine engine;
        engine.SetCollisionTolerance(tolerance);
        engine.SetRapidCollisionTolerance(tolerance);
        const Program::Reports reports = made.Simulate(engine, L"1");
        std::vector<int> ids;
        engine.GetChunks(ids);
        const double precision = engine.GetPrecision();
        // Larger than one cell: at a precision of 0.5, more than 0.125.
        const auto isLarge = [&](int id)
        { return engine.GetExperimentalMethods().GetChunkVolume(id) > std::pow(precision, 3); };
        return {engine.GetCurrentStockVolume(), ids.size(),
            static_cast<std::size_t>(std::ranges::count_if(ids, isLarge)), reports.last.collisionFlags & kAllParts,
            precision};
    };
    constexpr float kNotSet = 3e38f;
    const Outcome before = simulate(program, kNotSet);
    const Outcome after = simulate(disturbed, kNotSet);
    constexpr double kMostNails = 3; // of whole cells that count, or don't, where a surface passes their middles
    constexpr double kLargestArea = 20 * kSize * kSize;
    // Allows a few cells along the whole stock, and a layer as thick as the reach on a generous
    // surface.
    const double most = kMostNails * kSize * after.precision * after.precision + reach * kLargestArea;
    std::ostringstream fault;
    // Only the first difference is told. Small pieces may appear or vanish: 2 pieces against 5 of
    // which 2 are large is no fault, but 3 large ones against 2 is.
    if (std::abs(after.volume - before.volume) > most)
        fault << "a volume of " << after.volume << " instead of " << before.volume;
    else if (after.largePieces > before.pieces || before.largePieces > after.pieces)
        fault << after.pieces << " pieces instead of " << before.pieces;
    else if (after.collisions != before.collisions)
    {
        constexpr float kSurelyHit = 5e-3f; // the tolerance, the reach, and how far a part may touch a nail
        // A differing flag counts only if one program still reports the collision with this
        // tolerance and the other didn't report it at all.
        if (simulate(program, kSurelyHit).collisions & ~after.collisions ||
            simulate(disturbed, kSurelyHit).collisions & ~before.collisions)
            fault << "collisions of " << after.collisions << " instead of " << before.collisions;
    }
    constexpr double kTouching = kTolerance / 2; // for cuts: arcs have chords, and meshes facets
    // The judges simulate both programs again, so they are asked only when there is a fault to
    // explain.
    const bool isFaulty =
        !fault.str().empty() && !Judge(program, kTouching).DiffersWhereTouched({disturbed, kTouching});
    return isFaulty ? fault.str() : "";
}
} // namespace Verifier::Programs
