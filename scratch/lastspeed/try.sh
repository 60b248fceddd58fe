# try.sh OUT [DEFINES]: the reducer's harness with all sources of triangulation/ that differ from main's in this worktree (or those named in S)
cd /work/lastspeed
S=${S:-$(git diff --name-only main -- qdVerifierCore | grep cpp)}
DEF="$2" bash /work/desk/reducer/link.sh /work/lastspeed /tmp/r/$1 $S 2>&1 | grep -E "error|undefined" -A5
cd /tmp/r; ./$1 dump $1.s; for t in 0.5 10; do ./$1 run $1.s $t 3 c; done
