// line PNG X0 X1 Y0 Y1: darkest green of each column within the rows, relative to the median
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <cstdlib>
#include <algorithm>
#include <vector>
int main(int n,char**a){int w,h,c;auto*p=stbi_load(a[1],&w,&h,&c,3);int x0=atoi(a[2]),x1=atoi(a[3]),y0=atoi(a[4]),y1=atoi(a[5]);
for(int x=x0;x<x1;++x){std::vector<int>v;for(int y=y0;y<y1;++y)v.push_back(p[3*(y*w+x)+0]+p[3*(y*w+x)+1]+p[3*(y*w+x)+2]);auto m=v;std::sort(m.begin(),m.end());printf("%d ",m[m.size()/2]-m[0]);}puts("");}
