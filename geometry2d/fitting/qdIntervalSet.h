#pragma once

#include <vector>

namespace cadcam
{
/// Numbers in closed intervals that don't touch, in ascending order.
class qdIntervalSet
{
public:
    struct Interval
    {
        double lower;
        double upper;
    };

    qdIntervalSet() = default; ///< empty
    qdIntervalSet(double lower, double upper) { Add({lower, upper}); }
    static qdIntervalSet MakeEverything();

    bool IsEmpty() const { return m_intervals.empty(); }
    void Clear() { m_intervals.clear(); }
    const std::vector<Interval>& GetIntervals() const { return m_intervals; }

    /// Nothing when the upper end is below the lower one.
    void Add(const Interval& interval);
    void Unite(const qdIntervalSet& other);
    void Intersect(const qdIntervalSet& other);

private:
    std::vector<Interval> m_intervals;
};

/// Where a·x² + b·x + c >= 0.
qdIntervalSet SolveSquareInequality(double a, double b, double c);

/// Where a·x + b >= 0.
qdIntervalSet SolveLinearInequality(double a, double b);
} // namespace cadcam
