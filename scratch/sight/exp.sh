#!/bin/bash
# exp.sh: /tmp/sight/exp gets the worktree's drawing code with trial settings in the environment
python3 /work/desk/sight/dump.py /work/sight /tmp/sight/exp
python3 - <<'P'
p='/tmp/sight/exp/qdVerifierCore/src/rendering/VisibleLines.cpp'
s=open(p).read()
def r(a,b):
    global s
    assert a in s,a
    s=s.replace(a,b)
r('    const auto findLast = [&](std::size_t state) // before this one\n    { return gains[findBest()] - kChange > gains[state] ? findBest() : state; };\n','')
r('    std::array<float, kStates> gains{};\n','    std::array<float, kStates> gains{};\n    bool atLine = false; static const float kAtLine = getenv("kAtLine") ? atof(getenv("kAtLine")) : kChange;\n    const auto price = [&](std::size_t a, std::size_t b) { return a == b ? 0 : atLine ? kAtLine : kChange; };\n')
r('        const float seen = part->count == 0','        atLine = part->count > 0 && part->count < (getenv("kMid") ? atoi(getenv("kMid")) : kAllAround) && !isOnCrest;\n        const float seen = part->count == 0')
r('const std::size_t last = findLast(state);','std::size_t last = state; for (std::size_t k = 0; k < kStates; ++k) if (gains[k] - price(k, state) > gains[last] - price(last, state)) last = k;')
r('gains[last] - (last == state ? 0 : kChange)','gains[last] - price(last, state)')
r('        state = kHidden;\n    for','        state = kHidden;\n    static const float kLeast = getenv("kLeast") ? atof(getenv("kLeast")) : 0;\n    const bool isWorthIt = !(isLoose(0) || isLoose(1)) || gains[state] - (isLoose(1) && state != kHidden ? kChange : 0) >= kLeast;\n    for')
r('part->isSeen = state != kHidden;','part->isSeen = isWorthIt && state != kHidden;')
open(p,'w').write(s)
P
/work/desk/sight/link.sh replay /tmp/sight/re /tmp/sight/exp
