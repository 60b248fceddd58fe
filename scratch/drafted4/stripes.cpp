/*
 * Measures upright stripes in pictures: how far each column's mean red, among pixels of one narrow
 * colour range, strays from the mean of eleven columns around it.
 */
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <vector>
#include <cmath>
// Columns 406 to 973 keep that window within the measured 400 to 979.
int main(int n,char**a){for(int k=1;k<n;++k){int w,h,c;auto*p=stbi_load(a[k],&w,&h,&c,3);if(!p)continue;std::vector<double>v(w,0);for(int x=400;x<980;++x){double s=0;int m=0;int last=-1;for(int y=300;y<720;++y){auto*q=p+3*(y*w+x);if(q[0]>110&&q[0]<140&&q[1]>40&&q[1]<60&&q[2]>95&&q[2]<125)s+=q[0],++m,last=y;}v[x]=m?s/m:0;}double d=0,t=0;int m=0;for(int x=406;x<974;++x){double s=0;for(int i=-5;i<=5;++i)s+=v[x+i];double e=std::abs(v[x]-s/11);d+=e*e;t=std::max(t,e);++m;}printf("%s rms %.3f max %.2f\n",a[k],std::sqrt(d/m),t);}}
