#include "geometry2d/split/qd2dConvexDecomposition.h"

#include "foundation/qdException.h"
#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;
using Points = std::vector<Point>;

/// Positive for a turn to the left.
template <class T>
T GetTurn(const qdTPoint2d<T>& before, const qdTPoint2d<T>& corner, const qdTPoint2d<T>& after)
{
    return Cross(after - corner, before - corner);
}

/// Solves the part of the polygon behind each chord (i, j), the vertices i to j, from short ones to long ones.
///
/// In every solution one convex piece lies along the chord. Of that piece only the corners at i and j matter to whoever
/// lets it grow beyond the chord: the narrower, the better. Solutions with more pieces than necessary are never needed,
/// since cutting along the chord leaves no corners at all, for one piece more.
///
/// Chords may also cross the polygon. But pieces consist of triangles that turn to the left, and whose sides cancel out
/// but for the polygon itself: so together they go round each place as often as it does, and none lies outside.
class Decomposer
{
public:
    explicit Decomposer(const Points& vertices) : m_vertices(vertices), m_choices(vertices.size() * vertices.size())
    {
        const std::size_t count = vertices.size();
        for (std::size_t i = 0; i + 1 < count; ++i)
            GetChoices(i, i + 1) = {{0, i + 1, i}};
        for (std::size_t length = 2; length < count; ++length)
            for (std::size_t i = 0; i + length < count; ++i)
                Solve(i, i + length);
    }

    std::vector<qd2dPolyLine<double>> GetPieces()
    {
        const std::size_t last = m_vertices.size() - 1;
        if (GetChoices(0, last).empty())
            misc::ThrowException("cadcam::qd2dConvexDecomposition::BuildResForFast: Can't decompose polygon");
        AddPiece(0, last);
        return std::move(m_pieces);
    }

private:
    /// What can lie along a chord (i, j): a piece, or nothing when the chord is an edge or becomes a cut.
    struct Choice
    {
        std::size_t cutCount;
        std::size_t afterFirst; ///< the piece's vertex next to i
        std::size_t beforeLast; ///< and the one next to j
        std::size_t apex = 0;   ///< the piece consists of the triangle (i, apex, j) and of what lies along its sides
        std::size_t left = 0;   ///< the choice along (i, apex)
        std::size_t right = 0;  ///< the choice along (apex, j)

        bool IsPiece() const { return apex != 0; }
    };
    using Choices = std::vector<Choice>;

    Choices& GetChoices(std::size_t i, std::size_t j) { return m_choices[i * m_vertices.size() + j]; }

    double GetTurnAt(std::size_t before, std::size_t corner, std::size_t after) const
    {
        return GetTurn(m_vertices[before], m_vertices[corner], m_vertices[after]);
    }

    void Solve(std::size_t i, std::size_t j)
    {
        Choices& choices = GetChoices(i, j);
        for (std::size_t apex = i + 1; apex < j; ++apex)
        {
            const Choices& left = GetChoices(i, apex);
            const Choices& right = GetChoices(apex, j);
            if (left.empty() || right.empty() || GetTurnAt(i, apex, j) <= 0)
                continue;
            for (std::size_t a = 0; a < left.size(); ++a)
                for (std::size_t b = 0; b < right.size(); ++b)
                    if (GetTurnAt(j, i, left[a].afterFirst) >= 0 &&
                        GetTurnAt(left[a].beforeLast, apex, right[b].afterFirst) >= 0 &&
                        GetTurnAt(right[b].beforeLast, j, i) >= 0)
                        Add({left[a].cutCount + right[b].cutCount, left[a].afterFirst, right[b].beforeLast, apex, a, b},
                            choices);
        }
        if (!choices.empty())
            choices.push_back({choices.front().cutCount + 1, j, i});
    }

    /// Keeps the best choices only.
    static void Add(const Choice& added, Choices& choices)
    {
        const auto isAtLeastAsGood = [](const Choice& a, const Choice& b)
        {
            return a.cutCount < b.cutCount ||
                   (a.cutCount == b.cutCount && a.afterFirst >= b.afterFirst && a.beforeLast <= b.beforeLast);
        };
        if (std::ranges::any_of(choices, [&](const Choice& other) { return isAtLeastAsGood(other, added); }))
            return;
        std::erase_if(choices, [&](const Choice& other) { return isAtLeastAsGood(added, other); });
        choices.push_back(added);
    }

    /// The piece along a chord, then those behind its other sides.
    void AddPiece(std::size_t i, std::size_t j)
    {
        std::vector<std::size_t> corners{i};
        AddCorners(i, j, GetChoices(i, j).front(), corners);
        qd2dPolyLine<double>& piece = m_pieces.emplace_back();
        for (const std::size_t corner : corners)
            piece.GetPoints().push_back(m_vertices[corner]);
        piece.Close();
        for (std::size_t side = 1; side < corners.size(); ++side)
            if (corners[side] > corners[side - 1] + 1)
                AddPiece(corners[side - 1], corners[side]);
    }

    void AddCorners(std::size_t i, std::size_t j, const Choice& choice, std::vector<std::size_t>& corners)
    {
        if (!choice.IsPiece())
            return corners.push_back(j);
        AddCorners(i, choice.apex, GetChoices(i, choice.apex)[choice.left], corners);
        AddCorners(choice.apex, j, GetChoices(choice.apex, j)[choice.right], corners);
    }

    const Points& m_vertices;
    std::vector<Choices> m_choices; ///< none for a chord that no triangles fit
    std::vector<qd2dPolyLine<double>> m_pieces;
};

[[noreturn]] void ThrowBadPolygon(const char* text)
{
    misc::ThrowException((std::string("cadcam::qd2dConvexDecomposition::ValidateInput: "
                                      "qd2dConvexDecomposition doesn't support ") +
                          text)
                             .c_str());
}

void ValidateInput(const qd2dPolyLine<double>& polygon)
{
    if (polygon.GetPoints().size() < 4 || !polygon.IsClosed())
        ThrowBadPolygon("open polylines.");
    if (qd2dSelfIntersectionChecker::HasSelfIntersections(polygon))
        ThrowBadPolygon("self-intersected polygons.");
}
} // namespace

template <class T>
bool IsConvex(const qd2dPolyLine<T>& polyLine)
{
    auto points = polyLine.GetPoints();
    if (points.size() < 4)
        return true;
    if (polyLine.IsClosed())
        points.pop_back();

    bool turnsLeft = false;
    bool turnsRight = false;
    const std::size_t count = points.size();
    for (std::size_t i = 0; i < count; ++i)
    {
        const T turn = GetTurn(points[i], points[(i + 1) % count], points[(i + 2) % count]);
        turnsLeft |= turn > 0;
        turnsRight |= turn < 0;
    }
    return !(turnsLeft && turnsRight);
}

void qd2dConvexDecomposition::Decompose(const qd2dPolyLine<double>& polygon, std::vector<qd2dPolyLine<double>>& pieces)
{
    qd2dPolyLine<double> simplified = polygon;
    qdParallelSegmentsEliminator::Eliminate(simplified, kRounding);
    ValidateInput(simplified);
    OrientPolyline(simplified, false);
    simplified.GetPoints().pop_back();

    for (qd2dPolyLine<double>& piece : Decomposer(simplified.GetPoints()).GetPieces())
    {
        qdParallelSegmentsEliminator::Eliminate(piece, kRounding);
        pieces.push_back(std::move(piece));
    }
}

template bool IsConvex(const qd2dPolyLine<float>&);
template bool IsConvex(const qd2dPolyLine<double>&);
} // namespace cadcam
