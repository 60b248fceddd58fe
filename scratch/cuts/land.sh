# lands what /work/cuts has committed, from a worktree of its own, so that work there can go on
cd /work/main; [ -e /work/cutsland ] || git worktree add -q -b cutsland ../cutsland cuts
cd /work/cutsland && git reset -q --hard cuts && /work/land
