#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "tests/geometry2d/GeometryTesting.h"

namespace
{
using namespace Verifier;
using cadcam::Line;

/// Hosts may move a ball mill by its centre. Shafts that cut begin above the tip.
TEST(SweptPlaces, AreAsDeepAsTheToolWhereverItsOutlineBegins)
{
    constexpr float kFloor = 5;
    constexpr double kRadius = 3;
    for (const float bottom : {-3.0f, 0.0f, 4.0f})
        for (const double side : {0.0, kRadius}) // the height of a cylinder's and of a cone's lower side
        {
            const double top = bottom + 9;
            const ToolWays::Part part{misc::MakeAutoPointer<const qdvRevolvedToolElementProfileData>(
                                          cadcam::MakeContour(Line({0, bottom}, {kRadius, bottom + side}),
                                              Line({kRadius, bottom + side}, {kRadius, top}),
                                              Line({kRadius, top}, {0, top}), Line({0, top}, {0, bottom})),
                                          qdvToolElementJoints()),
                0};
            ToolWays ways;
            for (const float x : {0.0f, 1.0f})
                ways.Add(new qdvToolMove(qdvRevolvedLinearToolTrace(
                                             {x, -9, kFloor - bottom}, {0, 0, 1}, {x, 9, kFloor - bottom}, {0, 0, 1}),
                             {}),
                    {&part, 1});
            SweptPlaces::Places places;
            places.fill({20, {0, 0, 1}});
            SweptPlaces(&ways).Lower({0, 0, 0}, {1, 0, 0}, places);
            for (std::size_t i = 0; i < places.size(); ++i)
            {
                const float x = static_cast<float>(i) / (places.size() - 1);
                EXPECT_NEAR(places[i].height, kFloor + (side > 0 ? std::min(x, 1 - x) : 0), 1e-3f)
                    << "at " << x << ", where the outline begins at " << bottom;
            }
        }
}
} // namespace
