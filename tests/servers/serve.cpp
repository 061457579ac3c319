// Serves a folder of documents to a game played by hand, until it is ended:
//
//     build/dev/tests/serve FOLDER PROFILE &          writes the device profile that leads to it
//     ./play --profile PROFILE
#include "servers/document_server.h"

#include <cstdio>
#include <fstream>

#include <unistd.h>

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "serve FOLDER PROFILE\n");
        return 1;
    }
    DocumentServer server(arguments[1]);
    std::ofstream(arguments[2]) << server.Profile();
    std::printf("%s\n", server.Url().c_str());
    std::fflush(stdout);
    for (;;) pause();
}
