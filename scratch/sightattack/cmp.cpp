/*
 * Compares the PNGs of two folders by name and counts the pixels whose summed channels fall or
 * rise by more than 150 from the first to the second; an unreadable pair or unequal sizes give a
 * question mark.
 */
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <filesystem>
#include <set>
int main(int c, char** v){ std::set<std::string> n; for(auto& e: std::filesystem::directory_iterator(v[1])) if(e.path().extension()==".png") n.insert(e.path().filename());
 for(auto& f:n){int w,h,k,w2,h2; auto a=stbi_load((std::string(v[1])+"/"+f).c_str(),&w,&h,&k,3), b=stbi_load((std::string(v[2])+"/"+f).c_str(),&w2,&h2,&k,3); if(!a||!b||w!=w2||h!=h2){printf("%s ?\n",f.c_str());continue;}
 int d=0,l=0,ink=0; for(int i=0;i<w*h;++i){int x=a[3*i]+a[3*i+1]+a[3*i+2]-b[3*i]-b[3*i+1]-b[3*i+2]; d+=x>150; l+=x<-150;} printf("%-18s darker %6d  lighter %6d\n",f.c_str(),d,l); free(a),free(b);}}
