#!/usr/bin/env bash
# arcs.sh WORKTREE OUT: the judge of random programs (../../judge), but nearly all moves are level arcs of upright tools on boards
set -e
root=$(cd "$1" && pwd); build=$root/build/release; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT
flags="-std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root"
cp "$root"/tests/qdVerifierCore/src/engine/programs/DrawProgram.cpp "$dir/Draw.cpp"
python3 - "$dir/Draw.cpp" <<'P'
import sys
f=sys.argv[1]; s=open(f).read()
def sub(a,b):
    global s
    assert s.count(a)==1,(a,s.count(a)); s=s.replace(a,b)
sub('std::array{QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK}[m_dice.Throw(3)]','(m_dice.Throw(3), QDV_FM_DEXELBLOCK)')
sub('m_axis = m_dice.Throw(2) == 0 ? Vector{0, 0, 1} : m_dice.PickDirection();','m_axis = {0, 0, m_dice.Throw(6) == 0 ? -1. : 1.};')
sub('m_dice.Throw(GetRarity()) == 0 ? AddHelix() : AddLine();','m_dice.Throw(4) != 0 ? AddHelix() : AddLine();')
sub('if (m_dice.Throw(GetRarity()) == 0)\n            axis = m_dice.PickDirection();','')
sub('const Vector normal = m_dice.Throw(2) == 0 ? Vector{0, 0, 1} : m_dice.PickDirection();','const Vector normal{0, 0, m_dice.Throw(3) == 0 ? -1. : 1.};')
sub('const Vector center = m_dice.PickPoint(0, kSize);','''Vector center = m_dice.PickPoint(0, kSize);
        switch (m_dice.Throw(8))
        {
        case 0: center = m_tip + Vector{m_dice.Pick(-400, 400), m_dice.Pick(-40, 40), 0}; break; // huge
        case 1: center = m_tip + Vector{m_dice.Throw(3) * 0.15, 0.1 + m_dice.Throw(3) * 0.2, 0}; break; // tiny
        case 2: center = m_tip + Vector{std::round(m_dice.Pick(-4, 4)), 0, 0}; break; // as wide as tools
        }''')
sub('const double height = m_dice.Throw(2) == 0 ? 0 : m_dice.Pick(-5, 5);','const double height = m_dice.Throw(8) != 0 ? 0 : m_dice.Throw(2) ? 1e-4 : m_dice.Pick(-5, 5);')
sub('const double widening = m_dice.Throw(2) == 0 ? 0 : m_dice.Pick(0, 5);','const double widening = m_dice.Throw(8) != 0 ? 0 : m_dice.Pick(0, 5);')
sub('const int kind = m_dice.Throw(8);','const int kind = 7;')
sub('if (canThread && m_dice.Throw(8) == 0)','if (false)')
open(f,'w').write(s)
P
for f in /work/desk/judge/judge.cpp "$dir/Draw.cpp" $(ls "$root"/tests/qdVerifierCore/src/engine/programs/*.cpp | grep -v DrawProgram); do
  ccache g++-12 $flags -c "$f" -o "$dir/$(basename "$f").o" &
done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld $libraries -o "$2"
