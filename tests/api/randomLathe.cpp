#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "tests/api/MillingHost.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/turning/ConvertToGenericExtrudedTool.h"
#include "tools/turning/inserts/qdContourTurningTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"
#include "tools/turning/inserts/qdParallelogramTurningTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"
#include "tools/turning/inserts/qdRoundTurningTool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <random>
#include <vector>

/// Random lathe programs leave what a simple simulation leaves, which knows only the half plane beside the axis.
namespace
{
using Point = cadcam::qdTPoint2d<double>; // away from the axis, and along it
using Polygon = std::vector<Point>;
using Tool = MillingHost::Tool;
using Frame = MATH::Frame<float>;
using Quaternion = MATH::Quaternion<float>;
constexpr double kPi = std::numbers::pi;

/// A bar on a fine grid. Each cell has its place anywhere within, so that no edge of an insert meets a whole row.
class HalfPlane
{
public:
    HalfPlane(double length, double radius) : m_cell{radius / kCount, length / kCount} {}

    void Cut(const Polygon& insert, const Point& from, const Point& to)
    {
        Point low{1e3, 1e3};
        Point high{-1e3, -1e3};
        for (const Point& corner : insert)
            for (const Point& place : {corner + from, corner + to})
            {
                low = {std::min(low.x, place.x), std::min(low.y, place.y)};
                high = {std::max(high.x, place.x), std::max(high.y, place.y)};
            }
        for (int i = 0; i < kCount; ++i)
            for (int j = 0; j < kCount; ++j)
                for (const int side : {-1, 1})
                {
                    const double a = 0.618 * i + 0.755 * j;
                    const double b = 0.570 * i + 0.325 * j;
                    const Point place{side * (j + a - std::floor(a)) * m_cell.x, (i + b - std::floor(b)) * m_cell.y};
                    if (!m_isCut[i][j] && place.x >= low.x && place.x <= high.x && place.y >= low.y &&
                        place.y <= high.y)
                        m_isCut[i][j] = Passes(insert, from, to, place);
                }
    }

    double GetVolume() const
    {
        double sum = 0;
        for (int i = 0; i < kCount; ++i)
            for (int j = 0; j < kCount; ++j)
                sum += m_isCut[i][j] ? 0 : j + 0.5;
        return 2 * kPi * sum * m_cell.x * m_cell.x * m_cell.y;
    }

private:
    static bool DoCross(const Point& a, const Point& b, const Point& c, const Point& d)
    {
        return (Cross(b - a, c - a) > 0) != (Cross(b - a, d - a) > 0) &&
               (Cross(d - c, a - c) > 0) != (Cross(d - c, b - c) > 0);
    }

    /// Seen from the insert, the place goes a way: that begins inside it, or crosses its outline.
    static bool Passes(const Polygon& insert, const Point& from, const Point& to, const Point& place)
    {
        constexpr Point kFarAway{1e3, 1.234e2};
        bool isInside = false;
        for (std::size_t i = 0; i < insert.size(); ++i)
        {
            const Point& corner = insert[i];
            const Point& next = insert[(i + 1) % insert.size()];
            if (DoCross(place - from, place - to, corner, next))
                return true;
            isInside ^= DoCross(place - from, place - from + kFarAway, corner, next);
        }
        return isInside;
    }

    static constexpr int kCount = 200;

    Point m_cell;
    std::array<std::array<bool, kCount>, kCount> m_isCut{};
};

std::vector<Tool> MakeInserts()
{
    using namespace cadcam;
    constexpr auto kMetric = MillingHost::kMetric;
    std::vector<Tool> tools{misc::MakeAutoPointer<qdDiamondTurningTool>(kMetric),
        misc::MakeAutoPointer<qdRoundTurningTool>(kMetric), misc::MakeAutoPointer<qdTriangleTurningTool>(kMetric),
        misc::MakeAutoPointer<qdSquareTurningTool>(kMetric), misc::MakeAutoPointer<qdPentagonalTurningTool>(kMetric),
        misc::MakeAutoPointer<qdHexagonalTurningTool>(kMetric), misc::MakeAutoPointer<qdOctagonalTurningTool>(kMetric),
        misc::MakeAutoPointer<qdParallelogramTurningTool>(kMetric)};
    using Groove = qdGrooveTurningTool;
    for (const auto type : {Groove::Type::A, Groove::Type::B, Groove::Type::C, Groove::Type::D, Groove::Type::E})
    {
        const auto groove = misc::MakeAutoPointer<Groove>(kMetric);
        groove->SetDefaultParameters(type);
        tools.push_back(groove);
    }
    qd2dContour<double> wedge;
    const Point corners[] = {{0, 0}, {3, -8}, {-1, -9}};
    for (int i = 0; i < 3; ++i)
        wedge.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(corners[i], corners[(i + 1) % 3]));
    const qdHolderDefinition<double> holder{qdContourTurningSolidDefinition<double>(kMetric)};
    tools.push_back(misc::MakeAutoPointer<qdContourTurningTool>(holder, wedge, 3));
    return tools;
}

class Program
{
public:
    explicit Program(unsigned seed)
        : m_random(seed),
          m_isRound(seed % 2 == 0),
          m_length(Pick(15, 60)),
          m_radius(Pick(8, 25)),
          m_start(Pick(-20, 20)),
          m_host({-1, -1, -1}, {1, 1, 1}, 0.4f,
              seed % 3 == 0 ? VerifierUtil::QDV_FM_EXTFIELD : VerifierUtil::QDV_FM_DEXELBLOCK),
          m_left(m_length, m_radius)
    {
        const Quaternion kAxes[] = {{}, {0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, -0.5f, -0.5f, -0.5f}};
        m_bar.rotation = kAxes[seed / 3 % 3];
        m_bar.position = m_bar.rotation.Rotate({0, 0, static_cast<float>(m_start)});
        m_host.engine->SetStockCylinder(static_cast<float>(m_length), static_cast<float>(m_radius), m_bar.position,
            m_bar.rotation.Rotate({0, 0, 1}), {}, {});
    }

    /// With one of the inserts, in any direction and from either side of the bar.
    void Cut(const Tool& tool)
    {
        const double angle = m_random() % 4 == 0 ? Pick(0, 360) : 90.0 * (m_random() % 4);
        const Quaternion side = Quaternion::FromAxisAngle(m_random() % 2 == 0 ? 180 : 0, {0, 0, 1});
        const Quaternion rotation = side * Quaternion::FromAxisAngle(static_cast<float>(angle), {0, 1, 0});
        const auto outline = cadcam::ConvertToGenericExtrudedTool(*tool, 1e-4);
        const auto polygon = dynamic_cast<const cadcam::qdExtrudedSolidDefinition<double>&>(
            outline->GetCuttingPart().GetSolidDefinition())
                                 .GetPolygon();
        Polygon insert;
        Point tip{1e3, 1e3}; // where it is nearest to the axis, and to the bar's end
        for (const Point& point : polygon.outlines.front().GetPoints())
        {
            const cadcam::qdTPoint3d<double> corner(rotation.Rotate({float(point.x), 0, float(point.y)}));
            insert.push_back({corner.x, corner.z});
            tip = {std::min(tip.x, corner.x), std::min(tip.y, corner.z)};
        }
        const auto at = [&](const Point& place) {
            return m_bar * Frame{{static_cast<float>(place.x), 0, static_cast<float>(place.y)}, rotation};
        };

        m_host.engine->SetTool(tool, 1);
        Point from = Point{Pick(0.3 * m_radius, m_radius + 2), Pick(0, m_length)} - tip;
        for (int move = 0; move < 2; ++move)
        {
            const Point to = from + Point{m_random() % 3 == 0 ? 0 : Pick(-4, 4), m_random() % 3 == 0 ? 0 : Pick(-8, 8)};
            m_host.engine->Cut(at(from), at(to));
            m_left.Cut(insert, from, to);
            from = to;
        }
        if (m_random() % 3 != 0)
            return;
        const double radius = Pick(1, 6);
        const Point center = from - Point{radius, 0};
        const auto onArc = [&](int step) {
            return center + Point{std::cos(0.1 * step), std::sin(0.1 * step)} * radius;
        };
        constexpr int kSteps = 15;
        m_host.engine->CircularCut(at(from), at(onArc(kSteps)), at(center).position, m_bar.rotation.Rotate({0, -1, 0}));
        for (int step = 0; step < kSteps; ++step)
            m_left.Cut(insert, onArc(step), onArc(step + 1));
    }

    /// By which share of the bar the two differ.
    double GetError() const
    {
        const double found = m_host.engine->GetCurrentStockVolume();
        return (found - m_left.GetVolume()) / (kPi * m_radius * m_radius * m_length);
    }

private:
    /// People program at round numbers, and what they convert nearly lies there.
    double Pick(double low, double high)
    {
        const double number = std::uniform_real_distribution(low, high)(m_random);
        constexpr double kOff[] = {0, 0, 1e-7, -1e-5, 1e-3};
        return m_isRound ? std::round(number) + kOff[m_random() % 5] : number;
    }

    std::mt19937 m_random;
    bool m_isRound;
    double m_length;
    double m_radius;
    double m_start;
    MillingHost m_host;
    Frame m_bar; ///< its axis stands along Z
    HalfPlane m_left;
};

TEST(Lathe, LeavesWhatTheHalfPlaneLeaves)
{
    const std::vector<Tool> inserts = MakeInserts();
    constexpr unsigned kCount = 28;
    const unsigned first = GTEST_FLAG_GET(random_seed) * kCount;
    for (unsigned seed = first; seed < first + kCount; ++seed)
    {
        Program program(seed);
        for (unsigned i = 0; i < 3; ++i)
            program.Cut(inserts[(seed + 5 * i) % inserts.size()]);
        EXPECT_NEAR(program.GetError(), 0, 0.01) << seed;
    }
}
} // namespace
