// Start-up with different lists of modules: which one starts in which frame.
#include "core/start/app_initializer.h"
#include "engine/host/files.h"
#include "engine/host/preferences.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "log_capture.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace Plumo;
using namespace engine;

namespace {

std::string s_Trace;
void Note(const std::string& what) { s_Trace += std::to_string(Clock::Frame()) + what + " "; }

class TestSettings : public ModuleSettings {
public:
    static void Describe(Type<TestSettings>& type) {
        type.Inherits<ModuleSettings>();
        type.Field("m_Title", &TestSettings::m_Title);
    }
    std::string m_Title = "default";
};
REGISTER_TYPE(TestSettings)

// Its name selects how its start ends.
class TestModule : public ModuleInitializerOf<TestSettings> {
protected:
    void InitializeModule() override {
        Note(Name());
        if (Name() == "Late") return Post([this] { OnSuccess(); });
        if (Name() == "Throws") throw InvalidOperation("it can't");
        OnSuccess();
    }
    bool IsModuleInitialized() const override { return true; }
};
REGISTER_TYPE(TestModule)

class OffSettings : public ModuleSettings {};
REGISTER_TYPE(OffSettings)
class OffModule : public ModuleInitializerOf<OffSettings> {
protected:
    void InitializeModule() override { Note("never"); }
    bool IsModuleInitialized() const override { return false; }
};
REGISTER_TYPE(OffModule)

class TestGame : public GameInitializer {
protected:
    void InitializeGame() override { Note("Game"); }
};
REGISTER_TYPE(TestGame)

class TestAction : public ScriptableAction {
public:
    void Invoke() override {
        Note(Name());
        if (Name() == "BadAction") throw InvalidOperation("broken action");
    }
};
REGISTER_TYPE(TestAction)

class StartUp : public testing::Test {
protected:
    void SetUp() override {
        s_Trace.clear();
        for (const char* name : {"A", "B", "Late", "Throws"})
            m_Files.Write("resources/" + std::string(name) + ".json", R"({ "type": "TestModule" })");
        m_Files.Write("resources/Halts.json",
                      R"({ "type": "TestModule", "m_HaltOnFailure": true, "m_Dependencies": ["Off"] })");
        m_Files.Write("resources/AfterLate.json",
                      R"({ "type": "TestModule", "m_Dependencies": ["A", null, "Late"] })");
        m_Files.Write("resources/Off.json", R"({ "type": "OffModule" })");
        m_Files.Write("resources/OffSettings.json", R"({ "type": "OffSettings", "m_IsEnabled": false })");
        m_Files.Write("resources/Screen.json", R"({ "type": "InitializationInitializer" })");
        m_Files.Write("resources/ScreenSettings.json",
                      R"({ "type": "InitializationSettings", "m_InitializationScreen": "ScreenTemplate" })");
        m_Files.Write(
            "resources/ScreenTemplate.json",
            R"({ "name": "Screen", "components": [{ "type": "InitializationScreen", "m_Root": "./Logo" }],
                          "children": [{ "name": "Logo", "active": false }] })");
        m_Files.Write("resources/Initialization/FrameworkSettings.json",
                      R"({ "type": "FrameworkSettings", "m_Settings": ["OffSettings", "ScreenSettings"] })");
        m_Files.Write("resources/Initialization/GameInitializer.json", R"({ "type": "TestGame" })");
        for (const char* name : {"First", "BadAction", "Last"})
            m_Files.Write("resources/" + std::string(name) + ".json", R"({ "type": "TestAction" })");
    }
    // Starts up with these modules and actions. Returns their names, each with the frame in which it ran.
    std::string Run(const std::string& modules, const std::string& actions = "\"First\"",
                    const std::string& later = "") {
        s_Trace.clear();
        m_Files.Write("scenes/Initialization.json", R"({ "objects": [{ "name": "App", "components": [
            { "type": "AppInitializer", "m_ModuleInitializers": [)" +
                                                        modules + "], \"m_PostInitializationActions\": [" +
                                                        actions + "], \"m_DeferredInitializers\": [" + later +
                                                        "] }] }] }");
        Runtime runtime{{.Content = {m_Files.Folder()}}};
        Scenes::Create("First of all"); // the start-up scene is added to any first scene
        runtime.Frames(3);
        m_ScreenWasSeen = Scenes::FindObject("Logo") != nullptr;
        runtime.Frames(7);
        m_ScreenStands = Scenes::FindObject("Logo") != nullptr;
        return s_Trace;
    }
    TemporaryContent m_Files;
    LogCapture m_Log;
    bool m_ScreenWasSeen = false, m_ScreenStands = false;
};

} // namespace

TEST_F(StartUp, StartsOneModuleEachFrameThenTheGameThenTheActions) {
    EXPECT_EQ(Run(R"("Screen", "A", null, "B")", R"("First", null, "Last")"), "2A 4B 5Game 5First 5Last ");
    EXPECT_TRUE(m_ScreenWasSeen);
    EXPECT_FALSE(m_ScreenStands);
    EXPECT_EQ(Run(""), "1Game 1First ");

    m_Files.Write("resources/ScreenSettings.json",
                  R"({ "type": "InitializationSettings", "m_InitializationScreen": "Typo" })");
    EXPECT_EQ(Run("\"Screen\""), "2Game 2First ") << "start-up continues without a screen";
    EXPECT_EQ(m_Log.Take(), "warning: missing start-up screen \"Typo\"\n");
}

TEST_F(StartUp, DeferredModulesStartAfterTheFirstView) {
    EXPECT_EQ(Run(R"("A")", R"("First")", R"("B", null, "Throws", "Late")"),
              "1A 2Game 2First 3B 5Throws 6Late ");
    EXPECT_EQ(m_Log.Take(), "warning: it can't\n") << "the next one still starts";
}

TEST_F(StartUp, OnlyTheGameWaitsForALateModule) {
    EXPECT_EQ(Run(R"("Late")"), "1Late 2Game 2First ");
    EXPECT_EQ(Run(R"("Late", "AfterLate")"), "1Late 3Game 3First ");
    EXPECT_EQ(m_Log.Take(), "warning: TestModule: Uninitialized dependencies (TestModule).\n")
        << "the late one has reported by then, but A never started";
}

TEST_F(StartUp, FailuresAreLoggedAndSkipped) {
    EXPECT_EQ(Run(R"("Throws", "AfterLate", "Off", "B")"), "1Throws 4B 5Game 5First ");
    EXPECT_EQ(m_Log.Take(),
              "warning: it can't\nwarning: TestModule: Uninitialized dependencies (TestModule, TestModule).\n"
              "warning: Module is disabled.\n");
    EXPECT_EQ(Run(R"("Halts", "A")"), "2A 3Game 3First ") << "it isn't the last module";
}

TEST_F(StartUp, OnlyAHaltingFailureOfTheLastModuleStopsStartUp) {
    EXPECT_EQ(Run(R"("Screen", "A", "Halts")"), "2A ");
    EXPECT_TRUE(m_ScreenStands);
    EXPECT_EQ(Run(R"("A", "Off")"), "1A 3Game 3First ") << "start-up doesn't wait for a disabled module";
    EXPECT_EQ(Run(R"("A", "Screen")"), "1A 3Game 3First ");
}

TEST_F(StartUp, AThrowingActionSkipsTheActionsAfterIt) {
    EXPECT_EQ(Run("", R"("First", "BadAction", "Last")"), "1Game 1First 1BadAction ");
    EXPECT_NE(m_Log.Take().find("broken action"), std::string::npos);
}

TEST_F(StartUp, WorksWithoutAGameInitializerAndCanBeDisabled) {
    m_Files.Write("resources/Initialization/GameInitializer.json", R"({ "type": "TestAction" })");
    EXPECT_EQ(Run(""), "1First ");
    EXPECT_EQ(m_Log.Take(),
              "warning: Missing GameInitializer (\"Resources/Initialization/GameInitializer\").\n");
    InitializationSceneLoader::SetEnabled(false);
    EXPECT_EQ(Run(""), "");
    InitializationSceneLoader::SetEnabled(true);
}

TEST(StartUpContent, AllModulesOfTheGameStart) {
    const TemporaryContent data; // of this test alone
    Files::SetFolder(data.Folder());
    LogCapture log;
    Runtime runtime{{.Content = {"content", "build/content"}}};
    Scenes::Load("Initialization");
    runtime.Frame();
    EXPECT_NE(Scenes::FindObject("StartUpScreen(Clone)"), nullptr);
    runtime.Frames(60);
    EXPECT_EQ(Scenes::FindObject("StartUpScreen(Clone)"), nullptr) << "start-up hasn't finished";
    const std::string lines = log.Take();
    for (const char* fault : {"Uninitialized dependencies", "exception: ", "error: "})
        EXPECT_EQ(lines.find(fault), std::string::npos) << lines;
}
