/*
 * Describes a turning holder by two tables: one tells what each of the nine dimensions is and how
 * they relate, the other gives their usual values. `ForRows` picks the rows for an insert and a
 * holder type, and validation, defaults and scaling all go through it. `Parameters` fills itself
 * with defaults and validates them, and a solid made from parameters validates them again, so that
 * `Scale` can rely on types that the tables know.
 */
#include "tools/parts/qdTurningSolidDefinition.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/parts/SolidExtractor.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/parts/qdTurningHolderChecks.h"
#include "tools/qdTool.h"

#include <string_view>
#include <vector>

namespace cadcam
{
namespace
{
using namespace qdTurningHolderChecks;
using Solid = qdTurningSolidDefinition<double>;
using Dimensions = std::array<double, 9>;

// Unscoped, so that the letters can index the dimensions directly. The order is also that of the
// characters in the role strings.
enum Dimension : std::size_t
{
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I
};

/// Inserts whose holders follow the same rules.
enum class Family
{
    Triangle,
    Quadrilateral,
    RoundAndPolygons,
    Groove
};

Family GetFamily(Solid::InsertType insertType)
{
    using enum Solid::InsertType;
    switch (insertType)
    {
    case Triangle:
        return Family::Triangle;
    case Diamond:
    case Parallelogram:
    case Square:
        return Family::Quadrilateral;
    case Groove:
        return Family::Groove;
    // Octagon, pentagon, round and hexagon end up here. So would an unknown number, but
    // `CheckHolderType` refuses it before the tables are used.
    default:
        return Family::RoundAndPolygons;
    }
}

/// Throws when two or three dimensions don't go together.
using Relation = void (*)(const Dimensions& d);

constexpr Relation kAOverB = [](const Dimensions& d) { CheckGreater(d[A], d[B], Error::HolderANotAboveB); };
constexpr Relation kAOverD = [](const Dimensions& d) { CheckGreater(d[A], d[D], Error::HolderANotAboveD); };
constexpr Relation kBOverE = [](const Dimensions& d) { CheckGreater(d[B], d[E], Error::HolderBNotAboveE); };
constexpr Relation kCOverD = [](const Dimensions& d) { CheckGreater(d[C], d[D], Error::HolderCNotAboveD); };
// Comparing halves doubles the margin: C must exceed D by more than twice `kRounding`.
constexpr Relation kHalfCOverHalfD = [](const Dimensions& d)
{ CheckGreater(d[C] / 2, d[D] / 2, Error::HolderCNotAboveD); };
constexpr Relation kCOverF = [](const Dimensions& d) { CheckGreater(d[C], d[F], Error::HolderCNotAboveF); };
constexpr Relation kDOverC = [](const Dimensions& d) { CheckGreater(d[D], d[C], Error::HolderDNotAboveC); };
constexpr Relation kEUnderAMinusB = [](const Dimensions& d)
{ CheckLessThanDifference(d[E], d[A], d[B], Error::HolderENotBelowAMinusB); };
constexpr Relation kGUnderAMinusB = [](const Dimensions& d)
{ CheckLessThanDifference(d[G], d[A], d[B], Error::HolderGNotBelowAMinusB); };
constexpr Relation kFBetweenDAndC = [](const Dimensions& d) { CheckBetween(d[F], d[D], d[C]); };

/// What each dimension is: L a length, r an angle up to a right one, t one up to a whole turn, 0 not used, and a point
/// when another row tells it.
struct Rules
{
    Family family;
    std::string_view holderTypes; ///< in hexadecimal digits
    std::string_view roles;
    std::vector<Relation> relations;
};

constexpr std::string_view kAllHolders = "*";

const std::vector<Rules>& GetRules()
{
    using enum Family;
    static const std::vector<Rules> rules = {
        {Triangle, kAllHolders, "LLL....00", {kAOverB}},
        {Triangle, "0", "...LLL0..", {kDOverC, kCOverF, kBOverE}},
        {Triangle, "1", "...Lr00..", {kDOverC}},
        {Triangle, "2", "...0000..", {}},
        {Triangle, "3", "...Lrt0..", {kDOverC}},
        {Triangle, "8", "...LLLL..", {kDOverC, kCOverF, kBOverE, kEUnderAMinusB, kGUnderAMinusB}},
        {Quadrilateral, kAllHolders, "LLL......", {kAOverB}},
        {Quadrilateral, "02", "...Lrt000", {kDOverC}},
        {Quadrilateral, "139", "...LLLt00", {kDOverC, kCOverF, kBOverE}},
        {Quadrilateral, "4", "...000000", {}},
        {Quadrilateral, "5", "...r00000", {}},
        {Quadrilateral, "6", "...Lr0000", {kDOverC}},
        {Quadrilateral, "8", "...tLL000", {kCOverF, kBOverE}},
        {Quadrilateral, "a", "...LLL000", {kDOverC, kCOverF, kBOverE}},
        {RoundAndPolygons, kAllHolders, "LLLL.....", {kAOverB}},
        {RoundAndPolygons, "0", "....r0000", {kHalfCOverHalfD}},
        {RoundAndPolygons, "1", "....rL000", {kCOverD, kFBetweenDAndC}},
        {RoundAndPolygons, "8", "....LLLLr", {kDOverC, kCOverF, kEUnderAMinusB}},
        {Groove, kAllHolders, "LLLL.0000", {}},
        {Groove, "0", "....r....", {kAOverB, kHalfCOverHalfD}},
        {Groove, "1", "....r....", {kAOverB, kCOverD}},
        {Groove, "2", "....0....", {kAOverD}},
    };
    return rules;
}

/// Calls the function with every row that holds for insert and holder, the general one first.
template <class Row, class Function>
void ForRows(
    const std::vector<Row>& rows, Solid::InsertType insertType, Solid::HolderType holderType, const Function& function)
{
    // The digit is the number of the holder type: `GenericA` is 0, `BoreA` 8 and `BoreC` a.
    // Numbers above 10 have no digit, so `CheckHolderType` must have passed before.
    const char holder = "0123456789a"[static_cast<std::size_t>(holderType)];
    for (const Row& row : rows)
        if (row.family == GetFamily(insertType) &&
            (row.holderTypes == kAllHolders || row.holderTypes.find(holder) != std::string_view::npos))
            function(row);
}

void CheckRoles(const Dimensions& d, std::string_view roles)
{
    // Going by role first decides which error is reported when several values are bad: a row's
    // lengths come before its angles, and unused values last. A point matches no role and is left
    // to another row.
    for (const char role : {'L', 'r', 't', '0'})
        for (std::size_t i = 0; i < d.size(); ++i)
        {
            if (roles[i] != role)
                continue;
            switch (role)
            {
            case 'L':
                CheckLinearParameter(d[i]);
                break;
            case 'r':
                // The table has r only for D, E and I, and t only for D, F and G, so the last
                // branch stands for the one that remains. A role at a new position needs its own
                // error here.
                CheckAngle90(d[i], i == D   ? Error::HolderAngleDNotWithin90
                                   : i == E ? Error::HolderAngleENotWithin90
                                            : Error::HolderAngleINotWithin90);
                break;
            case 't':
                CheckAngle360(d[i], i == D   ? Error::HolderAngleDNotWithin360
                                    : i == F ? Error::HolderAngleFNotWithin360
                                             : Error::HolderAngleGNotWithin360);
                break;
            default:
                CheckZeroParameter(d[i]);
                break;
            }
        }
}

/// Later rows change what the general one sets.
struct Defaults
{
    struct Value
    {
        Dimension dimension;
        double metric;
        double inch;
    };

    Family family;
    std::string_view holderTypes;
    std::vector<Value> values;
};

const std::vector<Defaults>& GetDefaults()
{
    using enum Family;
    static const std::vector<Defaults> defaults = {
        {Triangle, kAllHolders, {{A, 100, 3.94}, {B, 30, 1.18}, {C, 26, 1.02}, {D, 30, 1.18}}},
        {Triangle, "0", {{E, 10, 0.39}, {F, 10, 0.39}}},
        {Triangle, "1", {{E, 60, 60}}},
        {Triangle, "2", {{D, 0, 0}}},
        {Triangle, "3", {{E, 60, 60}, {F, 30, 30}}},
        {Triangle, "8", {{B, 70, 2.76}, {E, 10, 0.39}, {F, 10, 0.39}, {G, 10, 0.39}}},
        {Quadrilateral, kAllHolders, {{A, 100, 3.94}, {B, 30, 1.18}, {C, 26, 1.02}, {D, 30, 1.18}}},
        {Quadrilateral, "0", {{E, 55, 55}, {F, 35, 35}}},
        {Quadrilateral, "1", {{E, 20, 0.79}, {F, 20, 0.79}, {G, 35, 35}}},
        {Quadrilateral, "2", {{E, 60, 60}, {F, 30, 30}}},
        {Quadrilateral, "39", {{E, 20, 0.79}, {F, 20, 0.79}, {G, 30, 30}}},
        {Quadrilateral, "4", {{C, 30, 1.18}, {D, 0, 0}}},
        {Quadrilateral, "5", {{C, 30, 1.18}, {D, 60, 60}}},
        {Quadrilateral, "6", {{E, 50, 50}}},
        {Quadrilateral, "8", {{D, 30, 30}, {E, 20, 0.79}, {F, 20, 0.79}}},
        {Quadrilateral, "a", {{E, 20, 0.79}, {F, 20, 0.79}}},
        {RoundAndPolygons, kAllHolders, {{A, 100, 3.94}, {B, 30, 1.18}, {C, 30, 1.18}, {D, 8, 0.31}}},
        {RoundAndPolygons, "0", {{E, 45, 45}}},
        {RoundAndPolygons, "1", {{E, 45, 45}, {F, 26, 1.02}}},
        {RoundAndPolygons, "8",
            {{B, 70, 2.76}, {C, 26, 1.02}, {D, 30, 1.18}, {E, 20, 0.79}, {F, 20, 0.79}, {G, 3, 0.12}, {H, 3, 0.12},
                {I, 20, 20}}},
        {Groove, "01", {{A, 100, 3.94}, {B, 30, 1.18}, {C, 26, 1.02}, {D, 6, 0.24}, {E, 45, 45}}},
        {Groove, "2", {{A, 100, 3.94}, {B, 10, 0.39}, {C, 20, 0.79}, {D, 6, 0.24}}},
    };
    return defaults;
}
} // namespace

qdTurningSolidDefinition<double>::Parameters::Parameters(Units units, InsertType insertType, HolderType holderType)
    : insertType(insertType), holderType(holderType), units(units)
{
    SetDefaults();
}

// Keeps the two types and the units but replaces everything else, so it belongs after a change of
// type and before setting values of one's own.
void qdTurningSolidDefinition<double>::Parameters::SetDefaults()
{
    CheckHolderType(static_cast<std::uint32_t>(insertType), static_cast<std::uint32_t>(holderType));
    const bool isMetric = units == Units::Metric;
    hand = Base::Hand::Right;
    shank = Base::SK_RECTANGULAR;
    height = isMetric ? 10 : 0.39;
    // Clears what an earlier type has set, as a dimension that no row names must be 0 to pass as
    // unused.
    dimensions = {};
    ForRows(GetDefaults(), insertType, holderType,
        [&](const Defaults& row)
        {
            for (const auto& [dimension, metric, inch] : row.values)
                dimensions[dimension] = isMetric ? metric : inch;
        });
    // Holds the defaults against the rules, so a change to one table that contradicts the other
    // throws here.
    Validate();
}

// Hand, shank and height are not looked at here; the base's constructor checks them when a solid
// is made. The first broken rule throws: the general row comes before the specific one, and in
// each row the roles before the relations.
void qdTurningSolidDefinition<double>::Parameters::Validate() const
{
    CheckHolderType(static_cast<std::uint32_t>(insertType), static_cast<std::uint32_t>(holderType));
    ForRows(GetRules(), insertType, holderType,
        [this](const Rules& rules)
        {
            CheckRoles(dimensions, rules.roles);
            for (const Relation relation : rules.relations)
                relation(dimensions);
        });
}

qdTurningSolidDefinition<double>::qdTurningSolidDefinition(Units units, InsertType insertType) : Base(units)
{
    // Made for its validated defaults. Only the holder type and the dimensions are taken from it,
    // while hand, shank and height are the base's own defaults.
    const Parameters parameters(units, insertType);
    m_insertType = insertType;
    m_holderType = parameters.holderType;
    m_dimensions = parameters.dimensions;
}

qdTurningSolidDefinition<double>::qdTurningSolidDefinition(const Parameters& parameters)
    : Base(parameters.hand, parameters.shank, parameters.height, parameters.units),
      m_insertType(parameters.insertType),
      m_holderType(parameters.holderType),
      m_dimensions(parameters.dimensions)
{
    parameters.Validate();
}

void qdTurningSolidDefinition<double>::Scale(Units newUnits, const double& factor)
{
    Base::Scale(newUnits, factor);
    ForRows(GetRules(), m_insertType, m_holderType,
        [&](const Rules& rules)
        {
            for (std::size_t i = 0; i < m_dimensions.size(); ++i)
                if (rules.roles[i] == 'L')
                    m_dimensions[i] *= factor;
        });
}

qdTurningSolidDefinition<double> GetTurningSolidDefinition(const qdTool& tool)
{
    SolidExtractor<qdTurningSolidDefinition<double>> extractor;
    tool.GetHolder().GetSolidDefinition().AcceptVisitor(extractor);
    return extractor.GetSolid();
}

void ValidateInsertDiameter(const qdTurningSolidDefinition<double>& holder, double insertDiameter)
{
    if (GetFamily(holder.GetInsertType()) != Family::RoundAndPolygons)
        throw qdcadcamException(Error::UnknownInsertType);
    // In this family only `BoreA` uses G and H. With the metric defaults of 3 for both, an insert
    // of 10 passes, as 3 is below 5, but one of 6 fails. The diameter must be in the holder's
    // units, as nothing is converted.
    if (holder.GetHolderType() == Solid::HolderType::BoreA)
        CheckHalfDiameter(holder.GetParameterG(), holder.GetParameterH(), insertDiameter);
}
} // namespace cadcam
