// E-mails, the unavailable microphone, and property lists.
#include "engine/objects/runtime.h"
#include "log_capture.h"
#include "platform/email_manager.h"
#include "platform/plists.h"
#include "platform/plumo_microphone.h"
#include "platform/utils.h"

#include <gtest/gtest.h>

using namespace Plumo::Core::Platforms::iOS::Plists;

TEST(Plists, ContainTheirElements) {
    pugi::xml_document document;
    // The wrappers share one document, which owns their elements. The tree is put together from
    // the inside out: strings into the array, the array into inner, inner into settings.
    PlistDictionary settings(document), inner(document);
    PlistArray names(document);
    names.Add(PlistString(document, "Tobik"));
    names.Add(PlistString(document, "Mirra & Tibbet"));
    inner.Add("names", names);
    settings.Add("family", inner);
    EXPECT_EQ(settings.ToText(), "<dict><key>family</key><dict><key>names</key><array><string>Tobik</string>"
                                 "<string>Mirra &amp; Tibbet</string></array></dict></dict>");
    EXPECT_EQ(document.first_child(), document.last_child()) << "no element stays at the top level";
    // "names" is a key of the inner dictionary, not of the outermost one, and is still found.
    // "Tobik" is a string and not a key, so it doesn't count.
    EXPECT_TRUE(PlistDictionary(document, document.first_child()).Contains("names"));
    EXPECT_FALSE(settings.Contains("Tobik"));
}

TEST(PhoneServices, OpenAMailAndHaveNoMicrophone) {
    engine::Runtime runtime;
    LogCapture log;
    Plumo::EmailManager::SendEmail("a@b.c", "Subject", "Body", false, "", "", "", true);
    EXPECT_NE(log.Take().find("mail: \"a@b.c\" \"Subject\" \"Body\""), std::string::npos);
    using namespace Plumo::PlumoMicrophone;
    // Neither value is a possible result, so the 0 and 1 checked below must have been written by
    // GetDeviceCaps.
    int least = -1, most = -1;
    // Each entry calls one function and tells whether it gave the answer of a phone without a
    // microphone.
    const std::function<bool()> refusals[] = {[] { return GetPosition("") == -1; },
                                              [] { return !Start("", false, 1, 44100); },
                                              [] { return !IsRecording(""); },
                                              [] {
                                                  // End returns nothing to compare, so for it only the
                                                  // log decides.
                                                  End("");
                                                  return true;
                                              },
                                              [&] {
                                                  GetDeviceCaps("", least, most);
                                                  return least == 0 && most == 1;
                                              }};
    for (const auto& isRefused : refusals) {
        EXPECT_TRUE(isRefused());
        // Take empties the log, so each function has to write the message itself and can't pass on
        // that of the one before.
        EXPECT_NE(log.Take().find("REQUIRES_MICROPHONE"), std::string::npos);
    }
    // The list holds one device with an empty name; it isn't an empty list.
    EXPECT_EQ(devices(), std::vector<std::string>{""});
    Plumo::Utils::SetApplicationIconBadgeNumber(1);
    // Comparing the whole log also shows that devices() wrote nothing.
    EXPECT_EQ(log.Take(), "SetApplicationBadgeNumber is only supported on iOS\n");
}
