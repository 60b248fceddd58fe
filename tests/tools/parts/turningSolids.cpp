/*
 * Exercises turning holders given by lettered dimensions and those given by a drawn outline. For
 * the first kind it starts from the default parameters, which must be valid for each insert and
 * holder that fit together, and then spoils one value at a time to see which error comes out.
 * Because the defaults pass, an error in the later tests can be put down to the changed value.
 * Outlines must be closed and free of crossings, or empty.
 */
#include "geometry2d/qd2dLine.h"
#include "tests/tools/GetErrors.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdSolidDefinitionCloner.h"
#include "tools/parts/qdTurningHolderChecks.h"
#include "tools/parts/qdTurningSolidDefinition.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;
using Solid = qdTurningSolidDefinition<double>;
using Parameters = Solid::Parameters;
using ContourSolid = qdContourTurningSolidDefinition<double>;
using Errors = std::vector<std::uint32_t>;
using Units = measures::qdMeasurable::Units;

TEST(qdTurningSolidDefinition, HasDefaultsForEveryHolderThatFits)
{
    for (std::uint32_t insert = 0; insert < 9; ++insert)
        for (std::uint32_t holder = 0; holder < 12; ++holder)
            for (const Units units : {Units::Metric, Units::Inch})
            {
                // Both steps run inside the lambda, so an error is caught whether it comes from
                // choosing the defaults or from checking them in the solid.
                const auto make = [&] {
                    Solid(Parameters(
                        units, static_cast<Solid::InsertType>(insert), static_cast<Solid::HolderType>(holder)));
                };
                // The expectation comes from the same table that the check functions use, so this
                // test covers the defaults, not the table.
                const bool fits = qdTurningHolderChecks::IsHolderTypeAllowed(insert, holder);
                EXPECT_EQ(GetErrors(make), fits ? Errors() : Errors{2267}) << insert << " " << holder;
            }
    // An unknown insert type already fails while the parameters are made, before there is a solid.
    EXPECT_EQ(GetErrors([] { Parameters(Units::Metric, static_cast<Solid::InsertType>(9)); }), Errors{2264});
}

TEST(qdTurningSolidDefinition, NamesTheBrokenRule)
{
    using enum Solid::InsertType;
    using enum Solid::HolderType;
    // One departure from the default parameters and the errors it must cause; an empty list means
    // that the value is still allowed.
    struct Change
    {
        Solid::InsertType insert;
        Solid::HolderType holder;
        char dimension;
        double value;
        Errors errors;
    };
    for (const auto& [insert, holder, dimension, value, errors] : {
             // Only the first row names its type. The braced rows after it cannot be deduced and
             // take their type from this one.
             Change{Triangle, GenericA, 'A', 30, {2271}},
             {Triangle, GenericA, 'D', 26, {2046}},
             {Triangle, GenericA, 'G', 1, {2040}},
             {Triangle, GenericB, 'E', 90, {}},
             {Triangle, GenericB, 'E', 0, {2269}},
             {Triangle, BoreA, 'G', 30, {2048}},
             {Square, GenericC, 'F', 361, {2270}},
             {Square, GenericF, 'D', 91, {2275}},
             {Diamond, BoreA, 'D', 360, {}},
             {Diamond, BoreA, 'D', -1, {2055}},
             {Diamond, GenericB, 'G', 361, {2056}},
             {Hexagon, GenericA, 'C', 8 + 1.5e-12, {2272}},
             {Hexagon, GenericB, 'F', 30, {2049}},
             {Octagon, BoreA, 'I', 0, {2054}},
             {Groove, GenericC, 'D', 100, {2273}},
         })
    {
        // Fresh defaults for each row keep one row's bad value from causing the next row's error.
        Parameters parameters(Units::Metric, insert, holder);
        // The letters count from A, so 'D' sets dimensions[3].
        parameters.dimensions[dimension - 'A'] = value;
        EXPECT_EQ(GetErrors([&] { Solid solid(parameters); }), errors) << dimension << " = " << value;
    }

    Parameters parameters(Units::Metric);
    parameters.height = 0;
    EXPECT_EQ(GetErrors([&] { Solid solid(parameters); }), Errors{2036});
    // The same zero height is reported under another code once the shank is cylindrical, so the
    // shank decides which rule is applied.
    parameters.shank = Solid::SK_CYLINDRICAL;
    EXPECT_EQ(GetErrors([&] { Solid solid(parameters); }), Errors{2259});
}

TEST(qdTurningSolidDefinition, ConvertsItsLengthsOnly)
{
    Solid solid(Parameters(Units::Inch, Solid::InsertType::Diamond, Solid::HolderType::BoreA));
    solid.SetUnits(Units::Metric, false);
    EXPECT_DOUBLE_EQ(solid.GetParameterA(), 3.94 * 25.4);
    // D is an angle here and must stay at 30, while A, F and the height are multiplied by 25.4.
    EXPECT_EQ(solid.GetParameterD(), 30);
    EXPECT_DOUBLE_EQ(solid.GetParameterF(), 0.79 * 25.4);
    EXPECT_DOUBLE_EQ(solid.GetHeight(), 0.39 * 25.4);

    const auto clone = qdSolidDefinitionCloner<double>::Clone(solid);
    EXPECT_EQ(clone->GetBoundingBox(), solid.GetBoundingBox());
}

TEST(qdContourTurningSolidDefinition, WantsAClosedOutline)
{
    const auto make = [](std::vector<qdTPoint2d<double>> points)
    {
        qd2dContour<double> contour;
        for (std::size_t i = 1; i < points.size(); ++i)
            contour.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(points[i - 1], points[i]));
        return ContourSolid(contour, 5, ContourSolid::Hand::Left, ContourSolid::SK_RECTANGULAR, Units::Metric);
    };
    // The outline's y becomes the tool's z, and the thickness of 5 fills y from 0 to 5.
    EXPECT_EQ(make({{1, 2}, {4, 2}, {4, 8}, {1, 2}}).GetBoundingBox(), qd3dBoundingBox<double>({1, 0, 2}, {4, 5, 8}));
    // An empty outline is accepted, so a holder without geometry can exist.
    EXPECT_TRUE(make({}).GetContour().IsEmpty());
    EXPECT_EQ(GetErrors([&] { make({{1, 2}, {4, 2}, {4, 8}}); }), Errors{3415});
    // This outline is closed but its two diagonals cross at (2, 2), which is refused with the same
    // code as an open one.
    EXPECT_EQ(GetErrors([&] { make({{0, 0}, {4, 4}, {4, 0}, {0, 4}, {0, 0}}); }), Errors{3415});
}
} // namespace
