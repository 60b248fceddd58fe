# at.py X,Y,Z,SIZE PX PY Z...: what a pixel of a near view (tilt -50, turn 30) shows at these heights
import sys, math
x, y, z, e = map(float, sys.argv[1].split(',')[:4]); px, py = map(float, sys.argv[2:4]); t, u = math.radians(50), math.radians(30)
for h in map(float, sys.argv[4:]):
    a, b = (px - 632) * e / 948, (474 - py) * e / 948
    w = (b - (h - z) * math.sin(t)) / math.cos(t)
    print("%.2f,%.2f,%g" % (x + math.cos(u) * a + math.sin(u) * w, y - math.sin(u) * a + math.cos(u) * w, h))
