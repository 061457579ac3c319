#pragma once
// Scripted fingers on a 1024 x 768 screen whose middle is 0, 0. Words, each a frame: "a+0,0" puts finger a down there,
// "a>9,0" moves it, "a-" lifts it, "ax" is the system taking it away; "&" joins what happens in one frame.
#include "engine/host/input.h"
#include "engine/objects/runtime.h"

#include <cstdio>
#include <functional>
#include <map>
#include <sstream>
#include <string>

inline void DoFinger(const std::string& word) {
    static std::map<char, engine::Vector2> places;
    engine::Vector2& place = places[word.at(0)];
    float x = 0, y = 0;
    if (std::sscanf(word.c_str() + 2, "%f,%f", &x, &y) == 2) place = engine::Vector2(512 + x, 384 + y);
    const engine::Input::eTouch touch = word.at(1) == '+'   ? engine::Input::eTouch::DOWN
                                        : word.at(1) == '>' ? engine::Input::eTouch::MOVE
                                        : word.at(1) == '-' ? engine::Input::eTouch::UP
                                                            : engine::Input::eTouch::CANCEL;
    engine::Input::Touch(uint64_t(word[0]), touch, place);
}

inline void PlayFingers(engine::Runtime& runtime, const std::string& script,
                        const std::function<void(const std::string&)>& event = DoFinger) {
    std::istringstream frames(script);
    for (std::string frame; frames >> frame;) {
        std::istringstream events(frame);
        for (std::string word; std::getline(events, word, '&');) event(word);
        runtime.Frame();
    }
}
