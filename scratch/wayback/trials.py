p='/work/wayback/qdVerifierCore/SolidIntersection/src/swept/CurvedWay.cpp'
s=open(p).read()
s=s.replace('static_cast<float>(passages.lower.heights[lane] + slight);','static_cast<float>(passages.lower.heights[lane] + slight - WBM);').replace('static_cast<float>(passages.upper.heights[lane] - slight);','static_cast<float>(passages.upper.heights[lane] - slight + WBM);')
s=s.replace('namespace Verifier::SI\n{\nnamespace\n{','#include <cstdlib>\nstatic const double WBE = getenv("WBM") ? atof(getenv("WBM")) : 0;\n#define WBM (m_isTurning ? WBE : 0)\nnamespace Verifier::SI\n{\nnamespace\n{',1)
open(p,'w').write(s)
p='/work/wayback/qdVerifierCore/SolidIntersection/src/swept/CurvedWay.cpp'
s=open(p).read()
# experiment: after the search, sample many times for missed nails
s=s.replace('''    for (int round = 0; round < kMostRounds && count > 0; ++round)
    {''','''    static const int kDense = getenv("DENSE") ? atoi(getenv("DENSE")) : 0;
    static const int kAll = getenv("DENSEALL") ? 1 : 0;
    struct AtEnd { const std::function<void()> f; ~AtEnd() { f(); } } atEnd{[&] { if (!kDense) return;
        for (int k = 0; k <= kDense; ++k) { Standings more(isUpper); std::array<int, 64> who; int n = 0;
            for (std::int32_t i = 0; i < standings.count; ++i) if (kAll || standings.intervals.Get(i).IsEmpty()) who[n++] = i;
            if (!n) return;
            for (int j = 0; j < n; ++j) more.Add(standings.lanes[who[j]], double(k) / kDense);
            Stand(passages, more);
            for (int j = 0; j < n; ++j) { qdvNailInterval lost = standings.intervals.Get(who[j]); const qdvNailInterval m = more.intervals.Get(j); if (m.IsEmpty()) continue; if (isUpper ? m.high > lost.high : m.low < lost.low) standings.times[who[j]] = more.times[j]; lost.Unite(m); standings.intervals.Set(who[j], lost); } } }};
    for (int round = 0; round < kMostRounds && count > 0; ++round)
    {''')
s=s.replace('#include <cstdlib>','#include <cstdlib>\n#include <functional>')
open(p,'w').write(s)
p='/work/wayback/qdVerifierCore/SolidIntersection/src/swept/CurvedWay.cpp'
s=open(p).read()
s=s.replace('''if (!IsWanted(lowPlace, highPlace, scan.parts) ||''','''static const bool kWant = getenv("WANT"); if (!((kWant && m_isTurning) || IsWanted(lowPlace, highPlace, scan.parts)) ||''')
s=s.replace('''    if (scan.parts == Middle && !TurnsFast())
        KeepPlace''','''    static const bool kKeep = getenv("KEEPALL");
    if (scan.parts == Middle && !TurnsFast() && !(kKeep && m_isTurning))
        KeepPlace''')
open(p,'w').write(s)
