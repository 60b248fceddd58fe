#!/usr/bin/env bash
# Takes what /work/land queued, rebases it on main in /work/train, builds, runs all tests, and moves main on.
queue=/work/desk/queue; cd /work/train || exit 1
say() { echo "$(date +%H:%M:%S) $*" >> $queue/journal; }
try() { # BRANCH...: leaves the tree on top of main with all of them; 0 when everything passes
  git checkout -q --detach main || return 1
  for b in "$@"; do
    if ! git cherry-pick main..$(cat $queue/$b.request) >$queue/$b.log 2>&1; then
      git cherry-pick --abort; echo "refused: doesn't apply on main any more; see $queue/$b.log; rebase and land again" >$queue/$b.answer; return 1
    fi
  done
  if ! { cmake --preset release && cmake --build --preset release -j6; } >$queue/build.log 2>&1; then
    grep -m8 -E 'error|FAILED' $queue/build.log >$queue/why; cp $queue/build.log $queue/build.failed; return 1; fi
  if ! ctest --preset release -j8 >$queue/test.log 2>&1; then
    sed -n '/tests failed out of/,$p' $queue/test.log | head -40 >$queue/why; cp $queue/test.log $queue/test.failed; return 1; fi
}
while sleep 1; do
  set -- $(cd $queue; ls *.request 2>/dev/null | sed 's/\.request$//')
  [ $# = 0 ] && continue
  say "try $*"
  if try "$@"; then
    git -C /work/main merge -q --ff-only $(git rev-parse HEAD) >>$queue/journal 2>&1 || { say "main can't move"; continue; }
    for b in "$@"; do echo "landed $(git rev-parse --short HEAD)" >$queue/$b.answer; rm $queue/$b.request; done
    say "landed $*"
  elif [ $# = 1 ]; then
    [ -e $queue/$1.answer ] || { echo "refused: see $queue/build.failed or test.failed"; cat $queue/why; } >$queue/$1.answer
    rm -f $queue/$1.request; say "refused $1"; tail -5 $queue/why >> $queue/journal
  else # one at a time
    for b in "$@"; do
      [ -e $queue/$b.answer ] && { rm -f $queue/$b.request; continue; }
      if try $b; then git -C /work/main merge -q --ff-only $(git rev-parse HEAD); echo "landed $(git rev-parse --short HEAD)" >$queue/$b.answer; say "landed $b alone"
      else [ -e $queue/$b.answer ] || { echo "refused: see $queue/build.failed or test.failed"; cat $queue/why; } >$queue/$b.answer; say "refused $b"; fi
      rm -f $queue/$b.request
    done
  fi
done
