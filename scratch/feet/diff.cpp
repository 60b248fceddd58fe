// centres of changed clusters: diff OLD NEW [LEAST] -> name x,y count
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <filesystem>
#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>
// Compares equally named pictures of two folders, in sorted order, and prints the centre and size
// of each group of changed pixels.
int main(int n,char**w){ int least=n>3?atoi(w[3]):16; std::vector<std::string> names; for(auto&f:std::filesystem::directory_iterator(w[1])) names.push_back(f.path().filename()); std::sort(names.begin(),names.end());
 for(auto&name:names){ int x,y,u,v,c; auto*a=stbi_load((std::string(w[1])+"/"+name).c_str(),&x,&y,&c,3); auto*b=stbi_load((std::string(w[2])+"/"+name).c_str(),&u,&v,&c,3); if(!a||!b){continue;} std::vector<char> d(x*y); for(int i=0;i<x*y;++i) for(int k=0;k<3;++k) d[i]|=std::abs(a[3*i+k]-b[3*i+k])>least;
  // Pixels up to 8 apart join one cluster, and are cleared when pushed so that they count once.
  // The column check stops q from wrapping into the next row: at width 100, column 99 plus 1 is
  // column 0.
  for(int i=0;i<x*y;++i) if(d[i]){ std::vector<int> st{i}; d[i]=0; double sx=0,sy=0; int m=0; while(!st.empty()){ int p=st.back(); st.pop_back(); sx+=p%x; sy+=p/x; ++m; for(int j=-8;j<=8;++j) for(int k=-8;k<=8;++k){ int q=p+j*x+k; if(q>=0&&q<x*y&&std::abs(q%x-p%x)<=8&&d[q]) d[q]=0,st.push_back(q);} } if(m>=2) printf("%s %d,%d %d\n",name.c_str(),int(sx/m),int(sy/m),m);} free(a);free(b);} }
