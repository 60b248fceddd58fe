/*
 * Evens out the jagged borders between kinds of triangles in a surface, by moving the vertices on
 * them within the face. Vertices at one place share a number, and the places where kinds meet
 * become stops, linked to the stops before and after them along the border. Small patches are
 * recoloured before the links are made, so the borders follow the new kinds. Then each stop moves
 * in turn towards a parabola fitted to its neighbours, for some rounds, and sees what the earlier
 * ones have done. Only at the end do the places go back to the surface's vertices.
 */
#include "qdVerifierCore/src/rendering/SmoothBorders.h"

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/rendering/VertexNumbers.h"
#include "qdVerifierCore/src/triangulation/JoinFaces.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <tuple>
#include <utility>

namespace Verifier
{
namespace
{
using Dual::Vector;

constexpr std::uint32_t kNone = 0xFFFFFFFF;
// Text that isn't a number gives 0, not the default.
float Env(const char* n, float v) { const char* t = std::getenv(n); return t ? std::atof(t) : v; }
// Read once as the program starts, so later changes of the environment have no effect.
const float kN = Env("KN", 4), kF = Env("KF", 4), kC = Env("KC", 0.3f), kS = Env("KS", 0), kR = Env("KR", 3);

// For one Run: the lists are only added to, and they point into the surface's triangles, which
// must stay where they are meanwhile.
class BorderSmoother
{
public:
    BorderSmoother(Dual::Surface& surface, float precision)
        : m_surface(surface), m_precision(precision), m_places(surface.vertices.size())
    {
        // In the order of the vertices, so that m_numbers[i] belongs to vertex i.
        for (std::uint32_t i = 0; i < surface.vertices.size(); ++i)
            m_numbers.push_back(FindPlace(i));
    }

    void Run()
    {
        // The order matters: meetings need the stops, crumbs need the meetings, and ways need the
        // kinds that crumbs leave behind.
        FindStops();
        // The surface stays as it is then, and crumbs keep their kinds too.
        if (std::ranges::none_of(m_stops, &Stop::mayMove))
            return;
        FindMeetings();
        JoinCrumbs();
        FindWays();
        const int kRounds = kR;
        // A copy, as Move limits how far a stop gets from here in all rounds together, not in
        // each.
        const std::vector<Vector> starts = m_places.vertices;
        for (int round = 0; round < kRounds; ++round)
            for (const Stop& stop : m_stops)
                if (stop.mayMove && HasWays(stop))
                    Move(stop, starts[stop.place]);
        // DBG holds six numbers: a centre, the length that 948 pixels show, and two angles in
        // degrees. Stops within 400 pixels of the middle of that view are printed, with where they
        // were before.
        if (const char* t = std::getenv("DBG"))
        {
            float c[6]; std::sscanf(t, "%f,%f,%f,%f,%f,%f", c, c + 1, c + 2, c + 3, c + 4, c + 5);
            const float a = c[5] * 0.0174533f, b = c[4] * 0.0174533f;
            const auto project = [&](const Vector& v) { const float x = v.x - c[0], y = v.y - c[1], z = v.z - c[2];
                const float u = std::cos(a) * x - std::sin(a) * y, w = std::sin(a) * x + std::cos(a) * y;
                return std::pair(632 + u * 948 / c[3], 474 - (std::cos(b) * w - std::sin(b) * z) * 948 / c[3]); };
            for (const Stop& stop : m_stops)
            {
                const auto [u, v] = project(GetPlace(stop));
                if (std::hypot(u - 632, v - 474) > 400) continue;
                const auto [u0, v0] = project(starts[stop.place]);
                std::fprintf(stderr, "%p stop %td px %.0f,%.0f (was %.0f,%.0f) at %.3f %.3f %.3f moved %.3f may %d count %d ways %d %d turn %.3f n %.2f %.2f %.2f known %d p %.3f\n", (void*)this, &stop - m_stops.data(), u, v, u0, v0, GetPlace(stop).x, GetPlace(stop).y, GetPlace(stop).z, Length(GetPlace(stop) - starts[stop.place]), stop.mayMove, stop.count, (int)stop.ways[0], (int)stop.ways[1], FindTurn(stop).second, stop.normal.x, stop.normal.y, stop.normal.z, !m_surface.known.empty(), m_precision);
            }
        }
        // Vertices with one number get the same place again, so the surface doesn't tear where
        // triangles have vertices of their own.
        for (std::size_t i = 0; i < m_numbers.size(); ++i)
            m_surface.vertices[i] = m_places.vertices[m_numbers[i]];
    }

private:
    /// Of a border, which has the surface's first kind there to its left.
    struct Stop
    {
        // An index into m_places.vertices, not of a vertex of the surface.
        std::uint32_t place;
        Vector normal;
        bool mayMove = true;
        int count = 0;                                   ///< of ways, and one where the surface ends
        std::array<std::uint32_t, 2> ways{kNone, kNone}; ///< to the stops before and after it
        std::vector<const Dual::Triangle*> triangles{};
    };

    /// Of a triangle at a stop.
    struct Side
    {
        // The smaller number first, so both triangles at a side name it alike. isReversed tells
        // that the triangle itself runs from the larger to the smaller.
        std::array<std::uint32_t, 2> places;
        std::uint32_t triangle;
        bool isReversed;
    };

    // Where three borders meet the count is above 2. At the end of the surface it starts at 1, so
    // a single way makes 2 but leaves the other kNone. Neither has ways, and neither is moved.
    static bool HasWays(const Stop& stop)
    {
        return stop.count == 2 && std::ranges::find(stop.ways, kNone) == stop.ways.end();
    }
    const Vector& GetPlace(const Stop& stop) const { return m_places.vertices[stop.place]; }

    // Without known corners nothing can be ruled out.
    bool MayBeOnBorder(std::uint32_t vertex) const
    {
        return m_surface.known.empty() || m_surface.known[vertex].isOnEdge;
    }
    // Vertices that can't be on a border get a number without a search, even where another one has
    // the same place. Both branches give an index into m_places.vertices.
    std::uint32_t FindPlace(std::uint32_t vertex)
    {
        const Vector& place = m_surface.vertices[vertex];
        if (MayBeOnBorder(vertex))
            return m_places.Find(place, place);
        m_places.vertices.push_back(place);
        return static_cast<std::uint32_t>(m_places.vertices.size()) - 1;
    }

    /// Where kinds meet. They stay where they are at edges, where other pieces of the surface go on, and beside colours
    /// that say more than which tool has left them: nothing that warns may shrink.
    void FindStops()
    {
        constexpr float kSmooth = 0.7f;
        struct Fan
        {
            Dual::SurfaceKind kind = Dual::kHidden;
            Vector normal;
            bool isMixed = false;
            bool mayMove = true;
            // Around a closed fan each neighbour comes once as next and once as last. Neighbours
            // 5, 6 and 7 give 25 - 36, 36 - 49 and 49 - 25, together 0. Without the last triangle,
            // -24 is left, which wraps around but isn't 0.
            std::uint64_t gap = 0; // none where the squares of neighbours' numbers cancel each other out
        };
        std::vector<Fan> fans(m_places.vertices.size());
        for (const Dual::Triangle& triangle : m_surface.triangles)
            for (int i = 0; i < 3; ++i)
            {
                const std::uint32_t corner = triangle.corners[i];
                if (!MayBeOnBorder(corner))
                    continue;
                const std::uint64_t next = m_numbers[triangle.corners[(i + 1) % 3]];
                const std::uint64_t last = m_numbers[triangle.corners[(i + 2) % 3]];
                const Vector& normal = m_surface.known.empty() ? triangle.normal : m_surface.known[corner].normal;
                Fan& fan = fans[m_numbers[corner]];
                // The first triangle at a place sets what the others are compared with.
                if (fan.kind == Dual::kHidden)
                    std::tie(fan.kind, fan.normal) = std::tie(triangle.kind, normal);
                fan.isMixed |= triangle.kind != fan.kind;
                // One triangle that isn't of a face, or whose normal is more than about 45 degrees
                // off the first, holds the place for good.
                fan.mayMove &= (triangle.kind & kOfFace) && Dot(normal, fan.normal) > kSmooth;
                fan.gap += next * next - last * last;
            }
        m_stopOfPlace.resize(fans.size(), kNone);
        for (std::uint32_t i = 0; i < fans.size(); ++i)
            if (fans[i].isMixed)
            {
                m_stopOfPlace[i] = static_cast<std::uint32_t>(m_stops.size());
                // The last value is the count: 1 where the fan is open, which keeps HasWays false
                // there whatever FindWays adds.
                m_stops.push_back({i, fans[i].normal, fans[i].mayMove && fans[i].gap == 0, fans[i].gap != 0});
            }
    }

    /// With the triangles that meet there.
    void FindMeetings()
    {
        std::vector<Side> sides;
        for (Dual::Triangle& triangle : m_surface.triangles)
        {
            const auto getPlace = [&](int corner) { return m_numbers[triangle.corners[corner % 3]]; };
            // The index this triangle gets if one of its corners is at a stop. Others aren't kept.
            const auto number = static_cast<std::uint32_t>(m_triangles.size());
            for (int corner = 0; corner < 3; ++corner)
                if (const std::uint32_t stop = m_stopOfPlace[getPlace(corner)]; stop != kNone)
                {
                    m_stops[stop].triangles.push_back(&triangle);
                    // Adds the triangle once, also when two or three of its corners are at stops.
                    m_triangles.resize(number + 1, &triangle);
                }
            // Only for a triangle that was kept. A side whose ends share a place has no length and
            // is left out.
            for (int corner = 0; corner < 3 && m_triangles.size() > number; ++corner)
                if (const auto [first, last] = std::minmax({getPlace(corner), getPlace(corner + 1)}); first != last)
                    sides.push_back({{first, last}, number, first != getPlace(corner)});
        }
        // Brings the triangles at a side together, for the pairs below.
        std::ranges::sort(sides, {}, [](const Side& side) { return std::pair(side.places, side.triangle); });
        for (std::size_t i = 0; i < sides.size(); ++i)
        {
            const std::size_t first = i;
            // At most two make a meeting. Of three triangles at one side, the first two meet, and
            // the third meets itself.
            if (i + 1 < sides.size() && sides[i].places == sides[i + 1].places)
                ++i;
            m_meetings.push_back({sides[first], sides[i]});
        }
    }

    /// Whether both triangles may lie in one smooth face. Normals of corners, where they are known, tell edges better.
    bool AreInFace(const Side& a, const Side& b) const
    {
        const bool isKnown = !m_surface.known.empty();
        // Cosines of about 14 and 37 degrees.
        const float leastCosine = isKnown ? 0.97f : 0.8f;
        const auto getNormal = [&](const Side& side, std::uint32_t place)
        {
            const Dual::Triangle& triangle = *m_triangles[side.triangle];
            const auto isThere = [&](std::uint32_t corner) { return m_numbers[corner] == place; };
            // Triangles may have different vertices at one place, so the normal is taken from the
            // triangle's own corner there. One is found, as the side's ends are corners of both.
            return isKnown ? m_surface.known[*std::ranges::find_if(triangle.corners, isThere)].normal : triangle.normal;
        };
        const auto isSmooth = [&](std::uint32_t place)
        { return Dot(getNormal(a, place), getNormal(b, place)) >= leastCosine; };
        // They must share a bit of kOfFace, and be smooth at both ends of the side: an edge may
        // fade out towards one of them.
        return (m_triangles[a.triangle]->kind & m_triangles[b.triangle]->kind & kOfFace) &&
               std::ranges::all_of(a.places, isSmooth);
    }

    /// Where a few nails of another tool lie in a smooth face, they get its colour, also at an edge that is known well.
    /// Dots and dimples, which bend more than the face around them, keep theirs.
    void JoinCrumbs()
    {
        constexpr float kLargest = 10;        // nails
        constexpr float kLeastLevel = 0.997f; // so long all normals along its border are, beside those around it
        constexpr float kEndless = std::numeric_limits<float>::infinity();
        struct Patch
        {
            float area = 0;           // endless where it goes on elsewhere, or may end at an edge
            float inFace = 0;         // length of its border in a face, less that along edges
            float largest = 0;        // area of one beside it
            Dual::SurfaceKind kind{}; // there
            Vector inside{};          // all normals along its border
            Vector around{};
        };
        // One for each triangle, but only those at the first triangle of a patch are used.
        std::vector<Patch> patches(m_triangles.size());
        qdvDsu firsts(patches.size()); // triangles of a patch
        std::vector<float> areas;
        for (const Dual::Triangle* const triangle : m_triangles)
            areas.push_back(Length(GetCross(*triangle)) / 2);
        // Triangles of one kind that meet are united. A side that meets itself leads to triangles
        // that aren't kept here, so the patch may go on there.
        for (const auto& [a, b] : m_meetings)
        {
            if (a.triangle != b.triangle && m_triangles[a.triangle]->kind == m_triangles[b.triangle]->kind)
                firsts.Unite(a.triangle, b.triangle);
            else if (a.triangle == b.triangle || (m_surface.known.empty() && !AreInFace(a, b)))
                areas[a.triangle] = areas[b.triangle] = kEndless;
        }
        // After all are united, so that each area is complete before patches are compared. One
        // endless triangle makes the whole patch endless.
        for (std::uint32_t i = 0; i < areas.size(); ++i)
            patches[firsts.Find(i)].area += areas[i];
        for (const auto& [a, b] : m_meetings)
        {
            if (firsts.Find(a.triangle) == firsts.Find(b.triangle))
                continue;
            const bool areInFace = AreInFace(a, b);
            const float length = Length(m_places.vertices[a.places[1]] - m_places.vertices[a.places[0]]);
            // Each side of the border counts for both patches.
            for (const auto& [own, beyond] : {std::pair(a.triangle, b.triangle), {b.triangle, a.triangle}})
            {
                Patch& patch = patches[firsts.Find(own)];
                const Patch& other = patches[firsts.Find(beyond)];
                // With 3 in the face and 1 along an edge, 2 is left, and the patch may be joined.
                // With more along edges than in the face it may not.
                patch.inFace += areInFace ? length : -length;
                if (!areInFace)
                    continue;
                patch.inside += m_triangles[own]->normal;
                patch.around += m_triangles[beyond]->normal;
                // The largest neighbour in the face gives the colour, so a crumb between two tools
                // goes to the one with more area.
                if (patch.largest < other.area)
                    std::tie(patch.largest, patch.kind) = std::tie(other.area, m_triangles[beyond]->kind);
            }
        }
        // Kinds change only after all patches are measured, so joining one doesn't affect another.
        // At a precision of 0.5 a patch must be below 2.5. Both sums have equally many normals,
        // and one gets shorter the more these differ, so a patch that bends more than its
        // surroundings fails.
        for (std::uint32_t i = 0; i < m_triangles.size(); ++i)
            if (const Patch& patch = patches[firsts.Find(i)]; patch.area < kLargest * m_precision * m_precision &&
                                                              patch.inFace > 0 &&
                                                              Length(patch.inside) > kLeastLevel * Length(patch.around))
                m_triangles[i]->kind = patch.kind;
    }

    void FindWays()
    {
        for (const auto& [a, b] : m_meetings)
        {
            const Dual::SurfaceKind kind = m_triangles[a.triangle]->kind;
            const Dual::SurfaceKind other = m_triangles[b.triangle]->kind;
            if (kind == other)
                continue;
            const std::array stops{m_stopOfPlace[a.places[0]], m_stopOfPlace[a.places[1]]};
            // Seen from the triangle with the lower kind, which gives the border its direction.
            const bool isReversed = (kind < other ? a : b).isReversed;
            for (const int end : {0, 1})
                if (stops[end] != kNone)
                {
                    // For a side {4, 9} that isn't reversed, the stop at 4 gets the one at 9 as
                    // its way after, and that gets the one at 4 as its way before. A third way
                    // would overwrite one of them, but the count below tells.
                    m_stops[stops[end]].ways[end == isReversed] = stops[1 - end];
                    ++m_stops[stops[end]].count;
                }
        }
    }

    /// The way from a stop to the straight line past it, and how long it is in the face, which is negative to the
    /// right. Kinds are numbered as they come, so left and right may change places: that changes the sign, but not one
    /// bit more.
    std::pair<Vector, float> FindTurn(const Stop& stop) const
    {
        constexpr float kNear = 1.5f; // in nail distances
        if (!HasWays(stop))
            return {};
        std::array<Vector, 2> ways;
        for (const int side : {0, 1})
        {
            const Stop* next = &m_stops[stop.ways[side]];
            // Looks further than the next stop only where KS is above 0, and at most five stops
            // on.
            for (int i = 0; i < 5 && HasWays(*next) && Length(GetPlace(*next) - GetPlace(stop)) < kS * m_precision; ++i)
                next = &m_stops[next->ways[side]];
            ways[side] = GetPlace(*next) - GetPlace(stop);
            // Shortens long ways, so that a far stop doesn't weigh more than a near one.
            ways[side] *= std::min(kNear * m_precision / Length(ways[side]), 1.0f);
        }
        const Vector line = Normalized(ways[1] - ways[0]);
        const Vector middle = (ways[0] + ways[1]) / 2;
        const Vector turn = middle - line * Dot(line, middle);
        return {turn, Dot(Cross(line, turn), stop.normal)};
    }

    static constexpr int kFarthest = 8;
    struct Course
    {
        // The middle is at index 8, so a pointer to it takes indices from -8 to 8.
        std::array<Vector, 2 * kFarthest + 1> places; ///< a nail distance apart, with a stop in the middle
        // How many places on either side can be used.
        int reach = kFarthest;
    };

    /// What doesn't move turns the border around.
    Course FindCourse(const Stop& stop) const
    {
        Course course;
        Vector* const middle = course.places.data() + kFarthest;
        *middle = GetPlace(stop);
        std::array<int, 2> counts{};
        std::array<float, 2> lengths{};
        std::array<const Stop*, 2> ends{&stop, &stop};
        for (const int side : {0, 1})
        {
            const Stop*& last = ends[side];
            // The stop itself is let through in both directions. Others end the walk if they can't
            // move or have no two ways.
            while (counts[side] < kFarthest && (last == &stop || (last->mayMove && HasWays(*last))))
            {
                const Stop& next = m_stops[last->ways[side]];
                const Vector way = GetPlace(next) - GetPlace(*last);
                const float length = Length(way) / m_precision;
                // What is left to the next place, in nail distances. With ways of 0.7 each, the
                // first has none, and the second has one after 0.3 of its 0.7.
                for (float left; counts[side] < kFarthest && (left = counts[side] + 1 - lengths[side]) <= length;)
                    middle[(side ? 1 : -1) * ++counts[side]] = GetPlace(*last) + way * (left / length);
                lengths[side] += length;
                last = &next;
            }
        }
        // Beyond the end of a walk, places are mirrored at that point, so the border goes straight
        // on through it. If the walk ends after 3.2, place 4 comes from place 2, as 6.4 is rounded
        // to 6. Where this would need more of the other side than was walked, the reach ends.
        for (const int side : {0, 1})
            for (int i = counts[side] + 1; i <= course.reach; ++i)
            {
                const int mirrored = std::lround(2 * lengths[side]) - i;
                if (mirrored < -counts[1 - side])
                    course.reach = i - 1;
                else
                    middle[side ? i : -i] = GetPlace(*ends[side]) * 2 - middle[side ? mirrored : -mirrored];
            }
        return course;
    }

    /// Onto the parabola that fits the longest stretch around it. None fits corners.
    void Move(const Stop& stop, const Vector& start)
    {
        static const float kBend = Env("KB", 0.07f);
        constexpr float kMost = 1;
        constexpr float kAbove = 0.1f; // the faces around it
        const Course course = FindCourse(stop);
        const Vector* const middle = course.places.data() + kFarthest;
        Vector& place = m_places.vertices[stop.place];
        const Vector last = place;
        // Three places always lie on a parabola, so a reach of 1 would tell nothing.
        for (int reach = course.reach; reach > 1; --reach)
        {
            const float count = 2 * reach + 1;
            // Sums of i^2 and i^4 from -reach to reach: 10 and 34 for a reach of 2. Those of odd
            // powers cancel out, so slope can be found apart from the other two.
            const float squares = reach * (reach + 1) * count / 3;
            const float fourths = squares * (3 * reach * reach + 3 * reach - 1) / 5;
            Vector sum = *middle, slopes{}, bends{};
            for (int i = 1; i <= reach; ++i)
            {
                const Vector both = middle[i] + middle[-i];
                sum += both;
                slopes += (middle[i] - middle[-i]) * i;
                bends += both * (i * i);
            }
            const float all = count * fourths - squares * squares;
            const Vector at = (sum * fourths - bends * squares) / all;
            const Vector slope = slopes / squares;
            const Vector bend = (bends * count - sum * squares) / all;
            const Vector line = Normalized(slope);
            // Takes away what goes along the border, where places may slide without changing its
            // shape.
            const auto getSquare = [&](const Vector& way) { return way - line * Dot(way, line); };
            float strays = 0;
            for (int i = -reach; i <= reach; ++i)
            {
                const Vector stray = getSquare(middle[i] - at - slope * i - bend * (i * i));
                strays += Dot(stray, stray);
            }
            // Longer stretches may stray more: at the default KB by 0.14 nail distances for a
            // reach of 2, and 0.56 for 8.
            const float stray = std::sqrt(strays / count) / (kBend * reach * m_precision);
            const bool fits = stray < 1;
            static const float kSoft = Env("KSO", 1);
            // The worse the fit, the smaller the step: at a stray of 0.25 and KSO 1 the stop goes
            // 0.75 of the way. A KSO of 0 takes full steps.
            const float weight = kSoft ? std::min(1.0f, kSoft * (1 - stray)) : 1;
            if (!fits)
                continue;
            Vector shift = getSquare(at - place);
            // Keeps the stop in the plane of its face.
            shift -= stop.normal * Dot(shift, stop.normal);
            static const int kParts = Env("KP", 4);
            static const int kW = Env("KW", 1);
            std::vector<const Dual::Triangle*> open;
            // Triangles that are closed already can't get worse, so they don't hold the stop,
            // unless KW is 0.
            for (const auto* t : stop.triangles) if (!kW || IsOpen(*t)) open.push_back(t);
            static const float kI = Env("KI", 1); shift = shift * kI * weight;
            // Tries the whole shift, then a half, a quarter and an eighth at the default KP.
            for (int part = 0; part < kParts; ++part, shift = shift * 0.5f)
            {
                // This changes m_places itself, so IsOpen below judges the triangle with the stop
                // moved.
                place = last + shift;
                if (const float length = Length(place - start); length > kMost * m_precision)
                    place = start + (place - start) * (kMost * m_precision / length);
                // Measured from where the stop started, so that small steps of many rounds can't
                // add up to leave the faces.
                const auto fits = [&, shift = place - start](const Dual::Triangle* triangle)
                { return std::abs(Dot(shift, triangle->normal)) < kAbove * m_precision && IsOpen(*triangle); };
                if (std::ranges::all_of(open, fits))
                    return;
            }
            place = last;
            if (std::getenv("BLK"))
            {
                // At a KP of 4 the shift is a sixteenth by now, so this shows what blocks a
                // quarter of it.
                int above = 0, closed = 0; place = last + shift * 4;
                for (const auto* t : open) { above += std::abs(Dot(place - start, t->normal)) >= kAbove * m_precision; closed += !IsOpen(*t); }
                std::fprintf(stderr, "%p stop-blocked %td at %.3f %.3f %.3f reach %d shift %.3f above %d closed %d of %zu %zu\n", (void*)this, &stop - m_stops.data(), last.x, last.y, last.z, reach, Length(place - last), above, closed, open.size(), stop.triangles.size());
                place = last;
            }
            // A stretch that fits but is blocked ends the search; shorter ones aren't tried.
            return;
        }
        if (std::getenv("BLK")) std::fprintf(stderr, "%p stop-nofit %td at %.3f %.3f %.3f reach %d\n", (void*)this, &stop - m_stops.data(), last.x, last.y, last.z, course.reach);
    }

    /// Square to a triangle, and twice as long as its area.
    Vector GetCross(const Dual::Triangle& triangle) const
    {
        const auto getPlace = [&](int i) { return m_places.vertices[m_numbers[triangle.corners[i]]]; };
        return Cross(getPlace(1) - getPlace(0), getPlace(2) - getPlace(0));
    }

    /// Whether a triangle has an area, and looks where its surface does.
    bool IsOpen(const Dual::Triangle& triangle) const
    {
        constexpr float kLeast = 1e-3f; // of a nail's share
        constexpr float kLeastCosine = 0.3f;
        const Vector cross = GetCross(triangle);
        // A triangle without area has a cross of zero and fails by the second limit. One that has
        // turned over gives a negative product, and one tilted by more than about 72 degrees fails
        // by the first.
        return Dot(cross, triangle.normal) > std::max(kLeastCosine * Length(cross), kLeast * m_precision * m_precision);
    }

    Dual::Surface& m_surface;
    float m_precision;
    VertexNumbers<Vector> m_places;       ///< of vertices, which may differ in more than that
    std::vector<std::uint32_t> m_numbers; ///< of the vertices' places
    // By number of a place, kNone where no kinds meet.
    std::vector<std::uint32_t> m_stopOfPlace;
    std::vector<Stop> m_stops;
    std::vector<Dual::Triangle*> m_triangles;    ///< at stops
    std::vector<std::array<Side, 2>> m_meetings; ///< of these; one whose neighbour isn't known meets itself
};
} // namespace

// Changes the surface's vertices and, for crumbs, the kinds of its triangles.
void SmoothBorders(Dual::Surface& surface, float precision)
{
    // If all others are of the first kind or of no face, no border could move, so the work is
    // saved. Without triangles this isn't called, so the first one needn't exist.
    const auto isOther = [&](const Dual::Triangle& each)
    { return (each.kind & kOfFace) && each.kind != surface.triangles[0].kind; };
    if (std::ranges::any_of(surface.triangles, isOther))
        BorderSmoother(surface, precision).Run();
}
} // namespace Verifier
