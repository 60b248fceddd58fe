/*
 * Compares two raw files of floats, taken as records of four: a value and a vector of three. It
 * measures how far the two vectors of each pair lie apart, and stops at the end of the shorter
 * file.
 */
#include <cstdio>
#include <cmath>
#include <vector>
std::vector<float> r(const char* p){FILE*f=fopen(p,"rb");std::vector<float> v;float b[4096];size_t n;while((n=fread(b,4,4096,f))>0)v.insert(v.end(),b,b+n);return v;}
int main(int,char**a){auto x=r(a[1]),y=r(a[2]);printf("%zu %zu\n",x.size()/4,y.size()/4);long c[6]={};double worst=0;size_t shown=0;
// The counts overlap: a distance of 0.05 adds to the first four limits, 1e-7 to 1e-2. Just the
// first 12 pairs over 0.01 are printed.
for(size_t i=0;i+3<x.size()&&i+3<y.size();i+=4){double d=std::hypot(x[i+1]-y[i+1],x[i+2]-y[i+2],x[i+3]-y[i+3]);double t[]={1e-7,1e-5,1e-3,1e-2,0.1,1};for(int k=0;k<6;k++)c[k]+=d>t[k];if(d>worst)worst=d;if(d>0.01&&shown++<12)printf("%zu h %g %g n %g %g %g | %g %g %g\n",i/4,x[i],y[i],x[i+1],x[i+2],x[i+3],y[i+1],y[i+2],y[i+3]);}
printf("worst %g:",worst);for(long k:c)printf(" %ld",k);puts("");}
