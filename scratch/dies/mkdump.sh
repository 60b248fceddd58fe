#!/bin/bash
# mkdump.sh WORKTREE OUT: library whose QD_DUMP=FILE records each call of PictureEdges::Choose, for ../strokes/replay.cpp (needs a full release build there)
b=$1/build/release; cd $b; mkdir -p $2
python3 - $1 $2 <<'P'
import sys
s=open(sys.argv[1]+'/qdVerifierCore/src/rendering/PictureEdges.cpp').read()
a='    return PictureLines(std::move(strokes)'
assert a in s
s=s.replace(a,'''    if (const char* name = std::getenv("QD_DUMP"))
    {
        static std::mutex m; std::lock_guard l(m);
        std::FILE* f = std::fopen(name, "ab");
        const std::uint64_t sizes[3] = {strokes.size(), first, count};
        std::fwrite(sizes, sizeof sizes, 1, f), std::fwrite((const void*)&sight, sizeof sight, 1, f), std::fwrite((const void*)this, sizeof *this, 1, f);
        std::fwrite((const void*)strokes.data(), sizeof(Stroke), strokes.size(), f), std::fclose(f);
    }
'''+a)
open(sys.argv[2]+'/e.cpp','w').write('#include <cstdio>\n#include <cstdlib>\n#include <mutex>\n'+s)
P
eval "$(ninja -t commands libqdVerifier.so.1.0.0 | grep -E 'PictureEdges\.cpp$' | tail -1 | sed -E "s#-MD -MT [^ ]+ -MF [^ ]+ -o [^ ]+#-o $2/e.o -w -I$1#; s# -c [^ ]+PictureEdges.cpp# -c $2/e.cpp#")"
eval "$(ninja -t commands libqdVerifier.so.1.0.0 | tail -1 | sed -E "s#-o libqdVerifier.so.1.0.0#-o $2/libqdVerifier.so.1#; s# CMakeFiles/rendering.dir/qdVerifierCore/src/rendering/PictureEdges.cpp.o# $2/e.o#")"
