/*
 * Sends a flat and a bull-nosed mill along the same finishing passes over a block and writes how
 * much material is left on each nail. Each mill gets its own engine, into which the moves are
 * buffered and then simulated at once. The lean of the tool is computed from the place, and PARTS
 * in the environment splits each move into shorter ones. The output is a bare row of doubles, so
 * two runs can be compared value by value.
 */
#include "benchmarks/FinishingPath.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include <cstdio>
#include <cstdlib>
#include <array>


#include <cmath>
#include <memory>
#include <vector>

/// Mills D6 that lean, or turn on every move, finish a waved surface of 100 x 100 mm in 20,000 moves on one thread,
/// with nails in three directions that are 0.2 mm apart.
namespace
{
using namespace Verifier;
using namespace benchmarks;

using Tool = misc::qdAutoPointer<const cadcam::qdTool>;

constexpr auto kMetric = measures::qdMeasurable::Units::Metric;

const auto kHolder = cadcam::MakeCylinderHolder(50, 30, kMetric);
const auto kArbor = cadcam::MakeCylinderArbor(10, 5, kMetric);

const Tool kBall = misc::MakeAutoPointer<cadcam::qdSpherMill>(6, kHolder, 40, 20, kArbor, kMetric);
const Tool kFlat = misc::MakeAutoPointer<cadcam::qdEndMill>(6, kHolder, 40, 20, kArbor, kMetric);
const Tool kBullNose = misc::MakeAutoPointer<cadcam::qdBullMill>(
    6, kHolder, 40, 20, kArbor, 1, cadcam::qdBullMill::Shoulder(6, 40, kMetric), kMetric);

using Orientation = MATH::Quaternion<float>;

/// Turned about the y axis by an angle, and then about the x axis by another one.
Orientation Lean(float aboutY, float aboutX)
{
    const float cy = std::cos(aboutY / 2), sy = std::sin(aboutY / 2), cx = std::cos(aboutX / 2),
                sx = std::sin(aboutX / 2);
    // The product of the turn about x and the turn about y, with w first; in this order the turn
    // about y acts first.
    return {cx * cy, sx * cy, cx * sy, sx * sy};
}

// In radians, about 15 degrees.
constexpr float kLean = 0.2618f;

Orientation Stand(const Vector&)
{
    return Lean(kLean, 0);
}

/// By about one degree on each move.
Orientation Swing(const Vector& place)
{
    // The lean about y stays between about 0.06 and 0.46 radians, and the one about x within 0.2
    // either way.
    return Lean(kLean + 0.2f * std::sin(place.x / 10), 0.2f * std::cos(place.y / 10));
}


void Run(const char* name, const Tool& tool, Orientation (*orient)(const Vector&), FILE* f)
{
        auto engine = std::make_unique<qdvRecordedEngine>();
        engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine->SetPrecision(2 * kSpacing);
        engine->SetStockCube({0, 0, 0}, {100, 100, 30}, {}, {});
        engine->SetTool(tool, 0);
        int n=0;
        for (const auto& pass : GetPasses())
            for (std::size_t i = 1; i < pass.size() && n < 3000; ++i, ++n)
              { const auto qa=orient(pass[i-1]), qb=orient(pass[i]);
                const auto ax=[](float x,float y){ const double cy=0; (void)cy; (void)x;(void)y; return 0; }; (void)ax;
                // The axis of the tool as a unit vector: z turned about y by a and then about x by
                // b, with the angles of Swing, or those of Wild if WILD is set.
                const auto zOf=[&](const Vector& p){ const double a=std::getenv("WILD")?0.6*std::sin(p.x/3):kLean+0.2*std::sin(p.x/10), b=std::getenv("WILD")?0.5*std::cos(p.x/2+p.y):0.2*std::cos(p.y/10); const double v[3]={std::sin(a),-std::sin(b)*std::cos(a),std::cos(b)*std::cos(a)}; return std::array<double,3>{v[0],v[1],v[2]}; };
                const int N=std::getenv("PARTS")?std::atoi(std::getenv("PARTS")):1;
                // The angle between the axes at both ends. Rounding can lift the product just
                // above 1, where acos would give no number.
                const auto A=zOf(pass[i-1]),B=zOf(pass[i]); const double t=std::acos(std::min(1.0,A[0]*B[0]+A[1]*B[1]+A[2]*B[2]));
                // Turns the axis evenly along the arc from A to B: k = 0 gives A and k = N gives
                // B. For nearly equal axes the sine in the divisor vanishes, so A is kept.
                const auto at=[&](int k){ const double s=double(k)/N; double v[3]; for(int c=0;c<3;++c) v[c]= t<1e-9?A[c]:(std::sin((1-s)*t)*A[c]+std::sin(s*t)*B[c])/std::sin(t);
                  // The shortest turn that takes z to v, without spin about the axis: (0.6, 0,
                  // 0.8) gives w = 0.949 and y = 0.316. It needs an axis that doesn't point
                  // straight down, which these angles never reach.
                  const double w=std::sqrt((1+v[2])/2); Orientation q{float(w),float(-v[1]/(2*w)),float(v[0]/(2*w)),0.0f};
                  return std::pair(pass[i-1]+(pass[i]-pass[i-1])*float(s),q); };
                // Each part starts at exactly the pose where the one before ended.
                for(int k=0;k<N;++k){ const auto [p,q]=at(k); const auto [r,o]=at(k+1); engine->BufferedCut({p,q},{r,o}); } (void)qa;(void)qb; }
        std::vector<VerifierUtil::VerificationResult> results;
        engine->SimulateBufferedCuts(results);
        auto* boards = engine->GetActiveWorkpiece().FindExtended();
        for (const qdvListSurface& board : boards->GetSurfaces())
            for (const auto& nail : board.GetNails()) {
                // Points come in pairs, where material begins and where it ends: heights 0, 10, 12
                // and 30 give 10 + 18 = 28.
                double length = 0; for (std::size_t k = 0; k + 1 < nail.size(); k += 2) length += nail[k+1].height - nail[k].height;
                fwrite(&length, 8, 1, f); }
}
Orientation Wild(const Vector& p) { return Lean(0.6f * std::sin(p.x / 3), 0.5f * std::cos(p.x / 2+p.y)); }
}
int main(int, char** a) { FILE* f = fopen(a[1], "wb"); for (auto o : {Swing}) for (const Tool* t : {&kFlat, &kBullNose}) Run("", *t, o, f); fclose(f); }
