/*
 * Compares pictures of the same name in two folders, pixel by pixel, by their largest channel
 * difference. The differing pixels go into a table of running sums, from which the window search
 * gets each count with four lookups. A result is printed as NAME:X,Y, the form crops.cpp takes for
 * its places.
 */
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <algorithm>
#include <vector>
// dd THRESH A B NAME...: number of pixels that differ, and the 264x164 window with most
int main(int n,char**a){int t=atoi(a[1]);for(int i=4;i<n;++i){int w,h,k,w2,h2;auto f=[&](const char*d,int&w,int&h){return stbi_load((std::string(d)+"/"+a[i]+".png").c_str(),&w,&h,&k,3);};auto*p=f(a[2],w,h),*q=f(a[3],w2,h2);if(!p||!q||w!=w2){printf("%s missing\n",a[i]);continue;}
std::vector<int>s((w+1)*(h+1));int c=0;for(int y=0;y<h;++y)for(int x=0;x<w;++x){int d=0;for(int j=0;j<3;++j)d=std::max(d,abs(p[3*(y*w+x)+j]-q[3*(y*w+x)+j]));int v=d>t;c+=v;s[(y+1)*(w+1)+x+1]=v+s[y*(w+1)+x+1]+s[(y+1)*(w+1)+x]-s[y*(w+1)+x];}
// Windows are tried at every eighth pixel, and the first wins a tie. A picture smaller than the
// window leaves 0,0 with a count of -1.
int b=-1,X=0,Y=0;for(int y=0;y+164<=h;y+=8)for(int x=0;x+264<=w;x+=8){int v=s[(y+164)*(w+1)+x+264]-s[y*(w+1)+x+264]-s[(y+164)*(w+1)+x]+s[y*(w+1)+x];if(v>b){b=v;X=x;Y=y;}}
printf("%s %d %s:%d,%d (%d)\n",a[i],c,a[i],X,Y,b);free(p);free(q);}}
