// Serves a folder of documents, the accounts in its file "accounts" and the pictures in its folder "files/prod" to a game
// played by hand, until it is ended:
//
//     build/dev/tests/serve FOLDER PROFILE &          writes the device profile that leads to it
//     ./play --profile PROFILE
//
// For each document, here as on the maker's real server:
// - It replaces the game's own document of that name (content/resources/Configs): begin with a copy of that.
// - Devices cache it until the application's next version, even if it isn't served any more. To restore the game's own
//   document, serve that.
//
// Accounts begin with two documents:
//     CloudSaving.json    {"Enabled": true, "DistributeNewIDs": true}
//     SaveManager.json    {"SaveManagerOverrides": {"com.plumo.saving.cloud.CloudSavingActive": true}}
// Each device gets one of its own. It joins the family's only when the saved value "CloudSaveId" comes along, as in a
// backup of the file "preferences".
//
// A corrected text: LocalizationOverrides.json, {"fr": {"KEY": "..."}}. An A/B test: ABTest.json, {"UserGroups": [{"Name":
// "Patience", "Variant": "B", "Configs": ["Configurations"]}]}; it ends when another group comes, not with an empty list.
#include "servers/account_server.h"
#include "servers/document_server.h"
#include "servers/file_server.h"
#include "servers/interface_server.h"

#include <cstdio>
#include <fstream>

#include <unistd.h>

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "serve FOLDER PROFILE\n");
        return 1;
    }
    DocumentServer server(arguments[1]);
    AccountServer accounts(std::string(arguments[1]) + "/accounts");
    InterfaceServer interface;
    FileServer files(std::string(arguments[1]) + "/files");
    std::ofstream(arguments[2]) << server.Profile({{"CloudSettings.m_Url", accounts.Url()},
                                                   {"PlumoNetworkSettings.m_ContentUrl", files.Url("")},
                                                   {"PlumoNetworkSettings.m_ApiUrl", interface.Url()}});
    std::printf("%s\n", server.Url().c_str());
    std::fflush(stdout);
    for (;;) pause();
}
