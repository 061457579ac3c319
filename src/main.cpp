#include "engine/application.h"

int main(int argc, char** argv) { return engine::Application::Main(argc, argv); }
