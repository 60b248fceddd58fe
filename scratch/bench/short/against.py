#!/usr/bin/env python3
"""Writes against24086ff1 from the counts of `countAll`: against.py OLD MAIN NOW... (later files hold newer counts)."""
import re, sys

REMARKS = [  # program, benchmark, why it takes more than before
    ("finishingPath", "Engine/|LongProgram|CoarseField|Intersector|ShortMoves", "A"),
    ("recordedCuts", ".", "A"), ("followedCuts", r"CutFollowed/1/[04]", "A"), ("pocket", "fieldFlatInLines", "A"),
    ("followedCuts", r"CutFollowed/[23]/1", "B"), ("watchedCuts", ".*/1$", "B"),
    ("nails", ".", "C"), ("followedCuts", r"CutFollowed/[23]/", "C"), ("finishingPath", "ThreeBoards(Leaning|WithRibs)?/", "C"), ("turning", ".", "C"),
    ("restorePoints", ".", "C"), ("pocket", ".", "C"), ("tiltedTools", "ball", "C"),
    ("fiveAxes", "ballLeaning", "C"), ("fiveAxes", ".", "D"), ("tiltedTools", ".", "D"),
    ("pictures", ".*/1$", "E"), ("pictures", ".", "F"), ("stockMeshes", "Boards", "F"),
    ("questions", "GetMeshOfChunk", "G"), ("questions", ".", "F"), ("stockMeshes", ".", "E")]

def read(path):
    return {tuple(line.split()[:2]): float(line.split()[2]) for line in open(path)}

old, main, *later = map(read, sys.argv[1:])
now = {}
for counts in later:
    now |= counts
print(f"{'program':14} {'benchmark':38} {'24086ff1':>9} {'7ab6761d':>9} {'now':>9} {'ratio':>6}")
for key in main:
    known = key in now
    value = now.get(key, main[key])
    ratio = value / old[key] if key in old else None
    why = next((r for p, b, r in REMARKS if p == key[0] and re.search(b, key[1])), "M") if ratio and ratio > 1.05 else ""
    print(f"{key[0]:14} {key[1]:38} {old.get(key, float('nan')):9.4g} {main[key]:9.4g} "
          f"{format(value, '9.4g') if known else '        -'} {format(ratio, '6.2f') if ratio else '     -'} {why}".rstrip())
