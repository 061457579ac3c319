#pragma once
// A generated test film: a red second, a green one and a blue one with a white bar above, 70 x 50, and a sound track in
// each of the given languages.
#include <cstdlib>
#include <string>
#include <vector>

inline bool MakeSmallFilm(const std::string& file,
                          const std::vector<std::string>& languages = {"eng", "fre"}) {
    std::string command = "ffmpeg -v error -y"
                          " -f lavfi -i color=red:s=70x50:r=25:d=1 -f lavfi -i color=lime:s=70x50:r=25:d=1"
                          " -f lavfi -i color=blue:s=70x50:r=25:d=1";
    std::string tracks;
    for (size_t i = 0; i < languages.size(); ++i) { // an octave apart
        command += " -f lavfi -i sine=" + std::to_string(441 << i) + ":d=3:r=44100";
        tracks += " -map " + std::to_string(3 + i) + " -metadata:s:a:" + std::to_string(i) +
                  " language=" + languages[i];
    }
    command += " -filter_complex [0][1][2]concat=n=3,drawbox=0:0:70:8:white:fill[v] -map [v]" + tracks +
               " -c:v libx264 -pix_fmt yuv420p -g 60 -bf 2 -c:a aac " + file;
    return std::system(command.c_str()) == 0;
}
