#pragma once
// Unpacks an archive into a folder of the same name beside it, a part in each frame, and then deletes the archive:
//
//     PlumoUnzipper::onUnzipComplete.Add(this, &Toys::OnUnpacked);          its path and the label
//     PlumoUnzipper::Instance().Unzip("files/Toys.zip", "toys");            files/Toys/...
//
// Archives may come from untrusted sources: nothing is written outside that folder, and all files together take half
// of the free space at most. An error is logged, and leaves the archive where it is.
#include "core/patterns/singleton.h"
#include "engine/objects/routine.h"
#include "engine/objects/runtime_scoped.h"

#include <string>

namespace Plumo {

class PlumoUnzipper final : public SingletonComponent<PlumoUnzipper> {
public:
    inline static engine::RuntimeScoped<engine::Event<const std::string&, const std::string&>>
        onUnzipComplete;

    int BufferSize = 4096;
    int NumTimesToWriteBeforeYielding = 4; // buffers in a file's first frame; each later frame has one more

    void Unzip(std::string filePath, std::string id);
    static bool IsZipFile(const std::string& filePath); // throws std::runtime_error when there is none

private:
    engine::Routine Extract(std::string filePath, std::string id);
};

} // namespace Plumo
