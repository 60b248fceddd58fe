// g++ -std=c++20 -O2 -I WORKTREE diff.cpp
// diff A B...: for files of the same name in two folders, how many pixels differ
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <cstdlib>
#include <vector>
#include <string>
#include <algorithm>
#include <filesystem>
int main(int c,char**a){std::vector<std::filesystem::path> f;for(auto&e:std::filesystem::directory_iterator(a[1]))f.push_back(e.path());std::sort(f.begin(),f.end());
for(auto&p:f){auto q=std::filesystem::path(a[2])/p.filename();int w,h,n,w2,h2;auto*x=stbi_load(p.c_str(),&w,&h,&n,3);auto*y=stbi_load(q.c_str(),&w2,&h2,&n,3);if(!x||!y){std::printf("%s missing\n",p.filename().c_str());continue;}int d=0,X0=w,Y0=h,X1=0,Y1=0;for(int i=0;i<w*h;++i){int m=0;for(int k=0;k<3;++k)m=std::max(m,std::abs(x[3*i+k]-y[3*i+k]));if(m>24){++d;X0=std::min(X0,i%w);X1=std::max(X1,i%w);Y0=std::min(Y0,i/w);Y1=std::max(Y1,i/w);}}if(d)std::printf("%s %d  %d..%d %d..%d\n",p.filename().c_str(),d,X0,X1,Y0,Y1);free(x);free(y);}}
