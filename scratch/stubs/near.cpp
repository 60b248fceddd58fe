// near DUMP X,Y,Z R [TILT TURN]: strokes near the ray of sight through a place, and whether they're chosen
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <cstdio>
#include <cstdlib>
#include <set>
#include <tuple>
using namespace Verifier; using P=PictureEdges::Point;
int main(int c, char** v)
{
    float x,y,z,r=atof(v[3]); sscanf(v[2],"%f,%f,%f",&x,&y,&z);
    // Without TILT and TURN, B is +50 and A is -30 degrees, in radians, which gives d = (-0.383,
    // -0.663, 0.643).
    const float B=-(c>4?atof(v[4]):-50)*M_PI/180, A=-(c>5?atof(v[5]):30)*M_PI/180;
    // d has length 1 for whatever angles, and far below relies on that when it projects on d.
    const P d(std::sin(B)*std::sin(A),-std::sin(B)*std::cos(A),std::cos(B)), w(x,y,z);
    // seen outlives the records: a stroke that recurs in later ones is printed once, with the
    // state it had at first.
    std::FILE* f=fopen(v[1],"rb"); std::uint64_t s[3]; std::set<std::tuple<float,float,float,float,float,float>> seen;
    while (fread(s,sizeof s,1,f)==1)
    {
        geom::TAlignedBox3<float> sight; PictureEdges e; PictureEdges::Strokes t(s[0]);
        fread((void*)&sight,sizeof sight,1,f); fread((void*)&e,sizeof e,1,f); fread((void*)t.data(),sizeof t[0],s[0],f);
        // t is passed without std::move because the loop below still reads it by index.
        const auto ch=e.Choose(t,s[1],s[2],sight); std::set<std::tuple<float,float,float,float,float,float>> k;
        // Chosen strokes are matched by faces, length and sharpness, not by their ends. Two
        // strokes alike in these six values are both marked DRAWN if one was chosen.
        const auto key=[](const auto& q){return std::tuple(q.faces[0].x,q.faces[0].y,q.faces[1].x,q.faces[1].y,q.length,q.sharpness);};
        for (const auto& q: ch.strokes) k.insert(key(q));
        for (auto i=s[1];i<s[1]+s[2];++i)
        {
            // Takes away the part of p - w along d; what remains is the distance from the line
            // through w, in front of it or behind.
            const auto& q=t[i]; const auto far=[&](P p){ p=p-w; return Length(p-d*Dot(p,d)); };
            // One end or the middle within r is enough. The distance is tested first, so seen
            // holds near strokes only.
            if (std::min({far(q.edge[0]),far(q.edge[1]),far((q.edge[0]+q.edge[1])/2)})<r && seen.insert(std::tuple(q.edge[0].x,q.edge[0].y,q.edge[0].z,q.edge[1].x,q.edge[1].y,q.edge[1].z)).second)
                printf("%s %.4f %.4f %.4f - %.4f %.4f %.4f len %.3f sharp %.2f%s colors %d%d f %.2f %.2f %.2f | %.2f %.2f %.2f\n", k.contains(key(q))?"DRAWN":"     ", q.edge[0].x,q.edge[0].y,q.edge[0].z,q.edge[1].x,q.edge[1].y,q.edge[1].z,q.length,q.sharpness,q.isHollow?" hollow":"",q.colors[0]!=q.colors[1],0,q.faces[0].x/2,q.faces[0].y/2,q.faces[0].z/2,q.faces[1].x/2,q.faces[1].y/2,q.faces[1].z/2);
        }
    }
}
