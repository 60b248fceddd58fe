// links: parts. Prints what the functions that told curves apart by visitors make of random curves; diff two trees' output.
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"
#include "geometry2d/qd2dTextOutput.h"
#include "geometry2d/qdCadcamRhinoDump.h"
#include "geometry2d/measure/qd2dGeometryTangentCalc.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qd2dContourTransformationVisitor.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/shaping/qdGeometryTypeConverter.h"
#include "geometry2d/split/qd2dContourSplit.h"
#include "cadio/qdBO2dGeometry.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/src/engagement/qdvToolSurface.h"
#include "qdVerifierCore/src/workpiece/CreateRevolvedRegion.h"
#include "foundation/qdException.h"
#include "qdverifiermath/qdMatrix.h"
#include <cstdio>
#include <random>
#include <sstream>
using namespace cadcam;
// Makes random curves and tool profiles, passes them to many geometry functions and prints every
// outcome as text that two builds can be compared by. Value feeds P, which feeds Make, while
// Profile draws its own chains; All and main wrap each call in Try, and Show writes the results.
// Everything draws from this one generator, so an added or removed draw changes the rest of its
// number, but not the next number, for which main seeds anew.
std::mt19937 rnd;
// n must be at least 1. The standard leaves the distribution's algorithm to the library, so
// outputs compare only between builds that use the same one.
int Pick(int n) { return std::uniform_int_distribution<int>(0, n - 1)(rnd); }
bool odd = false;
double Value()
{
    // The draw is skipped unless odd is set, so the same number gives different curves in the two
    // modes.
    if (odd && Pick(40) == 0) { const double k[] = {NAN, INFINITY, -INFINITY, 1e300, 1e-300, 1e30, -1e18}; return k[Pick(7)]; }
    // Two of three values are whole numbers from -2 to 6, which makes shared points, zero lengths
    // and axis-parallel lines frequent.
    return Pick(3) ? Pick(9) - 2 : std::uniform_real_distribution<double>(-3, 20)(rnd);
}
template <class T> qdTPoint2d<T> P() { const double x = Value(), y = Value(); return {T(x), T(y)}; }
template <class T> using E = typename qd2dContour<T>::Element;
template <class T> E<T> Make(int depth)
{
    // A constructor that refuses its values with a qdException leads to another round with new
    // draws, so the caller always gets a curve. Contours, cases 5 and 6, are possible only while
    // depth is above 0, which bounds the nesting.
    for (;;) try {
        switch (Pick(depth > 0 ? 7 : 5))
        {
        case 0: return misc::MakeAutoPointer<qd2dLine<T>>(P<T>(), P<T>());
        // One line in four starts and ends in the same point.
        case 1: { auto p = P<T>(); return misc::MakeAutoPointer<qd2dLine<T>>(p, Pick(4) ? P<T>() : p); }
        // Radius 0 and sweep 0 can both occur: the sweep runs from -360 to 360 in quarter turns,
        // and a draw of 4 gives 4 * 90 - 360 = 0.
        case 2: return misc::MakeAutoPointer<qd2dArc<T>>(P<T>(), T(Pick(5)), T(Pick(5) * 90), T(Pick(9) * 90 - 360));
        case 3: return misc::MakeAutoPointer<qd2dPoint<T>>(P<T>());
        case 4: { auto l = misc::MakeAutoPointer<qd2dPolyLine<T>>(); for (int i = Pick(5); i > 0; --i) l->AddPoint(P<T>()); if (Pick(3) == 0 && l->GetPoints().size() > 1) l->Close(); return l; }
        // The elements are drawn independently, so they need not join up, and a contour may be
        // empty.
        default: { auto c = misc::MakeAutoPointer<qd2dContour<T>>(); for (int i = Pick(5); i > 0; --i) c->AddGeometry(Make<T>(depth - 1)); return c; }
        }
    } catch (const misc::qdException&) {}
}
/// A chain from the axis up, for tools.
template <class T> qd2dContour<T> Profile()
{
    qd2dContour<T> c; qdTPoint2d<T> at{0, 0};
    for (int i = 1 + Pick(6); i > 0; --i)
    {
        qdTPoint2d<T> to{T(Pick(7)), T(at.y + Pick(4))};
        // One step in ten goes down instead of up, so a profile isn't always monotonic.
        if (Pick(10) == 0) to.y = at.y - 1;
        // The centre is the midpoint, which makes a half circle: from (0, 0) to (4, 2) it is (2,
        // 1). If the arc is refused, continue skips the update of at, and the next piece starts
        // where the last one added ended, so the chain stays connected.
        if (Pick(3) == 0 && to != at) { auto m = (at + to) / T(2); try { c.AddGeometry(misc::MakeAutoPointer<qd2dArc<T>>(m, at, to, Pick(2) == 0)); } catch (...) { continue; } }
        else if (Pick(6) == 0) { auto l = misc::MakeAutoPointer<qd2dPolyLine<T>>(); l->AddPoint(at); l->AddPoint(to); c.AddGeometry(l); }
        else c.AddGeometry(misc::MakeAutoPointer<qd2dLine<T>>(at, to));
        at = to;
    }
    if (Pick(2)) c.AddGeometry(misc::MakeAutoPointer<qd2dLine<T>>(at, qdTPoint2d<T>{0, at.y}));
    if (Pick(20) == 0) c.AddGeometry(misc::MakeAutoPointer<qd2dPoint<T>>(at));
    return c;
}
// Hexadecimal output keeps every bit, so a difference in the last place shows up. A NaN is printed
// as a plain word, since its sign and payload would otherwise make noise.
void Show(double v) { std::printf(std::isnan(v) ? " nan" : " %a", v); }
template <class T> void Show(const qdTPoint2d<T>& p) { Show(p.x); Show(p.y); }
template <class T> void Show(const qd2dGeometry<T>& g)
{
    if (auto* l = dynamic_cast<const qd2dPolyLine<T>*>(&g)) { std::printf(" P["); for (auto& p : l->GetPoints()) Show(p); std::printf("]"); }
    else if (auto* c = dynamic_cast<const qd2dContour<T>*>(&g)) { std::printf(" C{"); for (auto& e : c->GetElements()) Show(*e); std::printf("}"); }
    else if (auto* a = dynamic_cast<const qd2dArc<T>*>(&g)) { std::printf(" A("); Show(a->GetCenter()); Show(a->GetRadius()); Show(a->GetStartAngle()); Show(a->GetSweepAngle()); Show(a->GetStartPoint()); Show(a->GetEndPoint()); std::printf(")"); }
    else { std::printf(dynamic_cast<const qd2dLine<T>*>(&g) ? " L(" : " O("); Show(g.GetStartPoint()); Show(g.GetEndPoint()); std::printf(")"); }
}
template <class A> void Try(const char* name, const A& a)
{
    // The name goes out first, so whatever a() printed before it threw stays on the same line,
    // ahead of the message. Exceptions of other types pass through.
    std::printf("%s:", name);
    try { a(); } catch (const misc::qdException& e) { std::printf(" throws %s", e.GetFullMessage().ToUtf8().c_str()); }
    catch (const std::exception& e) { std::printf(" THROWS %s", e.what()); }
    std::printf("\n");
}
template <class T> void All(const qd2dGeometry<T>& g)
{
    Try("poly", [&] { Show(qd2dGeometryPolygonizer<T>::Polygonize(g, T(0.05))); });
    // Covers both ends, points close to them, parameters outside 0 to 1 and NaN.
    for (const double t : {0.0, 1e-9, 0.1, 0.37, 0.5, 0.75, 0.999, 1.0, 1.5, -0.2, double(NAN)})
    {
        Try("point", [&] { Show(qdGeometryEvaluator::GetPointFromParameter(g, T(t))); });
        Try("tangent", [&] { Show(qd2dGeometryTangentCalc<T>::CalculateDirection(g, T(t))); });
    }
    // The point is drawn before CalculateFoot can throw, so a build that throws here stays in step
    // with one that doesn't.
    for (int i = 0; i < 3; ++i) Try("foot", [&] { auto f = qdMinSquaredDistance::CalculateFoot(P<T>(), g); Show(f.squaredDistance); Show(f.parameter); Show(f.point); });
    Try("scale", [&] { Show(qdScaleCalculator<T>::GetScale(g)); });
    Try("flat", [&] { Show<T>(qd2dContourFlattener<T>::Flatten(g)); });
    // Swaps the axes and shifts: with -1 it is a quarter turn, with 1 a mirroring. For -1 and a
    // shift of 4, (5, 2) goes to (-2 + 3, 5 + 4) = (1, 9).
    qdMatrix<T, 3, 3> m; m(0, 0) = 0; m(0, 1) = Pick(2) ? 1 : -1; m(1, 0) = 1; m(1, 1) = 0; m(0, 2) = 3; m(1, 2) = Pick(5); m(2, 2) = 1;
    // Now one axis is stretched, and a circle doesn't stay a circle.
    if (Pick(6) == 0) m(0, 1) = 2;
    Try("move", [&] { Show<T>(*qd2dContourTransformationVisitor<T>::Transform(g, m)); });
    if (auto* c = dynamic_cast<const qd2dContour<T>*>(&g)) Try("move", [&] { Show<T>(qd2dContourTransformationVisitor<T>::Transform(*c, m)); });
    // The visitor fills a and b as it goes. If it throws, what they hold by then is printed too
    // before Try reports the exception.
    Try("split", [&] { qd2dContour<T> a, b; const qd2dLine<T> cut({0, 0}, {5, 7}); intersect::qd2dContourSplit<T> s(a, b, cut, intersect::ImpossibleSplitOption(1 + Pick(5))); try { g.AcceptVisitor(s); } catch (...) { Show<T>(a); Show<T>(b); throw; } Show<T>(a); Show<T>(b); });
}
int main(int argc, char** argv)
{
    const int first = std::atoi(argv[1]), count = std::atoi(argv[2]); odd = argc > 3;
    for (int n = first; n < first + count; ++n)
    {
        // Seeding per number lets a single one be repeated alone with the same output as in a long
        // run.
        rnd.seed(n); std::printf("=== %d\n", n);
        const auto g = Make<double>(3);
        Show(*g); std::printf("\n");
        All<double>(*g);
        All<float>(*Make<float>(3));
        Try("float", [&] { Show(*qdGeometryTypeConverter::Convert(*g)); });
        // Size and a running hash, h * 33 + byte, stand in for the written bytes, so a changed
        // byte shows without a dump.
        Try("record", [&] { misc::qdMemoryIOStream s; qdBO2dGeometry(s).Write(*g); auto* p = (const unsigned char*)s.GetData(); std::size_t h = 5381; for (std::size_t i = 0; i < s.GetSize(); ++i) h = h * 33 + p[i]; std::printf(" %zu %zx", s.GetSize(), h); });
        if (auto* c = dynamic_cast<const qd2dContour<double>*>(&*g))
        {
            Try("rhino", [&] { std::ostringstream s; qdCadcamRhinoDump<double>::DumpContour(*c, s); std::printf("%s", s.str().c_str()); });
        }
        const auto tool = Profile<double>(); Show<double>(tool);
        Try("surface", [&] { Verifier::qdvToolSurface s(tool, 0.7f, 0.01f); Show<double>(*s.GetProfile()); });
        // Prints one mark per solid, so only their number is compared, not their shape.
        Try("solids", [&] { for (const auto& s : Verifier::SI::DivideProfile(tool, 0.01, 0.1)) { unsigned char b[sizeof s]; (void)b; std::printf(" s"); } });
        const auto region = Pick(3) ? Profile<float>() : qd2dContour<float>();
        // The region goes in either directly or nested in a contour, then possibly beside a second
        // profile and an arbitrary curve.
        qd2dContour<float> both; if (Pick(2)) both = region; else { both.AddGeometry(misc::MakeAutoPointer<qd2dContour<float>>(region)); if (Pick(2)) both.AddGeometry(misc::MakeAutoPointer<qd2dContour<float>>(Profile<float>())); if (Pick(4) == 0) both.AddGeometry(Make<float>(1)); }
        Try("region", [&] { const auto r = Verifier::CreateRevolvedRegion(both); std::printf(" ok"); });
    }
}
