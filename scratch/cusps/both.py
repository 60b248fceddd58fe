import subprocess
p='qdVerifierCore/src/rendering/PictureEdges.cpp'
s=open(p).read()
o=subprocess.run(['git','show','main:'+p],capture_output=True,text=True).stdout
a=o.index("std::vector<bool> FindColorStrips"); b=o.index("} // namespace\n\nSide PictureEdges::MakeSide")
old=o[a:b].replace("FindColorStrips","FindColorStripsOld")
i=s.index("/// Where two colours alternate within")
s=s[:i]+old+"\n"+s[i:]
t="const std::vector<bool> areStrips = FindColorStrips(strokes);"
assert t in s
s=s.replace(t,"static const bool isOld = getenv(\"OLDRULE\"); const std::vector<bool> areStrips = isOld ? FindColorStripsOld(strokes) : FindColorStrips(strokes);")
open(p,'w').write(s)
p='qdVerifierCore/src/rendering/SurfacePainter.cpp'
s=open(p).read()
t="const bool isOnSlope = !normals"
assert t in s
s=s.replace(t,"static const bool isOld = getenv(\"OLDRULE\");\n                const bool isOnSlope = !isOld && !normals")
open(p,'w').write(s)
p='qdVerifierCore/src/triangulation/qdvSurfacePieces.cpp'
s=open(p).read()
t="&& !corner.isBend)"
assert t in s
s=s.replace(t,"&& (getenv(\"OLDRULE\") || !corner.isBend))")
open(p,'w').write(s)
