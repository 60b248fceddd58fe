# noinline.py IN OUT: keeps members of Reducer apart, for profiles
import re,sys
s=open(sys.argv[1]).read()
for f in "GetError MeasureSide CutsOthers CountCuts IsCheaper Choose MayCome GetFan IsFlat GetReach GetCost MeasureSides FindTriangles FindNearest Remove UpdateNormal Enqueue AddMiddlesOfEdges TurnLongSides Divide".split():
    s=re.sub(r'(?m)^(    )((?:static )?[A-Za-z_:0-9]+ %s\([^;]*?\)(?: const)?\n    \{)'%f, r'\1__attribute__((noinline)) \2', s)
open(sys.argv[2],'w').write(s)
