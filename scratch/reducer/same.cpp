/*
 * Checks that `Overlaps` answers like six plain comparisons, on random boxes made of NaN,
 * infinities, both zeros and other edge values, for float and double; one difference makes the
 * exit code 1.
 */
#include "qdVerifierGeom/TAlignedBox3.h"
#include <cstdio>
#include <cmath>
using namespace Verifier::geom;
template<class T> bool Old(const TAlignedBox3<T>&a,const TAlignedBox3<T>&box){const auto&min=a.min,&max=a.max;
 return min.x <= box.max.x && min.y <= box.max.y && min.z <= box.max.z && max.x >= box.min.x && max.y >= box.min.y && max.z >= box.min.z;}
// The high bits pick the value, because the low bits of such a generator repeat quickly. Every
// seventh box is a default one.
template<class T> long Try(){ T v[]={T(NAN),-INFINITY,INFINITY,-TAlignedBox3<T>::kFar,TAlignedBox3<T>::kFar,-0.0,0,1,2}; long bad=0,hits=0; unsigned s=1; auto r=[&]{s=s*1664525u+1013904223u;return v[(s>>16)%9];};
 for(int i=0;i<20000000;++i){TAlignedBox3<T> a{{r(),r(),r()},{r(),r(),r()}},b{{r(),r(),r()},{r(),r(),r()}}; if(i%7==0)a={}; bool o=Old(a,b); hits+=o; bad+=o!=a.Overlaps(b);} std::printf("%ld different, %ld overlap\n",bad,hits); return bad;}
int main(){return Try<float>()+Try<double>()!=0;}
