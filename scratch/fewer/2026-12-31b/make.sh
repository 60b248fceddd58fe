#!/bin/bash
# make.sh WORKTREE: /tmp/fw/src, a copy with a switch around every part of every condition; /tmp/fw/lib, its library
set -e; here=$(cd "$(dirname "$0")" && pwd); mkdir -p /tmp/fw/src /tmp/fw/lib /tmp/fw/out; cd /tmp/fw
cp "$here"/{rule.h,ins.py,dt.py,an2.py,sum.py,one.sh,try.sh,dd.sh} .; chmod +x *.sh
(cd "$1" && git archive HEAD) | tar x -C src; cp "$here/RuleOf.cpp" src/foundation/
python3 ins.py /tmp/fw/src $(cd src; find qdVerifierCore/src/{triangulation,rendering,workpiece} -name '*.cpp' | sort)
python3 - "$here/trysets.inc" <<'P'
import sys
p='/tmp/fw/src/qdVerifierCore/src/engine/StockDisplay.cpp'; s=open(p).read()
a='    SetPicture(PictureMaker(shown, m_fineParts, look, last).Make());\n'; assert s.count(a)==1
s=s.replace(a,a+'    TrySets(*m_picture, [&] { return PictureMaker(shown, m_fineParts, look, nullptr).Make(); });\n')
i=s.index('namespace Verifier\n{'); open(p,'w').write(s[:i]+open(sys.argv[1]).read()+s[i:])
P
cd src; git init -q .; export CMAKE_BUILD_PARALLEL_LEVEL=2; cmake --preset release >/dev/null
cmake --build --preset release --target qdVerifier api_tests rendering_tests triangulation_tests
cp build/release/libqdVerifier.so.1.0.0 ../lib/libqdVerifier.so.1
