#pragma once
// An observer that records the arguments of its notifications as text, each followed by a blank.
#include "core/patterns/observer.h"

#include <string>

class NotificationRecorder : public engine::Object, public Plumo::IObserver {
public:
    void OnNotify(Plumo::ISubject*, const engine::Value& args) override { Received += args.ToText() + " "; }
    std::string Received;
};
