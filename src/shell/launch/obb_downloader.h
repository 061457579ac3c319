#pragma once
// The expansion files that a store keeps beside a large application: where they are, and the platform's own downloader
// for the main one when it is missing. It sends its result as a message to the object "OBBDownloader".
#include "core/patterns/singleton.h"

namespace Plumo {

class OBBDownloader final : public SingletonComponent<OBBDownloader> {
public:
    enum class eDOWNLOADFAILEDREASON { CANCELED, UNKNOWN, FETCHING_URL };
    static void Describe(engine::Type<OBBDownloader>& type);

    engine::Callback<> m_DownloadSucceeded;
    engine::Callback<const std::string&> m_DownloadFailed; // with the reason's name

    static bool IsInitialized() { return !IsInstanceNull(); }
    // Paths; each is empty if there is none.
    static std::string GetExpansionFilePath(); // the folder; empty while the storage isn't mounted
    static std::string GetMainOBBPath();
    static std::string GetPatchOBBPath(const std::string& expansionFilePath);
    void DownloadOBB(); // succeeds at once when the main file is there

private:
    void DownloadCompleted(std::string);
    void DownloadFailed(std::string reason);
};
ENUM_NAMES(OBBDownloader::eDOWNLOADFAILEDREASON, CANCELED, UNKNOWN, FETCHING_URL)

} // namespace Plumo
