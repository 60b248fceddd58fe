# Puts several rules into SharpNails.cpp, side by side: with COMPARE=1 the library prints at the end how many ends each
# moves elsewhere than the first (the old one), and some of their places. It draws as MODE= says.
p='/work/rings/qdVerifierCore/src/triangulation/SharpNails.cpp'
s=open(p).read()
def r(a,b,n=1):
    global s
    assert s.count(a)==n,(s.count(a),a)
    s=s.replace(a,b)
r('''constexpr std::array<GridPoint, 8> kWays''','''thread_local int mode = 0;
struct Log {
    std::mutex lock; long ends = 0; long n[4] = {}; std::vector<std::string> places[4];
    ~Log() { std::fprintf(stderr, "MODES %ld %ld %ld %ld\\n", ends, n[1], n[2], n[3]);
      for (int k = 1; k < 4; ++k) for (auto& t : places[k]) std::fprintf(stderr, "AT%d %s\\n", k, t.c_str()); }
} logged;
constexpr std::array<GridPoint, 8> kWays''')
r('#include <optional>\n','#include <optional>\n#include <mutex>\n#include <string>\n#include <cstdlib>\n#include <cstdio>\n')
r('''        const std::optional<qdvSurfaceElement> moved = mover.Find();''','''        static const int wanted = std::getenv("MODE") ? std::atoi(std::getenv("MODE")) : 1;
        static const bool compares = std::getenv("COMPARE");
        if (compares) {
          float first = 0; 
          for (int k = 0; k < 3; ++k) { mode = k; EndMover m(m_stock, board, place, i, low, high); const auto found = m.Find();
            const float h = found ? found->height : nail[i].height; 
            if (k == 0) first = h; 
            else if (std::abs(h - first) > 0.02f * board.GetFirstAxis().spacing) { std::lock_guard g(logged.lock); ++logged.n[k];
              if (logged.places[k].size() < 2000) { const auto q = board.ToStock(place.x, place.y, nail[i].height); char t[200]; std::snprintf(t, 200, "%.3f %.3f %.3f by %.2f not %.2f", q.x, q.y, q.z, (h - nail[i].height) / board.GetFirstAxis().spacing, (first - nail[i].height) / board.GetFirstAxis().spacing); logged.places[k].push_back(t); } } }
          std::lock_guard g(logged.lock); ++logged.ends; }
        mode = wanted;
        const std::optional<qdvSurfaceElement> moved = mover.Find();''')
# The rules that are compared.
r('''!AreOnWideArc(end, other)''','''(mode == 0 || !AreOnWideArc(end, other))''')
r('''kBeyond * most &&''','''kBeyond * most && (mode != 2 || std::abs(Dot(chord, one.normal + other.normal)) < kNear * m_spacing) &&''')
open(p,'w').write(s)
