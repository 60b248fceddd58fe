#include "qdVerifierCore/SolidIntersection/src/swept/FindExtremes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace Verifier::SI
{
namespace
{
/// Searches the lowest point of a nail's lower end over time, and in the same way the highest one of its upper end,
/// with heights and speeds negated.
///
/// This height is a convex function of the time, or nearly so. At each time that is tried, its value and its slope are
/// known. So the minimum lies between a time with a falling end and one with a rising end, and above the point where
/// the two tangents meet, which is tried next (Kelley's cutting-plane method):
///
///     height
///       |  \                      /
///       |   .                    .
///       |    '.                .'
///       |     \`-.          .-'/
///       |      \  `--------'  /
///       |        \          /
///       |          \      /
///       +-------------\/------------ time
///           first     ^          last
///
/// All nails of a block are tried together, at most `kMostRounds` times. A nail is finished when little can be gained.
///
/// The last round is only for nails whose slope still leads on towards the start or the end of the path. It tries this
/// itself, as a solid that moves along a nail is farthest there.
///
/// At some times, the solid may miss a nail that it meets at others. Then the time is searched at which it meets it.
class ExtremeSearch
{
public:
    ExtremeSearch(const ExtremeSearchInput& input, NailSamples& samples)
        : m_input(input), m_samples(samples), m_accuracy(GetTurnAccuracy(input.solid.GetSolid()))
    {
    }

    void Run()
    {
        for (std::int32_t i = 0; i < m_samples.count; ++i)
            Begin(i);
        for (int round = 0; round < kMostRounds && m_count > 0; ++round)
        {
            std::swap(m_tried, m_next);
            m_input.solid.Intersect(m_input.passages.alongs, m_input.passages.besides, *m_tried);
            m_next->count = 0;
            const std::int32_t triedCount = std::exchange(m_count, 0);
            for (std::int32_t i = 0; i < triedCount; ++i)
                GoOn(i, round);
        }
    }

private:
    static constexpr int kMostRounds = 5;

    /// What is known of a sample at a time.
    struct Moment
    {
        double time;
        bool isMet;    ///< whether the solid covers anything of the nail
        double height; ///< of the end, negated for upper ends, as the speed
        double speed;
        bool isTried = true;
    };

    /// The minimum lies between two moments. One of them may be the start or the end of the path, where nothing is
    /// known yet.
    struct Bracket
    {
        std::int32_t sample;
        Moment first;
        Moment last;
    };

    static Moment GetMoment(const NailSamples& from, std::int32_t i)
    {
        const double time = from.times[i];
        const qdvNailInterval interval = from.intervals.Get(i);
        return from.IsUpper(i) ? Moment{time, !interval.IsEmpty(), -interval.high, -from.speeds[i]}
                               : Moment{time, !interval.IsEmpty(), interval.low, from.speeds[i]};
    }

    /// Decides how to go on from the time of the contact.
    void Begin(std::int32_t sample)
    {
        const Moment now = GetMoment(m_samples, sample);
        if (now.isMet && std::abs(now.speed) * m_input.timeError < m_accuracy)
            return;
        if (now.isMet)
            TryAfter(sample, now, std::copysign(m_input.timeError / 2, -now.speed));
        else
            LookForNail(sample, 0);
    }

    /// Adds what the solid covers at the time that was tried, and narrows the bracket to the side with the minimum.
    void GoOn(std::int32_t i, int round)
    {
        constexpr int kMostTries = 3; // to find the nail at all
        auto [sample, first, last] = m_brackets[i];
        qdvNailInterval lost = m_samples.intervals.Get(sample);
        const qdvNailInterval more = m_tried->intervals.Get(i);
        if (!more.IsEmpty() && (m_samples.IsUpper(sample) ? more.high > lost.high : more.low < lost.low))
            m_samples.times[sample] = m_tried->times[i];
        lost.Unite(more);
        m_samples.intervals.Set(sample, lost);
        const Moment now = GetMoment(*m_tried, i);
        if (!now.isMet && !first.isMet && !last.isMet)
        {
            if (round + 1 < kMostTries)
                LookForNail(sample, round + 1);
            return;
        }
        const bool isFirst = now.isMet ? now.speed < 0 : last.isMet;
        (isFirst ? first : last) = now;
        if (round + 2 < kMostRounds)
            TryBetween(sample, first, last, 0.5);
        else if (!first.isTried || !last.isTried)
            TryBetween(sample, first, last, first.isTried ? 1 : 0);
    }

    /// Tries another time for a nail that the solid misses when its contact should pass. Mostly it is met between the
    /// times of its lower and its upper contact, or else at the time of the other one, or a little on the opposite
    /// side.
    void LookForNail(std::int32_t sample, int tries)
    {
        const Moment now = GetMoment(m_samples, sample);
        const double toOther =
            m_input.hasUpperSide
                ? m_input.passages.GetTime(m_samples.lanes[sample], !m_samples.IsUpper(sample)) - now.time
                : 0;
        const double off = m_input.timeError;
        const double distance = toOther == 0 ? off : std::abs(toOther);
        const double step = tries == 0   ? std::min(off, distance) / 2
                            : tries == 1 ? std::max(off / 2, distance)
                                         : -off / 2;
        TryAfter(sample, now, std::copysign(step, step * (toOther == 0 ? 0.5 - now.time : toOther)));
    }

    /// Tries the time that comes by `step` after a moment, or before it if that is below 0, or else the end of the path
    /// on this side. Going only near it could leave material where a thin solid moves along the nail: the steps beside
    /// this one take no more than the solid covers at the end.
    void TryAfter(std::int32_t sample, const Moment& now, double step)
    {
        const Moment end{step > 0 ? 1.0 : 0.0, false, 0, 0, false};
        const double share = std::min(step / (end.time - now.time + std::copysign(kParallel, step)), 1.0);
        if (step > 0)
            TryBetween(sample, now, end, share);
        else
            TryBetween(sample, end, now, 1 - share);
    }

    /// Tries a time within a bracket, unless little can be gained there: where the tangents meet, or else at a share of
    /// the time between both moments.
    void TryBetween(std::int32_t sample, const Moment& first, const Moment& last, double share)
    {
        const double span = last.time - first.time;
        if (first.isMet && last.isMet)
        {
            const double offset = (first.height - last.height + last.speed * span) / (last.speed - first.speed);
            if (std::min(first.height, last.height) - (first.height + first.speed * offset) < m_accuracy)
                return;
            share = std::clamp(offset / span, 1.0 / 16, 15.0 / 16);
        }
        else if (first.isMet || last.isMet)
        {
            const double gain = (first.isMet ? -first.speed : last.speed) * span;
            if (gain < m_accuracy || !HasMaterialBelow(sample, first.isMet ? first.height : last.height, gain))
                return;
        }
        m_brackets[m_count++] = {sample, first, last};
        m_next->Add(m_samples.lanes[sample], m_samples.IsUpper(sample), first.time + share * span);
    }

    /// Whether the nail still has material there that no other step has removed.
    bool HasMaterialBelow(std::int32_t sample, double height, double gain) const
    {
        const double low = m_samples.IsUpper(sample) ? -height : height - gain;
        const double high = low + gain;
        return m_input.scan.HasMaterial(m_input.column + m_samples.lanes[sample], low, high);
    }

    const ExtremeSearchInput& m_input;
    NailSamples& m_samples;
    double m_accuracy;
    std::array<Bracket, GridColumns::kPadding> m_brackets;
    std::int32_t m_count = 0; ///< of brackets, each with a sample in `m_next`
    std::array<NailSamples, 2> m_rounds;
    NailSamples* m_next = &m_rounds[0];  ///< what is tried in the next round
    NailSamples* m_tried = &m_rounds[1]; ///< what has been tried in this one
};
} // namespace

void FindExtremes(const ExtremeSearchInput& input, NailSamples& samples)
{
    ExtremeSearch(input, samples).Run();
}
} // namespace Verifier::SI
