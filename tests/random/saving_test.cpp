// Saved values, on a disk that is sometimes full: none is older after a restart than the last one that could be written.
#include "random/model.h"

#include "engine/host/platform_calls.h"
#include "engine/objects/clock.h"

#include <map>

using namespace Plumo;
using engine::Files;

namespace {

class SavedValues final : public Model {
public:
    explicit SavedValues(unsigned seed)
        : Model(seed) {
        Start();
        Step("save a value", [this] {
            auto& [key, least] = *std::next(m_Values.begin(), Roll(int(m_Values.size())));
            Tell(key + " = " + std::to_string(++m_Newest));
            SaveManager::Instance().Save(key, m_Newest);
            m_Runtime->Frame();
            if (!m_IsFull[PREFERENCES] || (m_HasFolder && !m_IsFull[SAVE_FILE])) least = m_Newest;
        });
        for (const char* file : {SAVE_FILE, PREFERENCES})
            Step(std::string(file) + " can't be written, or can again", [this, file] {
                m_IsFull[file] = !m_IsFull[file];
                Block();
                m_Runtime->RunFor(10); // after a failure, the next try may come as late as that
            });
        Step("the game is closed and starts again", [this] {
            m_Runtime.reset();
            Start();
        });
        Step("the game is killed and starts again", [this] {
            Block(true); // quitting writes nothing
            m_Runtime.reset();
            Block();
            Start();
        });
    }

private:
    static constexpr const char *SAVE_FILE = TestInstallation::FILE, *PREFERENCES = "preferences";

    // Each file is written under another name first: a folder there prevents it.
    void Block(bool all = false) {
        for (const auto& [file, isFull] : m_IsFull)
            isFull || all ? Files::MakeFolder(file + ".new/full") : Files::Delete(file + ".new");
    }
    void Start() {
        m_Runtime.emplace(m_Installation.Options());
        engine::Clock::SetFrameLength(engine::Clock::MAX_FRAME_SECONDS); // for fewer frames
        // In one run the phone names no folder for the save file.
        m_HasFolder = m_HadNoFolder || Roll(3) > 0;
        if (!m_HasFolder) {
            m_HadNoFolder = true;
            Tell("without a folder for the save file");
            engine::OverridePlatformCall("android.content.pm.ApplicationInfo", "dataDir",
                                         [](const engine::List&) { return engine::Value(""); });
        }
        for (auto& [key, least] : m_Values) {
            SaveManager::Instance().AddEncryptedKey(key);
            const int found = SaveManager::Instance().Load(key, 0);
            if (!m_HasFolder) continue;
            Expect(found >= least, "no older value comes back",
                   key + " is " + std::to_string(found) + ", not " + std::to_string(least));
            least = found;
        }
    }
    void Finish() override {
        m_Runtime.reset();
        m_HadNoFolder = true;
        Start();
        m_Log.Take(); // of files that couldn't be written
    }

    std::map<std::string, int> m_Values{{"stars", 0}, {"songs", 0}}; // what must be there at least
    std::map<std::string, bool> m_IsFull{{SAVE_FILE, false}, {PREFERENCES, false}};
    int m_Newest = 0;
    bool m_HasFolder = true, m_HadNoFolder = false;
};

} // namespace

TEST(Random, SavedValues) { PlaySequences<SavedValues>(110, 12); }
